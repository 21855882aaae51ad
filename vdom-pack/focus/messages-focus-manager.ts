/** Leads keyboard users to the messages of a page and back, among all else that F6 goes to. */
import type { RefObject } from 'preact';
import { useLayoutEffect, useMemo } from 'preact/hooks';
import { type FocusRegion, focusRegions } from 'zqs/zqfocusregions';
import { getPressedKey, isPressedInside, isPressUsed } from 'zqs/zqpressedkey';
import type { Handlers } from '../input/toggle';

/** What a component with messages offers. */
export interface RegionHandle {
  /** Moves the focus to the first message. Answers false when there is none. */
  focus(): boolean;
  /** Whether an element is among the messages. */
  contains(element?: Element | null): boolean;
  /**
   * The element around the messages; none while there are none. It tells that a dialog covers them, and what they have
   * opened.
   */
  readonly element?: HTMLElement | null;
}

export interface RegionCallbacks {
  /** The focus has come from outside all regions. */
  onFocus?(): void;
  /** The focus has been taken to another region, or back to where it was. */
  onFocusLeave?(): void;
}

export interface FocusManagerOptions {
  /** Whether Escape leads back to where the focus was. Default: true. */
  handleEscapeKey?: boolean;
}

const regions = new Map<symbol, FocusRegion>();

export const messagesFocusManager = {
  /** Gives the handlers for the region's root. */
  register(
    id: symbol,
    { ref, callbacks }: { ref: RefObject<RegionHandle>; callbacks?: RegionCallbacks },
    { handleEscapeKey = true }: FocusManagerOptions = {},
  ): Handlers {
    const region: FocusRegion = {
      ...callbacks,
      get element() {
        return ref.current?.element;
      },
      contains: (element) => ref.current?.contains(element) ?? false,
      focus: () => ref.current?.focus() ?? false,
    };
    regions.set(id, region);
    focusRegions.register(region);
    if (!handleEscapeKey) return {};
    return {
      onKeyUp(event: KeyboardEvent) {
        const isMeant = getPressedKey(event) === 'Escape' && !event.defaultPrevented;
        // The Escape that has closed a menu or a list of a message is used up.
        if (isMeant && isPressedInside(event.currentTarget as Element, event) && !isPressUsed(event)) {
          messagesFocusManager.togglePreviousFocus(id, event);
        }
      },
    };
  },

  unregister(id: symbol): void {
    const region = regions.get(id);
    if (region) focusRegions.unregister(region);
    regions.delete(id);
  },

  /** Makes a region the first that F6 goes to. */
  prioritize(id: symbol): void {
    const region = regions.get(id);
    if (region) focusRegions.prioritize(region);
  },

  /** Gives the focus back to where it was before it came to the messages, if that is possible. */
  togglePreviousFocus(id: symbol, event?: Event): boolean {
    const region = regions.get(id);
    return region ? focusRegions.togglePreviousFocus(region, event) : false;
  },
};

/** Has F6 lead to a component's messages for as long as the component is there. */
export function useMessageFocusManager(
  ref: RefObject<RegionHandle>,
  callbacks?: RegionCallbacks,
  options?: FocusManagerOptions,
) {
  const { id, handlers, controller } = useMemo(() => {
    const id = Symbol('messages');
    const controller = {
      prioritize: () => messagesFocusManager.prioritize(id),
      restorePriorFocus: () => messagesFocusManager.togglePreviousFocus(id),
    };
    return { id, handlers: messagesFocusManager.register(id, { ref, callbacks }, options), controller };
  }, []);
  useLayoutEffect(() => () => messagesFocusManager.unregister(id), []);
  return { handlers, controller };
}
