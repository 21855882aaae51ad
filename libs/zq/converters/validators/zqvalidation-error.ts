import { Message } from 'zqs/zqmessaging';

/** A failure that explains itself to the user, in texts that are already translated. */
class ExplainedError extends Error {
  /** @param options may name the engine's error as the cause */
  constructor(
    readonly summary: string,
    readonly detail: string,
    options?: ErrorOptions,
  ) {
    super(detail, options);
  }

  getMessage(): Pick<Message, 'summary' | 'detail' | 'severity'> {
    return { summary: this.summary, detail: this.detail, severity: Message.SEVERITY_LEVEL.ERROR };
  }
}

/** A value can't be shown, or a text can't be read as a value. */
export class ConverterError extends ExplainedError {
  override readonly name = 'ConverterError';
}

/** A value is not acceptable. */
export class ValidatorError extends ExplainedError {
  override readonly name = 'ValidatorError';
}
