import { Effect } from '../../effect';
import type { Contact } from '../../messages/contact/Contact';
import type { ContactListData } from '../../services/addressbook/ContactListOps';
import { groupByInitial } from './groupByInitial';

/** A contact, or the letter with which the names below it begin. */
export type ContactRow = Contact | string;

/** What a list of contacts shows. */
export interface ContactListDataMobile extends ContactListData {
  readonly rows: readonly ContactRow[];
}

const rowsOf = (contacts: readonly Contact[]) =>
  Effect.map(groupByInitial(contacts), (groups) =>
    [...groups.keys()].sort().flatMap((initial): readonly ContactRow[] => [initial, ...groups.get(initial)!]),
  );

/** A list also tells of its pages, while its contacts stay the same. */
const known = new WeakMap<readonly Contact[], readonly ContactRow[]>();

export const fromListData = (data: ContactListData): Effect.Effect<ContactListDataMobile> =>
  Effect.gen(function* () {
    if (data.content.__tpe === 'PotentialContact') return { ...data, rows: [] };
    const { contacts } = data.content;
    const rows = known.get(contacts) ?? (yield* rowsOf(contacts));
    known.set(contacts, rows);
    return { ...data, rows };
  });
