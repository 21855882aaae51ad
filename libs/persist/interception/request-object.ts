/*
 * Answers the calls of an `XMLHttpRequest` by way of `fetch`, which leads through the layer once
 * the manager has started. open() decides who does the work: either this object, with its own
 * state fields, or a browser request that nearly every getter and method then defers to. On the
 * first way send() starts an exchange that fills in status, headers and bytes, and tells listeners
 * of each state as it is reached. The abort controller in the field marks the exchange that may
 * still report a failure; open() takes that right from the one before.
 */
import { logger } from '../logger';
import { isCredential } from '../records/credentials';
import { type HeaderRecord, URL_HEADER } from '../records/headers';
import {
  PersistenceXMLHttpRequestEvent,
  PersistenceXMLHttpRequestProgressEvent,
  RequestEventTarget,
} from './request-events';
import { _fetchWithTimeout, _getRequestInit, BODILESS_METHODS, type RequestData } from './request-sending';
import { PersistenceXMLHttpRequestUpload } from './request-upload';
import { readResponseBody } from './response-body';

const PREFIX = 'Stowvane Toolkit PersistenceXMLHttpRequest: ';

/** The browser's own object, before the layer takes its place. */
const BrowserRequest = globalThis.XMLHttpRequest;

const [UNSENT, OPENED, HEADERS_RECEIVED, LOADING, DONE] = [0, 1, 2, 3, 4];
const STATES = { UNSENT, OPENED, HEADERS_RECEIVED, LOADING, DONE };
/**
 * Only these are put in upper case, as `fetch` does it: "get" becomes "GET", while "patch" stays
 * as it is.
 */
const STANDARD_METHODS = ['GET', 'HEAD', 'POST', 'PUT', 'DELETE', 'OPTIONS'];

/** Whether an address names a file of the device, which `fetch` refuses. */
export function _isFileRequest(url: string): boolean {
  // Relative addresses count too: "data.json" on a page that was itself opened from a file has the
  // protocol "file:".
  return ['file:', 'cdvfile:'].includes(new URL(url, document.baseURI).protocol);
}

/** Stands in for the page's `XMLHttpRequest`, so that older code passes through the layer too. */
export class PersistenceXMLHttpRequest extends RequestEventTarget {
  /** Whether the browser is sending a request for the layer right now: with this very object, on some pages. */
  static _isBrowserFetching = () => false;

  _readyState = UNSENT;
  _status = 0;
  _statusText = '';
  _method = 'GET';
  _requestHeaders: HeaderRecord = {};
  _responseHeaders: HeaderRecord = {};
  _forceMimeType?: string;
  /**
   * Belongs to the latest exchange. One that finds another controller here, or none, fails
   * silently.
   */
  _abortController?: AbortController;
  /**
   * Set by #fail and cleared by _readyStateChange, which tells "timeout" instead of "load" because
   * of it.
   */
  _isTimedOut = false;
  _isUpload = false;
  withCredentials = false;
  /** Milliseconds. 0 for no limit. */
  timeout = 0;
  responseType: XMLHttpRequestResponseType = '';
  readonly upload = new PersistenceXMLHttpRequestUpload();
  onreadystatechange: ((event: PersistenceXMLHttpRequestEvent) => void) | null = null;
  #url = '';
  #responseUrl = '';
  #isSent = false;
  #bytes = new ArrayBuffer(0);
  /** What the bytes have been read as: pages read the response row by row, and may change it. */
  readonly #bodies = new Map<XMLHttpRequestResponseType, unknown>();
  /** Does what `fetch` can't. */
  #browserRequest?: XMLHttpRequest;

  /**
   * The browser's object goes first here and in the getters below, since the fields of this one
   * don't follow its progress.
   */
  get readyState(): number {
    return this.#browserRequest?.readyState ?? this._readyState;
  }

  get status(): number {
    return this.#browserRequest?.status ?? this._status;
  }

