import { array, bigInteger, mapCodec, optional, type Type } from '../../src/core/Codec';
import { type Id, id, timestampMillis } from '../../src/core/Id';
import { JsonFailure } from '../../src/core/JsonFailure';
import { pagedQuery } from '../../src/core/PagedQuery';
import { ClientNote, type NoteRequestId } from '../../src/messages/addressbook/ClientNote';
import { ContactHistoryEntry, ContactHistoryQuery } from '../../src/messages/addressbook/ContactHistoryEntry';
import type { ContactUpdate } from '../../src/messages/addressbook/ContactUpdate';
import { FileNote, type NoteContent, TextNote } from '../../src/messages/addressbook/NoteContent';
import * as NoteContentSyntax from '../../src/messages/addressbook/NoteContentSyntax';
import { NoteHistoryQuery } from '../../src/messages/addressbook/NoteHistoryQuery';
import { TaskHistoryQuery } from '../../src/messages/addressbook/TaskHistoryQuery';
import { MonitorContactsRequest } from '../../src/messages/config/MonitorContactsRequest';
import { ClientContactUpdate } from '../../src/messages/contact/ClientContactUpdate';
import { Contact } from '../../src/messages/contact/Contact';
import { ContactQuery } from '../../src/messages/contact/ContactQuery';
import * as ContactQuerySyntax from '../../src/messages/contact/ContactQuerySyntax';
import * as ContactSyntax from '../../src/messages/contact/ContactSyntax';
import { CreateContact } from '../../src/messages/contact/CreateContact';
import { AddressBookId, ContactId, CxId, FileId, NoteId, TaskId, type UserId } from '../../src/messages/shared/Ids';
import * as TaskRequestOwnerSyntax from '../../src/messages/shared/TaskRequestOwnerSyntax';
import { ClientUserTask } from '../../src/messages/task/ClientUserTask';
import * as ClientUserTaskSyntax from '../../src/messages/task/ClientUserTaskSyntax';
import { editContact } from '../changes/editContact';
import { addContact, pushContactUpdate, putContact } from '../changes/putContact';
import type { Company, Note } from '../company/company';
import { ccId } from '../company/configuration';
import { newId } from '../company/newId';
import { hour } from '../company/times';
import { canSeeTask, getVisibleTask } from '../getVisibleTask';
import { getSearchableTexts } from '../makeTaskFilter';
import { makeTextMatcher } from '../makeTextMatcher';
import { makePageReply } from '../paging';
import { download, getOrRefuse, json, noContent, refuse, requireText } from '../reply';
import { path, route } from '../route';

/** Accepts only the id of the company's one address book. */
const OwnAddressBookId = mapCodec(
  AddressBookId,
  'AddressBook',
  (abId) => (abId === ccId ? abId : new JsonFailure('No such address book')),
  (abId) => abId,
);

/**
 * Returns a contact. If the contact was merged into another, returns the other contact, unless `include` is "Merged".
 * If the contact was deactivated, returns undefined, unless `include` is "Deactivated".
 */
const findContact = ({ contacts }: Company, contactId: ContactId, include: string | null): Contact | undefined => {
  const contact = contacts.get(contactId);
  if (contact?.deactivated?.__tpe === 'Merged') {
    return include === 'Merged' ? contact : contacts.get(contact.deactivated.to);
  }
  return contact?.deactivated && include !== 'Deactivated' ? undefined : contact;
};

const makeContactFilter = (query: ContactQuery) => {
  const { fullText, ...others } = query;
  const hasText = makeTextMatcher(fullText);
  return (contact: Contact) => {
    const { emails, phoneNumbers, address, tpe } = contact;
    const texts = [...emails.map(({ email }) => email), ...phoneNumbers.map(({ phone }) => phone)];
    const label = 'label' in tpe ? tpe.label : undefined;
    return (
      ContactQuerySyntax.matches(contact, others) &&
      hasText(ContactSyntax.displayName(contact), label, address?.city, address?.street, ...texts)
    );
  };
};

const addToHistory = (
  { contactHistory }: Company,
  contactId: ContactId,
  by: UserId,
  changes: readonly ContactUpdate[],
) =>
  contactHistory.set(contactId, [
    ...(contactHistory.get(contactId) ?? []),
    ...changes.map((R) => [newId(), { R }, by] as const),
  ]);

