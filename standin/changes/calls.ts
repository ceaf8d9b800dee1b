import type { CallEndPoint } from '../../src/messages/call/CallEndPoint';
import type { CallLegContext } from '../../src/messages/call/CallLegContext';
import type { DialTarget } from '../../src/messages/call/DialRequest';
import type { CallSessionId, E164, SkillId, UserId } from '../../src/messages/shared/Ids';
import type { ClientUserTask } from '../../src/messages/task/ClientUserTask';
import { bareTask } from '../company/bareTask';
import type { Call, Company } from '../company/company';
import { ccId } from '../company/configuration';
import { newId } from '../company/newId';
import { minute } from '../company/times';
import { later } from '../later';
import { everyone, users } from '../push';
import { known, refuse } from '../reply';
import { byUser } from './notify';
import { contactWith } from './putContact';
import { putTask } from './putTask';

/** Who will be called. */
export const partyOf = (company: Company, target: DialTarget): CallEndPoint => {
  switch (target.__tpe) {
    case 'UserTarget':
      return { __tpe: 'UserEndPoint', userId: known(company.people, target.userId, 'user').id };
    case 'E164NumberTarget': {
      const { id: contactId } = contactWith(company, { phone: target.number });
      return { __tpe: 'ContactEndPoint', contactId, numberOrUser: { L: target.number } };
    }
    case 'FindContactTarget':
      return partyOf(company, target.target);
    case 'ContactTarget': {
      const { id: contactId, phoneNumbers, emails } = known(company.contacts, target.contactId, 'contact');
      const { specificTarget } = target;
      if (specificTarget?.__tpe === 'UserTarget') {
        return { __tpe: 'ContactEndPoint', contactId, numberOrUser: { R: specificTarget.userId } };
      }
      const number = specificTarget?.number ?? (phoneNumbers[0]?.phone as E164 | undefined);
      const user = emails.find(({ quelvan }) => quelvan)?.quelvan;
      if (number) return { __tpe: 'ContactEndPoint', contactId, numberOrUser: { L: number } };
      return user
        ? { __tpe: 'ContactEndPoint', contactId, numberOrUser: { R: user } }
        : refuse(409, 'The contact cannot be called');
    }
    case 'DeviceTarget':
      return refuse(404, 'No such device');
  }
};

/** The colleague who is called, if it is one. */
export const colleagueIn = (party: CallEndPoint): UserId | undefined => {
  if (party.__tpe === 'UserEndPoint') return party.userId;
  return party.__tpe === 'ContactEndPoint' && party.numberOrUser && 'R' in party.numberOrUser
    ? party.numberOrUser.R
    : undefined;
};

/** Tells those who take part how far a call is, and everybody who is on the phone. */
const tell = (company: Company, sessionId: CallSessionId, call: Call, released: boolean) => {
  const { by, party, since, connected, skills } = call;
  const seconds = (from: number) => Math.floor((Date.now() - from) / 1000);
  const colleague = colleagueIn(party);
  const progress = {
    sessionId,
    localPartyLeg: 'i',
    ringing: seconds(since),
    ...(connected && { connected: seconds(connected) }),
    released,
    skills,
    remoteTransfer: false,
  };
  const caller = { __tpe: 'UserEndPoint', userId: by } as const;
  const { push } = company.channel;
  push(users(by), 'ActiveCallState', {
    __tpe: 'ActiveCallInfo',
    ...progress,
    localParty: caller,
    otherParty: party,
    outgoing: true,
  });
  if (colleague) {
    push(users(colleague), 'ActiveCallState', {
      __tpe: 'ActiveCallInfo',
      ...progress,
      localParty: { __tpe: 'UserEndPoint', userId: colleague },
      otherParty: caller,
      outgoing: false,
    });
  }
  for (const userId of [by, ...(colleague ? [colleague] : [])]) {
    if (released) company.offHook.delete(userId);
    else company.offHook.add(userId);
  }
  push(everyone, 'ActiveCallState', { __tpe: 'MobileOffHooks', offHookUsers: company.offHook });
};

/** What remains of a call. */
const recordOf = ({ by, party, since, connected, continuation }: Call): ClientUserTask => {
  const own = (userId: UserId) => ({ ccId, partition: 0, tpe: { __tpe: 'User', userId } }) as const;
  const colleague = colleagueIn(party);
  const contactId = party.__tpe === 'ContactEndPoint' ? party.contactId : undefined;
  const dialled = party.__tpe === 'ContactEndPoint' && party.numberOrUser && 'L' in party.numberOrUser;
  const number = dialled && contactId && { number: { e164: party.numberOrUser.L, contactId, abId: ccId } };
  const to: CallLegContext = colleague
    ? { __tpe: 'CustomerCallLegContext', ...own(colleague) }
    : { __tpe: 'PublicCallLegContext', ...number };
  const terminated = Date.now();
  return {
    ...bareTask,
    id: newId(),
    label: 'Outgoing call',
    owner: contactId ? { __tpe: 'ContactRequestOwner', abId: ccId, contactId } : byUser(by),
    assignee: { __tpe: 'Assigned', userId: by },
    due: { due: since },
    tpe: { __tpe: 'CallSessionTask', direction: { __tpe: 'Originating', from: own(by), to }, nodeId: newId() },
    result: [
      terminated,
      {
        __tpe: 'CallTaskCompleted',
        ringing: since,
        answered: connected ? { R: connected } : { L: { __tpe: 'NotFound' } },
        terminated,
        byCaller: true,
        ...(continuation && { continuation }),
      },
    ],
  };
};

export const endCall = (company: Company, sessionId: CallSessionId) => {
  const call = company.calls.get(sessionId);
  if (!call) return;
  company.calls.delete(sessionId);
  tell(company, sessionId, call, true);
  putTask(company, recordOf(call));
};

/** Calls somebody, who answers after a moment. A client that just vanishes does not stay on the phone for ever. */
export const startCall = (
  company: Company,
  by: UserId,
  party: CallEndPoint,
  skills: ReadonlySet<SkillId>,
): CallSessionId => {
  if (colleagueIn(party) === by) return refuse(409, 'Nobody can call themselves');
  const sessionId: CallSessionId = newId();
  const call: Call = { by, party, skills, since: Date.now() };
  company.calls.set(sessionId, call);
  tell(company, sessionId, call, false);
  later(3000, () => {
    const ringing = company.calls.get(sessionId);
    if (!ringing) return;
    const answered = { ...ringing, connected: Date.now() };
    company.calls.set(sessionId, answered);
    tell(company, sessionId, answered, false);
  });
  later(2 * minute, () => endCall(company, sessionId));
  return sessionId;
};

/** Joins the other parties of two calls, who go on talking. */
export const joinCalls = (company: Company, sessionIds: readonly [CallSessionId, CallSessionId]) => {
  const [first, second] = sessionIds;
  for (const [sessionId, other] of [sessionIds, [second, first] as const]) {
    const continuation = { __tpe: 'TransferredTo', sessionId: other, withConsultation: true } as const;
    company.calls.set(sessionId, { ...known(company.calls, sessionId, 'call'), continuation });
    endCall(company, sessionId);
  }
};

/** Hands the other party over. The call itself goes on until it is released. */
export const transferCall = (company: Company, sessionId: CallSessionId, to: CallEndPoint) => {
  const call = known(company.calls, sessionId, 'call');
  const colleague = colleagueIn(to);
  const next: CallSessionId = colleague ? startCall(company, colleague, call.party, call.skills) : newId();
  const continuation = { __tpe: 'TransferredTo', sessionId: next, withConsultation: false } as const;
  company.calls.set(sessionId, { ...call, continuation });
};
