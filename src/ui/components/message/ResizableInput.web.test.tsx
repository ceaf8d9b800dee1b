import { useState } from 'react';
import { Text, View } from 'react-native';
import { beforeEach, expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { mount } from '../../../../test/mount';
import { Effect } from '../../../effect';
import { ResizableInput, type ResizableInputEvent } from './ResizableInput';
import { ResizableInputV2, type ResizableInputV2Event } from './ResizableInputV2';

vi.mock('../../../platform/Platform', () => ({ isAndroid: true, isBrowser: true, androidApiLevel: 35 }));

const sentEvents: (ResizableInputEvent | ResizableInputV2Event)[] = [];
const recordEvent = (event: (typeof sentEvents)[number]) => Effect.sync(() => void sentEvents.push(event));
beforeEach(() => void sentEvents.splice(0));

const texts = { placeholder: 'Write', sendLabel: 'Send' };
const input = page.getByRole('textbox', { name: 'Write' });
const send = page.getByRole('button', { name: 'Send', exact: true });

/** Holds the draft. Pressing "Fail" inserts the text of a failed message before the draft. */
const Chat = ({ begun = '' }: { readonly begun?: string }) => {
  const [draft, setDraft] = useState(begun);
  const take = (event: ResizableInputEvent) => {
    if (event.__tpe === 'DraftChanged') setDraft(event.text);
    if (event.__tpe === 'PressedSend') setDraft('');
    return recordEvent(event);
  };
  return (
    <View>
      <ResizableInput {...texts} attachEnabled={false} draft={draft} sendTyping signal={take} />
      <Text onPress={() => setDraft(`Lost\n${draft}`)}>Fail</Text>
    </View>
  );
};

test('sends a text exactly as typed, and accepts the next one at once', async () => {
  mount(<Chat begun=" Hi" />);
  await input.click();
  await userEvent.keyboard('{End}! ');
  await send.click();
  await userEvent.keyboard('Bye{Shift>}{Enter}{/Shift}now{Enter}');
  await expect.element(input).toHaveValue('');
  expect(sentEvents.filter(({ __tpe }) => __tpe === 'PressedSend')).toEqual([
    { __tpe: 'PressedSend', text: ' Hi! ' },
    { __tpe: 'PressedSend', text: 'Bye\nnow' },
  ]);
  expect(sentEvents.slice(0, 2)).toEqual([{ __tpe: 'DraftChanged', text: ' Hi!' }, { __tpe: 'InitTyping' }]);
});

test('does not send a blank text, and explains why on the button', async () => {
  mount(<Chat />);
  await input.fill(' \n ');
  await expect.element(page.getByRole('button', { name: 'Send: Write something first' })).toBeDisabled();
  await userEvent.keyboard('{Enter}');
  expect(sentEvents).toEqual([{ __tpe: 'DraftChanged', text: ' \n ' }, { __tpe: 'InitTyping' }]);
});

test('keeps the cursor in place when a failed message is inserted before the typed text', async () => {
  mount(<Chat />);
  await input.click();
  await userEvent.keyboard('new text{ArrowLeft>5/}{e>}');
  page
    .getByText('Fail')
    .element()
    .dispatchEvent(new MouseEvent('click', { bubbles: true }));
  await expect.element(input).toHaveValue('Lost\nnewe text');
  await userEvent.keyboard('{/e}r');
  await expect.element(input).toHaveValue('Lost\nnewer text');
});

test('ResizableInputV2 sends on Enter and accepts the next text, even if the parent has not updated `value` yet', async () => {
  mount(<ResizableInputV2 {...texts} attachEnabled signal={recordEvent} />);
  await input.click();
  await userEvent.keyboard('a{Enter}b{Backspace}');
  await page.getByRole('button', { name: 'Add attachment' }).click();
  expect(sentEvents).toEqual([
    { __tpe: 'ValueChanged', value: 'a' },
    { __tpe: 'Send' },
    { __tpe: 'ValueChanged', value: 'b' },
    { __tpe: 'ValueChanged' },
    { __tpe: 'OpenDocumentDialog' },
  ]);
});
