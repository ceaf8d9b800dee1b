import { type ReactNode, useEffect, useState } from 'react';
import type { MobileRuntime } from '../../services/MobileRuntime';
import { onLabelsChange } from '../labels/Labels';
import { RuntimeContext } from './component';

interface Props {
  readonly runtime: MobileRuntime;
  readonly children: ReactNode;
}

/**
 * Provides the services to all components below. When the language or time zone changes, provides a copy of `runtime`.
 * The new object makes all components render again, even if their properties stay the same.
 */
export const RuntimeProvider = ({ runtime, children }: Props) => {
  const [currentRuntime, setCurrentRuntime] = useState(runtime);
  useEffect(() => onLabelsChange(() => setCurrentRuntime({ ...runtime })), [runtime]);
  return <RuntimeContext value={currentRuntime}>{children}</RuntimeContext>;
};