/** Relations are mutual. When a contact's relations change, this updates the other contacts accordingly. */
const updateMutualRelations = (
  company: Company,
  before: ReadonlySet<ContactId>,
  { id: contactId, relation }: Contact,
) => {
  for (const otherId of new Set([...before, ...relation])) {
    const other = getOrRefuse(company.contacts, otherId, 'contact');
    if (other.relation.has(contactId) === relation.has(otherId)) continue;
    const others = [...other.relation].filter((one) => one !== contactId);
    putContact(company, { ...other, relation: new Set(relation.has(otherId) ? [...others, contactId] : others) });
  }
};

const textNote = ({ textContent, hashTags }: Type<typeof TextNote>): NoteContent => ({
  __tpe: 'TextNote',
  textContent: { ...textContent, content: requireText(textContent.content) },
  hashTags,
});

const addNote = (company: Company, contactId: ContactId, localId: NoteId, by: UserId, content: NoteContent) => {
  getOrRefuse(company.contacts, contactId, 'contact');
  const notes = company.notes.get(contactId) ?? [];
  const existing = notes.find((note) => note.localId === localId);
  if (existing) return json(NoteId, existing.noteId); // resent, because the response was lost
  const note: ClientNote = { noteId: newId(), updateId: localId as Id as NoteRequestId, by, content };
  company.notes.set(contactId, [...notes, { ...note, localId }]);
  pushContactUpdate(company, contactId, { __tpe: 'NoteUpdated', note, localId });
  return json(NoteId, note.noteId);
};

const changeNote = (company: Company, contactId: ContactId, noteId: NoteId, change: (note: Note) => Note) => {
  const notes = company.notes.get(contactId) ?? [];
  const stored = notes.find((note) => note.noteId === noteId) ?? refuse(404, 'No such note');
  const note = change(stored);
  company.notes.set(
    contactId,
    notes.map((one) => (one === stored ? note : one)),
  );
  return note;
};

/** How long (ms) authors may edit their notes. */
const editWindow = 2 * hour;

