import { nativeModule } from './nativeModule';

interface SourceCode {
  readonly getConstants: () => { readonly scriptURL: string };
}

/** The computer that serves the code of a development build. `npm start` also runs the local service there. */
const computer = __DEV__
  ? /^http:\/\/([^:/]+)/.exec(nativeModule<SourceCode>('SourceCode')?.getConstants().scriptURL ?? '')?.[1]
  : undefined;

const servers = (...hostNames: readonly string[]) =>
  computer
    ? [{ hostName: computer, port: 5173, secure: false }]
    : hostNames.map((hostName) => ({ hostName, port: 443, secure: true }));

/** The service's servers, in the order in which they are tried. Enter the real host names before building a release. */
export const production = servers('one.quelvan.example', 'two.quelvan.example', 'three.quelvan.example');
export const staging = servers('staging.quelvan.example');
