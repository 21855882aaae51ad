import { Config } from 'zqs/zqconfig';
import { CollectionUtils, ZqObject } from 'zqs/zqcore-base';
import { readValue } from '../read-value';
import { ajax } from './ajax';
import type { CustomURL, RequestHandle, RequestOptions, SyncMethod, SyncOptions } from './request-options';

/** The options of a request on their way to the HTTP request helper. */
interface RequestSettings extends RequestOptions {
  url?: string;
  /** The method that a POST stands for. */
  _method?: string;
  beforeSend?: JQuery.AjaxSettings['beforeSend'];
}

type Success = SyncOptions['success'];
type Failure = SyncOptions['error'];

const HTTP_METHODS: Partial<Record<SyncMethod, string>> = {
  create: 'POST',
  update: 'PUT',
  patch: 'PATCH',
  delete: 'DELETE',
};
const FORM_TYPE = 'application/x-www-form-urlencoded';
/** A server that has nothing to say may still say it with status 200. */
const CONVERTERS = { 'text json': (text: string) => (text ? JSON.parse(text) : null) };

/** Turns the operations of models and collections into HTTP requests. Each gives the handle of its request. */
export class RestImpl extends ZqObject {
  declare rootURL: unknown;
  declare customURL?: CustomURL;

  /** @param rootURL the address of the resource, or a function that gives it */
  override Init(rootURL?: unknown, customURL?: CustomURL): void {
    super.Init();
    this.rootURL = rootURL;
    this.customURL = customURL;
  }

  /** @param context the collection, also what the callbacks are called on */
  getRecords(success: Success, error: Failure, options: SyncOptions, context?: unknown): RequestHandle {
    return this._request('read', null, options, context, { success, error });
  }

  getRecord(
    success: Success,
    error: Failure,
    id: unknown,
    options: SyncOptions,
    context?: unknown,
  ): RequestHandle {
    return this._request('read', id, options, context, { success, error });
  }

  updateRecord(
    success: Success,
    id: unknown,
    record: unknown,
    error: Failure,
    options: SyncOptions,
    context?: unknown,
    patch?: boolean,
  ): RequestHandle {
    const body = { success, error, ...this._describeBody(options, JSON.stringify(record)) };
    return this._request(patch ? 'patch' : 'update', id, options, context, body);
  }

  addRecord(record: unknown, error: Failure, options: SyncOptions, context?: unknown): RequestHandle {
    const body = { success: options.success, error, ...this._describeBody(options, JSON.stringify(record)) };
    return this._request('create', null, options, context, body);
  }

  deleteRecord(id: unknown, error: Failure, options: SyncOptions, context?: unknown): RequestHandle {
    const body = options.emulateJSON ? this._describeBody(options) : {};
    return this._request('delete', id, options, context, { success: options.success, error, ...body });
  }

  /** The method of the request, and the one that it stands for when that goes out as a POST. */
  _getHTTPMethod(method: SyncMethod, options: RequestOptions): { type: string; _method?: string } {
    if (options.type) return { type: options.type };
    const type = HTTP_METHODS[method];
    if (!type) return { type: 'GET' };
    return options.emulateHTTP ? { type: 'POST', _method: type } : { type };
  }

  _getURL(
    method: SyncMethod,
    rootURL: unknown,
    customURL: CustomURL | undefined,
    id: unknown,
    context: unknown,
    options: RequestOptions,
  ): RequestSettings {
    const httpMethod = this._getHTTPMethod(method, options);
    const custom = customURL?.call(this, method, context, { ...options, ...(id != null && { id }) });
    if (custom && typeof custom === 'string') return { url: custom, ...httpMethod };
    if (!custom || typeof custom === 'string')
      return { url: readValue(rootURL, this) as string, ...httpMethod };
    const { _method, ...standard } = httpMethod;
    const address: RequestSettings = {
      ...standard,
      ...(!('data' in custom) && _method && { _method }),
      ...custom,
    };
    address.url ??= readValue(rootURL, this) as string;
    return address;
  }

  /** What the address says holds, then what the request says, then the caller's options. */
  addOptions(
    request: RequestSettings,
    { oauthHeader, headers, xhr: _, ...options }: SyncOptions,
    address: RequestSettings,
  ): RequestSettings {
    CollectionUtils.copyInto(request, address, null, true);
    for (const [name, value] of Object.entries(options)) if (!(name in request)) request[name] = value;
    if (headers) request.headers = { ...request.headers, ...headers };
    const names = Object.keys(request.headers ?? {}).map((name) => name.toLowerCase());
    for (const [name, value] of Object.entries(oauthHeader ?? {})) {
      if (!names.includes(name.toLowerCase())) request.headers = { ...request.headers, [name]: value };
    }
    return request;
  }

  /** Tells the server which method a POST stands for. */
  _beforeSendMod(emulate: boolean | undefined, request: RequestSettings): void {
    if (!emulate) return;
    const { beforeSend, _method } = request;
    request.beforeSend = function (handle, settings) {
      if (_method) handle.setRequestHeader('X-HTTP-Method-Override', _method);
      return beforeSend?.call(this, handle, settings);
    };
  }

  _describeBody(options: SyncOptions, text?: string): RequestSettings {
    if (!options.emulateJSON) {
      return { data: text, contentType: options.contentType ?? 'application/json' };
    }
    return { data: text === undefined ? {} : { model: text }, contentType: options.contentType ?? FORM_TYPE };
  }

  _request(
    method: SyncMethod,
    id: unknown,
    options: SyncOptions,
    context: unknown,
    own: RequestSettings,
  ): RequestHandle {
    const address = this._getURL(method, this.rootURL, this.customURL, id, context, options);
    // Left to itself, the helper would run an answer that calls itself a script.
    const dataType = options.dataType ?? (method === 'delete' ? 'text' : 'json');
    const request: RequestSettings = {
      dataType,
      converters: CONVERTERS,
      crossDomain: options.crossDomain ?? (dataType === 'jsonp' ? undefined : true),
      context: context ?? this,
      ...(method !== 'delete' && { headers: { 'Accept-Language': Config.getLocale() } }),
      ...own,
    };
    this.addOptions(request, options, address);
    if (method !== 'read' && method !== 'create') this._sendMethod(options, request);
    options.xhr = ajax(request as JQuery.AjaxSettings);
    return options.xhr;
  }

  _sendMethod(options: SyncOptions, request: RequestSettings): void {
    this._beforeSendMod(options.emulateHTTP, request);
    const isForm = typeof request.data === 'object' && request.data !== null;
    if (isForm && request._method) request.data = { ...(request.data as object), _method: request._method };
  }
}
ZqObject.createSubclass(RestImpl, ZqObject, 'zq.RestImpl');
