import type { CallEndPoint } from '../../messages/call/CallEndPoint';
import type { Session } from '../../session/Session';
import { Labels } from '../labels/Labels';
import { orTell } from './orTell';

/** Starts a call, or shows a notice if that fails. If `name` is omitted, the name of the other party is looked up. */
export const startCall = (session: Session, party: CallEndPoint, name?: string) =>
  orTell(session, session.calls.dialEndPoint(party, name), Labels.notDone.call, 'Failed to dial User: ');
