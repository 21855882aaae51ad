/*
 * Passes an event to `_callListeners` first and to `_callHandler` second, both inherited, and
 * reports whether it was cancelled.
 */
import { logger } from '../logger';
import {
  type PersistenceXMLHttpRequestEvent,
  PersistenceXMLHttpRequestProgressEvent,
  RequestEventTarget,
} from './request-events';

const PREFIX = 'Stowvane Toolkit PersistenceXMLHttpRequestUpload: ';

/** Tells of what is sent with a request. */
export class PersistenceXMLHttpRequestUpload extends RequestEventTarget {
  override removeEventListener(...[type, listener]: Parameters<RequestEventTarget['removeEventListener']>) {
    logger.log(`${PREFIX}removeEventListener() for event type: ${type}`);
    super.removeEventListener(type, listener);
  }

  dispatchEvent(event: PersistenceXMLHttpRequestEvent): boolean {
    logger.log(`${PREFIX}dispatchEvent() for event type: ${event.type}`);
    this._callListeners(event);
    this._callHandler(event);
    // So that there is progress at least once.
    if (event.type === 'loadstart') {
      // The nested call comes after loadstart has reached everyone, and it goes no deeper because
      // its own type is "progress". The value returned below still speaks of loadstart alone.
      this.dispatchEvent(new PersistenceXMLHttpRequestProgressEvent('progress', this));
    }
    return event.defaultPrevented;
  }
}
