const LEVEL_NONE = 0;
const LEVEL_ERROR = 1;
const LEVEL_WARN = 2;
const LEVEL_INFO = 3;
const LEVEL_LOG = 4;

type Method = 'error' | 'warn' | 'info' | 'log';

/** Takes the messages instead of the console. It may lack methods: what they would write is dropped. */
export type LogWriter = Partial<Record<Method, (...message: unknown[]) => void>>;

interface LoggerOptions {
  /** The highest level that is written, one of the constants of `Logger`. */
  level: number;
  writer: LogWriter | null | undefined;
}

const LEVEL_KEY = 'zqtv.logLevel';
const LEVEL_WORDS = new Map([
  ['none', LEVEL_NONE],
  ['error', LEVEL_ERROR],
  ['warning', LEVEL_WARN],
  ['info', LEVEL_INFO],
  ['log', LEVEL_LOG],
]);

/** The level that a developer chose for this browser tab, if any. */
function levelOfThisTab(): number | undefined {
  try {
    return LEVEL_WORDS.get(sessionStorage.getItem(LEVEL_KEY) ?? '');
  } catch {
    return undefined;
  }
}

const options: LoggerOptions = { level: levelOfThisTab() ?? LEVEL_ERROR, writer: undefined };

/**
 * The toolkit's one logging channel. A message is a text with "%s" and "%o" places followed by their values,
 * or a single function that gives the message and is called only when the message will be written.
 */
export class Logger {
  static readonly LEVEL_NONE = LEVEL_NONE;
  static readonly LEVEL_ERROR = LEVEL_ERROR;
  static readonly LEVEL_WARN = LEVEL_WARN;
  static readonly LEVEL_INFO = LEVEL_INFO;
  static readonly LEVEL_LOG = LEVEL_LOG;

  static error(...message: unknown[]): void {
    Logger._write(LEVEL_ERROR, 'error', message);
  }

  static warn(...message: unknown[]): void {
    Logger._write(LEVEL_WARN, 'warn', message);
  }

  static info(...message: unknown[]): void {
    Logger._write(LEVEL_INFO, 'info', message);
  }

  static log(...message: unknown[]): void {
    Logger._write(LEVEL_LOG, 'log', message);
  }

  static option<K extends keyof LoggerOptions>(name: K): LoggerOptions[K];
  static option<K extends keyof LoggerOptions>(name: K, value: LoggerOptions[K]): void;
  static option<K extends keyof LoggerOptions>(
    name: K,
    ...value: [LoggerOptions[K]?]
  ): LoggerOptions[K] | undefined {
    if (value.length === 0) return options[name];
    options[name] = value[0] as LoggerOptions[K];
    return undefined;
  }

  static _write(level: number, method: Method, message: unknown[]): void {
    if (options.level < level) return;
    const writer = Logger._getWriter();
    if (!writer) return;
    const [first] = message;
    writer[method]?.(...(message.length === 1 && typeof first === 'function' ? [first()] : message));
  }

  static _getWriter(): LogWriter | undefined {
    return options.writer ?? globalThis.console;
  }
}
