import { expect, test } from 'vitest';
import { Effect } from '../../effect';
import type { Contact } from '../../messages/contact/Contact';
import { groupByInitial } from './groupByInitial';

const group = (name: string) => ({ tpe: { __tpe: 'Group', name } }) as Contact;

test('groups contacts by initial, ignoring accents, and keeps their order within each group', async () => {
  const [etienne, none, adam, eva, smile] = ['Étienne', '', 'Adam', 'Eva', '😀'].map(group);
  const groups = await Effect.runPromise(groupByInitial([etienne!, none!, adam!, eva!, smile!]));
  expect([...groups]).toEqual([
    ['e', [etienne, eva]],
    [' ', [none]],
    ['a', [adam]],
    ['😀', [smile]],
  ]);
});
