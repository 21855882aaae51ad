import { DomEventFactory } from '../events/event-wrappers';
import type { ListeningNode } from './listeners';

/**
 * SVG elements get no keyboard events, so the page element around a drawing takes them: for the component that has the
 * keyboard there, or else for all displayables that asked for them.
 */
interface KeyTargets {
  listeners: Set<ListeningNode>;
  current: ListeningNode | null;
  /** Waits for the first key, which tells where the user came from. */
  focusEvent: Event | null;
}

const KEY_TYPES = new Set(['keydown', 'keyup', 'keypress', 'focus', 'focusin', 'focusout', 'blur']);
const targetsByElement = new WeakMap<Element, KeyTargets>();

function getTargets(element: Element): KeyTargets {
  let targets = targetsByElement.get(element);
  if (!targets) {
    targets = { listeners: new Set(), current: null, focusEvent: null };
    targetsByElement.set(element, targets);
  }
  return targets;
}

function fire(displayable: ListeningNode, event: Event, useCapture: boolean): void {
  displayable.FireListener(DomEventFactory.newEvent(event, displayable.getCtx()), useCapture);
}

/** What lies around the current one, such as the stage, hears of its events before it, as on the page. */
function captureAround({ current, listeners }: KeyTargets, event: Event): void {
  for (let outer = current?.getParent(); outer; outer = outer.getParent()) {
    if (listeners.has(outer)) fire(outer, event, true);
  }
}

function routeToCurrent(targets: KeyTargets, event: Event, useCapture: boolean): void {
  if (useCapture) captureAround(targets, event);
  if (event.type === 'focus') {
    targets.focusEvent = event;
    return;
  }
  const { focusEvent } = targets;
  if (focusEvent) {
    targets.focusEvent = null;
    targets.current?.getCtx().resetCurrentKeyboardFocus(event as KeyboardEvent);
    if (targets.current) fire(targets.current, focusEvent, useCapture);
  }
  if (targets.current) fire(targets.current, event, useCapture);
}

function route(event: Event, useCapture: boolean): void {
  const targets = getTargets(event.currentTarget as Element);
  if (targets.current) routeToCurrent(targets, event, useCapture);
  else for (const displayable of [...targets.listeners]) fire(displayable, event, useCapture);
}

const captureListener = (event: Event) => route(event, true);
const bubbleListener = (event: Event) => route(event, false);

export function isKeyType(type: string): boolean {
  return KEY_TYPES.has(type);
}

/** The page element around a drawing, once there is one. */
function getWrapper(displayable: ListeningNode): Element | null {
  return displayable.getCtx().getSvgDocument().parentElement;
}

export function addKeyTarget(displayable: ListeningNode, type: string, useCapture: boolean): void {
  const wrapper = getWrapper(displayable);
  if (!wrapper) return;
  getTargets(wrapper).listeners.add(displayable);
  wrapper.addEventListener(type, HtmlKeyboardListenerUtils.getListener(useCapture), useCapture);
}

export function removeKeyTarget(displayable: ListeningNode): void {
  const wrapper = getWrapper(displayable);
  if (wrapper) targetsByElement.get(wrapper)?.listeners.delete(displayable);
}

/** Gives the keyboard to one displayable alone, or back to all. */
export function setCurrentKeyTarget(wrapper: Element, displayable: ListeningNode | null): void {
  getTargets(wrapper).current = displayable;
}

/** Forgets all that listened to a drawing's keys. */
export function releaseKeyTargets(wrapper: Element): void {
  targetsByElement.delete(wrapper);
  for (const type of KEY_TYPES) {
    wrapper.removeEventListener(type, captureListener, true);
    wrapper.removeEventListener(type, bubbleListener);
  }
}

export const HtmlKeyboardListenerUtils = {
  /** The same function for every drawing, so that installing it once more changes nothing. */
  getListener: (useCapture: boolean) => (useCapture ? captureListener : bubbleListener),
};