  get statusText(): string {
    return this.#browserRequest?.statusText ?? this._statusText;
  }

  get responseURL(): string {
    return this.#browserRequest?.responseURL ?? this.#responseUrl;
  }

  get response(): unknown {
    if (this.#browserRequest) return this.#browserRequest.response;
    const type = this.responseType || 'text';
    return this.#readBody(type) ?? (type === 'text' ? '' : null);
  }

  /**
   * Gives null until the exchange is done, and also after a failure, which leaves the status at 0.
   * Each type is read from the bytes once and kept, so a page that asks twice gets the same
   * object, with its own changes in it. A body of null is kept as well; only undefined means not
   * read yet.
   */
  #readBody(type: XMLHttpRequestResponseType): unknown {
    if (this._readyState !== DONE || this._status === 0) return null;
    const known = this.#bodies.get(type);
    if (known !== undefined) return known;
    const body = readResponseBody(this.#bytes, this._responseHeaders, type);
    this.#bodies.set(type, body);
    return body;
  }

  get responseText(): string {
    if (this.#browserRequest) return this.#browserRequest.responseText;
    if (this.responseType !== '' && this.responseType !== 'text') {
      throw new DOMException(`The response is of the type "${this.responseType}".`, 'InvalidStateError');
    }
    return this.response as string;
  }

  get responseXML(): Document | null {
    if (this.#browserRequest) return this.#browserRequest.responseXML;
    return this.#readBody('document') as Document | null;
  }

  /**
   * May be called again on an object in use. The controller is taken out of its field before it is
   * aborted, so the old exchange ends without telling "abort" or "error" to listeners that now
   * wait for the new request.
   */
  open(method: string, url: string | URL, isAsync = true, user?: string | null, password?: string | null) {
    const pending = this._abortController;
    this._abortController = undefined;
    pending?.abort();
    const upperCase = method.toUpperCase();
    this._method = STANDARD_METHODS.includes(upperCase) ? upperCase : method;
    this.#url = String(url);
    this._requestHeaders = {};
    this.#reset();
    // `fetch` can't block the page, takes no user name as an argument and refuses files.
    const isForBrowser = !isAsync || user != null || _isFileRequest(this.#url);
    this.#browserRequest = undefined;
    // Where the browser's `fetch` is itself built on `XMLHttpRequest`, it opens an object of this
    // class while the layer is sending. Passing that one through the layer again would never come
    // to an end.
    if (isForBrowser || PersistenceXMLHttpRequest._isBrowserFetching()) {
      this.#browserRequest = this.#makeBrowserRequest();
      this.#browserRequest.open(method, url, isAsync, user, password);
    } else _readyStateChange(this, OPENED);
  }

  /**
   * Forgets the last answer, but leaves the state, the request headers and the listeners alone.
   * Callers set the state themselves.
   */
  #reset(): void {
    this.#isSent = false;
    this.#bytes = new ArrayBuffer(0);
    this.#bodies.clear();
    this._responseHeaders = {};
    [this._status, this._statusText, this.#responseUrl] = [0, '', ''];
  }

  /**
   * Uses the constructor kept from before the layer started, as the global one may be this very
   * class by now. Events are made anew, so that listeners see this object as their target.
   */
  #makeBrowserRequest(): XMLHttpRequest {
    const request = new BrowserRequest();
    const tell = (type: string) => this.dispatchEvent(new PersistenceXMLHttpRequestProgressEvent(type, this));
    request.onreadystatechange = () =>
      this.dispatchEvent(new PersistenceXMLHttpRequestEvent('readystatechange', this));
    // No "loadend" is added for "abort" here: dispatchEvent sends one after each "abort", and
    // listeners would hear it twice.
    for (const type of ['loadstart', 'progress', 'abort'] as const) request[`on${type}`] = () => tell(type);
    for (const type of ['load', 'error', 'timeout'] as const) {
      request[`on${type}`] = () => {
        tell(type);
        tell('loadend');
      };
    }
    return request;
  }

  /**
   * The state stays OPENED while the answer is awaited, so it takes the mark as well to refuse a
   * second send() or a late header.
   */
  _verifyState(): void {
    if (this._readyState === OPENED && !this.#isSent) return;
    throw new DOMException('The request must be open and not sent yet.', 'InvalidStateError');
  }

  overrideMimeType(type: string): void {
    this._forceMimeType = type;
    this.#browserRequest?.overrideMimeType(type);
  }

  setRequestHeader(name: string, value: string): void {
    const shown = isCredential(name) ? '(hidden)' : value;
    logger.log(`${PREFIX}setRequestHeader() with header: ${name} ,value: ${shown}`);
    if (this.#browserRequest) {
      this.#browserRequest.setRequestHeader(name, value);
      return;
    }
    this._verifyState();
    const existing = this._requestHeaders[name];
    // Repeated names add up: "a" and then "b" are sent as "a,b".
    this._requestHeaders[name] = existing == null ? value : `${existing},${value}`;
  }

  getResponseHeader(name: string): string | null {
    logger.log(`${PREFIX}getResponseHeader() for header: ${name}`);
    if (this.#browserRequest) return this.#browserRequest.getResponseHeader(name);
    const wanted = name.toLowerCase();
    const entry = Object.entries(this._responseHeaders).find(([other]) => other.toLowerCase() === wanted);
    return entry?.[1] ?? null;
  }

  getAllResponseHeaders(): string {
    logger.log(`${PREFIX}getAllResponseHeaders()`);
    if (this.#browserRequest) return this.#browserRequest.getAllResponseHeaders();
    return Object.entries(this._responseHeaders)
      .map(([name, value]) => `${name}: ${value}\r\n`)
      .join('');
  }

  override removeEventListener(...[type, listener]: Parameters<RequestEventTarget['removeEventListener']>) {
    logger.log(`${PREFIX}removeEventListener() for event type: ${type}`);
    super.removeEventListener(type, listener);
  }

  /**
   * Listeners come first, then the upload object with an event of its own, then the `on...`
   * handler. An "abort" brings its "loadend" along, whichever way it came.
   */
  dispatchEvent(event: PersistenceXMLHttpRequestEvent): boolean {
    const { type } = event;
    logger.log(`${PREFIX}dispatchEvent() for event type: ${type}`);
    this._callListeners(event);
    if (this._isUpload && type !== 'progress' && type !== 'readystatechange') {
      this.upload.dispatchEvent(new PersistenceXMLHttpRequestProgressEvent(type, this.upload));
    }
    this._callHandler(event);
    if (type === 'abort') this.#tell('loadend');
    return event.defaultPrevented;
  }

  #tell(type: string): void {
    this.dispatchEvent(new PersistenceXMLHttpRequestProgressEvent(type, this));
  }

  send(data: RequestData = null): void {
    // Settled before "loadstart" is told, since dispatchEvent decides by it whether the upload
    // object hears of that too.
    this._isUpload = data != null && !BODILESS_METHODS.includes(this._method);
    if (this.#browserRequest) {
      this.#sendByBrowser(this.#browserRequest, data);
      return;
    }
    this._verifyState();
    // Marked before any listener runs: one that calls send() again on "loadstart" is refused.
    this.#isSent = true;
    this.#tell('loadstart');
    this.#exchange(data);
  }

  #sendByBrowser(request: XMLHttpRequest, data: RequestData): void {
    // Pages may set these fields after open(), so they are handed over only now.
    request.withCredentials = this.withCredentials;
    // Even the defaults are refused where nobody can wait.
    if (this.timeout) request.timeout = this.timeout;
    if (this.responseType) request.responseType = this.responseType;
    request.send(data);
  }

  /**
   * Runs on after send() has returned and reports through events alone. The controller is also
   * kept in a local constant, because open() may replace the field during each wait.
   */
  async #exchange(data: RequestData): Promise<void> {
    const controller = new AbortController();
    this._abortController = controller;
    try {
      const init = _getRequestInit(this, data);
      const response = await (this.timeout > 0
        ? _fetchWithTimeout(this.#url, init, this)
        : fetch(this.#url, init));
      // Answers from here come also to those who have cancelled.
      controller.signal.throwIfAborted();
      [this._status, this._statusText] = [response.status, response.statusText];
      // A response that was made by a constructor has an empty url; its header may still name the
      // address.
      this.#responseUrl = response.url || response.headers.get(URL_HEADER) || '';
      _setResponseHeaders(this, response.headers);
      const bytes = await response.arrayBuffer();
      controller.signal.throwIfAborted();
      this.#bytes = bytes;
      _readyStateChange(this, LOADING);
      this.#tell('progress');
      // Listeners of the two events above may have called abort() or open(). Without this check
      // the old exchange would go on to DONE and tell "load".
      controller.signal.throwIfAborted();
    } catch (error) {
      // Another one may have been opened with this object meanwhile.
      if (controller === this._abortController) this.#fail(error, controller.signal.aborted);
      return;
    }
    _readyStateChange(this, DONE);
  }

  /**
   * Ends an exchange in one of three ways: as timed out, cancelled or failed. The answer is
   * dropped first, so listeners find status 0 and no body.
   */
  #fail(error: unknown, isAborted: boolean): void {
    this.#reset();
    // Anything can be thrown, even null, which Object() turns into something that has no name.
    this._isTimedOut = Object(error).name === 'TimeoutError';
    if (this._isTimedOut) _readyStateChange(this, DONE);
    else if (isAborted) this.#tell('abort');
    else {
      // Not by the way of a complete request: "load" means that the server has answered.
      this._readyState = DONE;
      this.dispatchEvent(new PersistenceXMLHttpRequestEvent('readystatechange', this));
      this.#tell('error');
      this.#tell('loadend');
    }
  }

  abort(): void {
    logger.log(`${PREFIX}abort()`);
    if (this.#browserRequest) {
      this.#browserRequest.abort();
      return;
    }
    // The "abort" event doesn't come from here but from the exchange, once its wait is broken off.
    // Without a running exchange only the state and the status change.
    this._abortController?.abort();
    this._readyState = UNSENT;
    [this._status, this._statusText] = [0, ''];
  }
}

// Pages ask the object and its class for these.
Object.assign(PersistenceXMLHttpRequest, STATES);
Object.assign(PersistenceXMLHttpRequest.prototype, STATES);

function _setResponseHeaders(request: PersistenceXMLHttpRequest, headers: Headers): void {
  // Headers give their names in lower case, which the next line relies on. They must be in place
  // before the state changes, as listeners may ask for them at once.
  request._responseHeaders = Object.fromEntries(headers);
  const { 'content-type': type } = request._responseHeaders;
  if (type && request._forceMimeType) request._responseHeaders['content-type'] = request._forceMimeType;
  _readyStateChange(request, HEADERS_RECEIVED);
}

/**
 * The field is set before anybody is told, so that listeners read the new state. DONE also brings
 * the closing events: "load" or "timeout", then "loadend".
 */
function _readyStateChange(request: PersistenceXMLHttpRequest, state: number): void {
  request._readyState = state;
  request.dispatchEvent(new PersistenceXMLHttpRequestEvent('readystatechange', request));
  if (state !== DONE) return;
  const outcome = request._isTimedOut ? 'timeout' : 'load';
  // Cleared before the closing events, as a listener may open and send the object again.
  request._isTimedOut = false;
  for (const type of [outcome, 'loadend']) {
    request.dispatchEvent(new PersistenceXMLHttpRequestProgressEvent(type, request));
  }
}
