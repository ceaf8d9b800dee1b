import { CallEndPoint } from '../../messages/call/CallEndPoint';
import { DialRequest } from '../../messages/call/DialRequest';
import { WebRTCMediaSource } from '../../messages/call/WebRTCMediaSource';
import { CallSessionId, type TaskId } from '../../messages/shared/Ids';
import { defineOperation, isNotFound, type Operations } from './operation';

export const CallRouting = {
  dial: defineOperation('POST', () => 'call/dial', {
    body: DialRequest,
    responseCodec: CallSessionId,
    once: true,
    any2xx: true,
  }),
  callBackMissed: defineOperation('POST', (taskId: TaskId) => `call/call-back-missed/${taskId}`, {
    body: WebRTCMediaSource,
    responseCodec: CallSessionId,
    once: true,
    any2xx: true,
  }),
  /** Joins two calls, so that the other parties can talk to each other. */
  join: defineOperation('PUT', (sessionId: CallSessionId, other: CallSessionId) => `call/${sessionId}/join/${other}`, {
    once: true,
    any2xx: true,
  }),
  transfer: defineOperation('PUT', (sessionId: CallSessionId) => `call/${sessionId}/transfer`, {
    body: CallEndPoint,
    once: true,
    any2xx: true,
  }),
  release: defineOperation('PUT', (sessionId: CallSessionId) => `call/${sessionId}/release`, {
    any2xx: true,
    hasSucceeded: isNotFound,
  }),
};
export type CallRouting = Operations<typeof CallRouting>;
