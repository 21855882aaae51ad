import $ from 'zqs/zqjquery';
import { Launcher } from '../../launcher';

export type Method = 'GET' | 'POST' | 'PATCH' | 'DELETE';

export interface RequestContent {
  query?: Record<string, string>;
  body?: unknown;
}

/** Sends a request through the helper that adds the session's headers; rejects with the failed request. */
export function sendRequest<T>(
  method: Method,
  url: string,
  { query, body }: RequestContent = {},
): Promise<T> {
  const search = query ? `?${new URLSearchParams(query)}` : '';
  return new Promise((resolve, reject) => {
    $.ajax({
      method,
      url: url + search,
      dataType: 'json',
      contentType: body === undefined ? false : 'application/json',
      data: body === undefined ? undefined : JSON.stringify(body),
    }).then((result: T) => resolve(result), reject);
  });
}

/** Joins the segments of a path. Each may hold any text: ids come from the server and are encoded. */
export function makePath(...segments: string[]): string {
  return segments.map((segment) => `/${encodeURIComponent(segment)}`).join('');
}

/** The base of the clients of the server's REST interface. */
export class CommonRest {
  /** @param prefix of the interface's paths; the monitoring application's own when absent */
  constructor(private readonly prefix = Launcher.QV_PREFIX) {}

  protected send<T>(method: Method, path: string[], content?: RequestContent): Promise<T> {
    return sendRequest(method, Launcher.HOST + this.prefix + makePath(...path), content);
  }
}
