import { change } from '../../core/change';
import { confirmByPolling, getRequestExpiry, pollUntilFound } from '../../core/confirmByPolling';
import { timestampMillis } from '../../core/Id';
import { isDeepEqual } from '../../core/isDeepEqual';
import { type FailureReason, isRefusal, type RequestFailure } from '../../core/RequestFailure';
import type { SourceRef } from '../../core/SourceRef';
import { Effect, Result } from '../../effect';
import { phoneNumberRules } from '../../messages/call/phoneNumbers';
import type { Contact } from '../../messages/contact/Contact';
import * as ContactQuerySyntax from '../../messages/contact/ContactQuerySyntax';
import * as ContactTypeSyntax from '../../messages/contact/ContactTypeSyntax';
import type { CreateContact } from '../../messages/contact/CreateContact';
import type { AddressBookRouting } from '../api/AddressBookRouting';
import { type LoggedUserRef, serverNow } from '../LoggedUser';
import * as UnsentMessagesSyntax from '../outbox/UnsentMessagesSyntax';
import { type ContactData, type ContactRef, withEditState } from './ContactData';
import * as EditState from './EditState';
import type { OrderedSequence } from './OrderedSequence';
import * as Sequence from './OrderedSequence';

type Edit = EditState.EditState;

interface Options extends ContactRef {
  readonly contact: SourceRef<ContactData | undefined>;
  readonly loggedUser: LoggedUserRef;
  readonly routing: Pick<AddressBookRouting, 'createContact' | 'queryContacts' | 'updateContact'>;
  readonly reloadContact: Effect.Effect<void, RequestFailure>;
  /** Updates the saved contact in the contact list at once, because the push message may be late. */
  readonly showSaved: (contact: Contact) => Effect.Effect<void>;
}

const notCreated: RequestFailure = { reason: 'Broken', message: 'Unexpected failure while creating contact' };
const withFailure = (edit: Edit, failure: RequestFailure): Edit => ({
  ...edit,
  progress: { __tpe: 'Failed', failure },
});

const createRequest = ({ phoneNumbers, emails, ...contact }: Contact): CreateContact => ({
  ...contact,
  phoneNumbers: phoneNumbers.map(({ tpe, phone }) => [tpe, phone]),
  emails: emails.map(({ tpe, email }) => [tpe, email]),
});

const valueAt = <A>({ entries }: OrderedSequence<A>, key: number) => entries.find((entry) => entry.key === key)?.value;
const makeSequenceOps = <A extends { readonly tpe: unknown }>(
  blank: A,
  modify: (by: (sequence: OrderedSequence<A>) => OrderedSequence<A>) => Effect.Effect<void>,
) => ({
  /** Changes fields of an entry, or adds a new one if the key is unused. */
  put: (key: number, parts: Partial<A>) =>
    modify((sequence) => Sequence.put(sequence, key, { ...(valueAt(sequence, key) ?? blank), ...parts })),
  /** Without a key, adds a new entry. Does nothing if a colleague has removed the entry in the meantime. */
  setType: (tpe: A['tpe'], key?: number) =>
    modify((sequence) => {
      const value = key === undefined ? blank : valueAt(sequence, key);
      return value ? Sequence.put(sequence, key ?? Sequence.nextKey(sequence), { ...value, tpe }) : sequence;
    }),
  remove: (key: number) => modify((sequence) => Sequence.remove(sequence, key)),
});

/**
 * Before a retry, the app checks whether the failed attempt has saved the contact after all. If this check fails too,
 * returns the failure to show. Its reason is `Unanswered` only if the response to the attempt itself was lost.
 */
const toSaveFailure =
  (saveFailureReason: FailureReason) =>
  (failure: RequestFailure): RequestFailure => {
    if (saveFailureReason === 'Unanswered')
      return isRefusal(failure) ? failure : { ...failure, reason: saveFailureReason };
    return failure.reason === 'Unanswered' ? { ...failure, reason: 'NotArrived' } : failure;
  };

