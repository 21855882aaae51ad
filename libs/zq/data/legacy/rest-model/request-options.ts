import type { Attributes } from './model';

export type SyncMethod = 'create' | 'read' | 'update' | 'patch' | 'delete';

/** A request under way. */
export type RequestHandle = JQuery.jqXHR;

/** What a request gets besides its address: further options of the HTTP request helper. */
export interface RequestOptions {
  /** The HTTP method, in place of that of the operation. */
  type?: string;
  /** "jsonp" runs what the server answers as a script: only for servers that may do anything in the page. */
  dataType?: string;
  jsonpCallback?: string | (() => string);
  crossDomain?: boolean;
  contentType?: string;
  headers?: Record<string, string>;
  /** Sends updates and deletions as POST, for servers and proxies that know nothing else. */
  emulateHTTP?: boolean;
  /** Sends records as the form field "model". */
  emulateJSON?: boolean;
  [option: string]: unknown;
}

/** The options of the operations of models and collections. What isn't named here goes to the request. */
export interface OperationOptions extends RequestOptions {
  /** Announces nothing but failed validations. */
  silent?: boolean;
  /** Whether to ask `validate`. Default: only before saving. */
  validate?: boolean;
  /** Removes the named attributes instead of setting them. */
  unset?: boolean;
  /** Sends only the given attributes. */
  patch?: boolean;
  /** What the callbacks are called on. Default: the model or collection. */
  context?: unknown;
  // biome-ignore lint/suspicious/noExplicitAny: models and collections call back with results of their own
  success?(subject: any, result: any, options: any): void;
  error?(request: RequestHandle, status: string, error: unknown): void;
  /** The latest request that was made with these options. */
  xhr?: RequestHandle;
}

/** The options of a request as `sync` gets them. */
export interface SyncOptions extends RequestOptions {
  success?(response: unknown): void;
  error?(request: RequestHandle, status: string, error: unknown): void;
  context?: unknown;
  /** The record to send. */
  parsedData?: unknown;
  /** Headers that authorize the request, unless it has such headers already. */
  oauthHeader?: Record<string, string>;
  xhr?: RequestHandle;
}

/** The address for an operation, or options of its request. Nothing leaves it at the usual address. */
export type CustomURL = (
  method: SyncMethod,
  subject: unknown,
  options: RequestOptions,
) => string | RequestOptions | null | undefined;

/** What `sync` can make requests for. */
export interface Synced {
  url: unknown;
  customURL?: CustomURL;
  dataType?: string;
  jsonpCallback?: string | (() => string);
  /** One of the page's own may do without `refuse`. */
  oauth?: { getHeader(): Record<string, string>; refuse?(): void };
  /** Only models have it. */
  GetId?(): unknown;
  parseSave?(attributes: Attributes): unknown;
  /** Only collections have it. */
  ModifyOptionsForCustomURL?(options: RequestOptions): RequestOptions;
  /** Only collections have it: the address of a range or query. */
  _getReadAddress?(options: RequestOptions): string;
  sync(method: SyncMethod, subject: Synced, options: SyncOptions): RequestHandle | undefined;
  TriggerInternal(
    silent: boolean | undefined,
    eventType: string,
    subject?: unknown,
    value?: unknown,
    options?: unknown,
  ): void;
}
