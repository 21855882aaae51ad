import type { EventHandler } from 'zqs/zqcore-base';

export const EventType = {
  ADD: 'add',
  REMOVE: 'remove',
  CHANGE: 'change',
  SYNC: 'sync',
  INVALID: 'invalid',
  READY: 'ready',
  DESTROY: 'destroy',
  RESET: 'reset',
  REFRESH: 'refresh',
  SORT: 'sort',
  ERROR: 'error',
} as const;

/** Callbacks by the events that they are for. */
export type EventMap = Record<string, EventHandler>;

/** Names of events, separated by blanks. "change:price" hears only of changes of the attribute. */
export type EventNames = string | null | undefined;

export function parseEventNames(text: EventNames): { name: string; attribute: string | null }[] {
  if (!text) return [];
  return text.split(' ').map((part) => {
    const [name, attribute = null] = part.split(':');
    return { name, attribute };
  });
}

/** With a map of callbacks, the second argument is the context. */
export function readCallbacks(eventType: EventNames | EventMap, callback: unknown, context: unknown) {
  return eventType && typeof eventType === 'object'
    ? { callbacks: Object.entries(eventType), context: callback }
    : { callbacks: [[eventType, callback] as [EventNames, EventHandler]], context };
}
