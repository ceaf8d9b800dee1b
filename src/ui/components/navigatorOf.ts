import type { MobileRuntime } from '../../services/MobileRuntime';

/** @deprecated Take `runtime.navigator`. */
export const navigatorOf = ({ navigator }: MobileRuntime) => navigator;
