import { EventType } from './events';
import type { OperationOptions, RequestHandle, Synced, SyncMethod } from './request-options';
import { _internalSync } from './sync';

/** What to do with an answer. */
interface Answer<S, D, R> {
  /** Reads the answer. When that fails, the request counts as failed. */
  parse(response: unknown): D;
  /** Takes over what was read. Gives what to call back with, or nothing when the answer no longer counts. */
  take(data: D, response: unknown): { result: R } | null;
  subject: S;
  /** Whether a failure is announced, besides calling back. */
  isAnnounced?: boolean;
}

/** Makes a request, announces how it ended, and calls back. */
export function exchange<S extends Synced, D, R>(
  method: SyncMethod,
  options: OperationOptions,
  { subject, parse, take, isAnnounced = true }: Answer<S, D, R>,
): RequestHandle | undefined {
  const { context = subject, silent } = options;
  const fail = (request: RequestHandle, status: string, error: unknown) => {
    if (request?.status === 401) subject.oauth?.refuse?.();
    if (isAnnounced) subject.TriggerInternal(silent, EventType.ERROR, status, error, request);
    options.error?.call(context, request, status, error);
  };
  const request = _internalSync(method, subject, {
    ...options,
    // `customURL` gets it.
    context: subject,
    error: fail,
    success(response) {
      let data: D;
      try {
        data = parse(response);
      } catch (error) {
        fail(options.xhr as RequestHandle, 'parsererror', error);
        return;
      }
      const taken = take(data, response);
      if (!taken) return;
      subject.TriggerInternal(silent, EventType.SYNC, subject, response, options);
      options.success?.call(context, subject, taken.result, options);
    },
  });
  options.xhr = request;
  return request;
}
