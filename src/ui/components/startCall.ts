import type { CallEndPoint } from '../../messages/call/CallEndPoint';
import type { Session } from '../../session/Session';
import { Labels } from '../labels/Labels';
import { orTell } from './orTell';

/** Calls somebody, or tells that this was not possible. The name saves looking it up. */
export const startCall = (session: Session, party: CallEndPoint, name?: string) =>
  orTell(session, session.calls.dialEndPoint(party, name), Labels.notDone.call, 'Failed to dial User: ');
