/** A validator that takes its time, for example to ask a server. */
export interface AsyncValidator<V = unknown> {
  /** Rejects, usually with a `ValidatorError`, when the value is not acceptable. */
  validate(value: V): Promise<unknown>;
  /** Tells the user beforehand what is acceptable. */
  readonly hint?: Promise<string | null>;
}
