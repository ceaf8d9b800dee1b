import { mapEffect, type Source } from '../../core/SourceRef';
import { Effect } from '../../effect';
import type { AddressBookId } from '../../messages/shared/Ids';
import type { ContactListData, ContactListOps } from '../../services/addressbook/ContactListOps';
import type { MobileRuntime } from '../../services/MobileRuntime';
import type { Session } from '../../session/Session';
import type { Action } from '../../ui/framework/component';
import { type ContactListDataMobile, fromListData } from './ContactListDataMobile';

/** The contact list of the address book, of the contact picker or of a call transfer. Each has a search of its own. */
export type ListName = 'contactList' | 'searchList' | 'transferList';
/** Which contact list a screen shows. */
export interface ShownList {
  readonly list: ListName;
  readonly addressBookId: AddressBookId;
}

export const listData = ({ addressBook }: MobileRuntime, shown: ShownList): Source<ContactListData> => ({
  subscribe: Effect.flatMap(
    addressBook[shown.list](shown.addressBookId),
    ({ contactListData }) => contactListData.subscribe,
  ),
});
export const listRows = (runtime: MobileRuntime, shown: ShownList): Source<ContactListDataMobile> =>
  mapEffect(listData(runtime, shown), fromListData);

export const listOf = ({ runtime, state }: Session, list: ListName) =>
  runtime.addressBook[list](state.now().addressBook.addressBookId);

export const dataOf = ({ contactListData }: ContactListOps): Effect.Effect<ContactListData> =>
  Effect.flatMap(contactListData.subscribe, ({ next }) => next);

/** Clears the search of a contact list and starts loading the contacts. Called before the list's screen opens. */
export const openList = (session: Session, name: ListName) =>
  Effect.gen(function* () {
    const list = yield* listOf(session, name);
    yield* list.setSearchText();
    yield* session.run(list.loadMore, 'Failed to load contacts');
  });

export type ContactListEvent =
  | { readonly __tpe: 'Searched'; readonly text?: string }
  | { readonly __tpe: 'MoreWanted' }
  /** The list has become visible again, or the app has reconnected while the list was visible. */
  | { readonly __tpe: 'ShownAgain' };

export const onContactListEvent = (session: Session, name: ListName, event: ContactListEvent): Action =>
  Effect.flatMap(listOf(session, name), (list) => {
    switch (event.__tpe) {
      case 'Searched':
        return Effect.andThen(list.setSearchText(event.text), list.loadMore);
      case 'MoreWanted':
        return list.loadMore;
      case 'ShownAgain':
        return list.refresh;
    }
  });
