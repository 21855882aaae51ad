import $ from 'zqs/zqjquery';
import { Launcher } from '../../launcher';
import type { ItemList } from '../records';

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

/**
 * Joins the segments of a path. Each may hold any text: ids come from the server and are encoded. Only dots alone can't
 * be, and would lead to another path.
 */
export function makePath(...segments: string[]): string {
  const dots = segments.find((segment) => /^\.\.?$/.test(segment));
  if (dots) throw new Error(`"${dots}" can't be part of a path`);
  return segments.map((segment) => `/${encodeURIComponent(segment)}`).join('');
}

/** A list comes as `{ items }`. Refuses any other answer, which would look like an empty list. */
export async function expectItems<L extends ItemList<unknown>>(answer: Promise<L>): Promise<L> {
  const list = await answer;
  if (!Array.isArray(list?.items)) throw new Error('The server gave something else than a list');
  return list;
}

/** The base of the clients of the server's REST interface. */
export class CommonRest {
  /** @param prefix of the interface's paths; the monitoring application's own when absent */
  constructor(private readonly prefix = Launcher.QV_PREFIX) {}

  protected async send<T>(method: Method, path: string[], content?: RequestContent): Promise<T> {
    return sendRequest(method, Launcher.HOST + this.prefix + makePath(...path), content);
  }
}
