import type { BaseEvent } from '../events/event-wrappers';
import type { LumoContext } from '../scene/rendering-context';

/** How a listener is installed: the capture flag alone, or a record. */
export type ListenerOptions = boolean | AddEventListenerOptions;

export function getUseCaptureFromOptions(options?: ListenerOptions | null): boolean {
  return typeof options === 'object' ? Boolean(options?.capture) : Boolean(options);
}

export function addDomEventListener(
  element: EventTarget,
  type: string,
  listener: EventListener,
  options?: ListenerOptions,
): void {
  element.addEventListener(type, listener, options);
}

export function removeDomEventListener(
  element: EventTarget,
  type: string,
  listener: EventListener,
  options?: ListenerOptions,
): void {
  element.removeEventListener(type, listener, options);
}

/** The event for an application's callbacks, which expect the DOM library's own form from the older widgets. */
export function getEventForSyntax(context: LumoContext, event: BaseEvent): Event | JQuery.Event {
  const nativeEvent = event.getNativeEvent();
  const { jQuery } = globalThis as { jQuery?: JQueryStatic };
  if (!jQuery || context.isCustomElement?.()) return nativeEvent;
  const { dataTransfer } = nativeEvent as DragEvent;
  // The library takes an event too, which its types don't tell.
  return Object.assign(jQuery.Event(nativeEvent as unknown as string), { dataTransfer });
}
