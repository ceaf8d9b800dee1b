import { expect, test, vi } from 'vitest';
import { makeSourceRef } from '../../core/SourceRef';
import { Effect } from '../../effect';
import { noNotes } from '../addressbook/ClientNotes';
import { makeNoteOps } from '../addressbook/NoteOps';
import { makeLoggedUser, nextId } from '../LoggedUser';
import { makeMessengerGatewayService } from '../messenger/MessengerGatewayService';
import type { MessengerTask } from '../messenger/MessengerState';
import * as UnsentMessagesSyntax from './UnsentMessagesSyntax';

// Phones create ids in a native module, which takes a moment.
vi.mock('../../platform/IdSource', () => ({
  getIdForTimestamp: () => Effect.as(Effect.sleep(5), '00000500-0000-1000-8000-000000000000'),
}));
const unanswered = new Proxy({}, { get: () => () => Effect.never }) as never;
const loggedUser = makeLoggedUser();

const messenger = async () => {
  const messengerChat = { __tpe: 'MessengerChat', chatRoom: 'ann' };
  const task = { taskId: 'task', chatTask: { __tpe: 'ChatTask', tpe: messengerChat }, messengerChat };
  const routing = { messenger: unanswered, notification: unanswered, task: unanswered };
  const service = makeMessengerGatewayService({ routing, loggedUser, nextId: nextId(loggedUser) });
  const { setInput, send } = await Effect.runPromise(service.openConversation(task as unknown as MessengerTask));
  const state = async () => {
    const { next } = await Effect.runPromise(service.source.subscribe);
    return [...(await Effect.runPromise(next)).communications.values()][0]!;
  };
  return { type: setInput, send, state };
};
const notes = async () => {
  const ref = makeSourceRef(noNotes);
  const services = { loggedUser, files: unanswered, routing: unanswered };
  const { change, send } = makeNoteOps({
    notes: ref,
    abId: 'contact' as never,
    getCurrentId: () => 'contact' as never,
    ...services,
  });
  return {
    type: (text: string) => change((all) => UnsentMessagesSyntax.updateDraft(all, text)),
    send: send(() => new Set()),
    state: async () => ref.now(),
  };
};

test.each([
  ['a messenger conversation', messenger],
  ["a contact's notes", notes],
])('keeps text that is typed right after sending in the draft of %s', async (_, open) => {
  const { type, send, state } = await open();
  Effect.runFork(type('On its way'));
  Effect.runFork(send);
  Effect.runFork(type('T'));
  await vi.waitFor(async () => expect((await state()).pending).toHaveLength(1));
  const { pending, draft } = await state();
  expect([pending.map(UnsentMessagesSyntax.textOf), draft]).toEqual([['On its way'], 'T']);
});
