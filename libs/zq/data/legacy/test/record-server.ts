import ko from 'knockout';
import { onTestFinished, vi } from 'vitest';
import $ from 'zqs/zqjquery';
import type { TestRow } from '../../test/contract';
import { RESTServer, ROWS_URL } from '../../test/rest-server';

export const RECORDS_URL = ROWS_URL.replace(/\?.*/, '');

interface RecordedRequest {
  method: string;
  url: string;
  headers: Record<string, string>;
  body: string | null;
}

interface Answer {
  status: number;
  text: string;
}

/**
 * The endpoint for rows, with an address for each record at which it can be read, changed and removed. It takes the
 * requests of the HTTP request helper, and can let their answers wait.
 */
export class RecordServer extends RESTServer {
  readonly calls: RecordedRequest[] = [];
  /** Lets answers wait, each until its function here is called. They tell what was true at the time of the request. */
  waiting?: (() => void)[];
  #lastId = 1000;

  constructor(rows: TestRow[] | ko.ObservableArray<TestRow>) {
    super(rows);
    const spy = vi.spyOn($.ajaxSettings as { xhr(): XMLHttpRequest }, 'xhr');
    spy.mockImplementation(() => this.#makeRequest() as unknown as XMLHttpRequest);
    onTestFinished(() => spy.mockRestore());
  }

  /** Gives the answer to what has been asked once something else has been done. */
  async answerAfter(action: () => unknown): Promise<void> {
    await vi.waitUntil(() => this.waiting?.length);
    const answers = this.waiting;
    this.waiting = undefined;
    await action();
    for (const answer of answers ?? []) answer();
  }

  /** As much of a request as the helper uses. */
  #makeRequest() {
    const call: RecordedRequest = { method: '', url: '', headers: {}, body: null };
    let isAborted = false;
    const request = {
      status: 0,
      statusText: '',
      responseText: '',
      onload: () => {},
      open(method: string, url: string) {
        Object.assign(call, { method, url });
      },
      setRequestHeader(name: string, value: string) {
        call.headers[name] = value;
      },
      getAllResponseHeaders: () => 'content-type: application/json',
      abort() {
        isAborted = true;
      },
      send: async (body: string | null) => {
        this.calls.push({ ...call, body });
        const { status, text } = await this.#respond({ ...call, body });
        if (this.waiting) await new Promise<void>((resolve) => this.waiting?.push(resolve));
        if (isAborted) return;
        Object.assign(request, { status, responseText: text, statusText: status < 300 ? 'OK' : 'Refused' });
        request.onload();
      },
    };
    return request;
  }

  async #respond({ method, url, body }: RecordedRequest): Promise<Answer> {
    const { pathname } = new URL(url);
    const id = decodeURIComponent(pathname.slice(new URL(RECORDS_URL).pathname.length + 1));
    if (method === 'GET' && !id) {
      const response = await fetch(new Request(url));
      return { status: response.status, text: await response.text() };
    }
    if (this.status !== 200) return { status: this.status, text: '' };
    const rows = ko.unwrap(this.rows);
    const index = rows.findIndex((row) => String(row.id) === id);
    const sent = body && method !== 'DELETE' ? JSON.parse(body) : {};
    const record = { ...rows[index], ...sent, ...(method === 'POST' && { id: ++this.#lastId }) };
    if (method === 'POST') this.rows.push(record);
    else if (index < 0) return { status: 404, text: '' };
    else if (method === 'DELETE') this.rows.splice(index, 1);
    else if (method !== 'GET') this.rows.splice(index, 1, record);
    return { status: 200, text: method === 'DELETE' ? '' : JSON.stringify(record) };
  }
}
