import type { CallEndPoint } from '../../../messages/call/CallEndPoint';
import type { Session } from '../../../session/Session';
import { Labels } from '../../labels/Labels';
import { runOrNotify } from '../runOrNotify';

/** Starts a call, or shows a notice if that fails. If `name` is omitted, the name of the other party is looked up. */
export const startCall = (session: Session, party: CallEndPoint, name?: string) =>
  runOrNotify(session, session.calls.dialEndPoint(party, name), Labels.notDone.call, 'Failed to dial User: ');
