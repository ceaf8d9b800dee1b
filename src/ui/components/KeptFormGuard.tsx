import type { MainScreenState } from '../../session/MainScreenState';
import { Shown, useSessionState } from '../framework/useSessionState';
import { LeaveGuard } from './LeaveGuard';

interface Props {
  readonly isChanged: (state: MainScreenState) => boolean;
}
const Guard = ({ isChanged }: Props) => <LeaveGuard changed={useSessionState(isChanged)} />;

/** For a form that the session keeps: also asks while something covers it. */
export const KeptFormGuard = (props: Props) => (
  <Shown value={true}>
    <Guard {...props} />
  </Shown>
);
