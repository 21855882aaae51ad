/** A request that a listener may answer in the server's place. */
export class InterceptedFetchEvent {
  readonly type = 'fetch';
  #resolve?: (response: Response | PromiseLike<Response>) => void;

  constructor(readonly request: Request) {}

  _setPromiseCallbacks(resolve: (response: Response | PromiseLike<Response>) => void): void {
    this.#resolve = resolve;
  }

  /** Gives the answer, or a promise of it. Only the first one counts. */
  respondWith(response: Response | PromiseLike<Response>): void {
    this.#resolve?.(response);
  }
}
