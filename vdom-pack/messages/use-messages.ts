import type { Ref } from 'preact';
import { useImperativeHandle, useLayoutEffect, useMemo, useRef } from 'preact/hooks';
import { type RegionHandle, useMessageFocusManager } from '../focus/messages-focus-manager';
import type { MessageItem } from './vocabulary';

/**
 * The focus in a list of messages: F6 leads to the first, and closing one leads on to the next.
 * @param ref gets what other code needs to lead to the messages
 */
export function useMessages(data: readonly MessageItem[], ref?: Ref<RegionHandle>, onFocus?: () => void) {
  const rootRef = useRef<HTMLDivElement>(null);
  const elements = useRef(new Map<MessageItem['key'], HTMLElement>()).current;
  const latest = useRef(data);
  latest.current = data;
  const handle = useMemo<RegionHandle>(() => {
    const getRoot = () => (latest.current.length > 0 ? rootRef.current : null);
    return {
      get element() {
        return getRoot();
      },
      contains: (element) => Boolean(element && getRoot()?.contains(element)),
      focus() {
        const [first] = latest.current;
        if (!first) return false;
        onFocus?.();
        const element = elements.get(first.key);
        element?.focus();
        // It may be on a hidden tab.
        return Boolean(element) && element === document.activeElement;
      },
    };
  }, []);
  useImperativeHandle(ref ?? null, () => handle, []);
  const { handlers, controller } = useMessageFocusManager({ current: handle });

  // Browsers take the focus from what changes its place.
  const focused = rootRef.current?.contains(document.activeElement) && document.activeElement;
  useLayoutEffect(() => {
    const isLost = focused && document.contains(focused) && document.activeElement === document.body;
    if (isLost) (focused as HTMLElement).focus({ preventScroll: true });
  });

  const shown = useRef(data);
  useLayoutEffect(() => {
    const earlier = shown.current;
    shown.current = data;
    const place = earlier.findIndex(({ key }) => elements.get(key)?.contains(document.activeElement));
    if (place < 0 || data.some(({ key }) => key === earlier[place].key)) return;
    const next = data[Math.min(place, data.length - 1)];
    if (next) elements.get(next.key)?.focus();
    else controller.restorePriorFocus();
  }, [data]);

  /** The reference for the element of a message. */
  const register = (key: MessageItem['key']) => (element: HTMLElement | null) => {
    if (element) elements.set(key, element);
    else elements.delete(key);
  };
  return { rootRef, handlers, controller, register };
}
