import { CollectionUtils } from 'zqs/zqcore-base';
import { eventTypeToEventListenerProperty, propertyNameToChangeEventType } from './attribute-names';
import type { ComponentMetadata, PropertyMetadata } from './metadata';

export type ElementEventListener = (event: Event) => unknown;

/**
 * Stands on an element once per event type and calls the listener that the element's listener property, such as
 * "onValueChanged", holds at the time. So exchanging that listener keeps its place among the others.
 */
export class EventListenerWrapper {
  #listener: ElementEventListener | null = null;

  getListener(): ElementEventListener | null {
    return this.#listener;
  }

  setListener(listener: ElementEventListener | null): void {
    this.#listener = listener;
  }

  handleEvent(event: Event): void {
    this.#listener?.(event);
  }
}

/** A copy of the metadata that also has the listener properties of its events and of its property changes. */
export function addListenerProperties(metadata: ComponentMetadata): ComponentMetadata {
  const types = [
    ...Object.keys(metadata.properties ?? {}).map(propertyNameToChangeEventType),
    ...Object.keys(metadata.events ?? {}),
  ];
  const copy = Object.fromEntries(
    Object.entries(metadata).map(([name, entries]) => [
      name,
      CollectionUtils.isPlainObject(entries) ? { ...entries } : entries,
    ]),
  ) as ComponentMetadata;
  copy.properties ??= {};
  for (const type of types) {
    const listener: PropertyMetadata = { _derived: true, _eventListener: true };
    copy.properties[eventTypeToEventListenerProperty(type)] = listener;
  }
  return copy;
}
