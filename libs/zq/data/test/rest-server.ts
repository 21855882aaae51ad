import ko from 'knockout';
import { onTestFinished, vi } from 'vitest';
import { ArrayDataProvider } from 'zqs/zqarraydataprovider';
import type { RESTDataProvider } from 'zqs/zqrestdataprovider';
import type { TestRow } from './contract';

export const ROWS_URL = 'https://plant.test/rows?site=Graz%201';

/** An endpoint in memory that understands the standard requests for rows, until the test ends. */
export class RESTServer {
  /** The queries of all requests. */
  readonly requests: URLSearchParams[] = [];
  /** Answers with at most as many rows. */
  largestBlock = Number.POSITIVE_INFINITY;
  /** Answers with a bare list, which doesn't tell whether rows follow. */
  tellsOnlyRows = false;
  status = 200;
  /** Called before and after the rows of an answer are chosen. */
  beforeAnswer?: () => void;
  afterAnswer?: () => void;
  readonly source: ArrayDataProvider<unknown, TestRow>;

  constructor(readonly rows: TestRow[] | ko.ObservableArray<TestRow>) {
    this.source = new ArrayDataProvider(rows);
    const spy = vi.spyOn(globalThis, 'fetch').mockImplementation(async (request, init) => {
      init?.signal?.throwIfAborted();
      const query = new URL((request as Request).url).searchParams;
      this.requests.push(query);
      this.beforeAnswer?.();
      const body = await this.#answer(query);
      this.afterAnswer?.();
      return Response.json(body, { status: this.status });
    });
    onTestFinished(() => spy.mockRestore());
  }

  /** Tells a provider of the changes here, as an application does. */
  inform<P extends Pick<RESTDataProvider<unknown, TestRow>, 'mutate'>>(provider: P): P {
    this.source.addEventListener('mutate', ({ detail }) => provider.mutate(detail));
    return provider;
  }

  async #answer(query: URLSearchParams): Promise<unknown> {
    const keys = query.getAll('key');
    if (keys.length > 0) return ko.unwrap(this.rows).filter(({ id }) => keys.includes(String(id)));
    const sortCriteria = query.getAll('sort').map((name) => ({
      attribute: name.replace('-', ''),
      direction: name.startsWith('-') ? ('descending' as const) : ('ascending' as const),
    }));
    const filterCriterion = JSON.parse(query.get('filter') ?? 'null');
    const offset = Number(query.get('offset'));
    const size = Math.min(Number(query.get('size') ?? Number.POSITIVE_INFINITY), this.largestBlock);
    const { results } = await this.source.fetchByOffset({ sortCriteria, filterCriterion });
    const all = results.map(({ data }) => data);
    const data = all.slice(offset, offset + size);
    return this.tellsOnlyRows ? data : { data, totalSize: all.length };
  }
}
