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

const known = `{"id":"${anna}","tpe":{"name":"Firm","__tpe":"Group"},"phoneNumbers":[],"emails":[],"relation":[],"version":"1","skills":[],"hashTags":{},"merged":[],"messenger":{},"businessChat":{},"azureBotServices":{}}`;
const file = `{"fileName":"a.pdf","mimeType":"application/pdf","size":7,"fileId":"${note}"}`;
const content = (update: string) => `{"abId":"${book}","contactId":"${anna}","update":${update}}`;

testWire([
  {
    title: 'a contact of the book changed',
    codec: AddressBookUpdate,
    json: `{"abId":"${book}","contact":${known},"__tpe":"ContactUpdated"}`,
  },
  {
    title: 'a favourite of a user',
    codec: AddressBookUpdate,
    json: `{"abId":"${book}","contactId":"${anna}","userId":"${user}","favourite":true,"version":"5000000000","__tpe":"FavouriteUpdated"}`,
  },
  {
    title: 'no numbers left',
    codec: ContactContentUpdate,
    json: content('{"field":{"__tpe":"PhoneNumbersUpdated"},"__tpe":"Field"}'),
    written: content('{"field":{"numbers":[],"__tpe":"PhoneNumbersUpdated"},"__tpe":"Field"}'),
  },
  {
    title: 'a contact split in two',
    codec: ContactContentUpdate,
    json: content(`{"field":{"contact":${known},"from":"${firm}","__tpe":"Split"},"__tpe":"Field"}`),
  },
  {
    title: 'hashtags updated without the hashtags',
    codec: ContactContentUpdate,
    json: content('{"field":{"__tpe":"HashtagsUpdated"},"__tpe":"Field"}'),
    refused:
      'Failed to read ContactContentUpdate.update: ContactContentUpdateType' +
      'Failed to read Field.field: FieldUpdateFailed to read HashtagsUpdated.hashtags: Map',
  },
  {
    title: 'a note written on another device',
    codec: ContactContentUpdate,
    json: content(
      `{"note":{"noteId":"${note}","updateId":"${note}","by":"${user}","content":{"textContent":{"content":"Call back","isPrivate":true},"hashTags":[],"__tpe":"TextNote"},"linkedTask":"${firm}"},"localId":"${note}","__tpe":"NoteUpdated"}`,
    ),
  },
  {
    title: 'a note without its hashtags',
    codec: ClientNote,
    json: `{"noteId":"${note}","updateId":"${note}","by":"${user}","content":{"textContent":{"content":"Call back"},"__tpe":"TextNote"}}`,
    refused: 'Failed to read ClientNote.content: NoteContentFailed to read TextNote.hashTags: HashTag',
  },
  {
    title: 'a text note to be sent',
    codec: TextNote,
    json: '{"textContent":{"content":"Call back","isPrivate":false},"hashTags":[]}',
  },
  { title: 'a file note to be sent', codec: FileNote, json: `{"fileContent":${file}}` },
  { title: 'all notes', codec: NoteHistoryQuery, json: '{}' },
  { title: 'notes with a text', codec: NoteHistoryQuery, json: '{"search":{"text":"abc"}}' },
  { title: 'all tasks of a contact', codec: TaskHistoryQuery, json: '{"withRelated":true}' },
  { title: 'the whole history', codec: ContactHistoryQuery, json: '{}' },
  {
    title: 'a contact synchronised by no one',
    codec: ContactHistoryEntry,
    json: `["${note}",{"L":${known}},null]`,
  },
  {
    title: 'a merge of which the names are not known yet',
    codec: ContactHistoryEntry,
    json: `["${note}",{"R":{"target":"${anna}","contacts":["${firm}"],"__tpe":"Merge"}},"${user}"]`,
    written: `["${note}",{"R":{"target":"${anna}","contacts":["${firm}"],"displayContacts":[],"__tpe":"Merge"}},"${user}"]`,
  },
  {
    title: 'a merge with names',
    codec: ContactHistoryEntry,
    json: `["${note}",{"R":{"target":"${anna}","contacts":["${firm}"],"displayContacts":[["Firm",null],["Anna","${anna}"]],"displayTarget":"Anna","__tpe":"Merge"}},"${user}"]`,
  },
  {
    title: 'a number that moved',
    codec: ContactHistoryEntry,
    json: `["${note}",{"R":{"current":{"tpe":{"__tpe":"Fax"},"phone":"+4201"},"update":{"tpe":{"__tpe":"Fax"},"phone":"+4201"},"idx":0,"__tpe":"UpdateContactPhoneNumber"}},"${user}"]`,
  },
]);
