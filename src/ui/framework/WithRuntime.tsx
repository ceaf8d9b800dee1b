import { type ReactNode, useEffect, useState } from 'react';
import type { MobileRuntime } from '../../services/MobileRuntime';
import { followLabels } from '../labels/Labels';
import { RuntimeContext } from './component';

interface Props {
  readonly runtime: MobileRuntime;
  readonly children: ReactNode;
}

/**
 * Gives the services to all components below. They all follow this context, so when the language or the time zone
 * changes, a new copy draws them again, though their own inputs are the same.
 */
export const WithRuntime = ({ runtime, children }: Props) => {
  const [given, give] = useState(runtime);
  useEffect(() => followLabels(() => give({ ...runtime })), [runtime]);
  return <RuntimeContext value={given}>{children}</RuntimeContext>;
};
