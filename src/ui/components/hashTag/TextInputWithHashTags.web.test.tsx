import { useState } from 'react';
import { expect, test } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { mount } from '../../../../test/mount';
import { Effect } from '../../../effect';
import type { HashTagConfig } from '../../../messages/config/HashTagConfig';
import type { HashTagId } from '../../../messages/shared/Ids';
import { TextInputWithHashTags, type TextInputWithHashTagsEvent } from './TextInputWithHashTags';

const names = ['Urgent', 'Return', 'Čeština'] as string[] as HashTagId[];
const hashTags = new Map(names.map((id) => [id, { id, hashTag: id as string } as HashTagConfig]));
const sentEvents: TextInputWithHashTagsEvent[] = [];

/** A parent that passes typed text back to the input with a delay, and clears the input when a note is added. */
const Notes = () => {
  const [value, setValue] = useState<string>();
  const signal = (event: TextInputWithHashTagsEvent) => {
    sentEvents.push(event);
    return Effect.delay(
      Effect.sync(() => setValue(event.__tpe === 'InputChanged' ? event.text : undefined)),
      '20 millis',
    );
  };
  return <TextInputWithHashTags value={value} sendLabel="Add" hashTags={hashTags} attachEnabled signal={signal} />;
};

test('completes a hashtag in the middle of a note, and places the cursor after it', async () => {
  mount(<Notes />);
  const note = page.getByRole('textbox', { name: 'Write a note' });
  const offered = page.getByRole('button', { name: '#' });
  await note.click();
  await userEvent.keyboard('Call  today{ArrowLeft>6/}');
  await userEvent.keyboard('#');
  await expect
    .poll(() => offered.elements().map((chip) => chip.textContent))
    .toEqual(['#Return', '#Urgent', '#Čeština']);
  await userEvent.keyboard('ur');
  await page.getByRole('button', { name: '#Urgent' }).click();
  await expect.element(note).toHaveValue('Call #Urgent  today');
  await expect.poll(() => offered.elements()).toEqual([]);
  await userEvent.keyboard('again');
  await expect.element(note).toHaveValue('Call #Urgent again today');
  expect(sentEvents.at(-1)).toEqual({
    __tpe: 'InputChanged',
    text: 'Call #Urgent again today',
    hashTags: new Set([{ __tpe: 'SimpleHashTag', hashTagId: 'Urgent' }]),
  });

  await page.getByRole('button', { name: 'Add' }).click();
  await expect.element(note).toHaveValue('');
  expect(sentEvents.at(-1)).toEqual({ __tpe: 'SendPressed' });
});
