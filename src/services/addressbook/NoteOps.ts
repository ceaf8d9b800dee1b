import { change } from '../../core/change';
import type { Id } from '../../core/Id';
import { makeQueryPagingService } from '../../core/QueryPagingService';
import type { SourceRef } from '../../core/SourceRef';
import { same } from '../../core/same';
import { startForGood } from '../../core/work';
import { Effect, Result, Semaphore } from '../../effect';
import type { ClientNote, NoteRequestId } from '../../messages/addressbook/ClientNote';
import type { NoteContent } from '../../messages/addressbook/NoteContent';
import type { NoteId, TaskId } from '../../messages/shared/Ids';
import type { PickedFile } from '../../platform/PickedFile';
import type { AddressBookRouting } from '../api/AddressBookRouting';
import type { OutgoingFiles } from '../files/OutgoingFiles';
import { uploadTo } from '../files/uploadTo';
import { type LoggedUserRef, nextId, serverNow } from '../LoggedUser';
import * as ClientNotes from './ClientNotes';
import type { ContactPart } from './ContactData';

interface Options extends ContactPart {
  readonly notes: SourceRef<ClientNotes.ClientNotes>;
  readonly loggedUser: LoggedUserRef;
  readonly files: Pick<OutgoingFiles, 'send' | 'remove'>;
  readonly routing: Pick<AddressBookRouting, 'noteHistory' | 'createTextNote' | 'createFileNote' | 'putNote'>;
}

const textNote = ({ text, hashTags }: ClientNotes.NoteDraft, isPrivate = false) => ({
  __tpe: 'TextNote' as const,
  textContent: { content: text, isPrivate },
  hashTags,
});

