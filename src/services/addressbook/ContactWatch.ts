import { makeLatestOnly } from '../../core/latestOnly';
import { timeToArrive } from '../../core/orFound';
import type { RequestFailure } from '../../core/RequestFailure';
import { untilAnswered } from '../../core/untilAnswered';
import { startIn } from '../../core/work';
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
  readonly opened: () => readonly ContactService[];
  /** Stores a reloaded contact. */
  readonly take: (abId: AddressBookId, contact: Contact) => Effect.Effect<unknown>;
  /** Called for a contact that no longer exists on the server. */
  readonly lose: (service: ContactService) => Effect.Effect<unknown>;
}

const keyOf = ({ abId, idNow }: ContactService) => contactKey(abId, idNow());

/** Returns `none` if the server refuses a request because a contact no longer exists, instead of leaving it out. */
const unlessGone = <A>(request: Effect.Effect<A, RequestFailure>, none: A) =>
  Effect.catch(request, (failure) => (failure.reason === 'Overtaken' ? Effect.succeed(none) : Effect.fail(failure)));

/** Subscribes to the changes of open contacts, and reloads contacts that may have changed before the subscription. */
export const makeContactWatch = ({ routing, loggedUser, opened, take, lose }: Options) => {
  /** The scope of all requests for the current push connection, closed when there is a new one. */
  let scope = Scope.makeUnsafe('parallel');
  let lock = Semaphore.makeUnsafe(1);
  /** The subscribed contacts that are up to date, each with the key that was subscribed. A merge changes that key. */
  let watched: ReadonlyMap<ContactService, ContactKey> = new Map();
  const latest = makeLatestOnly<'anew'>();

  /** Reloads contacts. One that is changed by a push meanwhile is requested again, since the response may be stale. */
  const reread = (services: readonly ContactService[]): Effect.Effect<void, RequestFailure> =>
    Effect.gen(function* () {
      const changed: ContactService[] = [];
      for (const abId of new Set(services.map((service) => service.abId))) {
        const before = services
          .filter((service) => service.abId === abId)
          .map((service) => [service, service.idNow(), service.contact.now()?.contact] as const);
        const ids = [...new Set(before.map(([, id]) => id))];
        const active = yield* unlessGone(routing.getContacts(abId, 'Merged', ids), []);
        const others = ids.filter((id) => !active.some((contact) => contact.id === id));
        const deactivated = yield* Effect.forEach(others, (id) =>
          unlessGone(routing.getContact(id, abId, 'Deactivated'), undefined),
        );
        const found = [...active, ...deactivated.filter((contact) => contact !== undefined)];
        const late = before.filter(([{ contact }, , asked]) => contact.now()?.contact !== asked);
        const isLate = new Set<ContactId>(late.map(([, id]) => id));
        for (const contact of found) if (!isLate.has(contact.id)) yield* take(abId, contact);
        const isFound = new Set(found.map(({ id }) => id));
        for (const [service, id] of before) if (!isFound.has(id) && !isLate.has(id)) yield* lose(service);
        changed.push(...late.map(([service]) => service).filter(({ contact }) => contact.now()));
      }
      if (changed.length > 0) yield* reread(changed);
    });

  const tell = Effect.gen(function* () {
    const { connectionId } = yield* loggedUser.get;
    if (!connectionId) return; // `restart` follows with the next connection
    const services = opened();
    const wanted = new Map(services.map((service) => [service, keyOf(service)]));
    const added = services.filter((service) => watched.get(service) !== wanted.get(service));
    if (added.length === 0 && wanted.size === watched.size) return;
    const contacts = new Map(services.map((service) => [keyOf(service), [service.abId, service.idNow()] as const]));
    yield* Effect.tapError(routing.monitorContacts(connectionId, { contacts: new Set(contacts.values()) }), tellAgain);
    if (added.length > 0) yield* reread(added);
    watched = wanted;
    // In the background, so that a list that fails to load does not delay the next subscription.
    for (const { refresh } of added.flatMap(({ notes, history, taskHistory }) => [notes, history, taskHistory])) {
      const again = untilAnswered(refresh, 'Unable to read a list of a contact again');
      yield* startIn(scope, again, 'Failed to read a list of a contact again');
    }
  });
  const untilTold = untilAnswered(tell, 'Unable to follow the opened contacts');
  /** Sends one subscription at a time. Otherwise an older one could arrive last and replace the newest. */
  const update = Effect.suspend(() => startIn(scope, lock.withPermit(untilTold), 'Failed to follow contacts'));

  /**
   * A subscription whose response was lost may still arrive and replace a newer one. So the newest is sent again once
   * the lost one can no longer arrive.
   */
  const tellAgain = ({ reason }: RequestFailure) => {
    const anew = Effect.suspend(() => {
      watched = new Map();
      return update;
    });
    const later = latest('anew', Effect.delay(anew, timeToArrive));
    return reason === 'Unanswered' ? startIn(scope, later, 'Failed to follow contacts anew') : Effect.void;
  };

  const forget = Effect.suspend(() => {
    const ended = scope;
    scope = Scope.makeUnsafe('parallel');
    lock = Semaphore.makeUnsafe(1);
    watched = new Map();
    return Scope.close(ended, Exit.void);
  });

  return {
    /** Updates the subscription. Call it when contacts are opened, closed or merged. */
    update,
    /** Subscribes again. Call it for each new push connection. */
    restart: Effect.andThen(forget, update),
    /** Forgets all subscriptions. Call it when another user signs in. */
    reset: forget,
    reread,
  };
};
