import { TurboModuleRegistry } from 'react-native';

/** Returns a native module, or undefined if the app was built without it. Browsers have none. */
export const nativeModule = <Module>(name: string): Module | undefined =>
  (TurboModuleRegistry.get(name) as Module | null) ?? undefined;
