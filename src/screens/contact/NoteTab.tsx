import { View } from 'react-native';
import { isOutdated } from '../../core/QueryPagingService';
import { Effect } from '../../effect';
import type { NoteRequestId } from '../../messages/addressbook/ClientNote';
import type { Contact } from '../../messages/contact/Contact';
import * as ContactSyntax from '../../messages/contact/ContactSyntax';
import type { ContactId, NoteId } from '../../messages/shared/Ids';
import type { ClientNotes } from '../../services/addressbook/ClientNotes';
import type { NoteOps } from '../../services/addressbook/NoteOps';
import { contactNoteAttachment } from '../../services/files/DownloadFileRequest';
import type { OutgoingUpload } from '../../services/files/OutgoingFiles';
import { pickDocument } from '../../services/files/pickFile';
import * as UnsentMessagesSyntax from '../../services/outbox/UnsentMessagesSyntax';
import type { Session } from '../../session/Session';
import { FileUploadProgress, type FileUploadProgressEvent } from '../../ui/components/files/FileUploadProgress';
import { openFile } from '../../ui/components/files/openFile';
import { hashTagsIn } from '../../ui/components/hashTag/hashTagText';
import {
  TextInputWithHashTags,
  type TextInputWithHashTagsEvent,
} from '../../ui/components/hashTag/TextInputWithHashTags';
import { runOrNotify } from '../../ui/components/runOrNotify';
import { SList, type SListEvent } from '../../ui/components/SList';
import type { Action } from '../../ui/framework/component';
import { PropsAndSignal } from '../../ui/framework/kinds';
import { Labels } from '../../ui/labels/Labels';
import { makeNoResultsPlaceholder } from '../../ui/native/list/placeholders';
import { Container } from '../../ui/style/Container';
import { NoteItem, type NoteItemEvent } from './NoteItem';

type NoteContext = Pick<NoteItem, 'currentUserId' | 'users' | 'hashTagConfigs'>;
export interface NoteTab extends NoteContext {
  readonly notes: ClientNotes;
  /** File uploads for notes on this contact. */
  readonly uploads: readonly OutgoingUpload[];
}
interface NoteList extends NoteContext, Pick<ClientNotes, 'items' | 'pages' | 'pending' | 'edits' | 'sendCount'> {
  readonly searchText: string | undefined;
  readonly isOutdated: boolean;
}
type NoteListEvent = SListEvent<NoteItemEvent> | { readonly __tpe: 'NoteSearchCleared' };
export type NoteTabEvent =
  | NoteListEvent
  | FileUploadProgressEvent
  | { readonly __tpe: 'DraftChanged'; readonly text: string }
  | Extract<TextInputWithHashTagsEvent, { readonly __tpe: 'SendPressed' | 'AttachFilePressed' }>;

const onNoteItemEvent = (session: Session, contactId: ContactId, notes: NoteOps, event: NoteItemEvent): Action => {
  switch (event.__tpe) {
    case 'NoteEdited':
      return notes.setEdit(event.noteId, event.edit);
    case 'NoteSaved':
      return runOrNotify(
        session,
        session.notices.showIfSlow(notes.saveEdit(event.noteId)),
        Labels.notDone.note,
        'Unable to save a note',
      );
    case 'NoteSentAgain':
      return notes.change((clientNotes) => UnsentMessagesSyntax.sendAgain(clientNotes, event.noteId));
    case 'NoteDiscarded':
      return notes.change((clientNotes) => UnsentMessagesSyntax.withdrawMessage(clientNotes, event.noteId));
    case 'NoteFileOpened': {
      const { addressBookId } = session.state.now().addressBook;
      return openFile(session, contactNoteAttachment(contactId, addressBookId, event.file));
    }
  }
};

