import { confirmByPolling } from '../../core/confirmByPolling';
import type { Id } from '../../core/Id';
import { makeQueryPagingService } from '../../core/QueryPagingService';
import type { SourceRef } from '../../core/SourceRef';
import { Effect } from '../../effect';
import type { ClientNote, NoteRequestId } from '../../messages/addressbook/ClientNote';
import type { NoteContent } from '../../messages/addressbook/NoteContent';
import type { NoteId, TaskId } from '../../messages/shared/Ids';
import type { PickedFile } from '../../platform/PickedFile';
import type { AddressBookRouting } from '../api/AddressBookRouting';
import { makeUploadTarget } from '../files/makeUploadTarget';
import type { OutgoingFiles } from '../files/OutgoingFiles';
import { type LoggedUserRef, nextId, serverNow } from '../LoggedUser';
import type { OutgoingMessage } from '../outbox/UnsentMessages';
import * as UnsentMessagesSyntax from '../outbox/UnsentMessagesSyntax';
import * as ClientNotes from './ClientNotes';
import type { ContactRef } from './ContactData';

interface Options extends ContactRef {
  readonly notes: SourceRef<ClientNotes.ClientNotes>;
  readonly loggedUser: LoggedUserRef;
  readonly files: Pick<OutgoingFiles, 'send' | 'remove'>;
  readonly routing: Pick<AddressBookRouting, 'noteHistory' | 'createTextNote' | 'createFileNote' | 'putNote'>;
}

const textNote = ({ text, hashTags }: ClientNotes.NoteEdit, isPrivate = false) => ({
  __tpe: 'TextNote' as const,
  textContent: { content: text, isPrivate },
  hashTags,
});

/** How many of the newest notes are searched for a pending note that may have arrived. */
const maxSearchedNotes = 20;

