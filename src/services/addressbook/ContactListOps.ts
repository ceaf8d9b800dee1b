import { changeField } from '../../core/change';
import { isEmail } from '../../core/isEmail';
import type { PagesState } from '../../core/Pages';
import {
  emptyList,
  type ItemOrder,
  isOutdated,
  makeQueryPagingService,
  type PagedList,
  withoutItem,
  withPushedItem,
} from '../../core/QueryPagingService';
import { makeSourceRef, map } from '../../core/SourceRef';
import { Clock, Effect } from '../../effect';
import { normalize, phoneNumberRules } from '../../messages/call/phoneNumbers';
import type { Contact } from '../../messages/contact/Contact';
import type { ContactQuery } from '../../messages/contact/ContactQuery';
import * as ContactQuerySyntax from '../../messages/contact/ContactQuerySyntax';
import * as ContactSyntax from '../../messages/contact/ContactSyntax';
import type { AddressBookId, ContactId, E164 } from '../../messages/shared/Ids';
import type { RegionCode } from '../../messages/shared/RegionCode';
import type { AddressBookRouting } from '../api/AddressBookRouting';
import type { LoggedUserRef } from '../LoggedUser';

type List = PagedList<ContactQuery, Contact>;

/** The state of a contact list, as screens show it. */
export interface ContactListData {
  readonly query: ContactQuery;
  readonly pages: PagesState;
  /** The content still belongs to the previous query. */
  readonly isOutdated: boolean;
  readonly content:
    | { readonly __tpe: 'ContactResults'; readonly contacts: readonly Contact[] }
    /** No contact was found, but one can be created from the search text: a phone number or an e-mail. */
    | { readonly __tpe: 'PotentialContact'; readonly phoneNumber?: E164; readonly email?: string };
}

const pageSize = 30;
/** How long loaded contacts count as up to date, in milliseconds. */
const maxAgeMs = 5 * 60_000;
const contactOrder: ItemOrder<Contact> = { compare: ContactSyntax.orderBySortName, key: ({ id }) => id };
const personsAndGroups: ContactQuery = { ...ContactQuerySyntax.empty, contactType: new Set(['Groups', 'People']) };
/** All contacts that can be called, including those with a phone number but no name. */
export const callableContacts: ContactQuery = { ...ContactQuerySyntax.empty, isCallable: true };

/** Prepares the search text for the server: removes the spaces in a phone number, but keeps one at the end. */
const toSearchText = (typed: string) => {
  const text = typed.replace(/\u00a0/g, ' ');
  const packed = text.replace(/ /g, '');
  if (!/^\+?\d+$/.test(packed)) return text;
  return text.endsWith(' ') ? `${packed} ` : packed;
};
/** The query as sent to the server. The list keeps the text as typed, because the search field shows it. */
const toServerQuery = (query: ContactQuery): ContactQuery =>
  query.fullText === undefined ? query : { ...query, fullText: toSearchText(query.fullText) };

const makeSearchQuery = (
  { isCallable, includeDeactivated }: ContactQuery,
  typed: string | undefined,
  initial: ContactQuery,
): ContactQuery => ({
  ...(typed === undefined ? initial : { ...ContactQuerySyntax.empty, fullText: typed }),
  ...(isCallable !== undefined && { isCallable }),
  includeDeactivated,
});

const withFlag = (query: ContactQuery, flag: 'isCallable' | 'hasQuelvan', on: boolean): ContactQuery =>
  changeField(query, flag, () => on || undefined);

