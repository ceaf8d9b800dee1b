import { attempt } from './attempt';
import { nativeModule } from './nativeModule';

type Write = (tag: string, text: string) => void;
interface RNLoggerModule {
  readonly error: Write;
  readonly warn: Write;
  readonly info: Write;
  readonly bugfenderDeviceId: () => Promise<string>;
}
const log: RNLoggerModule = nativeModule('RNLoggerModule') ?? {
  error: (tag, text) => console.error(tag, text),
  warn: (tag, text) => console.warn(tag, text),
  info: (tag, text) => console.info(tag, text),
  bugfenderDeviceId: () => Promise.reject(new Error('This device does not send logs')),
};

export const error: Write = (tag, text) => log.error(tag, text);
export const warn: Write = (tag, text) => log.warn(tag, text);
export const info: Write = (tag, text) => log.info(tag, text);
/** The id of this installation at the remote logging service. */
export const bugfenderDeviceId = attempt(() => log.bugfenderDeviceId());
