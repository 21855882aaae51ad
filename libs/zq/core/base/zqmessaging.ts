export type SeverityType = 'confirmation' | 'info' | 'warning' | 'error' | 'fatal';

/** A severity as applications write it, in words, or as controls store it, as a level. */
export type Severity = SeverityType | number;

export interface ComponentMessageOptions {
  /** One of the constants of `DISPLAY`; shown at once when absent. */
  display?: number;
  /** The code of the validation that raised the message. */
  context?: number;
  /** Whether the summary is the application's while the detail is not, so that the detail alone doesn't say it all. */
  isSummaryOwn?: boolean;
}

/** What the toolkit reports to the user. Ask the helpers how serious it is, never the raw severity. */
export class Message {
  /** The position of a word is its level; position 0 holds no severity. */
  static readonly _LEVEL_TO_TYPE: readonly (SeverityType | undefined)[] = [
    undefined,
    'confirmation',
    'info',
    'warning',
    'error',
    'fatal',
  ];

  static readonly SEVERITY_TYPE = {
    CONFIRMATION: 'confirmation',
    INFO: 'info',
    WARNING: 'warning',
    ERROR: 'error',
    FATAL: 'fatal',
  } as const;

  static readonly SEVERITY_LEVEL = { CONFIRMATION: 1, INFO: 2, WARNING: 3, ERROR: 4, FATAL: 5 } as const;

  static get ComponentMessage(): typeof ComponentMessage {
    return ComponentMessage;
  }

  constructor(
    readonly summary: string,
    readonly detail?: string,
    readonly severity?: Severity,
  ) {}

  /** The word for a severity in either form. What names no severity counts as an error. */
  static getSeverityType(severity?: unknown): SeverityType {
    const level =
      typeof severity === 'string' ? Message._LEVEL_TO_TYPE.indexOf(severity as SeverityType, 1) : severity;
    return Message._LEVEL_TO_TYPE[level as number] ?? 'error';
  }

  static getSeverityLevel(severity?: unknown): number {
    return Message._LEVEL_TO_TYPE.indexOf(Message.getSeverityType(severity));
  }

  /** The highest level among the messages; 0 when there are none. */
  static getMaxSeverity(messages: readonly Pick<Message, 'severity'>[]): number {
    return Math.max(0, ...messages.map((message) => Message.getSeverityLevel(message.severity)));
  }

  /** False when one of the messages makes its owner invalid. */
  static isValid(messages: readonly Pick<Message, 'severity'>[]): boolean {
    return Message.getMaxSeverity(messages) < Message.SEVERITY_LEVEL.ERROR;
  }
}

/** A message that a control raised itself. It may hold it back until it is asked to show its messages. */
class ComponentMessage extends Message {
  static readonly DISPLAY = { SHOWN: 1, HIDDEN: 2 } as const;

  constructor(
    summary: string,
    detail?: string,
    severity?: Severity,
    readonly _options: ComponentMessageOptions = {},
  ) {
    super(summary, detail, severity);
  }

  canDisplay(): boolean {
    return this._options.display !== ComponentMessage.DISPLAY.HIDDEN;
  }

  _isMessageAddedByComponent(): boolean {
    return true;
  }
}

export type { ComponentMessage };
