import { type ReactNode, useEffect, useState } from 'react';
import type { MobileRuntime } from '../../services/MobileRuntime';
import { onLabelsChange } from '../labels/Labels';
import { RuntimeContext } from './component';

interface Props {
  readonly runtime: MobileRuntime;
  readonly children: ReactNode;
}

/**
 * Provides the services to all components below. When the language or time zone changes, it provides a new copy. All
 * components use this context, so the copy renders them again even if their properties stay the same.
 */
export const RuntimeProvider = ({ runtime, children }: Props) => {
  const [given, give] = useState(runtime);
  useEffect(() => onLabelsChange(() => give({ ...runtime })), [runtime]);
  return <RuntimeContext value={given}>{children}</RuntimeContext>;
};
