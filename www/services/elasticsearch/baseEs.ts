import { Launcher } from '../../launcher';
import { makePath, sendRequest } from '../rest/commonRest';

export type Query = Record<string, unknown>;

export interface SearchRequest {
  index: string;
  type: string;
  body: Record<string, unknown>;
}

export interface SearchHit<T> {
  _source: T;
  _parent?: string;
  inner_hits?: Record<string, { hits: { hits: SearchHit<Record<string, unknown>>[] } }>;
}

export interface SearchResponse<T = unknown> {
  hits: {
    /** Newer servers tell the number in a record. */
    total: number | { value: number };
    hits: SearchHit<T>[];
  };
  // biome-ignore lint/suspicious/noExplicitAny: its members are those that the request names
  aggregations?: any;
}

/** The base of the search clients: it owns the connection to the server's search interface. */
export class BaseEs {
  readonly _client = {
    search: <T>({ index, type, body }: SearchRequest): Promise<SearchResponse<T>> => {
      const url = Launcher.HOST + Launcher.QV_PREFIX + makePath('search', index, type, '_search');
      return sendRequest('POST', url, { body });
    },
  };

  protected async searchSources<T>(request: SearchRequest): Promise<T[]> {
    const { hits } = await this._client.search<T>(request);
    return hits.hits.map((hit) => hit._source);
  }

  protected async count(request: SearchRequest): Promise<number> {
    const { total } = (await this._client.search(request)).hits;
    return typeof total === 'number' ? total : total.value;
  }
}
