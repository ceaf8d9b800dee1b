import { useState } from 'react';
import { flushSync } from 'react-dom';
import { Text } from 'react-native';
import { expect, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import { mountInSession } from '../../../test/inSession';
import { mount } from '../../../test/mount';
import { silenceConsole } from '../../../test/silenceConsole';
import { Effect } from '../../effect';
import * as ContactSyntax from '../../messages/contact/ContactSyntax';
import type { AddressBookId, ContactId, CxId } from '../../messages/shared/Ids';
import { CurrentSession, VisibleContext } from '../framework/useSessionState';
import { type Contacts, useContacts } from './useContacts';

silenceConsole();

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
    <VisibleContext value={shown}>
      <Customers />
    </VisibleContext>
  );
};

test('returns the same map after the user comes back, unless a contact has changed', async () => {
  let firstName = 'Eva';
  const answer = () => [{ ...ContactSyntax.blankContact(eva), tpe: { __tpe: 'Person', firstName } }];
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

const Names = ({ ids }: { readonly ids: string }) => {
  const contacts = useContacts('book' as AddressBookId, ids.split(' ') as ContactId[]);
  return (
    <Text>{[...(contacts ?? [])].map(([, contact]) => contact && ContactSyntax.displayName(contact)).join()}</Text>
  );
};

test('loads the other contacts if one fails to load, and returns cached contacts without waiting', async () => {
  let broken = /Broken/;
  const getContacts = (_: AddressBookId, ids: readonly string[]) =>
    broken.test(ids.join())
      ? Effect.fail({ reason: 'Broken', message: '' })
      : Effect.succeed(
          ids.map((id) => ({ ...ContactSyntax.blankContact(id as ContactId), tpe: { __tpe: 'Group', name: id } })),
        );
  const session = mountInSession(<Names ids="Allegro Broken Louka" />, { runtime: { addressBook: { getContacts } } });
  await expect.element(page.getByText('Allegro,Louka')).toBeVisible();

  broken = /./;
  mount(
    <CurrentSession value={session}>
      <Names ids="Louka Allegro" />
    </CurrentSession>,
  );
  await expect.element(page.getByText('Louka,Allegro')).toBeVisible();
});
