import { nativeModule } from './nativeModule';

interface SourceCode {
  readonly getConstants: () => { readonly scriptURL: string };
}

/** The computer from which a development build loads its code. `npm start` also runs the local service there. */
const developmentHost = __DEV__
  ? /^http:\/\/([^:/]+)/.exec(nativeModule<SourceCode>('SourceCode')?.getConstants().scriptURL ?? '')?.[1]
  : undefined;

const makeServers = (...hostNames: readonly string[]) =>
  developmentHost
    ? [{ hostName: developmentHost, port: 5173, secure: false }]
    : hostNames.map((hostName) => ({ hostName, port: 443, secure: true }));

/** The service's servers, in the order in which they are tried. Enter the real host names before building a release. */
export const production = makeServers('one.quelvan.example', 'two.quelvan.example', 'three.quelvan.example');
export const staging = makeServers('staging.quelvan.example');
