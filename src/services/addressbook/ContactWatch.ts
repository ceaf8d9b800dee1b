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
  /** The opened contacts that the server has. */
  readonly opened: () => readonly ContactService[];
  /** Takes over a contact as the server has it. */
  readonly take: (abId: AddressBookId, contact: Contact) => Effect.Effect<unknown>;
  /** For a contact that the server does not have any more. */
  readonly lose: (service: ContactService) => Effect.Effect<unknown>;
}

const keyOf = ({ abId, idNow }: ContactService) => contactKey(abId, idNow());

/** Whom the server does not know may be missing from its answer, or be the reason why it refuses. */
const unlessGone = <A>(request: Effect.Effect<A, RequestFailure>, none: A) =>
  Effect.catch(request, (failure) => (failure.reason === 'Overtaken' ? Effect.succeed(none) : Effect.fail(failure)));

/** Lets the server push the changes of the opened contacts, and reads again what it may have changed before. */
export const makeContactWatch = ({ routing, loggedUser, opened, take, lose }: Options) => {
  /** Ends with the connection: what was asked for one before does not matter any more. */
  let scope = Scope.makeUnsafe('parallel');
  let lock = Semaphore.makeUnsafe(1);
  /** Those whose changes the server pushes and that were read since it does, as the contacts that they were then. */
  let watched: ReadonlyMap<ContactService, ContactKey> = new Map();
  const latest = makeLatestOnly<'anew'>();

  /** The answer for a contact that changes meanwhile may be old. */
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
    if (!connectionId) return; // the next one begins anew
    const services = opened();
    const wanted = new Map(services.map((service) => [service, keyOf(service)]));
    const added = services.filter((service) => watched.get(service) !== wanted.get(service));
    if (added.length === 0 && wanted.size === watched.size) return;
    const contacts = new Map(services.map((service) => [keyOf(service), [service.abId, service.idNow()] as const]));
    yield* Effect.tapError(routing.monitorContacts(connectionId, { contacts: new Set(contacts.values()) }), tellAgain);
    if (added.length > 0) yield* reread(added);
    watched = wanted;
    // Nothing else waits for a list that does not come.
    for (const { refresh } of added.flatMap(({ notes, history, taskHistory }) => [notes, history, taskHistory])) {
      const again = untilAnswered(refresh, 'Unable to read a list of a contact again');
      yield* startIn(scope, again, 'Failed to read a list of a contact again');
    }
  });
  const untilTold = untilAnswered(tell, 'Unable to follow the opened contacts');
  /** One request at a time, lest an older one arrives last. */
  const update = Effect.suspend(() => startIn(scope, lock.withPermit(untilTold), 'Failed to follow contacts'));

  /** Without an answer, this list may yet arrive, after newer ones. So the newest is told once more when it cannot. */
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
    /** For when other contacts are open. */
    update,
    /** For a new push connection. */
    restart: Effect.andThen(forget, update),
    /** For the moment at which somebody else signs in. */
    reset: forget,
    reread,
  };
};
