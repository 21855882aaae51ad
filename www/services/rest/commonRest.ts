import $ from 'zqs/zqjquery';
import { Launcher } from '../../launcher';
import type { ItemList } from '../records';

export type Method = 'GET' | 'POST' | 'PATCH' | 'DELETE';

export interface RequestContent {
  query?: Record<string, string>;
  body?: unknown;
  /** Whether its answer is awaited for as long as it takes. */
  isPatient?: boolean;
}

/**
 * Sends a request through the helper that adds the session's headers; rejects with the failed request. One that the
 * server refuses goes out once more where the session's token has changed, as after a restart of the server.
 */
export async function sendRequest<T>(method: Method, url: string, content: RequestContent = {}): Promise<T> {
  const { latest: session } = Launcher;
  const { csrfToken } = session;
  try {
    return await ask(method, url, content);
  } catch (error) {
    if ((error as JQuery.jqXHR).status !== 403) throw error;
    await session.readToken();
    if (session.csrfToken === csrfToken) throw error;
    return ask(method, url, content);
  }
}

function ask<T>(method: Method, url: string, { query, body, isPatient }: RequestContent): Promise<T> {
  const search = query ? `?${new URLSearchParams(query)}` : '';
  return new Promise((resolve, reject) => {
    $.ajax({
      method,
      url: url + search,
      dataType: 'json',
      contentType: body === undefined ? false : 'application/json',
      data: body === undefined ? undefined : JSON.stringify(body),
      ...(isPatient && { timeout: 0 }),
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

/** Refuses any answer but the record that belongs to the request: nothing else tells that a write was saved. */
export async function expectRecord<R>(
  answer: Promise<R>,
  belongs: (record: Partial<R>) => boolean,
): Promise<R> {
  const record = await answer;
  if (!record || !belongs(record)) throw new Error('The server gave something else than the record');
  return record;
}

/** The latest change of each record that is on its way, by the record's address. */
const changes = new Map<string, Promise<unknown>>();

/** Lets the changes of a record go out one after the other, so that the last one holds. */
async function changeInTurn<T>(url: string, send: () => Promise<T>): Promise<T> {
  const change = changes.get(url)?.then(send, send) ?? send();
  changes.set(url, change);
  try {
    return await change;
  } finally {
    if (changes.get(url) === change) changes.delete(url);
  }
}

/** The base of the clients of the server's REST interface. */
export class CommonRest {
  /** @param prefix of the interface's paths; the monitoring application's own when absent */
  constructor(private readonly prefix = Launcher.QV_PREFIX) {}

  /** Whoever gives up a write can't know what becomes of it, so only those that read end by themselves. */
  protected async send<T>(method: Method, path: string[], content?: RequestContent): Promise<T> {
    const url = Launcher.HOST + this.prefix + makePath(...path);
    const send = () => sendRequest<T>(method, url, { ...content, isPatient: method !== 'GET' });
    return method === 'PATCH' ? changeInTurn(url, send) : send();
  }
}