/** The notes of one opened contact. */
export const makeNoteOps = ({ notes, abId, idNow, loggedUser, files, routing }: Options) => {
  const viewer = Effect.map(
    Effect.all([loggedUser.get, serverNow(loggedUser)]),
    ([{ user }, now]): ClientNotes.Viewer => ({ user, now }),
  );
  const paging = makeQueryPagingService({
    list: notes,
    count: 50,
    ...ClientNotes.noteOrder,
    ask: (query) =>
      Effect.gen(function* () {
        const page = yield* routing.noteHistory(idNow(), abId, query);
        // One of ours may be there although its answer was lost.
        for (const { updateId, noteId } of page.result) yield* confirm(updateId as Id as NoteId, noteId);
        const now = yield* viewer;
        return { ...page, result: page.result.map((note) => ClientNotes.stored(note, now)) };
      }),
  });

  const confirm = (localId: NoteId, noteId: NoteId): Effect.Effect<boolean> =>
    Effect.gen(function* () {
      yield* files.remove(localId); // a file's note
      const pending = ClientNotes.findPending(yield* notes.get, localId);
      if (!pending) return false;
      const item = ClientNotes.stored({ ...pending.note, noteId }, yield* viewer);
      yield* paging.changeItems((held) => ClientNotes.confirmed(held, localId, item));
      return true;
    });

  /** One after the other, so that they stand in their order. */
  const turn = Semaphore.makeUnsafe(1);
  const sendNow = ({ noteId, content }: ClientNote) =>
    Effect.gen(function* () {
      if (!ClientNotes.findPending(yield* notes.get, noteId)) return; // its user has logged out
      const answer = yield* Effect.result(
        content.__tpe === 'TextNote'
          ? routing.createTextNote(idNow(), abId, noteId, content)
          : routing.createFileNote(idNow(), abId, noteId, content),
      );
      if (Result.isSuccess(answer)) yield* confirm(noteId, answer.success as NoteId);
      else yield* notes.update((held) => ClientNotes.pendingChanged(held, noteId, answer.failure.message));
    });

  const send = (note: ClientNote) => startForGood(turn.withPermit(sendNow(note)), 'Failed to send a note');

  /** Yields as soon as the note is pending, where it stays with its error if it cannot be sent. */
  const createNote = (content: NoteContent, written?: ClientNotes.NoteDraft) =>
    Effect.gen(function* () {
      const { user: by } = yield* loggedUser.get;
      if (!by) return false;
      const id = (yield* nextId(loggedUser)) as Id;
      const note: ClientNote = { noteId: id as NoteId, updateId: id as NoteRequestId, by, content };
      yield* notes.update((held) => ClientNotes.withPending(held, note, written));
      yield* send(note);
      return true;
    });

  return {
    loadMore: paging.nextPage,
    refresh: paging.refresh,
    /** The next page will be the first that has the text. */
    setSearchText: (text?: string) => paging.query(() => (text === undefined ? {} : { search: { text } })),
    createNote,
    /** Keeps what has been typed of the next note. */
    write: (draft: ClientNotes.NoteDraft | undefined) => notes.update((held) => change(held, { draft })),
    /** Makes a note of it. */
    sendDraft: Effect.flatMap(notes.get, ({ draft }) =>
      draft ? createNote(textNote(draft), draft) : Effect.succeed(false),
    ),
    /** Sends a note once more that could not be sent. */
    resendNote: (noteId: NoteId) =>
      Effect.gen(function* () {
        const failed = ClientNotes.findPending(yield* notes.get, noteId);
        if (failed?.error === undefined) return;
        yield* notes.update((held) => ClientNotes.pendingChanged(held, noteId));
        yield* send(failed.note);
      }),
    /** Gives up a note that could not be sent. */
    discardNote: (noteId: NoteId) => notes.update((held) => ClientNotes.takenBack(held, noteId)),
    /** The file becomes a note once the service has it, wherever its user is by then. */
    addFileNote: (file: PickedFile, about: string) =>
      Effect.flatMap(nextId(loggedUser), (id) =>
        files.send({ ...file, ...uploadTo({ __tpe: 'ContactNote' }, id as Id), noteOn: [abId, idNow()], about }),
      ),
    /** Keeps the new text of a note that is being changed, or none to leave the note as it is. */
    edit: (noteId: NoteId, draft: ClientNotes.NoteDraft | undefined) =>
      notes.update((held) => ClientNotes.edited(held, noteId, draft)),
    /** Gives a note its new text. Until the server has it, it stays an edit. */
    saveEdit: (noteId: NoteId) =>
      Effect.gen(function* () {
        const { items, edits } = yield* notes.get;
        const draft = edits.get(noteId);
        const note = items.find((item) => item.note.noteId === noteId)?.note;
        if (!draft || note?.content.__tpe !== 'TextNote') return;
        const content = textNote(draft, note.content.textContent.isPrivate);
        const requestId = (yield* nextId(loggedUser)) as Id;
        const answer = yield* Effect.result(
          routing.putNote(idNow(), abId, requestId, noteId, note.linkedTask, content),
        );
        if (Result.isFailure(answer)) {
          if (answer.failure.reason === 'Unanswered') yield* Effect.ignore(paging.refresh); // it tells whether the edit has arrived
          const isThere = (yield* notes.get).items.some(
            (held) => held.note.noteId === noteId && same(held.note.content, content),
          );
          if (!isThere) return yield* Effect.fail(answer.failure);
        }
        const now = yield* viewer;
        yield* paging.changeItems((held) => ClientNotes.saved(held, noteId, content, now));
        yield* notes.update((held) =>
          held.edits.get(noteId) === draft ? ClientNotes.edited(held, noteId, undefined) : held,
        );
      }),
    applyNoteUpdated: (note: ClientNote, localId: NoteId) =>
      Effect.gen(function* () {
        if (yield* confirm(localId, note.noteId)) return;
        const now = yield* viewer;
        yield* paging.changeItems((held) => ClientNotes.withPushed(held, note, now));
      }),
    linkToTask: (noteId: NoteId, taskId: TaskId) =>
      paging.changeItems((held) => ClientNotes.linked(held, noteId, taskId)),
    /** Runs as long as the contact is opened. */
    watchEditWindow: Effect.forever(
      Effect.gen(function* () {
        yield* Effect.sleep(ClientNotes.editWindow);
        const now = yield* viewer;
        yield* paging.changeItems((held) => ClientNotes.windowClosed(held, now));
      }),
    ),
  };
};
export type NoteOps = ReturnType<typeof makeNoteOps>;
