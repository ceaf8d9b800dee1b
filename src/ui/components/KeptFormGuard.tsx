import type { MainScreenState } from '../../session/MainScreenState';
import { Shown, useSessionState } from '../framework/useSessionState';
import { LeaveGuard } from './LeaveGuard';

interface Props {
  readonly isChanged: (state: MainScreenState) => boolean;
}
const Guard = ({ isChanged }: Props) => <LeaveGuard changed={useSessionState(isChanged)} />;

/** A `LeaveGuard` for a form that the session stores. Detects changes even while another screen covers the form. */
export const KeptFormGuard = (props: Props) => (
  <Shown value={true}>
    <Guard {...props} />
  </Shown>
);
