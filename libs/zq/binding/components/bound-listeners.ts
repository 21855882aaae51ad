import type { BindingContext } from 'knockout';
import { AttributeUtils, CustomElementUtils, TorvikElementError } from 'zqs/zqcustomelement-utils';
import { endWhenTold } from '../provider/told-changes';

/** @param current the data of the template that the element stands in, else the view model */
export type BoundListener = (event: Event, current: unknown, context: BindingContext) => void;

/** The listeners that "on-" attributes give an element. It is registered once per event type; they may change. */
export class BoundListeners implements EventListenerObject {
  readonly #listeners = new Map<string, BoundListener | null | undefined>();

  constructor(
    private readonly element: Element,
    private readonly context: BindingContext,
  ) {}

  /** @param listener a function; nothing takes the listener away */
  setListener(eventType: string, listener: unknown): void {
    if (!this.#listeners.has(eventType)) this.element.addEventListener(eventType, this);
    const isListener = listener == null || typeof listener === 'function';
    this.#listeners.set(eventType, isListener ? (listener as BoundListener | null) : null);
    if (!isListener) this.#reject(eventType, listener);
  }

  handleEvent(event: Event): void {
    const { $current, $data } = this.context;
    this.#listeners.get(event.type)?.call($data, event, $current ?? $data, this.context);
  }

  teardown(): void {
    for (const eventType of this.#listeners.keys()) {
      endWhenTold(this.element, eventType, () => this.element.removeEventListener(eventType, this));
    }
  }

  #reject(eventType: string, value: unknown): never {
    const property = AttributeUtils.eventTypeToEventListenerProperty(eventType);
    const attribute = AttributeUtils.propertyNameToAttribute(property);
    const message = `Invalid type '${typeof value}' found for attribute '${attribute}'. Expected value of type 'function'."`;
    CustomElementUtils.getElementState(this.element)?.rejectBindingProvider(message);
    throw new TorvikElementError(this.element, message);
  }
}
