import { CallEndPoint } from '../../messages/call/CallEndPoint';
import { DialRequest } from '../../messages/call/DialRequest';
import { WebRTCMediaSource } from '../../messages/call/WebRTCMediaSource';
import { CallSessionId, type TaskId } from '../../messages/shared/Ids';
import { isGone, type Operations, operation } from './operation';

export const CallRouting = {
  dial: operation('POST', () => 'call/dial', { body: DialRequest, answer: CallSessionId, once: true }),
  callBackMissed: operation('POST', (taskId: TaskId) => `call/call-back-missed/${taskId}`, {
    body: WebRTCMediaSource,
    answer: CallSessionId,
    once: true,
  }),
  /** Connects the other parties of two calls with each other. */
  join: operation('PUT', (sessionId: CallSessionId, other: CallSessionId) => `call/${sessionId}/join/${other}`, {
    once: true,
    any2xx: true,
  }),
  transfer: operation('PUT', (sessionId: CallSessionId) => `call/${sessionId}/transfer`, {
    body: CallEndPoint,
    once: true,
    any2xx: true,
  }),
  release: operation('PUT', (sessionId: CallSessionId) => `call/${sessionId}/release`, {
    any2xx: true,
    isDone: isGone,
  }),
};
export type CallRouting = Operations<typeof CallRouting>;
