import type { ClientFileContent } from '../../src/messages/shared/ClientMessageContent';
import type { E164, FileId, UserId } from '../../src/messages/shared/Ids';
import type { TaskRequestOwner } from '../../src/messages/shared/TaskRequestOwner';
import type { Chance } from './chance';
import type { Company, FileSpace, StoredFile } from './company';
import { ccId } from './configuration';
import { nameOf } from './contacts';
import { pdf } from './documents';
import { floorPlan, photo } from './pictures';
import { ago, hour } from './times';

const documents = {
  'photo.png': () => photo(),
  /** A large picture, like a photo from a phone. */
  'IMG_2041.png': () => photo(8),
  'floor-plan.png': () => floorPlan(),
  'invoice-2025-0318.pdf': () =>
    pdf([
      'Jasan Networks',
      'Invoice 2025-0318',
      '',
      'Internet Business 500/500     1 290 CZK',
      'Fixed address     150 CZK',
    ]),
  'offer.pdf': () =>
    pdf(['Jasan Networks', 'Offer', '', '25 desk phones     48 750 CZK', 'Installation     6 000 CZK']),
  'contract.pdf': () => pdf(['Jasan Networks', 'Contract', '', 'Two years, notice of three months.']),
  /** A file without a name, like the scans that copiers send. */
  '': () => pdf(['Delivery note 4711', '', '23 desk phones', 'Received by: T. Finch']),
  'requirements.csv': () => Buffer.from('room;people;sockets\nHall;180;12\nSalon A;40;6\nSalon B;25;4\n'),
};
export type SampleFile = keyof typeof documents;
export const isSampleFile = (text: string): text is SampleFile => text !== '' && Object.hasOwn(documents, text);
const mimeTypes = new Map([
  ['png', 'image/png'],
  ['csv', 'text/csv'],
]);
/** The content of the generated files, shared by all sample companies. */
const contents = new Map<SampleFile, Uint8Array>();

/** Returns functions for the sample data: they find users and contacts by name, and store sample files. */
export const castOf = (company: Company, chance: Chance) => {
  const users = new Map([...company.people.values()].map(({ firstName, id }) => [firstName, id]));
  const contacts = new Map([...company.contacts.values()].map((contact) => [nameOf(contact), contact]));
  const find = <A>(map: ReadonlyMap<string, A>, name: string) => {
    const found = map.get(name);
    if (!found) throw new Error(`The sample company has no ${name}`);
    return found;
  };
  const contact = (name: string) => find(contacts, name);
  return {
    user: (firstName: string): UserId => find(users, firstName),
    contact,
    byContact: (name: string): TaskRequestOwner => ({
      __tpe: 'ContactRequestOwner',
      abId: ccId,
      contactId: contact(name).id,
    }),
    phone: (name: string) => contact(name).phoneNumbers[0]!.phone as E164,
    storeSampleFile: (fileName: SampleFile, space: FileSpace, contentId?: string): ClientFileContent => {
      const bytes = contents.get(fileName) ?? documents[fileName]();
      contents.set(fileName, bytes);
      const mimeType = mimeTypes.get(fileName.split('.')[1]!) ?? 'application/pdf';
      const fileId: FileId = chance.id(ago(hour));
      const file: StoredFile = { space, fileName, mimeType, bytes };
      company.files.set(fileId, file);
      return { fileName, mimeType, size: bytes.length, fileId, ...(contentId && { contentId }) };
    },
  };
};
export type Cast = ReturnType<typeof castOf>;
