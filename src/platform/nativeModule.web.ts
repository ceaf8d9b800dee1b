export const nativeModule = <Module>(_name: string): Module | undefined => undefined;