/** Loads, creates and edits the notes of one open contact. */
export const makeNoteOps = ({ notes, abId, getCurrentId, loggedUser, files, routing }: Options) => {
  const viewer = Effect.map(
    Effect.all([loggedUser.get, serverNow(loggedUser)]),
    ([{ user }, now]): ClientNotes.Viewer => ({ user, now }),
  );
  const paging = makeQueryPagingService({
    list: notes,
    pageSize: 50,
    ...ClientNotes.noteOrder,
    requestPage: (query) =>
      Effect.gen(function* () {
        const page = yield* routing.noteHistory(getCurrentId(), abId, query);
        // A pending note may be on the page if the response to its request was lost.
        for (const { updateId, noteId } of page.result) yield* confirmNote(updateId as Id as NoteId, noteId);
        const now = yield* viewer;
        return { ...page, result: page.result.map((note) => ClientNotes.toStoredNote(note, now)) };
      }),
  });

  /** Replaces a pending note with the stored one. */
  const confirmNote = (localId: NoteId, noteId: NoteId): Effect.Effect<void> =>
    Effect.gen(function* () {
      yield* files.remove(localId); // if the note is a file, its upload has the same id
      const { pending, takenBack } = notes.now();
      const own = [...pending, ...takenBack].find(({ id }) => id === localId);
      const { user: by } = yield* loggedUser.get;
      if (!own || !by) return;
      const note = { noteId, updateId: localId as Id as NoteRequestId, by, content: own.content };
      const item = ClientNotes.toStoredNote(note, yield* viewer);
      yield* paging.changeItems((clientNotes) => ClientNotes.confirmNote(clientNotes, localId, item));
    });

  const newId = nextId(loggedUser);

  return {
    loadMore: paging.nextPage,
    refresh: paging.refresh,
    /** Changes the search. The list stays as it is until `loadMore` loads the first page of results. */
    setSearchText: (text?: string) => paging.restart(() => (text === undefined ? {} : { search: { text } })),
    /** Sends a pending note, and replaces it with the stored one. */
    sendPendingNote: ({ id, content }: OutgoingMessage<NoteContent>) => {
      const localId = id as NoteId;
      const request =
        content.__tpe === 'TextNote'
          ? routing.createTextNote(getCurrentId(), abId, localId, content)
          : routing.createFileNote(getCurrentId(), abId, localId, content);
      return Effect.flatMap(request, (noteId) => confirmNote(localId, noteId as NoteId));
    },
    /** Looks for pending notes among the newest ones on the server, and confirms those that have arrived. */
    confirmPendingNotes: Effect.suspend(() =>
      Effect.flatMap(routing.noteHistory(getCurrentId(), abId, { query: {}, count: maxSearchedNotes }), ({ result }) =>
        Effect.forEach(result, ({ updateId, noteId }) => confirmNote(updateId as Id as NoteId, noteId)),
      ),
    ),
    change: notes.update,
    createNote: (content: NoteContent) =>
      Effect.flatMap(newId, (id) =>
        notes.update((clientNotes) => UnsentMessagesSyntax.queueMessages(clientNotes, { id, content })),
      ),
    /** Sends the draft as a note. Phones take a moment to create the id. Text typed until then stays in the draft. */
    send: (hashTagsIn: (text: string) => ClientNotes.NoteEdit['hashTags']) =>
      Effect.flatMap(Effect.all([notes.get, newId]), ([{ draft }, id]) =>
        notes.update((clientNotes) =>
          UnsentMessagesSyntax.queueText(clientNotes, draft, (text) => ({
            id,
            content: textNote({ text, hashTags: hashTagsIn(text) }),
          })),
        ),
      ),
    /** Uploads a file and then creates a note with it, even if the user has closed the contact in the meantime. */
    addFileNote: (file: PickedFile, about: string) =>
      Effect.flatMap(newId, (id) =>
        files.send({
          ...file,
          ...makeUploadTarget({ __tpe: 'ContactNote' }, id),
          noteOn: [abId, getCurrentId()],
          about,
        }),
      ),
    /** Stores the unsaved edit of a note, or discards it if `edit` is undefined. */
    setEdit: (noteId: NoteId, edit: ClientNotes.NoteEdit | undefined) =>
      notes.update((clientNotes) => ClientNotes.setNoteEdit(clientNotes, noteId, edit)),
    /** Saves the edit of a note. The edit is kept until the server has stored it. */
    saveEdit: (noteId: NoteId) =>
      Effect.gen(function* () {
        const { items, edits } = yield* notes.get;
        const edit = edits.get(noteId);
        const note = items.find((item) => item.note.noteId === noteId)?.note;
        if (!edit || note?.content.__tpe !== 'TextNote') return;
        const content = textNote(edit, note.content.textContent.isPrivate);
        const requestId = yield* newId;
        const isSaved = Effect.map(
          Effect.andThen(paging.refresh, notes.get),
          (clientNotes) =>
            clientNotes.items.some(
              (one) => one.note.noteId === noteId && UnsentMessagesSyntax.isSameContent(one.note.content, content),
            ) || undefined,
        );
        const request = routing.putNote(getCurrentId(), abId, requestId, noteId, note.linkedTask, content);
        yield* confirmByPolling(Effect.as(request, true), isSaved);
        const now = yield* viewer;
        yield* paging.changeItems((clientNotes) => ClientNotes.applySavedNote(clientNotes, noteId, content, now));
        yield* notes.update((clientNotes) =>
          clientNotes.edits.get(noteId) === edit
            ? ClientNotes.setNoteEdit(clientNotes, noteId, undefined)
            : clientNotes,
        );
      }),
    applyNoteUpdated: (note: ClientNote, localId: NoteId) =>
      Effect.gen(function* () {
        yield* confirmNote(localId, note.noteId);
        const now = yield* viewer;
        yield* paging.changeItems((clientNotes) => ClientNotes.applyPushedNote(clientNotes, note, now));
      }),
    linkToTask: (noteId: NoteId, taskId: TaskId) =>
      paging.changeItems((clientNotes) => ClientNotes.linkNoteToTask(clientNotes, noteId, taskId)),
    /** Checks every two hours which notes have become too old to edit. Runs for as long as the contact is open. */
    watchEditWindow: Effect.forever(
      Effect.gen(function* () {
        yield* Effect.sleep(ClientNotes.noteEditWindowMs);
        const now = yield* viewer;
        yield* paging.changeItems((clientNotes) => ClientNotes.updateEditable(clientNotes, now));
      }),
    ),
  };
};
export type NoteOps = ReturnType<typeof makeNoteOps>;
