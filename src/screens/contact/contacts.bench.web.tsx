import { useState } from 'react';
import { flushSync } from 'react-dom';
import { View } from 'react-native';
import { beforeAll } from 'vitest';
import { compareTimes } from '../../../test/bench';
import { mountInSession } from '../../../test/inSession';
import { PlainList } from '../../../test/PlainList';
import { makeScrollStep, measureStepWorkMs, waitForPaint } from '../../../test/pageWork';
import { Effect } from '../../effect';
import type { Contact } from '../../messages/contact/Contact';
import * as ContactSyntax from '../../messages/contact/ContactSyntax';
import type { AddressBookId, ContactId } from '../../messages/shared/Ids';
import { makeContactListOps } from '../../services/addressbook/ContactListOps';
import { makeLoggedUser } from '../../services/LoggedUser';
import { addressBookScreen } from './AddressBookScreen';

const contacts = Array.from(
  { length: 10_000 },
  (_, i): Contact => ({
    ...ContactSyntax.blankContact(`${i}` as ContactId),
    tpe: { __tpe: 'Person', firstName: `Jan ${i % 97}`, lastName: `Novák ${(i * 7919) % 10_000}` },
    phoneNumbers: [{ tpe: { __tpe: 'Mobile' }, phone: `+4207771${String(i).padStart(5, '0')}` }],
  }),
).sort(ContactSyntax.orderBySortName);
const findByName = (text = '') => contacts.filter((contact) => ContactSyntax.displayName(contact).includes(text));

/** A contact list whose service responds immediately, with all matches on one page. */
const list = makeContactListOps({
  abId: 'company' as AddressBookId,
  loggedUser: makeLoggedUser(),
  routing: {
    queryContacts: (_, page) =>
      Effect.succeed({ result: findByName('query' in page ? page.query.fullText : undefined) }),
  },
});
const search = (text?: string) => Effect.runPromise(Effect.andThen(list.setSearchText(text), list.loadMore));

let searchPlain = (_text?: string) => {};
const PlainContacts = () => {
  const [found, setFound] = useState(contacts);
  searchPlain = (text) => flushSync(() => setFound(findByName(text)));
  return (
    <PlainList
      rows={found}
      renderRow={(contact) => (
        <button key={contact.id} type="button" style={{ display: 'block', height: 48, width: '100%' }}>
          {ContactSyntax.displayName(contact)}
        </button>
      )}
    />
  );
};

const untilPainted = async (id: string, contact: Contact) => {
  do await waitForPaint();
  while (!document.getElementById(id)?.textContent?.includes(ContactSyntax.displayName(contact)));
};

const { screen: Screen } = addressBookScreen;
beforeAll(async () => {
  mountInSession(
    <>
      <View id="app" style={{ width: 390 }}>
        <Screen route={{ __tpe: 'AddressBook' }} />
      </View>
      <div id="plain" style={{ width: 390, contain: 'strict' }}>
        <PlainContacts />
      </div>
    </>,
    { runtime: { navigator: { leadsTo: () => true }, addressBook: { contactList: () => Effect.succeed(list) } } },
  );
  await search();
  await untilPainted('app', contacts[0]!);
});

/** Searches for two contacts in turn, and clears the search after each. Waits until each list is painted. */
const makeSearch = (id: string, by: (text?: string) => unknown) => async () => {
  for (const contact of [contacts[4711]!, contacts[42]!]) {
    await by(ContactSyntax.displayName(contact));
    await untilPainted(id, contact);
    await by();
    await untilPainted(id, contacts[0]!);
  }
};
compareTimes(
  'Searching for two contacts among 10,000, compared to a plain list',
  makeSearch('app', search),
  makeSearch('plain', (text) => searchPlain(text)),
  { rounds: 10 },
);
const [scrollOurs, scrollPlain] = [makeScrollStep('#app'), makeScrollStep('#plain')];
compareTimes(
  'Scrolling through 10,000 contacts, compared to a plain list',
  () => measureStepWorkMs(scrollOurs),
  () => measureStepWorkMs(scrollPlain),
  { rounds: 5 },
);
