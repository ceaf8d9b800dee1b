import type { CallEndPoint } from '../../src/messages/call/CallEndPoint';
import type { CallLegContext } from '../../src/messages/call/CallLegContext';
import type { DialTarget } from '../../src/messages/call/DialRequest';
import type { CallSessionId, E164, UserId } from '../../src/messages/shared/Ids';
import type { ClientUserTask } from '../../src/messages/task/ClientUserTask';
import { taskDefaults } from '../../src/messages/task/taskDefaults';
import type { Call, Company } from '../company/company';
import { ccId } from '../company/configuration';
import { newId } from '../company/newId';
import { minute } from '../company/times';
import { later } from '../later';
import { clientsOf, everyone } from '../push';
import { getOrRefuse, refuse } from '../reply';
import { toRequestOwner } from './notify';
import { findOrAddContact } from './putContact';
import { putTask } from './putTask';

/** Returns the user or contact to call for a dialled target. Creates a contact for an unknown phone number. */
export const resolveDialTarget = (company: Company, target: DialTarget): CallEndPoint => {
  switch (target.__tpe) {
    case 'UserTarget':
      return { __tpe: 'UserEndPoint', userId: getOrRefuse(company.people, target.userId, 'user').id };
    case 'E164NumberTarget': {
      const { id: contactId } = findOrAddContact(company, { phone: target.number });
      return { __tpe: 'ContactEndPoint', contactId, numberOrUser: { L: target.number } };
    }
    case 'FindContactTarget':
      return resolveDialTarget(company, target.target);
    case 'ContactTarget': {
      const { id: contactId, phoneNumbers, emails } = getOrRefuse(company.contacts, target.contactId, 'contact');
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

/** Returns the user id of one party in a call, or undefined if that party is a customer. */
const getPartyUserId = (party: CallEndPoint): UserId | undefined => {
  if (party.__tpe === 'UserEndPoint') return party.userId;
  return party.__tpe === 'ContactEndPoint' && party.numberOrUser && 'R' in party.numberOrUser
    ? party.numberOrUser.R
    : undefined;
};

const asParty = (userId: UserId) => ({ __tpe: 'UserEndPoint', userId }) as const;

/** The users in a call, each with the party that they are talking to. */
const sidesOf = ({ by, party }: Call): readonly (readonly [UserId, CallEndPoint])[] => {
  const colleague = getPartyUserId(party);
  return [[by, party], ...(colleague ? ([[colleague, asParty(by)]] as const) : [])];
};
const otherParty = (call: Call, userId: UserId): CallEndPoint =>
  sidesOf(call).find(([one]) => one === userId)?.[1] ?? refuse(403, 'You are not part of this call');

/** The state of a call as it is pushed to one of its users. */
const makeCallState = (sessionId: CallSessionId, call: Call, userId: UserId, released = false) => {
  const { by, since, connected, skills, transferredFrom, transferredTo } = call;
  const seconds = (from: number) => Math.floor((Date.now() - from) / 1000);
  return {
    __tpe: 'ActiveCallInfo',
    sessionId,
    released,
    skills,
    remoteTransfer: false,
    localParty: asParty(userId),
    localPartyLeg: 'i',
    otherParty: otherParty(call, userId),
    outgoing: userId === by && !transferredFrom,
    ringing: seconds(since),
    ...(connected && { connected: seconds(connected) }),
    ...(transferredFrom && { transferredFrom: asParty(transferredFrom) }),
    ...(transferredTo && { transferredTo }),
  } as const;
};

/** The state of each current call of a user. */
export const callsOf = ({ calls }: Company, userId: UserId) =>
  [...calls].flatMap(([sessionId, call]) =>
    sidesOf(call).some(([one]) => one === userId) ? [makeCallState(sessionId, call, userId)] : [],
  );

/** Pushes the state of a call to its users. Then updates the list of users on the phone and pushes it to everyone. */
const pushCallState = (company: Company, sessionId: CallSessionId, call: Call) => {
  const { push } = company.channel;
  const released = !company.calls.has(sessionId);
  for (const [userId] of sidesOf(call)) {
    push(clientsOf(userId), 'ActiveCallState', makeCallState(sessionId, call, userId, released));
    if (callsOf(company, userId).length === 0) company.offHook.delete(userId);
    else company.offHook.add(userId);
  }
  push(everyone, 'ActiveCallState', { __tpe: 'MobileOffHooks', offHookUsers: company.offHook });
};

/** Creates the closed task that records an ended call. */
const makeCallTask = ({ by, party, since, connected, continuation }: Call): ClientUserTask => {
  const own = (userId: UserId) => ({ ccId, partition: 0, tpe: { __tpe: 'User', userId } }) as const;
  const colleague = getPartyUserId(party);
  const contactId = party.__tpe === 'ContactEndPoint' ? party.contactId : undefined;
  const dialled = party.__tpe === 'ContactEndPoint' && party.numberOrUser && 'L' in party.numberOrUser;
  const number = dialled && contactId && { number: { e164: party.numberOrUser.L, contactId, abId: ccId } };
  const to: CallLegContext = colleague
    ? { __tpe: 'CustomerCallLegContext', ...own(colleague) }
    : { __tpe: 'PublicCallLegContext', ...number };
  const terminated = Date.now();
  return {
    ...taskDefaults,
    id: newId(),
    label: 'Outgoing call',
    owner: contactId ? { __tpe: 'ContactRequestOwner', abId: ccId, contactId } : toRequestOwner(by),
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
  pushCallState(company, sessionId, call);
  putTask(company, makeCallTask(call));
};
const changeCall = (company: Company, sessionId: CallSessionId, changes: Partial<Call>) => {
  const call = { ...getOrRefuse(company.calls, sessionId, 'call'), ...changes };
  company.calls.set(sessionId, call);
  pushCallState(company, sessionId, call);
};

/** Checks a call every two minutes. Ends it if all its users are offline, for example because an app has crashed. */
const endCallWhenAbandoned = (company: Company, sessionId: CallSessionId) =>
  later(2 * minute, () => {
    const call = company.calls.get(sessionId);
    if (!call) return;
    const connected = new Set(company.channel.connections().map(({ userId }) => userId));
    if (sidesOf(call).some(([userId]) => connected.has(userId))) endCallWhenAbandoned(company, sessionId);
    else endCall(company, sessionId);
  });

/** Starts a call. Unless the call is already connected, the other party answers after three seconds. */
export const startCall = (company: Company, begun: Omit<Call, 'since'>): CallSessionId => {
  if (getPartyUserId(begun.party) === begun.by) return refuse(409, 'You cannot call yourself');
  const sessionId: CallSessionId = newId();
  company.calls.set(sessionId, { ...begun, since: Date.now() });
  changeCall(company, sessionId, {});
  if (!begun.connected) {
    later(3000, () => {
      if (company.calls.has(sessionId)) changeCall(company, sessionId, { connected: Date.now() });
    });
  }
  endCallWhenAbandoned(company, sessionId);
  return sessionId;
};

/** Starts a call between two parties. If both are customers, only creates an id, because no user takes part. */
const connectParties = (
  company: Company,
  parties: readonly [CallEndPoint, CallEndPoint],
  rest: Omit<Call, 'by' | 'party' | 'since'>,
) => {
  const [first, second] = parties;
  const [by, party] = getPartyUserId(first) ? [getPartyUserId(first), second] : [getPartyUserId(second), first];
  return by ? startCall(company, { by, party, ...rest }) : newId<'CallSession'>();
};

/** Connects the other parties of a user's two calls with each other, and ends both calls. */
export const joinCalls = (company: Company, userId: UserId, sessionIds: readonly [CallSessionId, CallSessionId]) => {
  const [first, second] = sessionIds.map((sessionId) => getOrRefuse(company.calls, sessionId, 'call')) as [Call, Call];
  const parties = [otherParty(first, userId), otherParty(second, userId)] as const;
  const next = connectParties(company, parties, {
    skills: first.skills,
    transferredFrom: userId,
    connected: Date.now(),
  });
  for (const sessionId of sessionIds) {
    const continuation = { __tpe: 'TransferredTo', sessionId: next, withConsultation: true } as const;
    changeCall(company, sessionId, { continuation });
    endCall(company, sessionId);
  }
};

/**
 * Transfers a call: starts a new call between the other party and `to`. The user's own call continues until the app
 * releases it.
 */
export const transferCall = (company: Company, userId: UserId, sessionId: CallSessionId, to: CallEndPoint) => {
  const call = getOrRefuse(company.calls, sessionId, 'call');
  const parties = [to, otherParty(call, userId)] as const;
  const next = connectParties(company, parties, { skills: call.skills, transferredFrom: userId });
  const continuation = { __tpe: 'TransferredTo', sessionId: next, withConsultation: false } as const;
  changeCall(company, sessionId, { continuation, transferredTo: to });
};
