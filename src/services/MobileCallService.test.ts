import { beforeEach, expect, test, vi } from 'vitest';
import { Effect } from '../effect';
import type { DialRequest } from '../messages/call/DialRequest';
import type { CallSessionId, E164, SkillId, TaskId, UserId } from '../messages/shared/Ids';
import { makeLoggedUser } from './LoggedUser';
import { makeMobileCallService } from './MobileCallService';

const { runPromise } = Effect;
const { phone, shown } = vi.hoisted(() => ({ phone: { isAndroid: true }, shown: [] as string[] }));
vi.mock('../platform/Platform', () => ({
  get isAndroid() {
    return phone.isAndroid;
  },
}));
vi.mock('../platform/ActivityManagerModule', () => ({
  outgoingCall: (session: string, name: string) => Effect.sync(() => shown.push(`${session} ${name}`)),
  outgoingGSMCall: (number: string) => Effect.sync(() => shown.push(`dialler ${number}`)),
}));

const id = '0000000a-0000-1000-8000-000000000000';
const userId = id as UserId;
const number = '+420123456789' as E164;
const missed = { __tpe: 'MissedCallTask', target: { L: id }, from: [id, id] } as never;
const missedFrom = { ...(missed as object), number } as never;

const setUp = (gsm: boolean, appId = 'phone') => {
  const sent: unknown[] = [];
  const loggedUser = makeLoggedUser();
  const service = makeMobileCallService(
    loggedUser,
    {
      dial: (request: DialRequest) =>
        Effect.sync(() => {
          sent.push(request);
          return 'session' as CallSessionId;
        }),
      callBackMissed: (taskId, source) =>
        Effect.sync(() => {
          sent.push([taskId, source]);
          return 'session' as CallSessionId;
        }),
    },
    { outgoingCallSkill: Effect.succeed(new Set(['out' as SkillId])) },
  );
  const ready = loggedUser.update((user) => ({
    ...user,
    gsmMode: gsm,
    ...(appId && { appId: { __tpe: 'FireBase' as const, appId } }),
  }));
  return { sent, service, ready };
};
const mediaSource = { __tpe: 'FireBase', appId: 'phone' };

beforeEach(() => {
  phone.isAndroid = true;
  shown.length = 0;
});

test('starts calls through the service, and shows the called party unless the service rings the phone', async () => {
  const { sent, service, ready } = setUp(false);
  await runPromise(ready);
  expect(await runPromise(service.callNumber(number))).toBe(true);
  await runPromise(service.dial({ __tpe: 'UserTarget', userId }, 'Eva Malá'));
  expect(await runPromise(service.callBackMissed(id as TaskId, missed))).toBe(false);
  const common = { skills: new Set(['out']), hashTags: [], mediaSource };
  expect(sent).toEqual([
    { target: { __tpe: 'E164NumberTarget', number }, ...common },
    { target: { __tpe: 'UserTarget', userId }, ...common },
    [id, mediaSource],
  ]);
  expect(shown).toEqual([`session ${number}`, 'session Eva Malá']);
});

test('fails without sending a request while the service cannot reach this phone', async () => {
  const { sent, service, ready } = setUp(false, '');
  await runPromise(ready);
  const notYet = 'The service cannot reach this phone yet';
  await expect(runPromise(service.callNumber(number))).rejects.toThrow(notYet);
  await expect(runPromise(service.callBackMissed(id as TaskId, missed))).rejects.toThrow(notYet);
  expect([sent, shown]).toEqual([[], []]);
});

test("uses the phone's own dialler only on Android, and only for phone numbers", async () => {
  const { sent, service, ready } = setUp(true);
  await runPromise(ready);
  await runPromise(service.callNumber(number));
  await runPromise(service.callBackMissed(id as TaskId, missedFrom));
  expect([sent, shown]).toEqual([[], [`dialler ${number}`, `dialler ${number}`]]);
  await expect(runPromise(service.callBackMissed(id as TaskId, missed))).rejects.toThrow(
    'Cannot call non E164 target when in GSM mode',
  );

  phone.isAndroid = false;
  await runPromise(service.callNumber(number));
  expect(sent).toHaveLength(1);
});
