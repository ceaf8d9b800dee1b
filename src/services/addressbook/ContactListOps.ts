import { changeIn } from '../../core/change';
import { isEmail } from '../../core/isEmail';
import type { Pages } from '../../core/Pages';
import {
  emptyList,
  type ItemOrder,
  isOutdated,
  isReached,
  makeQueryPagingService,
  type PagedList,
  withItem,
  withoutItem,
} from '../../core/QueryPagingService';
import { makeSourceRef, map } from '../../core/SourceRef';
import { Clock, Effect } from '../../effect';
import type { FieldUpdate } from '../../messages/addressbook/FieldUpdate';
import * as PartialContactUpdateSyntax from '../../messages/addressbook/PartialContactUpdateSyntax';
import { normalize, phoneRules } from '../../messages/call/phoneNumbers';
import type { Contact } from '../../messages/contact/Contact';
import type { ContactQuery } from '../../messages/contact/ContactQuery';
import * as ContactQuerySyntax from '../../messages/contact/ContactQuerySyntax';
import * as ContactSyntax from '../../messages/contact/ContactSyntax';
import type { AddressBookId, ContactId, E164 } from '../../messages/shared/Ids';
import type { RegionCode } from '../../messages/shared/RegionCode';
import type { AddressBookRouting } from '../api/AddressBookRouting';
import type { LoggedUserRef } from '../LoggedUser';

type List = PagedList<ContactQuery, Contact>;

/** What a list of contacts shows. */
export interface ContactListData {
  readonly query: ContactQuery;
  readonly pages: Pages;
  /** What is shown was found for another query. */
  readonly isOutdated: boolean;
  readonly content:
    | { readonly __tpe: 'ContactResults'; readonly contacts: readonly Contact[] }
    /** Nobody was found, but the search text itself can make a new contact. */
    | { readonly __tpe: 'PotentialContact'; readonly phoneNumber?: E164; readonly email?: string };
}

const pageSize = 30;
/** So long the loaded contacts are not read again. */
const freshFor = 5 * 60_000;
const contactOrder: ItemOrder<Contact> = { compare: ContactSyntax.orderBySortName, key: ({ id }) => id };
const personsAndGroups: ContactQuery = { ...ContactQuerySyntax.empty, contactType: new Set(['Groups', 'People']) };
/** Everybody to whom a call can go, also who is known by a number only. */
export const callableContacts: ContactQuery = { ...ContactQuerySyntax.empty, isCallable: true };

/** The text as it is searched for: a phone number without its spaces, but for one at the end. */
const searchable = (typed: string) => {
  const text = typed.replace(/\u00a0/g, ' ');
  const packed = text.replace(/ /g, '');
  if (!/^\+?\d+$/.test(packed)) return text;
  return text.endsWith(' ') ? `${packed} ` : packed;
};
/** The list keeps the text as it was typed, since a field shows it. */
const asAsked = (query: ContactQuery): ContactQuery =>
  query.fullText === undefined ? query : { ...query, fullText: searchable(query.fullText) };

const searchFor = (
  { isCallable, includeDeactivated }: ContactQuery,
  typed: string | undefined,
  initial: ContactQuery,
): ContactQuery => ({
  ...(typed === undefined ? initial : { ...ContactQuerySyntax.empty, fullText: typed }),
  ...(isCallable !== undefined && { isCallable }),
  includeDeactivated,
});

const withFlag = (query: ContactQuery, flag: 'isCallable' | 'hasQuelvan', on: boolean): ContactQuery =>
  changeIn(query, flag, () => on || undefined);

export const contentOf = ({ items: contacts, pages, query }: List, region: RegionCode): ContactListData['content'] => {
  const { fullText } = query;
  if (pages.__tpe === 'Complete' && contacts.length === 0 && fullText !== undefined) {
    const phoneNumber = normalize(fullText, region);
    const email = fullText.trim();
    if (phoneNumber || isEmail(email)) {
      return { __tpe: 'PotentialContact', ...(phoneNumber && { phoneNumber }), ...(isEmail(email) && { email }) };
    }
  }
  return { __tpe: 'ContactResults', contacts };
};