/** The operations of a contact's edit form. Except for `beginEdit`, they do nothing while the form is closed. */
export const makeContactEditOps = ({
  contact,
  abId,
  getCurrentId,
  loggedUser,
  routing,
  reloadContact,
  showSaved,
}: Options) => {
  const edit = contact.focus(
    (data) => data?.editState,
    (data, editState) => data && withEditState(data, editState),
  );
  const modifyEditState = (by: (editState: Edit) => Edit) => edit.update((editState) => editState && by(editState));
  const region = Effect.map(loggedUser.get, ({ regionCode }) => regionCode);

  /** Marks the edit as being saved and returns it. Returns undefined if the edit is invalid or already being saved. */
  const beginSaving = (isNew: boolean) =>
    Effect.gen(function* () {
      const regionCode = yield* region;
      yield* Effect.tapError(phoneNumberRules.load, (failure) =>
        modifyEditState((editState) => withFailure(editState, failure)),
      );
      return yield* edit.modify((editState) => {
        if (editState?.isNew !== isNew || editState.progress?.__tpe === 'InProgress') return [editState, undefined];
        const ready = EditState.normalizeEdit(editState, regionCode);
        if (!EditState.canSave(ready)) return [ready, undefined];
        const sent: Edit = { ...ready, progress: { __tpe: 'InProgress', sent: ready } };
        return [sent, sent];
      });
    });

  /** Why the last attempt to save failed. Cleared by `reload`. */
  let lastFailureReason: FailureReason | undefined;
  const reload = Effect.tap(
    reloadContact,
    Effect.sync(() => {
      lastFailureReason = undefined;
    }),
  );
  const save = (sent: Edit) =>
    Effect.gen(function* () {
      const unsavedUpdates = Effect.map(contact.get, (data) => (data ? EditState.diffUpdates(sent, data.contact) : []));
      const isSaved = Effect.map(Effect.andThen(reload, unsavedUpdates), ({ length }) => length === 0 || undefined);
      if (lastFailureReason) yield* Effect.mapError(reload, toSaveFailure(lastFailureReason));
      const updates = yield* unsavedUpdates;
      if (updates.length === 0) return;
      const request = Effect.as(routing.updateContact(abId, { contactId: getCurrentId(), updates }), true);
      const result = yield* Effect.result(confirmByPolling(request, isSaved));
      if (Result.isSuccess(result)) return;
      lastFailureReason = result.failure.reason;
      // Reloads the contact, because the server may have refused the update due to a colleague's change.
      yield* Effect.ignore(reload);
      if ((yield* unsavedUpdates).length === 0) return;
      // While the server cannot be reached, nobody knows whether it has stored the edit.
      if (lastFailureReason)
        yield* contact.update((data) =>
          data?.editState
            ? withEditState(data, { ...EditState.rebaseEdit(data.editState, data.contact), tried: sent })
            : data,
        );
      yield* Effect.fail(result.failure);
    });

  /** Searches for the contact that an attempt may have created. Ignores older contacts, even if they are equal. */
  const findCreatedContact = ({ sent, at }: EditState.CreationAttempt) => {
    const { tpe, phoneNumbers, emails } = sent.contact;
    const fullText = phoneNumbers[0]?.phone ?? emails[0]?.email ?? sent.nameText;
    const search = routing.queryContacts(abId, { query: { ...ContactQuerySyntax.empty, fullText }, count: 30 });
    return Effect.map(search, ({ result }) =>
      result.find(
        (found) =>
          timestampMillis(found.id) >= at &&
          isDeepEqual(found.tpe, tpe) &&
          EditState.diffUpdates(sent, found).length === 0,
      ),
    );
  };
  const rememberAttempt = (tried: EditState.CreationAttempt | undefined) =>
    contact.update((data) => data && change(data, { tried }));
  /**
   * Creates the contact. If an earlier attempt may have succeeded, first searches for the result, to avoid a duplicate.
   * Returns the contact and the edit that it was created from.
   */
  const createOrFindContact = (sent: Edit) =>
    Effect.gen(function* () {
      const tried = (yield* contact.get)?.tried;
      const search = tried && pollUntilFound(findCreatedContact(tried), tried.mayArriveUntil);
      const earlier = search && (yield* Effect.mapError(search, toSaveFailure('Unanswered')));
      if (earlier) return { created: earlier, saved: tried.sent };
      const clockErrorMs = loggedUser.now().serverClockAheadMs === undefined ? UnsentMessagesSyntax.maxClockErrorMs : 0;
      const at = (yield* serverNow(loggedUser)) - clockErrorMs;
      const attempt = { sent, at, mayArriveUntil: yield* getRequestExpiry };
      yield* rememberAttempt(attempt);
      const request = routing.createContact(abId, createRequest(sent.contact)).pipe(
        Effect.flatMap((created) => (created ? Effect.succeed(created) : Effect.fail(notCreated))),
        Effect.tapError(({ reason }) => (reason === 'Unanswered' ? Effect.void : rememberAttempt(tried))),
      );
      return { created: yield* confirmByPolling(request, findCreatedContact(attempt)), saved: sent };
    });

  /** Sends the edit if it is valid. After a failure the form stays open, with the failure in `progress`. */
  const sendEdit = <A>(isNew: boolean, request: (sent: Edit) => Effect.Effect<A, RequestFailure>) =>
    Effect.gen(function* () {
      const sent = yield* beginSaving(isNew);
      if (!sent) return undefined;
      const answer = yield* Effect.tapError(request(sent), (failure) =>
        contact.update((data) =>
          data?.editState?.progress?.__tpe === 'InProgress'
            ? withEditState(data, EditState.rebaseEdit(withFailure(data.editState, failure), data.contact))
            : data,
        ),
      );
      return [sent, answer] as const;
    });

  return {
    beginEdit: contact.update((data) =>
      data && !data.editState ? withEditState(data, EditState.fromContact(data.contact, false)) : data,
    ),
    modifyEditState,
    phones: makeSequenceOps(EditState.newPhone, (by) =>
      Effect.gen(function* () {
        const regionCode = yield* region;
        yield* modifyEditState((editState) => EditState.withPhones(editState, by(editState.phones), regionCode));
        if (phoneNumberRules.getLoaded()) return;
        yield* Effect.ignore(phoneNumberRules.load);
        yield* modifyEditState((editState) => EditState.withPhones(editState, editState.phones, regionCode));
      }),
    ),
    emails: makeSequenceOps(EditState.newEmail, (by) =>
      modifyEditState((editState) => EditState.withEmails(editState, by(editState.emails))),
    ),
    /** Switches from no gender to female, then to male, then back to none. */
    toggleGender: modifyEditState((editState) => {
      const gender = ContactTypeSyntax.gender(editState.contact.tpe);
      return EditState.asPerson(editState, gender === undefined ? 'Female' : gender === 'Female' ? 'Male' : undefined);
    }),
    /** Turns the contact into a person, or a person into a nameless contact. */
    togglePerson: modifyEditState((editState) =>
      editState.contact.tpe.__tpe === 'Person'
        ? EditState.asAnonymous(editState)
        : EditState.asPerson(editState, ContactTypeSyntax.gender(editState.before.tpe)),
    ),
    toggleGroup: modifyEditState((editState) =>
      editState.contact.tpe.__tpe === 'Group' ? EditState.asAnonymous(editState) : EditState.asGroup(editState),
    ),
    /** Saves the edit of an existing contact. The form then closes, unless the user has made further changes. */
    saveEdit: Effect.gen(function* () {
      const saved = yield* sendEdit(false, save);
      if (!saved) return;
      const [sent] = saved;
      yield* contact.update((data) => {
        if (!data) return data;
        const done = EditState.applyEdit(sent, data.contact);
        const { editState } = data;
        const remainingEdit = editState?.progress ? EditState.toRemainingEdit(editState, sent, done) : editState;
        return withEditState({ ...data, contact: done }, remainingEdit);
      });
      const now = yield* contact.get;
      if (now) yield* showSaved(now.contact);
    }),
    cancelEdit: Effect.suspend(() => {
      lastFailureReason &&= 'NotArrived'; // no part of the next edit can have been saved yet
      return edit.update((editState) => (editState?.isNew ? editState : undefined));
    }),
    /** Creates the new contact on the server. The caller must keep changes that the user makes in the meantime. */
    create: sendEdit(true, createOrFindContact),
  };
};
export type ContactEditOps = ReturnType<typeof makeContactEditOps>;
