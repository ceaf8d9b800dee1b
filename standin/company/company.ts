import type { FileId } from '../../src/messages/shared/Ids';
import { makeChannel } from '../push';
import type { Reply } from '../reply';
import { newId } from './newId';
import { samplePeople } from './people';
import { sampleTasks } from './tasks';

export interface StoredFile {
  readonly space: string;
  readonly fileName: string;
  readonly mimeType: string;
  readonly bytes: Uint8Array;
}

const byId = <Item extends { readonly id: string }>(items: readonly Item[]) =>
  new Map<Item['id'], Item>(items.map((item) => [item.id, item]));

/** All that the service knows of one customer company. What is changed here stays changed until the process ends. */
export const createCompany = () => {
  const people = samplePeople();
  return {
    id: newId<'CustomerConfig'>(),
    people: byId(people),
    tasks: byId(sampleTasks(people)),
    files: new Map<FileId, StoredFile>(),
    /** What continues a paged query, by path and cursor. */
    cursors: new Map<string, (count: number) => Reply>(),
    channel: makeChannel(),
  };
};
export type Company = ReturnType<typeof createCompany>;

export const personNamed = ({ people }: Company, userName: string) =>
  [...people.values()].find((person) => person.userName === userName);
