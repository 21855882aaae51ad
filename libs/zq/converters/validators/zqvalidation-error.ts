import { Message } from 'zqs/zqmessaging';

interface ExplanationOptions extends ErrorOptions {
  /** Whether the summary is the application's, while the detail is the toolkit's. */
  isSummaryOwn?: boolean;
}

/** A failure that explains itself to the user, in texts that are already translated. */
class ExplainedError extends Error {
  readonly #isSummaryOwn?: boolean;

  /** @param options may name the engine's error as the cause */
  constructor(
    readonly summary: string,
    readonly detail: string,
    options?: ExplanationOptions,
  ) {
    super(detail, options);
    this.#isSummaryOwn = options?.isSummaryOwn;
  }

  get isSummaryOwn(): boolean | undefined {
    return this.#isSummaryOwn;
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
