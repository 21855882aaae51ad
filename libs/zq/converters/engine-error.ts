/** What went wrong inside a converter's engine; the converter makes the user's message of it. */
export interface ErrorInfo {
  errorCode?: string;
  parameterMap: Record<string, unknown>;
}

/** Gives an error, whose own message is for developers, what the user's message needs. */
export function withErrorInfo<E extends Error>(
  error: E,
  errorCode: string | undefined,
  parameterMap: Record<string, unknown>,
): E & { errorInfo: ErrorInfo } {
  return Object.assign(error, { errorInfo: { errorCode, parameterMap } });
}
