import { requestLifetimeMs } from '../../core/confirmByPolling';
import { isRefusal, orIfNotFound, type RequestFailure } from '../../core/RequestFailure';
import { retryUntilSettled } from '../../core/retryUntilSettled';
import { makeTakeLatest } from '../../core/takeLatest';
import { startInScope } from '../../core/work';
import { Effect, Exit, Scope, Semaphore } from '../../effect';
import type { Contact } from '../../messages/contact/Contact';
import type { AddressBookId, ContactId } from '../../messages/shared/Ids';
import type { AddressBookRouting } from '../api/AddressBookRouting';
import type { LoggedUserRef } from '../LoggedUser';
import { type ContactKey, contactKey } from './ContactData';
import type { ContactService } from './ContactService';

interface Options {
  readonly routing: Pick<AddressBookRouting, 'monitorContacts' | 'getContact' | 'getContacts'>;
  readonly loggedUser: LoggedUserRef;
  /** The open contacts, except new ones that are not on the server yet. */
  readonly getOpenContacts: () => readonly ContactService[];
  readonly storeContact: (abId: AddressBookId, contact: Contact) => Effect.Effect<unknown>;
  /** Called for a contact that no longer exists on the server. */
  readonly onContactMissing: (service: ContactService) => Effect.Effect<unknown>;
}

const getContactKey = ({ abId, getCurrentId }: ContactService) => contactKey(abId, getCurrentId());

/** Subscribes to the changes of open contacts, and reloads contacts that may have changed before the subscription. */
export const makeContactWatch = ({ routing, loggedUser, getOpenContacts, storeContact, onContactMissing }: Options) => {
  /** The scope of all requests for the current push connection, closed when there is a new one. */
  let scope = Scope.makeUnsafe('parallel');
  let lock = Semaphore.makeUnsafe(1);
  /**
   * The contacts that are subscribed and up to date, with the key used for the subscription. A merge changes the key of
   * a contact, which must then be subscribed again.
   */
  let subscribedKeys: ReadonlyMap<ContactService, ContactKey> = new Map();
  const latest = makeTakeLatest<'anew'>();

  /** Reloads contacts. If a push changes a contact in the meantime, reloads it again, as the response may be stale. */
  const reloadContacts = (services: readonly ContactService[]): Effect.Effect<void, RequestFailure> =>
    Effect.gen(function* () {
      const changed: ContactService[] = [];
      for (const abId of new Set(services.map((service) => service.abId))) {
        const before = services
          .filter((service) => service.abId === abId)
          .map((service) => [service, service.getCurrentId(), service.contact.now()?.contact] as const);
        const ids = [...new Set(before.map(([, id]) => id))];
        // One missing contact may make the whole request fail.
        const activeOrMerged = yield* orIfNotFound(routing.getContacts(abId, 'Merged', ids), []);
        const others = ids.filter((id) => !activeOrMerged.some((contact) => contact.id === id));
        const deactivated = yield* Effect.forEach(others, (id) =>
          orIfNotFound(routing.getContact(id, abId, 'Deactivated'), undefined),
        );
        const found = [...activeOrMerged, ...deactivated.filter((contact) => contact !== undefined)];
        const changedMeanwhile = before.filter(
          ([{ contact }, , contactAtRequest]) => contact.now()?.contact !== contactAtRequest,
        );
        const changedIds = new Set<ContactId>(changedMeanwhile.map(([, id]) => id));
        for (const contact of found) if (!changedIds.has(contact.id)) yield* storeContact(abId, contact);
        const foundIds = new Set(found.map(({ id }) => id));
        for (const [service, id] of before)
          if (!foundIds.has(id) && !changedIds.has(id)) yield* onContactMissing(service);
        changed.push(...changedMeanwhile.map(([service]) => service).filter(({ contact }) => contact.now()));
      }
      if (changed.length > 0) yield* reloadContacts(changed);
    });

  const subscribe = Effect.gen(function* () {
    const { connectionId } = yield* loggedUser.get;
    if (!connectionId) return; // offline: the next connection calls `restart`
    const services = getOpenContacts();
    const wanted = new Map(services.map((service) => [service, getContactKey(service)]));
    const added = services.filter((service) => subscribedKeys.get(service) !== wanted.get(service));
    if (added.length === 0 && wanted.size === subscribedKeys.size) return;
    const contacts = new Map(
      services.map((service) => [getContactKey(service), [service.abId, service.getCurrentId()] as const]),
    );
    yield* routing.monitorContacts(connectionId, { contacts: new Set(contacts.values()) }).pipe(
      Effect.tapError(resubscribeLater),
      // Without a subscription, the contacts are at least up to date now.
      Effect.catch((failure) => (isRefusal(failure) ? Effect.void : Effect.fail(failure))),
    );
    if (added.length > 0) yield* reloadContacts(added);
    subscribedKeys = wanted;
    // Refreshes the lists in the background, so that a list that fails to load does not delay the next subscription.
    for (const { refresh } of added.flatMap(({ notes, history, taskHistory }) => [notes, history, taskHistory])) {
      const again = retryUntilSettled(refresh, 'Unable to refresh the notes, history or tasks of a contact');
      yield* startInScope(scope, again, 'Failed to refresh the notes, history or tasks of a contact');
    }
  });
  const subscribeWithRetry = retryUntilSettled(subscribe, 'Unable to subscribe to open contacts');
  /** Sends one subscription at a time. Otherwise an older one could arrive last and replace the newest. */
  const update = Effect.suspend(() =>
    startInScope(scope, lock.withPermit(subscribeWithRetry), 'Failed to subscribe to open contacts'),
  );

  /**
   * If the response to a subscription is lost, the request may still reach the server and replace a newer subscription.
   * So the app subscribes again when the lost request can no longer arrive.
   */
  const resubscribeLater = ({ reason }: RequestFailure) => {
    const anew = Effect.suspend(() => {
      subscribedKeys = new Map();
      return update;
    });
    const later = latest('anew', Effect.delay(anew, requestLifetimeMs));
    return reason === 'Unanswered' ? startInScope(scope, later, 'Failed to resubscribe to open contacts') : Effect.void;
  };

  const forgetSubscription = Effect.suspend(() => {
    const ended = scope;
    scope = Scope.makeUnsafe('parallel');
    lock = Semaphore.makeUnsafe(1);
    subscribedKeys = new Map();
    return Scope.close(ended, Exit.void);
  });

  return {
    /** Updates the subscription. Call this when contacts are opened, closed or merged. */
    update,
    /** Subscribes again. Call this for each new push connection. */
    restart: Effect.andThen(forgetSubscription, update),
    /** Forgets all subscriptions. Call this when the user logs out or a different user signs in. */
    reset: forgetSubscription,
    reloadContacts,
  };
};
