import { type Id, timestampMillis } from '../../src/core/Id';
import type { ClientNote } from '../../src/messages/addressbook/ClientNote';
import type { ContactHistoryEntry } from '../../src/messages/addressbook/ContactHistoryEntry';
import type { ContactUpdate } from '../../src/messages/addressbook/ContactUpdate';
import type { Contact } from '../../src/messages/contact/Contact';
import type { UserId } from '../../src/messages/shared/Ids';
import type { UserInfo } from '../../src/messages/user/UserInfo';
import { makeChance } from './chance';
import { tag } from './configuration';
import { notes } from './contactNames';
import { ago, hour } from './times';

/** Invents the changes that led to a contact's current state. Returns the changes, and the contact as first created. */
const inventChanges = (contact: Contact): readonly [ContactUpdate[], Contact] => {
  const changes: ContactUpdate[] = [];
  let before = contact;
  const { phoneNumbers, skills, relation, deactivated, merged, tpe } = contact;
  if (tpe.__tpe === 'Person' && tpe.salutation) {
    const { salutation: _, ...current } = tpe;
    changes.push({ __tpe: 'UpdateContactType', current, next: tpe });
    before = { ...before, tpe: current };
  }
  const second = phoneNumbers[1];
  if (second) {
    changes.push({ __tpe: 'UpdateContactPhoneNumber', update: second, idx: 1 });
    before = { ...before, phoneNumbers: phoneNumbers.slice(0, 1) };
  }
  if (skills.size > 0) {
    changes.push({ __tpe: 'UpdateContactSkill', remove: new Set(), add: skills });
    before = { ...before, skills: new Set() };
  }
  if (relation.size > 0) {
    changes.push({ __tpe: 'UpdateContactRelation', remove: new Set(), add: relation, removeLabels: [], addLabels: [] });
    before = { ...before, relation: new Set() };
  }
  if (merged.size > 0) {
    changes.push({ __tpe: 'Merge', target: contact.id, contacts: merged, displayContacts: [] });
    before = { ...before, merged: new Set() };
  }
  if (deactivated?.__tpe === 'Deactivated') {
    changes.push({ __tpe: 'UpdateDeactivated', reason: deactivated.reason });
    const { deactivated: _, ...active } = before;
    before = active;
  }
  return [changes, before];
};

/** Creates the changes and notes of all contacts, oldest first. */
export const makeSampleContactRecords = (contacts: Iterable<Contact>, people: readonly UserInfo[]) => {
  const chance = makeChance(4);
  const history = new Map<Contact['id'], ContactHistoryEntry[]>();
  const written = new Map<Contact['id'], ClientNote[]>();
  const someone = (): UserId => chance.pick(people).id;

  for (const contact of contacts) {
    const created = timestampMillis(contact.id);
    const now = ago(hour);
    /** Random times since the creation of the contact, in ascending order. */
    const moments = (length: number) =>
      Array.from({ length }, () => created + chance.below(now - created)).sort((a, b) => a - b);

    const [changes, before] = inventChanges(contact);
    const times = moments(changes.length);
    history.set(contact.id, [
      [contact.id as Id, { L: before }, someone()],
      ...changes.map((R, index) => [chance.id(times[index]!), { R }, someone()] as const),
    ]);

    const length = chance.happens(0.4) ? 1 + chance.below(5) : 0;
    const texts = moments(length).map((time): ClientNote => {
      const noteId = chance.id<'Note'>(time);
      const hashTags = new Set(chance.happens(0.2) ? [tag('vip')] : []);
      return {
        noteId,
        updateId: noteId as Id as ClientNote['updateId'],
        by: someone(),
        content: { __tpe: 'TextNote', textContent: { content: chance.pick(notes), isPrivate: false }, hashTags },
      };
    });
    if (length > 0) written.set(contact.id, texts);
  }
  return { history, notes: written };
};