/** Keeps the list in step with a changed or new contact. */
export const withPushed = (list: List, contact: Contact): List => {
  const { fullText, ...filters } = asAsked(list.query);
  const isListed = list.items.some(({ id }) => id === contact.id);
  // The server searches in more ways than the app can: what it has found stays.
  const query = fullText === undefined || isListed ? filters : { ...filters, fullText };
  if (!ContactQuerySyntax.matches(contact, query)) return withoutItem(list, contact.id, contactOrder);
  return isListed || isReached(list, contact, contactOrder) ? withItem(list, contact, contactOrder) : list;
};

interface Options {
  readonly abId: AddressBookId;
  readonly loggedUser: LoggedUserRef;
  readonly routing: Pick<AddressBookRouting, 'queryContacts'>;
  /** Whom the list shows before anything is searched for. */
  readonly initial?: ContactQuery | undefined;
}

/** The contacts of an address book as a list that can be searched and filtered. A new query needs `loadMore`. */
export const makeContactListOps = ({ abId, loggedUser, routing, initial = personsAndGroups }: Options) => {
  const list = makeSourceRef<List>(emptyList(initial));
  const now = Effect.map(Clock.currentTimeMillis, (time) => {
    const { connectionId } = loggedUser.now();
    return { time, connectionId };
  });
  /** When, and on which connection, the list was last read from its beginning. */
  let read: Effect.Success<typeof now> = { time: 0, connectionId: undefined };
  const paging = makeQueryPagingService({
    list,
    count: pageSize,
    countAgain: 100,
    ...contactOrder,
    ask: (page) =>
      Effect.gen(function* () {
        if ('query' in page) read = yield* now;
        const answer = yield* routing.queryContacts(
          abId,
          'query' in page ? { ...page, query: asAsked(page.query) } : page,
        );
        if (answer.result.length === 0) yield* Effect.ignore(phoneRules.load); // what was searched for may be a number
        return answer;
      }),
  });
  const updateQuery = paging.query;
  return {
    contactListData: map(
      list.source,
      (data): ContactListData => ({
        query: data.query,
        pages: data.pages,
        isOutdated: isOutdated(data),
        content: contentOf(data, loggedUser.now().regionCode),
      }),
    ),
    /** A contact that is loaded. */
    find: (contactId: ContactId) => list.now().items.find(({ id }) => id === contactId),
    loadMore: paging.nextPage,
    /** Reads the loaded contacts again if others may have changed them: that is not pushed to lists. */
    refresh: Effect.gen(function* () {
      const { pages } = list.now();
      const { time, connectionId } = yield* now;
      const isNew = connectionId !== undefined && connectionId !== read.connectionId;
      if (pages.__tpe === 'Loading') return;
      if (isNew || pages.__tpe === 'Failed' || time - read.time > freshFor) yield* Effect.ignore(paging.refresh);
    }),
    setSearchText: (typed?: string) => updateQuery((query) => searchFor(query, typed, initial)),
    setPeopleFilter: (on: boolean) => updateQuery((query) => ContactQuerySyntax.withContactType(query, on, 'People')),
    setGroupsFilter: (on: boolean) => updateQuery((query) => ContactQuerySyntax.withContactType(query, on, 'Groups')),
    setPlatformUsersOnly: (on: boolean) => updateQuery((query) => withFlag(query, 'hasQuelvan', on)),
    setCallableOnly: (on: boolean) => updateQuery((query) => withFlag(query, 'isCallable', on)),
    setIncludeDeactivated: (on: boolean) =>
      updateQuery((query) => ContactQuerySyntax.withIncludeDeactivated(query, on)),
    /** Shows all that the search finds, or all persons and groups. */
    clearFilter: updateQuery((query) => searchFor({ ...query, includeDeactivated: false }, query.fullText, initial)),
    applyContact: (contact: Contact) => paging.changeItems((data) => withPushed(data, contact)),
    /** For a contact that the server does not have any more. */
    remove: (contactId: ContactId) => paging.changeItems((data) => withoutItem(data, contactId, contactOrder)),
    applyFieldUpdate: (contactId: ContactId, update: FieldUpdate) =>
      paging.changeItems((data) => {
        const contact = data.items.find(({ id }) => id === contactId);
        if (!contact) return data;
        const changed = PartialContactUpdateSyntax.applyTo(update, contact);
        return withPushed(changed.id === contactId ? data : withoutItem(data, contactId, contactOrder), changed);
      }),
  };
};
export type ContactListOps = ReturnType<typeof makeContactListOps>;
