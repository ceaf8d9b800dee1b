import { TurboModuleRegistry } from 'react-native';

/** One of the app's own native modules. A shell built without it has none, and neither has a browser. */
export const nativeModule = <Module>(name: string): Module | undefined =>
  (TurboModuleRegistry.get(name) as Module | null) ?? undefined;
