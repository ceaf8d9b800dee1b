import { array, bigInteger, mapped, optional, type Type } from '../../src/core/Codec';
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
import { addContact, putContact, tellOfContact } from '../changes/putContact';
import type { Company, Note } from '../company/company';
import { ccId } from '../company/configuration';
import { newId } from '../company/newId';
import { hour } from '../company/times';
import { findsText } from '../findsText';
import { answerPage } from '../paging';
import { done, download, json, known, refuse, written } from '../reply';
import { path, route } from '../route';
import { textsOf } from '../taskFilter';
import { maySee, taskOf } from '../taskOf';

/** Accepts only the id of the company's one address book. */
const Book = mapped(
  AddressBookId,
  'AddressBook',
  (abId) => (abId === ccId ? abId : new JsonFailure('No such address book')),
  (abId) => abId,
);

/**
 * Returns a contact, or instead of a merged one the contact that it was merged into. `include` asks for the merged
 * contact itself ("Merged"), or also for deactivated contacts ("Deactivated").
 */
const find = ({ contacts }: Company, contactId: ContactId, include: string | null): Contact | undefined => {
  const contact = contacts.get(contactId);
  if (contact?.deactivated?.__tpe === 'Merged') {
    return include === 'Merged' ? contact : contacts.get(contact.deactivated.to);
  }
  return contact?.deactivated && include !== 'Deactivated' ? undefined : contact;
};

