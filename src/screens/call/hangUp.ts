import type { CallLegId } from '../../messages/call/CallLegId';
import type { Session } from '../../session/Session';
import { orTell } from '../../ui/components/orTell';
import { Labels } from '../../ui/labels/Labels';

export const hangUp = (session: Session, leg: CallLegId) =>
  orTell(session, session.calls.hangUp(leg), Labels.notDone.hangUp, 'Failed to hang up');
