import type { MainScreenState } from '../../session/MainScreenState';
import { useSessionState, VisibleContext } from '../framework/useSessionState';
import { LeaveGuard } from './LeaveGuard';

interface Props {
  readonly isChanged: (state: MainScreenState) => boolean;
}
const Guard = ({ isChanged }: Props) => <LeaveGuard hasChanges={useSessionState(isChanged)} />;

/** A `LeaveGuard` for a form kept in the session's state. Detects changes even while another screen covers the form. */
export const SessionFormGuard = (props: Props) => (
  <VisibleContext value={true}>
    <Guard {...props} />
  </VisibleContext>
);
