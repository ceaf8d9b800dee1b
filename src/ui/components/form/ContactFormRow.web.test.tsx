import { useState } from 'react';
import { expect, test } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { mount } from '../../../../test/mount';
import { isEmail } from '../../../core/isEmail';
import { Effect } from '../../../effect';
import { ContactFormRow } from './ContactFormRow';

const sentEvents: string[] = [];

/** A form with two rows, which holds the typed texts and the index of the focused row. */
const Form = () => {
  const [texts, setTexts] = useState<readonly string[]>(['', '']);
  const [focus, setFocus] = useState<number>();
  return (
    <div style={{ flex: 1 }}>
      {texts.map((value, at) => (
        <ContactFormRow
          key={at === 0 ? 'first' : 'last'}
          items={[
            {
              ...{ value, placeholder: `Address ${at + 1}`, keyboardType: 'email-address' },
              problem: isEmail(value) ? '' : 'This is no address',
            },
            { value: 'Work', placeholder: 'Label', editable: false },
          ]}
          nextOnLast={at === 0}
          focused={focus === at}
          signal={(event) =>
            Effect.sync(() => {
              if (event.__tpe === 'ItemChanged')
                setTexts(texts.map((text, i) => (i === at ? event.changedText : text)));
              else if (event.__tpe === 'FocusNext') setFocus(at + 1);
              else sentEvents.push(`${event.__tpe} ${at}`);
            })
          }
        />
      ))}
    </div>
  );
};

test('focuses the next row on Enter, and says what is wrong with a value after its field has lost the focus', async () => {
  mount(<Form />);
  const last = page.getByRole('textbox', { name: 'Address 2' });
  await page.getByRole('textbox', { name: 'Address 1' }).click();
  const top = last.element().getBoundingClientRect().top;
  await userEvent.keyboard('ann@{Enter}');
  await expect.element(last).toHaveFocus();
  await expect.element(page.getByText('This is no address')).toBeVisible();
  await expect.element(page.getByRole('textbox', { name: 'Address 1: This is no address' })).toHaveValue('ann@');
  expect(last.element().getBoundingClientRect().top).toBe(top);
  await userEvent.keyboard('petr@example.com{Enter}');
  await expect.element(last).not.toHaveFocus();
  expect(sentEvents.filter((event) => event.startsWith('On'))).toEqual([
    'OnFocus 0',
    'OnBlur 0',
    'OnFocus 1',
    'OnBlur 1',
  ]);
  await page.getByRole('button', { name: 'Label: Work' }).last().click();
  expect(sentEvents.at(-1)).toBe('ItemPressed 1');
});
