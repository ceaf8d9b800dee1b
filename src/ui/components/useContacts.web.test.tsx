import { useState } from 'react';
import { flushSync } from 'react-dom';
import { expect, test, vi } from 'vitest';
import { mountInSession } from '../../../test/inSession';
import { Effect } from '../../effect';
import { blankContact } from '../../messages/contact/ContactSyntax';
import type { AddressBookId, ContactId, CxId } from '../../messages/shared/Ids';
import { Shown } from '../framework/useSessionState';
import { type Contacts, useContacts } from './useContacts';

const [eva, nobody] = ['eva', 'nobody'] as [ContactId, ContactId];

const drawn: (Contacts | undefined)[] = [];
const Customers = () => {
  drawn.push(useContacts('book' as AddressBookId, [eva, nobody]));
  return null;
};
let show: (shown: boolean) => void;
const Screen = () => {
  const [shown, setShown] = useState(true);
  show = setShown;
  return (
    <Shown value={shown}>
      <Customers />
    </Shown>
  );
};

test('who comes back has the very same customers, unless one has changed meanwhile', async () => {
  let firstName = 'Eva';
  const answer = () => [{ ...blankContact(eva), tpe: { __tpe: 'Person', firstName } }];
  const getContacts = vi.fn(() => Effect.sync(answer));
  const state = { connectionId: 'one' as CxId };
  mountInSession(<Screen />, { state, runtime: { addressBook: { getContacts } as never } });
  const name = () => drawn.at(-1)?.get(eva)?.tpe;
  await vi.waitFor(() => expect(name()).toMatchObject({ firstName }));
  for (const now of ['Eva', 'Ewa']) {
    firstName = now;
    for (const shown of [false, true]) flushSync(() => show(shown));
    await new Promise(requestAnimationFrame);
    await vi.waitFor(() => expect(name()).toMatchObject({ firstName }));
  }
  expect(getContacts).toHaveBeenCalledTimes(3);
  expect(new Set(drawn).size, 'none yet, Eva, Ewa').toBe(3);
});
