/*
 * Hooks messages into the popup library's queue of openings and closings: the constructor passes
 * on element and operation, and report only logs what becomes of a request that comes
 * mid-animation.
 */
import $ from 'zqs/zqjquery';
import { Logger } from 'zqs/zqlogger';
import { type Operation, PopupWhenReadyMediator } from 'zqs/zqpopupcore';

/** Lets one opening or closing of a message end before the next begins. */
export class OperationMediator extends PopupWhenReadyMediator {
  constructor(element: HTMLElement, operation: 'open' | 'close') {
    super($(element), operation, 'zq-message', true);
  }

  /**
   * With 'close' pending, a second 'close' is logged as ignored, and an 'open' as waiting its
   * turn.
   */
  protected override report(operation: Operation, pending: Operation): void {
    const start = `Torvik zq-message: invoked a '${operation}' operation while pending animation`;
    Logger.info(
      operation === pending
        ? `${start} of the same type of operation. The second request will be ignored.`
        : `${start} of a '${pending}' operation. The second request will be invoked after the pending operation completes.`,
    );
  }
}
