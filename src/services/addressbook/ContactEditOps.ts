import type { SourceRef } from '../../core/SourceRef';
import { Effect, Ref, Result } from '../../effect';
import { phoneRules } from '../../messages/call/phoneNumbers';
import type { ContactGender } from '../../messages/contact/ContactType';
import type { AddressBookId, ContactId } from '../../messages/shared/Ids';
import type { AddressBookRouting } from '../api/AddressBookRouting';
import type { LoggedUserRef } from '../LoggedUser';
import { type ContactData, withEditState } from './ContactData';
import * as EditState from './EditState';
import type { OrderedSequence } from './OrderedSequence';
import * as Sequence from './OrderedSequence';

type Edit = EditState.EditState;

interface Options {
  readonly contact: SourceRef<ContactData | undefined>;
  readonly abId: AddressBookId;
  readonly contactId: ContactId;
  readonly loggedUser: LoggedUserRef;
  readonly routing: Pick<AddressBookRouting, 'updateContact'>;
  readonly reread: Effect.Effect<unknown>;
}

const sequenceOps = <A>(
  modify: (change: (sequence: OrderedSequence<A>) => OrderedSequence<A>) => Effect.Effect<void>,
) => ({
  append: (value: A) => modify((sequence) => Sequence.append(sequence, value)),
  update: (index: number, value: A) => modify((sequence) => Sequence.update(sequence, index, value)),
  remove: (index: number) => modify((sequence) => Sequence.remove(sequence, index)),
});

/** The edit of one opened contact. Whatever changes it does nothing while there is none. */
export const makeContactEditOps = ({ contact, abId, contactId, loggedUser, routing, reread }: Options) => {
  const edit = contact.focus(
    (data) => data?.editState,
    (data, editState) => data && withEditState(data, editState),
  );
  const modifyEditState = (change: (held: Edit) => Edit) => edit.update((held) => held && change(held));
  const region = Effect.map(Ref.get(loggedUser), ({ regionCode }) => regionCode);

  const failed = ({ message }: { readonly message: string }) => ({ __tpe: 'Failed', message }) as const;

  /** Yields what has to be sent now, if the edit can be saved and is not being saved already. */
  const submit = (isNew: boolean) =>
    Effect.gen(function* () {
      const regionCode = yield* region;
      const rules = yield* Effect.result(phoneRules.load);
      return yield* edit.modify((held) => {
        if (held?.isNew !== isNew || held.progress?.__tpe === 'InProgress') return [held, undefined];
        if (Result.isFailure(rules)) return [{ ...held, progress: failed(rules.failure) }, undefined];
        const ready = EditState.normalized(held, regionCode);
        if (!EditState.canSave(ready)) return [ready, undefined];
        const sent: Edit = { ...ready, progress: { __tpe: 'InProgress' } };
        return [sent, sent];
      });
    });
  const fail = (message: string) =>
    modifyEditState((held) =>
      held.progress?.__tpe === 'InProgress' ? { ...held, progress: failed({ message }) } : held,
    );

  return {
    beginEdit: contact.update((data) =>
      data && !data.editState ? withEditState(data, EditState.fromContact(data.contact, false)) : data,
    ),
    modifyEditState,
    phones: sequenceOps<Edit['contact']['phoneNumbers'][number]>((change) =>
      Effect.gen(function* () {
        const regionCode = yield* region;
        yield* modifyEditState((held) => EditState.withPhones(held, change(held.phones), regionCode));
        if (phoneRules.held()) return;
        yield* Effect.ignore(phoneRules.load);
        yield* modifyEditState((held) => EditState.withPhones(held, held.phones, regionCode));
      }),
    ),
    emails: sequenceOps<Edit['contact']['emails'][number]>((change) =>
      modifyEditState((held) => EditState.withEmails(held, change(held.emails))),
    ),
    setPersonGender: (gender?: ContactGender) => modifyEditState((held) => EditState.asPerson(held, gender)),
    /** Pressed once more, the kind of the contact is taken away again. */
    togglePerson: modifyEditState((held) =>
      held.contact.tpe.__tpe === 'Person' ? EditState.asAnonymous(held) : EditState.asPerson(held),
    ),
    toggleGroup: modifyEditState((held) =>
      held.contact.tpe.__tpe === 'Group' ? EditState.asAnonymous(held) : EditState.asGroup(held),
    ),
    /** Ends the edit of a stored contact once the server has it. */
    saveEdit: Effect.gen(function* () {
      const sent = yield* submit(false);
      if (!sent) return;
      const missing = Effect.map(contact.get, (data) => (data ? EditState.diffUpdates(sent, data.contact) : []));
      const updates = yield* missing;
      if (updates.length > 0) {
        const answer = yield* Effect.result(routing.updateContact(abId, { contactId, updates }));
        if (Result.isFailure(answer)) {
          // Only the answer may have been lost, or others have changed the contact and the next try must know how.
          yield* reread;
          if ((yield* missing).length > 0) return yield* fail(answer.failure.message);
        }
      }
      yield* contact.update((held) => {
        if (!held) return held;
        const saved = { ...held, contact: EditState.applyTo(sent, held.contact) };
        const { editState } = held;
        return editState?.progress ? withEditState(saved, EditState.remaining(editState, sent, contactId)) : saved;
      });
    }),
    cancelEdit: edit.update((held) => (held?.isNew ? held : undefined)),
    submit,
    fail,
  };
};
export type ContactEditOps = ReturnType<typeof makeContactEditOps>;
