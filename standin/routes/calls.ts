import { CallEndPoint } from '../../src/messages/call/CallEndPoint';
import { DialRequest } from '../../src/messages/call/DialRequest';
import { WebRTCMediaSource } from '../../src/messages/call/WebRTCMediaSource';
import { CallSessionId, TaskId, type UserId } from '../../src/messages/shared/Ids';
import { callsOf, endCall, joinCalls, resolveDialTarget, startCall, transferCall } from '../changes/calls';
import { closeTask } from '../changes/closeTask';
import type { Company } from '../company/company';
import { getVisibleTask } from '../getVisibleTask';
import { getOrRefuse, json, noContent, refuse } from '../reply';
import { path, route } from '../route';

const requireOwnCall = (company: Company, userId: UserId, wanted: CallSessionId) => {
  getOrRefuse(company.calls, wanted, 'call');
  return callsOf(company, userId).some(({ sessionId }) => sessionId === wanted)
    ? wanted
    : refuse(403, 'You are not part of this call');
};

export const calls = [
  route({
    method: 'POST',
    path: path`/call/dial`,
    body: DialRequest,
    respond: ({ company, person, body: { target, skills } }) =>
      json(CallSessionId, startCall(company, { by: person.id, party: resolveDialTarget(company, target), skills })),
  }),
  route({
    method: 'POST',
    path: path`/call/call-back-missed/${TaskId}`,
    body: WebRTCMediaSource,
    respond: ({ company, person, pathValues: [taskId] }) => {
      const task = getVisibleTask({ company, person }, taskId);
      if (task.tpe.__tpe !== 'MissedCallTask') return refuse(409, 'The task is not a missed call');
      if (task.result) return refuse(409, 'The task is closed');
      const [abId, contactId] = task.tpe.from;
      const party = resolveDialTarget(company, { __tpe: 'ContactTarget', abId, contactId });
      const sessionId = startCall(company, { by: person.id, party, skills: new Set() });
      closeTask(company, task, person.id, new Set(), { __tpe: 'MissedCallCompleted', wasCalledBack: true });
      return json(CallSessionId, sessionId);
    },
  }),
  route({
    method: 'PUT',
    path: path`/call/${CallSessionId}/join/${CallSessionId}`,
    respond: ({ company, person, pathValues }) => {
      const [first, second] = pathValues;
      joinCalls(company, person.id, [
        requireOwnCall(company, person.id, first),
        requireOwnCall(company, person.id, second),
      ]);
      return noContent;
    },
  }),
  route({
    method: 'PUT',
    path: path`/call/${CallSessionId}/transfer`,
    body: CallEndPoint,
    respond: ({ company, person, pathValues: [sessionId], body }) => {
      if (body.__tpe === 'UserEndPoint') getOrRefuse(company.people, body.userId, 'user');
      if (body.__tpe === 'ContactEndPoint') getOrRefuse(company.contacts, body.contactId, 'contact');
      transferCall(company, person.id, requireOwnCall(company, person.id, sessionId), body);
      return noContent;
    },
  }),
  route({
    method: 'PUT',
    path: path`/call/${CallSessionId}/release`,
    respond: ({ company, person, pathValues: [sessionId] }) => {
      endCall(company, requireOwnCall(company, person.id, sessionId));
      return noContent;
    },
  }),
];
