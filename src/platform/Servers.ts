import { nativeModule } from './nativeModule';

interface SourceCode {
  readonly getConstants: () => { readonly scriptURL: string };
}

/** The computer that a development build has its code from. `npm start` runs the local service there. */
const computer = __DEV__
  ? /^http:\/\/([^:/]+)/.exec(nativeModule<SourceCode>('SourceCode')?.getConstants().scriptURL ?? '')?.[1]
  : undefined;

const servers = (...hostNames: readonly string[]) =>
  computer
    ? [{ hostName: computer, port: 5173, secure: false }]
    : hostNames.map((hostName) => ({ hostName, port: 443, secure: true }));

/** The service's servers, in the order in which they are tried. A build for phones names its own here. */
export const production = servers('one.quelvan.example', 'two.quelvan.example', 'three.quelvan.example');
export const staging = servers('staging.quelvan.example');
