import type { EventHandler } from 'zqs/zqcore-base';

/** How data sources answer. Each part may be missing. */
export interface Callbacks {
  success?: EventHandler | null;
  error?: EventHandler | null;
}

/** What the callbacks are called on. */
export interface CallbackObjects {
  success?: unknown;
  error?: unknown;
}

/** Calls back once an answer is there, or has failed, with what belongs to the request behind it. */
export function callBack(
  answer: Promise<unknown>,
  callbacks?: Callbacks | null,
  callbackObjects?: CallbackObjects | null,
  ...request: unknown[]
): void {
  answer.then(
    (result) => callbacks?.success?.call(callbackObjects?.success, result, ...request),
    (error) => callbacks?.error?.call(callbackObjects?.error, error, ...request),
  );
}
