import type { PlainRecord } from 'zqs/zqcore-base';
import type { PropertyChangeDetail } from 'zqs/zqcustomelement';
import { AttributeUtils } from 'zqs/zqcustomelement-utils';
import type { EventMetadata } from 'zqs/zqmetadatautils';

export interface ActionDefinition {
  kind: 'action';
  event: CustomEvent;
}

export interface PropertyChangeDefinition {
  kind: 'propertyChange';
  type: string;
  detail: PropertyChangeDetail;
  /** One definition in place of this one and an earlier one that still waits, where both can be told as one. */
  collapse?(queued: PropertyChangeDefinition): PropertyChangeDefinition | undefined;
}

export type EventDefinition = ActionDefinition | PropertyChangeDefinition;

/** Several changes of the same value within one task are told as one, from the first value to the last. */
export function definePropertyChange(
  property: string,
  detail: PropertyChangeDetail,
): PropertyChangeDefinition {
  const definition: PropertyChangeDefinition = {
    kind: 'propertyChange',
    type: AttributeUtils.propertyNameToChangeEventType(property),
    detail,
    collapse: (queued) =>
      queued.type === definition.type &&
      queued.detail.updatedFrom === detail.updatedFrom &&
      queued.detail.subproperty?.path === detail.subproperty?.path
        ? definePropertyChange(property, { ...detail, previousValue: queued.detail.previousValue })
        : undefined,
  };
  return definition;
}

/** Dispatches the events of one element, all those of one task together in a microtask after it. */
export class ElementEvents {
  readonly #queue: EventDefinition[] = [];
  #batch?: Promise<void>;

  constructor(private readonly element: Element) {}

  /** Gives a promise that resolves when the batch that holds the event has been dispatched. */
  queue(definition: EventDefinition): Promise<void> {
    this.#queue.push(definition.kind === 'propertyChange' ? this.#collapse(definition) : definition);
    this.#batch ??= new Promise((resolve) => {
      queueMicrotask(() => {
        try {
          this.#dispatchAll();
        } finally {
          this.#batch = undefined;
          resolve();
        }
      });
    });
    return this.#batch;
  }

  #collapse(definition: PropertyChangeDefinition): PropertyChangeDefinition {
    for (const [index, queued] of this.#queue.entries()) {
      const combined = queued.kind === 'propertyChange' ? definition.collapse?.(queued) : undefined;
      if (!combined) continue;
      this.#queue.splice(index, 1);
      return combined;
    }
    return definition;
  }

  /** Listeners may queue further events, which belong to the same batch. */
  #dispatchAll(): void {
    for (let next = this.#queue.shift(); next; next = this.#queue.shift()) {
      this.element.dispatchEvent(
        next.kind === 'action' ? next.event : new CustomEvent(next.type, { detail: next.detail }),
      );
    }
  }
}

/**
 * The function with which a component raises one of its events. For a cancelable event it gives a promise that
 * rejects when a listener prevented the default, and otherwise waits for all that listeners handed to `accept`.
 */
export function createActionCallback(
  queue: (definition: EventDefinition) => Promise<void>,
  type: string,
  { bubbles = false, cancelable = false }: EventMetadata,
): (detail?: PlainRecord) => Promise<void> | undefined {
  return (givenDetail) => {
    const accepted: unknown[] = [];
    const detail = { ...givenDetail };
    if (cancelable) detail.accept = (result: unknown) => accepted.push(result);
    const event = new CustomEvent(type, { detail, bubbles, cancelable });
    const dispatched = queue({ kind: 'action', event });
    if (!cancelable) return undefined;
    return dispatched.then(async () => {
      if (event.defaultPrevented) return Promise.reject();
      await Promise.all(accepted);
    });
  };
}
