import { change } from '../../core/change';
import { compareIds } from '../../core/Id';
import { makeBatcher } from '../../core/makeBatcher';
import { makeQueryPagingService } from '../../core/QueryPagingService';
import { hasServiceResponded, retryUntilSettled } from '../../core/retryUntilSettled';
import type { SourceRef } from '../../core/SourceRef';
import { Effect } from '../../effect';
import type { ContactHistoryEntry } from '../../messages/addressbook/ContactHistoryEntry';
import type { ContactUpdate } from '../../messages/addressbook/ContactUpdate';
import type { Contact } from '../../messages/contact/Contact';
import * as ContactSyntax from '../../messages/contact/ContactSyntax';
import type { ContactId } from '../../messages/shared/Ids';
import type { AddressBookRouting } from '../api/AddressBookRouting';
import type { ContactRef, HistoryData } from './ContactData';

interface Options extends ContactRef {
  readonly history: SourceRef<HistoryData>;
  readonly routing: Pick<AddressBookRouting, 'contactUpdateHistory' | 'getContact' | 'getContacts'>;
}

/** False if a nameless contact only switched between phone number and e-mail, which means nothing to users. */
const isRelevantEntry = ([, what]: ContactHistoryEntry) => {
  const update = 'R' in what ? what.R : undefined;
  return !(
    update?.__tpe === 'UpdateContactType' &&
    update.current?.__tpe === 'Anonymous' &&
    update.next.__tpe === 'Anonymous'
  );
};

/** The change history of one open contact, oldest first. */
export const makeHistoryOps = ({ history, abId, getCurrentId, routing }: Options) => {
  /** Loads contacts. After an error response, loads each alone, so that one broken contact does not hide the rest. */
  const loadContacts = (ids: readonly ContactId[], include: 'Merged' | 'plain'): Effect.Effect<readonly Contact[]> => {
    const wanted = [...new Set(ids)];
    if (wanted.length === 0) return Effect.succeed([]);
    return Effect.catch(routing.getContacts(abId, include, wanted), (failure) =>
      wanted.length > 1 && hasServiceResponded(failure)
        ? Effect.map(
            Effect.forEach(wanted, (id) => loadContacts([id], include), { concurrency: 4 }),
            (each) => each.flat(),
          )
        : Effect.succeed([]),
    );
  };

  /** Adds the names of other contacts to a change, which has only their ids. Omits names that cannot be loaded. */
  const withNames = (
    update: ContactUpdate,
    related: Effect.Effect<readonly Contact[]>,
  ): Effect.Effect<ContactUpdate> => {
    switch (update.__tpe) {
      case 'Merge':
        return Effect.map(loadContacts([update.target, ...update.contacts], 'Merged'), (found) => {
          const target = found.find(({ id }) => id === update.target);
          return change(update, {
            displayContacts: found
              .filter((contact) => contact !== target)
              .map(
                (contact) =>
                  [ContactSyntax.displayName(contact), contact.deactivated ? undefined : contact.id] as const,
              ),
            displayTarget: target && ContactSyntax.displayName(target),
          });
        });
      case 'Split': {
        const other = update.contactId === getCurrentId() ? update.from : update.contactId;
        return Effect.map(
          Effect.orElseSucceed(routing.getContact(other, abId, 'plain'), () => undefined),
          (found) => change(update, { label: found && ContactSyntax.displayName(found) }),
        );
      }
      case 'UpdateContactRelation':
        return Effect.map(related, (found) => {
          const labels = (ids: ReadonlySet<ContactId>) =>
            found
              .filter(({ id }) => ids.has(id))
              .map((contact) => [ContactSyntax.displayName(contact), contact.id] as const);
          return { ...update, removeLabels: labels(update.remove), addLabels: labels(update.add) };
        });
      default:
        return Effect.succeed(update);
    }
  };

  const paging = makeQueryPagingService({
    list: history,
    pageSize: 50,
    reverse: true,
    compare: (a, b) => compareIds(a[0], b[0]),
    key: ([id]) => id,
    requestPage: (query) =>
      Effect.gen(function* () {
        const page = yield* routing.contactUpdateHistory(getCurrentId(), abId, query);
        const entries = page.result.filter(isRelevantEntry);
        // An organisation may have many entries about members, so all names for them are loaded in one request.
        const relatedIds = entries.flatMap(([, what]) =>
          'R' in what && what.R.__tpe === 'UpdateContactRelation' ? [...what.R.remove, ...what.R.add] : [],
        );
        const related = yield* Effect.cached(loadContacts(relatedIds, 'plain'));
        const result = yield* Effect.forEach(
          entries,
          ([id, what, by]): Effect.Effect<ContactHistoryEntry> =>
            'R' in what
              ? Effect.map(withNames(what.R, related), (R) => [id, { R }, by])
              : Effect.succeed([id, what, by]),
          { concurrency: 4 },
        );
        return { ...page, result };
      }),
  });

  return {
    loadMore: paging.nextPage,
    refresh: paging.refresh,
    /** Reloads the history, because push messages lack its entries. Changes during a reload cause one more reload. */
    reloadAfterUpdate: makeBatcher(() =>
      retryUntilSettled(paging.refresh, 'Unable to refresh the history of a contact'),
    ),
  };
};