export const toListContent = (
  { items: contacts, pages, query }: List,
  region: RegionCode,
): ContactListData['content'] => {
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

/** Adds, moves, updates or removes a pushed contact, depending on whether it matches the query. */
export const applyPushedContact = (list: List, contact: Contact): List => {
  const query = toServerQuery(list.query);
  // The server's text search finds more than the app's, so a listed contact stays as long as it matches the filters.
  const { fullText: _, ...filters } = query;
  if (!ContactQuerySyntax.matches(contact, filters)) return withoutItem(list, contact.id, contactOrder);
  return withPushedItem(list, contact, contactOrder, ContactQuerySyntax.matches(contact, query));
};

interface Options {
  readonly abId: AddressBookId;
  readonly loggedUser: LoggedUserRef;
  readonly routing: Pick<AddressBookRouting, 'queryContacts'>;
  /** The query while the user has set neither a search text nor a filter. */
  readonly initial?: ContactQuery | undefined;
}

/** The contacts of an address book, with search and filters. Call `loadMore` after changing the search or a filter. */
export const makeContactListOps = ({ abId, loggedUser, routing, initial = personsAndGroups }: Options) => {
  const list = makeSourceRef<List>(emptyList(initial));
  const timeAndConnection = Effect.map(Clock.currentTimeMillis, (time) => {
    const { connectionId } = loggedUser.now();
    return { time, connectionId };
  });
  /** When, and on which push connection, the first page was last requested. */
  let lastLoad: Effect.Success<typeof timeAndConnection> = { time: 0, connectionId: undefined };
  const paging = makeQueryPagingService({
    list,
    pageSize,
    ...contactOrder,
    requestPage: (page) =>
      Effect.gen(function* () {
        if ('query' in page) lastLoad = yield* timeAndConnection;
        const found = yield* routing.queryContacts(
          abId,
          'query' in page ? { ...page, query: toServerQuery(page.query) } : page,
        );
        // If nothing is found for a phone number, the list offers a new contact. These rules recognize phone numbers.
        if (found.result.length === 0) yield* Effect.ignore(phoneNumberRules.load);
        return found;
      }),
  });
  const updateQuery = paging.restart;
  return {
    contactListData: map(
      list.source,
      (data): ContactListData => ({
        query: data.query,
        pages: data.pages,
        isOutdated: isOutdated(data),
        content: toListContent(data, loggedUser.now().regionCode),
      }),
    ),
    findLoaded: (contactId: ContactId) => list.now().items.find(({ id }) => id === contactId),
    loadMore: paging.nextPage,
    /** Reloads the contacts if they may be out of date, because push messages update only open contacts. */
    refreshIfNeeded: Effect.gen(function* () {
      const { pages } = list.now();
      const { time, connectionId } = yield* timeAndConnection;
      const isNewConnection = connectionId !== undefined && connectionId !== lastLoad.connectionId;
      if (pages.__tpe === 'Loading') return;
      if (isNewConnection || pages.__tpe === 'Failed' || time - lastLoad.time > maxAgeMs)
        yield* Effect.ignore(paging.refresh);
    }),
    setSearchText: (typed?: string) => updateQuery((query) => makeSearchQuery(query, typed, initial)),
    setPeopleFilter: (on: boolean) => updateQuery((query) => ContactQuerySyntax.withContactType(query, on, 'People')),
    setGroupsFilter: (on: boolean) => updateQuery((query) => ContactQuerySyntax.withContactType(query, on, 'Groups')),
    setPlatformUsersOnly: (on: boolean) => updateQuery((query) => withFlag(query, 'hasQuelvan', on)),
    setCallableOnly: (on: boolean) => updateQuery((query) => withFlag(query, 'isCallable', on)),
    setIncludeDeactivated: (on: boolean) =>
      updateQuery((query) => ContactQuerySyntax.withIncludeDeactivated(query, on)),
    /** Resets the filters, except `isCallable`, and keeps the search text. */
    clearFilter: updateQuery((query) =>
      makeSearchQuery({ ...query, includeDeactivated: false }, query.fullText, initial),
    ),
    applyContact: (contact: Contact) => paging.changeItems((data) => applyPushedContact(data, contact)),
    /** Removes a contact that no longer exists on the server. */
    remove: (contactId: ContactId) => paging.changeItems((data) => withoutItem(data, contactId, contactOrder)),
  };
};
export type ContactListOps = ReturnType<typeof makeContactListOps>;
