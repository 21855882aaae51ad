import type { PlainRecord } from 'zqs/zqcore-base';
import type { PropertyChangeDetail } from 'zqs/zqcustomelement';
import { AttributeUtils } from 'zqs/zqcustomelement-utils';
import type { EventMetadata } from 'zqs/zqmetadatautils';
import { createBatch } from './batches';

interface PropertyChange {
  property: string;
  detail: PropertyChangeDetail;
}

const dispatchLater = createBatch(queueMicrotask);

/** Dispatches the events of one element, all those of one task together in a microtask after it. */
export class ElementEvents {
  readonly #queue: (CustomEvent | PropertyChange)[] = [];

  constructor(private readonly element: Element) {}

  /** Several changes of the same value within one task are told as one, from the first value to the last. */
  queueChange(property: string, detail: PropertyChangeDetail): void {
    const index = this.#queue.findIndex(
      (queued) =>
        !(queued instanceof Event) &&
        queued.property === property &&
        queued.detail.updatedFrom === detail.updatedFrom &&
        queued.detail.subproperty?.path === detail.subproperty?.path,
    );
    const [earlier] = index < 0 ? [] : (this.#queue.splice(index, 1) as PropertyChange[]);
    if (earlier) detail.previousValue = earlier.detail.previousValue;
    this.#add({ property, detail });
  }

  /** @param callBack called when the event has been dispatched, and all others of its batch */
  queueAction(event: CustomEvent, callBack?: () => void): void {
    this.#add(event);
    if (callBack) dispatchLater(callBack);
  }

  #add(event: CustomEvent | PropertyChange): void {
    this.#queue.push(event);
    if (this.#queue.length === 1) dispatchLater(() => this.#dispatchAll());
  }

  /** Listeners may queue further events, which belong to the same batch. */
  #dispatchAll(): void {
    for (let next = this.#queue.shift(); next; next = this.#queue.shift()) {
      this.element.dispatchEvent(next instanceof Event ? next : createChangeEvent(next));
    }
  }
}

function createChangeEvent({ property, detail }: PropertyChange): CustomEvent {
  return new CustomEvent(AttributeUtils.propertyNameToChangeEventType(property), { detail });
}

/**
 * The function with which a component raises one of its events. For a cancelable event it gives a promise that
 * rejects when a listener prevented the default, and otherwise waits for all that listeners handed to `accept`.
 */
export function createActionCallback(
  events: ElementEvents,
  type: string,
  { bubbles = false, cancelable = false }: EventMetadata,
): (detail?: PlainRecord) => Promise<void> | undefined {
  return (givenDetail) => {
    const accepted: unknown[] = [];
    const detail = { ...givenDetail };
    if (cancelable) detail.accept = (result: unknown) => accepted.push(result);
    const event = new CustomEvent(type, { detail, bubbles, cancelable });
    if (!cancelable) {
      events.queueAction(event);
      return undefined;
    }
    const dispatched = new Promise<void>((resolve) => events.queueAction(event, resolve));
    return dispatched.then(async () => {
      if (event.defaultPrevented) return Promise.reject();
      await Promise.all(accepted);
    });
  };
}
