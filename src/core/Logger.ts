const LoggerLevel = { Off: 0, Error: 100, Warn: 200, Info: 300, Debug: 400 } as const;
type LoggerLevel = keyof typeof LoggerLevel;

type Write = (message: string, args: readonly unknown[]) => void;
export interface LogSink {
  readonly error: Write;
  readonly warn: Write;
  readonly info: Write;
}

/** Writes to the console. Objects are passed on as they are, so that the console can expand them. */
const ConsoleLogger: LogSink = {
  error: (message, args) => console.error(message, ...args),
  warn: (message, args) => console.warn(message, ...args),
  info: (message, args) => console.info(message, ...args),
};

const toJsonText = (value: object): string => {
  if (value instanceof Error) {
    const { message, line, column } = value as Error & { line?: number; column?: number };
    return JSON.stringify({ message: message || undefined, line: line || undefined, column: column || undefined });
  }
  return JSON.stringify(value, (_, inner) => {
    if (inner instanceof Map) return Object.fromEntries(inner);
    if (inner instanceof Set) return [...inner];
    return typeof inner === 'bigint' ? String(inner) : inner;
  });
};

/** Converts a log argument to text, for loggers that accept only strings. */
export const renderArg = (arg: unknown): string => {
  try {
    if (arg === undefined) return 'null';
    if (Array.isArray(arg)) return arg.map(renderArg).join(', ');
    return typeof arg === 'object' && arg !== null ? toJsonText(arg) : String(arg);
  } catch {
    return '...'; // circular or too deeply nested
  }
};

const toLogArg = (arg: unknown) => (typeof arg === 'object' && arg !== null ? arg : renderArg(arg));

let level: LoggerLevel = 'Info';
let sink = ConsoleLogger;

type Message = string | (() => string);
const makeLogFunction =
  (name: 'Error' | 'Warn' | 'Info', write: keyof LogSink) =>
  (message: Message, ...args: readonly unknown[]) => {
    if (LoggerLevel[level] < LoggerLevel[name]) return;
    sink[write](typeof message === 'string' ? message : message(), args.map(toLogArg));
  };
const makeLevelSetter = (next: LoggerLevel) => () => {
  level = next;
};

/** The log of the app. A message given as a function is only built if its level is enabled. */
export const Logger = {
  error: makeLogFunction('Error', 'error'),
  warn: makeLogFunction('Warn', 'warn'),
  info: makeLogFunction('Info', 'info'),
  enableDebug: makeLevelSetter('Debug'),
  enableInfo: makeLevelSetter('Info'),
  enableWarn: makeLevelSetter('Warn'),
  enableError: makeLevelSetter('Error'),
  useSink: (next: LogSink) => {
    sink = next;
  },
};
