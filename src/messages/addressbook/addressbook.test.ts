import { testWire } from '../../../test/wire';
import { AddressBookUpdate } from './AddressBookUpdate';
import { ClientNote } from './ClientNote';
import { ContactContentUpdate } from './ContactContentUpdate';
import { ContactHistoryEntry, ContactHistoryQuery } from './ContactHistoryEntry';
import { FileNote, TextNote } from './NoteContent';
import { NoteHistoryQuery } from './NoteHistoryQuery';
import { TaskHistoryQuery } from './TaskHistoryQuery';

const book = '00000001-0000-1000-8000-000000000000';
const anna = '00000002-0000-1000-8000-000000000000';
const firm = '00000003-0000-1000-8000-000000000000';
const note = '00000004-0000-1000-8000-000000000000';
const user = '00000005-0000-1000-8000-000000000000';

const contact = `{"id":"${anna}","tpe":{"name":"Firm","__tpe":"Group"},"phoneNumbers":[],"emails":[],"relation":[],"version":"1","skills":[],"hashTags":{},"merged":[],"messenger":{},"businessChat":{},"azureBotServices":{}}`;
const file = `{"fileName":"a.pdf","mimeType":"application/pdf","size":7,"fileId":"${note}"}`;
const content = (update: string) => `{"abId":"${book}","contactId":"${anna}","update":${update}}`;

testWire([
  {
    title: 'reads a changed contact',
    codec: AddressBookUpdate,
    json: `{"abId":"${book}","contact":${contact},"__tpe":"ContactUpdated"}`,
  },
  {
    title: 'reads a new favourite of a user',
    codec: AddressBookUpdate,
    json: `{"abId":"${book}","contactId":"${anna}","userId":"${user}","favourite":true,"version":"5000000000","__tpe":"FavouriteUpdated"}`,
  },
  {
    title: 'reads missing phone numbers as an empty list',
    codec: ContactContentUpdate,
    json: content('{"field":{"__tpe":"PhoneNumbersUpdated"},"__tpe":"Field"}'),
    written: content('{"field":{"numbers":[],"__tpe":"PhoneNumbersUpdated"},"__tpe":"Field"}'),
  },
  {
    title: 'reads a contact that was split in two',
    codec: ContactContentUpdate,
    json: content(`{"field":{"contact":${contact},"from":"${firm}","__tpe":"Split"},"__tpe":"Field"}`),
  },
  {
    title: 'rejects a hashtag update without the field "hashtags"',
    codec: ContactContentUpdate,
    json: content('{"field":{"__tpe":"HashtagsUpdated"},"__tpe":"Field"}'),
    refused:
      'Failed to read ContactContentUpdate.update: ContactContentUpdateType' +
      'Failed to read Field.field: FieldUpdateFailed to read HashtagsUpdated.hashtags: Map',
  },
  {
    title: 'reads a new note',
    codec: ContactContentUpdate,
    json: content(
      `{"note":{"noteId":"${note}","updateId":"${note}","by":"${user}","content":{"textContent":{"content":"Call back","isPrivate":true},"hashTags":[],"__tpe":"TextNote"},"linkedTask":"${firm}"},"localId":"${note}","__tpe":"NoteUpdated"}`,
    ),
  },
  {
    title: 'rejects a note without a list of hashtags',
    codec: ClientNote,
    json: `{"noteId":"${note}","updateId":"${note}","by":"${user}","content":{"textContent":{"content":"Call back"},"__tpe":"TextNote"}}`,
    refused: 'Failed to read ClientNote.content: NoteContentFailed to read TextNote.hashTags: HashTag',
  },
  {
    title: 'writes a text note',
    codec: TextNote,
    json: '{"textContent":{"content":"Call back","isPrivate":false},"hashTags":[]}',
  },
  { title: 'writes a note that contains a file', codec: FileNote, json: `{"fileContent":${file}}` },
  { title: 'writes a query for all notes', codec: NoteHistoryQuery, json: '{}' },
  { title: 'writes a query for notes that contain a word', codec: NoteHistoryQuery, json: '{"search":{"text":"abc"}}' },
  { title: 'writes a query for all tasks of a contact', codec: TaskHistoryQuery, json: '{"withRelated":true}' },
  { title: 'writes a query for the complete history', codec: ContactHistoryQuery, json: '{}' },
  {
    title: 'reads a synchronised contact without a user',
    codec: ContactHistoryEntry,
    json: `["${note}",{"L":${contact}},null]`,
  },
  {
    title: 'reads a merge of contacts without their names',
    codec: ContactHistoryEntry,
    json: `["${note}",{"R":{"target":"${anna}","contacts":["${firm}"],"__tpe":"Merge"}},"${user}"]`,
    written: `["${note}",{"R":{"target":"${anna}","contacts":["${firm}"],"displayContacts":[],"__tpe":"Merge"}},"${user}"]`,
  },
  {
    title: 'reads a merge of contacts with their names',
    codec: ContactHistoryEntry,
    json: `["${note}",{"R":{"target":"${anna}","contacts":["${firm}"],"displayContacts":[["Firm",null],["Anna","${anna}"]],"displayTarget":"Anna","__tpe":"Merge"}},"${user}"]`,
  },
  {
    title: 'reads a phone number that has moved within the list',
    codec: ContactHistoryEntry,
    json: `["${note}",{"R":{"current":{"tpe":{"__tpe":"Fax"},"phone":"+4201"},"update":{"tpe":{"__tpe":"Fax"},"phone":"+4201"},"idx":0,"__tpe":"UpdateContactPhoneNumber"}},"${user}"]`,
  },
]);