export const contacts = [
  route({
    method: 'GET',
    path: path`/contact/${ContactId}/${OwnAddressBookId}`,
    respond: ({ company, pathValues: [contactId], query }) => {
      getOrRefuse(company.contacts, contactId, 'contact');
      const contact = findContact(company, contactId, query.get('include'));
      return contact ? json(Contact, contact) : noContent;
    },
  }),
  route({
    method: 'POST',
    path: path`/contact/${OwnAddressBookId}`,
    body: array(ContactId),
    respond: ({ company, query, body }) => {
      const found = body.flatMap((contactId) => findContact(company, contactId, query.get('include')) ?? []);
      return json(array(Contact), [...new Set(found)]);
    },
  }),
  route({
    method: 'POST',
    path: path`/contact/query/${OwnAddressBookId}`,
    body: pagedQuery(ContactQuery),
    respond: (request) =>
      makePageReply(
        request,
        Contact,
        (contact) => contact.id,
        (query) =>
          [...request.company.contacts.values()].filter(makeContactFilter(query)).sort(ContactSyntax.orderBySortName),
      ),
  }),
  route({
    method: 'POST',
    path: path`/contact/create/${OwnAddressBookId}`,
    body: CreateContact,
    respond: ({ company, person, body }) => {
      const { phoneNumbers, emails, ...others } = body;
      const contact: Contact = {
        ...ContactSyntax.blankContact(newId()),
        version: 1n,
        ...others,
        phoneNumbers: phoneNumbers.map(([tpe, phone]) => ({ tpe, phone })),
        emails: emails.map(([tpe, email]) => ({ tpe, email })),
      };
      addContact(company, contact, person.id);
      updateMutualRelations(company, new Set(), contact);
      return json(Contact, contact);
    },
  }),
  route({
    method: 'POST',
    path: path`/contact/update/${OwnAddressBookId}`,
    body: ClientContactUpdate,
    respond: ({ company, person, body: { contactId, updates } }) => {
      const stored = getOrRefuse(company.contacts, contactId, 'contact');
      const changes: ContactUpdate[] = [];
      let contact = stored;
      for (const update of updates) {
        const [changed, change] = editContact(company, contact, update);
        contact = changed;
        changes.push(change);
      }
      contact = { ...contact, version: stored.version + 1n };
      putContact(company, contact);
      updateMutualRelations(company, stored.relation, contact);
      addToHistory(company, contactId, person.id, changes);
      return json(bigInteger, contact.version);
    },
  }),
  route({
    method: 'POST',
    path: path`/contact/stream/${CxId}/monitor/`,
    body: MonitorContactsRequest,
    respond: ({ company, person, pathValues: [cxId], body }) => {
      company.channel.connectionOf(person.id, cxId).openContacts = new Set([...body.contacts].map(([, one]) => one));
      return noContent;
    },
  }),

  route({
    method: 'POST',
    path: path`/contact/${ContactId}/${OwnAddressBookId}/history/updates`,
    body: pagedQuery(ContactHistoryQuery),
    respond: (request) =>
      makePageReply(
        request,
        ContactHistoryEntry,
        ([entryId]) => entryId,
        () => [...getOrRefuse(request.company.contactHistory, request.pathValues[0], 'contact')].reverse(),
      ),
  }),
  route({
    method: 'POST',
    path: path`/contact/${ContactId}/${OwnAddressBookId}/history/notes`,
    body: pagedQuery(NoteHistoryQuery),
    respond: (request) =>
      makePageReply(
        request,
        ClientNote,
        ({ noteId }) => noteId,
        ({ search }) => {
          const hasText = makeTextMatcher(search?.text);
          return (request.company.notes.get(request.pathValues[0]) ?? [])
            .filter(({ content }) => hasText(NoteContentSyntax.textOf(content)))
            .reverse();
        },
      ),
  }),
  route({
    method: 'POST',
    path: path`/contact/${ContactId}/${OwnAddressBookId}/history/tasks`,
    body: pagedQuery(TaskHistoryQuery),
    respond: (request) =>
      makePageReply(
        request,
        ClientUserTask,
        (task) => task.id,
        ({ fullText, withRelated }) => {
          const { id: contactId, relation } = getOrRefuse(request.company.contacts, request.pathValues[0], 'contact');
          const wanted = new Set([contactId, ...(withRelated ? relation : [])]);
          const hasText = makeTextMatcher(fullText);
          return [...request.company.tasks.values()]
            .filter((task) => {
              const customer = TaskRequestOwnerSyntax.contactId(task.owner);
              const isTheirs = customer !== undefined && wanted.has(customer) && canSeeTask(request.person, task);
              return isTheirs && hasText(...getSearchableTexts(request.company, task));
            })
            .sort((a, b) => ClientUserTaskSyntax.ordering(b, a));
        },
      ),
  }),

  route({
    method: 'POST',
    path: path`/contact/${ContactId}/${OwnAddressBookId}/note/${NoteId}`,
    body: TextNote,
    respond: ({ company, person, pathValues: [contactId, , localId], body }) =>
      addNote(company, contactId, localId, person.id, textNote(body)),
  }),
  route({
    method: 'POST',
    path: path`/contact/${ContactId}/${OwnAddressBookId}/note/file/${NoteId}`,
    body: FileNote,
    respond: ({ company, person, pathValues: [contactId, , localId], body }) => {
      getOrRefuse(company.files, body.fileContent.fileId, 'file');
      return addNote(company, contactId, localId, person.id, { __tpe: 'FileNote', ...body });
    },
  }),
  route({
    method: 'PUT',
    path: path`/contact/${ContactId}/${OwnAddressBookId}/note/${id}/${NoteId}/${optional(TaskId)}`,
    body: TextNote,
    respond: ({ company, person, pathValues, body }) => {
      const [contactId, , requestId, noteId] = pathValues;
      const note = changeNote(company, contactId, noteId, (stored) => {
        const isLate = timestampMillis(noteId) < Date.now() - editWindow;
        if (stored.by !== person.id || isLate)
          return refuse(403, 'Only the author may change a note, and only for two hours');
        return { ...stored, updateId: requestId as NoteRequestId, content: textNote(body) };
      });
      pushContactUpdate(company, contactId, { __tpe: 'NoteUpdated', note, localId: noteId });
      return noContent;
    },
  }),
  route({
    method: 'PUT',
    path: path`/contact/${ContactId}/${OwnAddressBookId}/note/${NoteId}/link-task/${TaskId}`,
    respond: ({ company, person, pathValues: [contactId, , noteId, taskId] }) => {
      getVisibleTask({ company, person }, taskId);
      changeNote(company, contactId, noteId, (note) => ({ ...note, linkedTask: taskId }));
      pushContactUpdate(company, contactId, { __tpe: 'NoteLinkedToTask', noteId, taskId });
      return noContent;
    },
  }),
  route({
    method: 'GET',
    path: path`/contact/${ContactId}/${OwnAddressBookId}/note/file/${FileId}/stream`,
    access: 'file',
    respond: ({ company, pathValues: [contactId, , fileId] }) => {
      const isHere = company.notes
        .get(contactId)
        ?.some(({ content }) => content.__tpe === 'FileNote' && content.fileContent.fileId === fileId);
      return isHere
        ? download(getOrRefuse(company.files, fileId, 'file'))
        : refuse(404, 'The contact has no such file');
    },
  }),
];