const isFound = (query: ContactQuery) => {
  const { fullText, ...others } = query;
  const hasText = findsText(fullText);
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

const remember = ({ contactHistory }: Company, contactId: ContactId, by: UserId, changes: readonly ContactUpdate[]) =>
  contactHistory.set(contactId, [
    ...(contactHistory.get(contactId) ?? []),
    ...changes.map((R) => [newId(), { R }, by] as const),
  ]);

/** Keeps relations mutual, by updating the contacts to which this one is or was related. */
const relateBack = (company: Company, before: ReadonlySet<ContactId>, { id: contactId, relation }: Contact) => {
  for (const otherId of new Set([...before, ...relation])) {
    const other = known(company.contacts, otherId, 'contact');
    if (other.relation.has(contactId) === relation.has(otherId)) continue;
    const others = [...other.relation].filter((one) => one !== contactId);
    putContact(company, { ...other, relation: new Set(relation.has(otherId) ? [...others, contactId] : others) });
  }
};

const textNote = (note: Type<typeof TextNote>): NoteContent => {
  written(note.textContent.content);
  return { __tpe: 'TextNote', ...note };
};

const addNote = (company: Company, contactId: ContactId, localId: NoteId, by: UserId, content: NoteContent) => {
  known(company.contacts, contactId, 'contact');
  const notes = company.notes.get(contactId) ?? [];
  const existing = notes.find((note) => note.localId === localId);
  if (existing) return json(NoteId, existing.noteId); // resent, because the response was lost
  const note: ClientNote = { noteId: newId(), updateId: localId as Id as NoteRequestId, by, content };
  company.notes.set(contactId, [...notes, { ...note, localId }]);
  tellOfContact(company, contactId, { __tpe: 'NoteUpdated', note, localId });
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
    path: path`/contact/${ContactId}/${Book}`,
    answer: ({ company, at: [contactId], query }) => {
      known(company.contacts, contactId, 'contact');
      const contact = find(company, contactId, query.get('include'));
      return contact ? json(Contact, contact) : done;
    },
  }),
  route({
    method: 'POST',
    path: path`/contact/${Book}`,
    body: array(ContactId),
    answer: ({ company, query, body }) => {
      const found = body.flatMap((contactId) => find(company, contactId, query.get('include')) ?? []);
      return json(array(Contact), [...new Set(found)]);
    },
  }),
  route({
    method: 'POST',
    path: path`/contact/query/${Book}`,
    body: pagedQuery(ContactQuery),
    answer: (call) =>
      answerPage(
        call,
        Contact,
        (contact) => contact.id,
        (query) => [...call.company.contacts.values()].filter(isFound(query)).sort(ContactSyntax.orderBySortName),
      ),
  }),
  route({
    method: 'POST',
    path: path`/contact/create/${Book}`,
    body: CreateContact,
    answer: ({ company, person, body }) => {
      const { phoneNumbers, emails, ...others } = body;
      const contact: Contact = {
        ...ContactSyntax.blankContact(newId()),
        version: 1n,
        ...others,
        phoneNumbers: phoneNumbers.map(([tpe, phone]) => ({ tpe, phone })),
        emails: emails.map(([tpe, email]) => ({ tpe, email })),
      };
      addContact(company, contact, person.id);
      relateBack(company, new Set(), contact);
      return json(Contact, contact);
    },
  }),
  route({
    method: 'POST',
    path: path`/contact/update/${Book}`,
    body: ClientContactUpdate,
    answer: ({ company, person, body: { contactId, updates } }) => {
      const stored = known(company.contacts, contactId, 'contact');
      const changes: ContactUpdate[] = [];
      let contact = stored;
      for (const update of updates) {
        const [changed, change] = editContact(company, contact, update);
        contact = changed;
        changes.push(change);
      }
      contact = { ...contact, version: stored.version + 1n };
      putContact(company, contact);
      relateBack(company, stored.relation, contact);
      remember(company, contactId, person.id, changes);
      return json(bigInteger, contact.version);
    },
  }),
  route({
    method: 'POST',
    path: path`/contact/stream/${CxId}/monitor/`,
    body: MonitorContactsRequest,
    answer: ({ company, person, at: [cxId], body }) => {
      company.channel.connectionOf(person.id, cxId).contacts = new Set([...body.contacts].map(([, one]) => one));
      return done;
    },
  }),

  route({
    method: 'POST',
    path: path`/contact/${ContactId}/${Book}/history/updates`,
    body: pagedQuery(ContactHistoryQuery),
    answer: (call) =>
      answerPage(
        call,
        ContactHistoryEntry,
        ([entryId]) => entryId,
        () => [...known(call.company.contactHistory, call.at[0], 'contact')].reverse(),
      ),
  }),
  route({
    method: 'POST',
    path: path`/contact/${ContactId}/${Book}/history/notes`,
    body: pagedQuery(NoteHistoryQuery),
    answer: (call) =>
      answerPage(
        call,
        ClientNote,
        ({ noteId }) => noteId,
        ({ search }) => {
          const hasText = findsText(search?.text);
          return (call.company.notes.get(call.at[0]) ?? [])
            .filter(({ content }) => hasText(NoteContentSyntax.textOf(content)))
            .reverse();
        },
      ),
  }),
  route({
    method: 'POST',
    path: path`/contact/${ContactId}/${Book}/history/tasks`,
    body: pagedQuery(TaskHistoryQuery),
    answer: (call) =>
      answerPage(
        call,
        ClientUserTask,
        (task) => task.id,
        ({ fullText, withRelated }) => {
          const { id: contactId, relation } = known(call.company.contacts, call.at[0], 'contact');
          const wanted = new Set([contactId, ...(withRelated ? relation : [])]);
          const hasText = findsText(fullText);
          return [...call.company.tasks.values()]
            .filter((task) => {
              const customer = TaskRequestOwnerSyntax.contactId(task.owner);
              const isTheirs = customer !== undefined && wanted.has(customer) && maySee(call.person, task);
              return isTheirs && hasText(...textsOf(call.company, task));
            })
            .sort((a, b) => ClientUserTaskSyntax.ordering(b, a));
        },
      ),
  }),

  route({
    method: 'POST',
    path: path`/contact/${ContactId}/${Book}/note/${NoteId}`,
    body: TextNote,
    answer: ({ company, person, at: [contactId, , localId], body }) =>
      addNote(company, contactId, localId, person.id, textNote(body)),
  }),
  route({
    method: 'POST',
    path: path`/contact/${ContactId}/${Book}/note/file/${NoteId}`,
    body: FileNote,
    answer: ({ company, person, at: [contactId, , localId], body }) => {
      known(company.files, body.fileContent.fileId, 'file');
      return addNote(company, contactId, localId, person.id, { __tpe: 'FileNote', ...body });
    },
  }),
  route({
    method: 'PUT',
    path: path`/contact/${ContactId}/${Book}/note/${id}/${NoteId}/${optional(TaskId)}`,
    body: TextNote,
    answer: ({ company, person, at, body }) => {
      const [contactId, , requestId, noteId] = at;
      const note = changeNote(company, contactId, noteId, (stored) => {
        const isLate = timestampMillis(noteId) < Date.now() - editWindow;
        if (stored.by !== person.id || isLate) return refuse(403, 'Only its author may change a note, for two hours');
        return { ...stored, updateId: requestId as NoteRequestId, content: textNote(body) };
      });
      tellOfContact(company, contactId, { __tpe: 'NoteUpdated', note, localId: noteId });
      return done;
    },
  }),
  route({
    method: 'PUT',
    path: path`/contact/${ContactId}/${Book}/note/${NoteId}/link-task/${TaskId}`,
    answer: ({ company, person, at: [contactId, , noteId, taskId] }) => {
      taskOf({ company, person }, taskId);
      changeNote(company, contactId, noteId, (note) => ({ ...note, linkedTask: taskId }));
      tellOfContact(company, contactId, { __tpe: 'NoteLinkedToTask', noteId, taskId });
      return done;
    },
  }),
  route({
    method: 'GET',
    path: path`/contact/${ContactId}/${Book}/note/file/${FileId}/stream`,
    access: 'file',
    answer: ({ company, at: [contactId, , fileId] }) => {
      const isHere = company.notes
        .get(contactId)
        ?.some(({ content }) => content.__tpe === 'FileNote' && content.fileContent.fileId === fileId);
      return isHere ? download(known(company.files, fileId, 'file')) : refuse(404, 'The contact has no such file');
    },
  }),
];
