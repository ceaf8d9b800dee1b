import { readFileSync } from 'node:fs';
import { expect, test } from 'vitest';
import { loadingPages } from '../../core/Pages';
import { makeSourceRef } from '../../core/SourceRef';
import { Effect } from '../../effect';
import type { CustomerConfigId, TaskId, UserId } from '../../messages/shared/Ids';
import type { TaskComment } from '../../services/api/TaskRouting';
import type { MobileRuntime } from '../../services/MobileRuntime';
import type { ComposerId } from '../../services/navigation/Route';
import type { Composer } from '../email/Composer';
import { initialMainScreenState, type MainScreenState } from '../MainScreenState';
import type { SessionParts } from '../push/PushRow';
import { emptyComments } from '../task/CommentsState';
import {
  collectUnsentContent,
  mergeUnsentContent,
  restoreToState,
  sendPendingContent,
  UnsentContent,
} from './UnsentContent';

test('restores the draft of a comment, but not the loaded comments', () => {
  const [taskId, initial] = ['t' as TaskId, initialMainScreenState('firm' as CustomerConfigId, 0)];
  const reading = { ...emptyComments, items: [{ commentIdx: 9 } as TaskComment], pages: loadingPages };
  const comments = new Map([
    [taskId, { ...reading, draft: 'Half a sen' }],
    ['read only' as TaskId, reading],
  ]);
  const state = makeSourceRef<MainScreenState>({ ...initial, tasks: { ...initial.tasks, comments } });
  const runtime = {
    ...{ addressBook: { getUnsavedInput: () => [] }, messenger: { getUnsentTexts: () => new Map() } },
    outgoingFiles: { now: () => [] },
  };
  const userId = 'me' as UserId;
  const writing = collectUnsentContent({ state, runtime: runtime as unknown as MobileRuntime, userId });
  expect(restoreToState(initial, writing, userId).state.tasks.comments).toEqual(
    new Map([[taskId, { ...emptyComments, draft: 'Half a sen' }]]),
  );
});

// `UnsentContent.stored.txt` contains what earlier releases have saved. Add an entry for each new kind of unsent
// content, exactly as the app saves it. Never change the existing entries.
test('reads everything that earlier releases have saved', () => {
  const stored = readFileSync('src/session/writing/UnsentContent.stored.txt', 'utf8');
  const writing = UnsentContent.read(JSON.parse(stored)) as UnsentContent;
  const kindsWithout = Object.entries(writing).filter(([, written]) => [...written].length === 0);
  expect(kindsWithout).toEqual([]);
  const typed = (text: string) => text.match(/"Half an? [^"]*"/g)?.sort();
  expect(typed(JSON.stringify(UnsentContent.write(writing)))).toEqual(typed(stored));
});

test('keeps a refused comment of a closed window, even if an earlier release has stored it outside the draft', async () => {
  const id = '399fdbf0-009d-11f2-ba92-a3f55524fb25';
  const comment = { sending: [], draft: '', returned: { id, text: 'Half an opinion' } };
  const content = UnsentContent.read({ comments: { [id]: comment } }) as UnsentContent;
  const parts = { comments: { change: () => Effect.void } } as unknown as SessionParts;
  const rest = await Effect.runPromise(sendPendingContent(parts, content));
  expect(rest.comments.get(id as TaskId)?.draft).toBe('Half an opinion');
});

test('merges the unsent content of several windows for the same chat, task or contact, without losing anything', () => {
  const [id, room, pending] = ['0b5d7f60-00a5-11f2-880a-7d6df6b71a94', { __tpe: 'SubscribedRoom', room: 'r' }, []];
  const left = (text: string, onContact: object) =>
    ({
      ...(UnsentContent.read({}) as UnsentContent),
      chats: [{ room, pending: [{ id: text }], draft: text }],
      comments: new Map([[id, { pending, draft: text, takenBack: [{ id: text }] }]]),
      conversations: new Map([[id, text === 'One' ? { text, pending } : { pending }]]),
      contacts: [{ abId: 'ab', contact: { id }, notes: { pending, draft: '', edits: new Map() }, ...onContact }],
    }) as unknown as UnsentContent;
  const notes = { pending: [{ id: 'note' }], draft: 'Half a note', edits: new Map([['old', 'Half an edit']]) };
  const edit = { nameText: 'Half a name' };
  expect(mergeUnsentContent([left('One', { notes }), left('Two', { edit })])).toMatchObject({
    chats: [{ room, pending: [{ id: 'One' }, { id: 'Two' }], draft: 'One\nTwo' }],
    comments: new Map([[id, { pending, draft: 'One\nTwo', takenBack: [{ id: 'One' }, { id: 'Two' }] }]]),
    conversations: new Map([[id, { text: 'One', pending }]]),
    contacts: [{ contact: { id }, notes, edit }],
  });
});

test('marks a restored e-mail as possibly sent if its request got no response', () => {
  const [composerId, unanswered] = ['c' as ComposerId, { before: new Set() }];
  const composer = { text: 'Hi', delivery: { __tpe: 'Sending', unanswered } } as unknown as Composer;
  const writing = { ...(UnsentContent.read({}) as UnsentContent), composers: new Map([[composerId, composer]]) };
  const { state } = restoreToState(initialMainScreenState('firm' as CustomerConfigId, 0), writing, 'me' as UserId);
  expect(state.email.composers.get(composerId)?.delivery).toEqual({ __tpe: 'Doubtful', unanswered });
});
