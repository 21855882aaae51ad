import type { EventHandler } from 'zqs/zqcore-base';
import { endWithView, makeWeakListener } from '../contract/listening';

/** A source or a collection, as far as its events go. */
interface EventSender {
  on(eventType: string, handler: EventHandler): unknown;
  off(eventType: string, handler: EventHandler): unknown;
}

// biome-ignore lint/suspicious/noExplicitAny: each event type has values of its own
type Handlers<V> = Record<string, (view: V, ...values: any[]) => void>;

/**
 * Listens to a source on behalf of what stands over it, for as long as somebody holds that.
 * @param handlers get the view as their first argument; they must not hold it otherwise
 * @returns the function that ends it sooner
 */
export function followEvents<V extends object>(
  view: V,
  sender: EventSender,
  handlers: Handlers<V>,
): () => void {
  const listeners: { eventType: string; listener: EventHandler }[] = [];
  // A loop, since a function in here that names the view would keep it alive for all others.
  for (const [eventType, handle] of Object.entries(handlers)) {
    const listen = makeWeakListener(view, (alive, values: unknown[]) => handle(alive, ...values));
    const listener = (...values: unknown[]) => listen(values);
    listeners.push({ eventType, listener });
    sender.on(eventType, listener);
  }
  const end = (from: EventSender) => {
    for (const { eventType, listener } of listeners) from.off(eventType, listener);
  };
  endWithView(view, sender, end);
  return () => end(sender);
}