export const onNoteTabEvent = (session: Session, contact: Contact, notes: NoteOps, event: NoteTabEvent): Action => {
  const { outgoingFiles } = session.runtime;
  switch (event.__tpe) {
    case 'SLEndReached':
      return notes.loadMore;
    case 'SLEventSeen':
      return onNoteItemEvent(session, contact.id, notes, event.event);
    case 'NoteSearchCleared':
      return Effect.andThen(notes.setSearchText(), notes.loadMore);
    case 'DraftChanged':
      return notes.change((clientNotes) => UnsentMessagesSyntax.updateDraft(clientNotes, event.text));
    case 'SendPressed': {
      const { hashTags } = session.state.now().configuration;
      return notes.send((text) => hashTagsIn(text, hashTags.values()));
    }
    case 'AttachFilePressed': {
      const about = ContactSyntax.displayName(contact);
      const send = Effect.flatMap(pickDocument, (file) => (file ? notes.addFileNote(file, about) : Effect.void));
      return runOrNotify(session, send, Labels.notDone.fileSent, 'Unable to send a file');
    }
    case 'CancelFileUpload':
      return outgoingFiles.remove(event.uploadId);
    case 'SendFileAgain':
      return outgoingFiles.retryUpload(event.uploadId);
    case 'RemoveUploadedFile':
      return Effect.void; // never happens: an uploaded file becomes a note, and its upload is no longer listed
  }
};

const Notes = SList<NoteItem, NoteItemEvent>({
  row: NoteItem,
  key: ({ note }) => note.noteId,
  rowHeight: 120,
  newestLast: true,
});

const makeNoteItems = ({ items, pending, edits, searchText, currentUserId, users, hashTagConfigs }: NoteList) => {
  const context = { searchText, currentUserId, users, hashTagConfigs };
  return [
    ...items.map(({ note, editable }): NoteItem => {
      const edit = edits.get(note.noteId);
      return { note, editable, ...context, ...(edit && { edit }) };
    }),
    ...pending.map(
      ({ id, content, refusal }): NoteItem => ({
        note: { noteId: id as NoteId, updateId: id as NoteRequestId, by: currentUserId, content },
        editable: false,
        ...context,
        progress: refusal ? 'Failed' : 'Sending',
      }),
    ),
  ];
};

/** The list of notes. The draft is not among its properties, so that typing does not render the list again. */
const NoteList = PropsAndSignal<NoteList, NoteListEvent>()({
  displayName: 'NoteList',
  render: ({ props, send }) => (
    <Notes
      label={Labels.navigation.notes}
      items={makeNoteItems(props)}
      pages={props.pages}
      scrollResetKey={`${props.sendCount} ${props.searchText}`}
      searchText={props.searchText}
      isOutdated={props.isOutdated}
      empty={
        props.searchText === undefined
          ? { text: Labels.notes.noNotes }
          : makeNoResultsPlaceholder(() => send({ __tpe: 'NoteSearchCleared' }))
      }
      signal={send}
    />
  ),
});

/** The notes on a contact, the newest at the bottom, and an input for writing a new note. */
export const NoteTab = PropsAndSignal<NoteTab, NoteTabEvent>()({
  displayName: 'NoteTab',
  render: ({ props: { notes, uploads, ...context }, send }) => {
    const { items, pages, pending, edits, query, draft, sendCount = 0 } = notes;
    const onInput = (event: TextInputWithHashTagsEvent) =>
      event.__tpe === 'SendPressed' || event.__tpe === 'AttachFilePressed'
        ? send(event)
        : send({ __tpe: 'DraftChanged', text: event.text ?? '' });
    return (
      <View style={Container.screenGray}>
        <NoteList
          {...{ items, pages, pending, edits, sendCount, ...context }}
          searchText={query.search?.text}
          isOutdated={isOutdated(notes)}
          signal={send}
        />
        {uploads.length > 0 && (
          <FileUploadProgress uploads={uploads} showCancel showRemove={false} showSendAgain signal={send} />
        )}
        <TextInputWithHashTags
          value={draft}
          sendLabel={Labels.notes.add}
          hashTags={context.hashTagConfigs}
          attachEnabled={uploads.length === 0}
          signal={onInput}
        />
      </View>
    );
  },
});
