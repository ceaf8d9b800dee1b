import { CallEndPoint } from '../../src/messages/call/CallEndPoint';
import { DialRequest } from '../../src/messages/call/DialRequest';
import { WebRTCMediaSource } from '../../src/messages/call/WebRTCMediaSource';
import { CallSessionId, TaskId, type UserId } from '../../src/messages/shared/Ids';
import { callsOf, endCall, joinCalls, partyOf, startCall, transferCall } from '../changes/calls';
import { closeTask } from '../changes/closeTask';
import type { Company } from '../company/company';
import { done, json, known, refuse } from '../reply';
import { path, route } from '../route';
import { taskOf } from '../taskOf';

const own = (company: Company, userId: UserId, wanted: CallSessionId) => {
  known(company.calls, wanted, 'call');
  return callsOf(company, userId).some(({ sessionId }) => sessionId === wanted)
    ? wanted
    : refuse(403, 'The call is not yours');
};

export const calls = [
  route({
    method: 'POST',
    path: path`/call/dial`,
    body: DialRequest,
    answer: ({ company, person, body: { target, skills } }) =>
      json(CallSessionId, startCall(company, { by: person.id, party: partyOf(company, target), skills })),
  }),
  route({
    method: 'POST',
    path: path`/call/call-back-missed/${TaskId}`,
    body: WebRTCMediaSource,
    answer: ({ company, person, at: [taskId] }) => {
      const task = taskOf({ company, person }, taskId);
      if (task.tpe.__tpe !== 'MissedCallTask') return refuse(409, 'The task is no missed call');
      if (task.result) return refuse(409, 'The task is closed');
      const [abId, contactId] = task.tpe.from;
      const party = partyOf(company, { __tpe: 'ContactTarget', abId, contactId });
      const sessionId = startCall(company, { by: person.id, party, skills: new Set() });
      closeTask(company, task, person.id, new Set(), { __tpe: 'MissedCallCompleted', wasCalledBack: true });
      return json(CallSessionId, sessionId);
    },
  }),
  route({
    method: 'PUT',
    path: path`/call/${CallSessionId}/join/${CallSessionId}`,
    answer: ({ company, person, at }) => {
      const [first, second] = at;
      joinCalls(company, person.id, [own(company, person.id, first), own(company, person.id, second)]);
      return done;
    },
  }),
  route({
    method: 'PUT',
    path: path`/call/${CallSessionId}/transfer`,
    body: CallEndPoint,
    answer: ({ company, person, at: [sessionId], body }) => {
      if (body.__tpe === 'UserEndPoint') known(company.people, body.userId, 'user');
      if (body.__tpe === 'ContactEndPoint') known(company.contacts, body.contactId, 'contact');
      transferCall(company, person.id, own(company, person.id, sessionId), body);
      return done;
    },
  }),
  route({
    method: 'PUT',
    path: path`/call/${CallSessionId}/release`,
    answer: ({ company, person, at: [sessionId] }) => {
      endCall(company, own(company, person.id, sessionId));
      return done;
    },
  }),
];
