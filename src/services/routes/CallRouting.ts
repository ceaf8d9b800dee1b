import { CallEndPoint } from '../../messages/call/CallEndPoint';
import { DialRequest } from '../../messages/call/DialRequest';
import { WebRTCMediaSource } from '../../messages/call/WebRTCMediaSource';
import { CallSessionId, type TaskId } from '../../messages/shared/Ids';
import { type Routes, route } from './route';

export const CallRouting = {
  dial: route('POST', () => 'call/dial', { body: DialRequest, answer: CallSessionId, once: true }),
  callBackMissed: route('POST', (taskId: TaskId) => `call/call-back-missed/${taskId}`, {
    body: WebRTCMediaSource,
    answer: CallSessionId,
    once: true,
  }),
  /** Brings the other parties of two calls together. */
  join: route('PUT', (sessionId: CallSessionId, other: CallSessionId) => `call/${sessionId}/join/${other}`, {
    any2xx: true,
  }),
  transfer: route('PUT', (sessionId: CallSessionId) => `call/${sessionId}/transfer`, {
    body: CallEndPoint,
    any2xx: true,
  }),
  release: route('PUT', (sessionId: CallSessionId) => `call/${sessionId}/release`, { any2xx: true }),
};
export type CallRouting = Routes<typeof CallRouting>;
