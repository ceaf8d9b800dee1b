import type { ComponentProps } from 'react';
import type { MainScreenState } from '../../../session/MainScreenState';
import { useSessionState, VisibleContext } from '../../framework/useSessionState';
import { LeaveGuard } from './LeaveGuard';

interface Props extends Pick<ComponentProps<typeof LeaveGuard>, 'onDiscard'> {
  readonly isChanged: (state: MainScreenState) => boolean;
}
const Guard = ({ isChanged, ...props }: Props) => <LeaveGuard {...props} hasChanges={useSessionState(isChanged)} />;

/** A `LeaveGuard` for a form kept in the session's state. Detects changes even while another screen covers the form. */
export const SessionFormGuard = (props: Props) => (
  <VisibleContext value={true}>
    <Guard {...props} />
  </VisibleContext>
);
