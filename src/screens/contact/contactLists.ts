import { mapEffect, type Source } from '../../core/SourceRef';
import { Effect } from '../../effect';
import type { AddressBookId } from '../../messages/shared/Ids';
import type { ContactListData, ContactListOps } from '../../services/addressbook/ContactListOps';
import type { MobileRuntime } from '../../services/MobileRuntime';
import type { Session } from '../../session/Session';
import type { Action } from '../../ui/framework/component';
import { type ContactListDataMobile, fromListData } from './ContactListDataMobile';

/** The contact lists of the address book, the contact picker and the call transfer. Each list has its own search. */
export type ContactListName = 'contactList' | 'searchList' | 'transferList';

export interface ContactListKey {
  readonly list: ContactListName;
  readonly addressBookId: AddressBookId;
}

export const getContactListSource = (
  { addressBook }: MobileRuntime,
  listKey: ContactListKey,
): Source<ContactListData> => ({
  subscribe: Effect.flatMap(
    addressBook[listKey.list](listKey.addressBookId),
    ({ contactListData }) => contactListData.subscribe,
  ),
});
export const getContactRowsSource = (runtime: MobileRuntime, listKey: ContactListKey): Source<ContactListDataMobile> =>
  mapEffect(getContactListSource(runtime, listKey), fromListData);

export const getContactList = ({ runtime, state }: Session, list: ContactListName) =>
  runtime.addressBook[list](state.now().addressBook.addressBookId);

export const getContactListData = ({ contactListData }: ContactListOps): Effect.Effect<ContactListData> =>
  Effect.flatMap(contactListData.subscribe, ({ next }) => next);

/** Clears the search of a contact list and starts loading the contacts. Called before the list's screen opens. */
export const prepareContactList = (session: Session, name: ContactListName) =>
  Effect.gen(function* () {
    const list = yield* getContactList(session, name);
    yield* list.setSearchText();
    yield* session.run(list.loadMore, 'Failed to load contacts');
  });

export type ContactListEvent =
  | { readonly __tpe: 'Searched'; readonly text?: string }
  | { readonly __tpe: 'MoreWanted' }
  /** The list has become visible, or the connection has changed while it was visible. */
  | { readonly __tpe: 'ListShown' };

export const onContactListEvent = (session: Session, name: ContactListName, event: ContactListEvent): Action =>
  Effect.flatMap(getContactList(session, name), (list) => {
    switch (event.__tpe) {
      case 'Searched':
        return Effect.andThen(list.setSearchText(event.text), list.loadMore);
      case 'MoreWanted':
        return list.loadMore;
      case 'ListShown':
        return list.refreshIfNeeded;
    }
  });
