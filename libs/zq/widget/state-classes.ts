import { CollectionUtils } from 'zqs/zqcore-base';
import { DomUtils, type FocusableOptions } from 'zqs/zqdomutils';
import $ from 'zqs/zqjquery';
import { DefaultsWidget } from './component-defaults';

const DISABLED_CLASS = 'zq-disabled';
const STATE_CLASSES = ['zq-hover', 'zq-active', 'zq-focus', 'zq-focus-highlight'];

/** An element that shows a state, and who wants to know when its class was put on or taken off. */
export interface StateTarget {
  element: JQuery;
  afterToggle?(eventType: string): void;
}

type StateEvent = JQuery.TriggeredEvent | TouchEvent;

/** The outermost element under the mouse press in progress: the press bubbles, so it comes last. */
let lastActiveElement: Element | undefined;

function forgetActiveElement(): void {
  lastActiveElement = undefined;
}

/** The elements under the mouse, with who wants to know when it leaves them. */
const hovered = new Map<Element, StateTarget['afterToggle']>();

/** An element that leaves the page, as a button does with its dialog, doesn't hear that the mouse goes on elsewhere. */
function endLostHovers(): void {
  for (const [element, afterToggle] of hovered) {
    if (!element.matches(':hover')) endHover(element, afterToggle);
  }
}
document.addEventListener('mouseover', endLostHovers, { capture: true, passive: true });

function endHover(element: Element, afterToggle: StateTarget['afterToggle']): void {
  hovered.delete(element);
  element.classList.remove('zq-hover');
  afterToggle?.('mouseleave');
}

function isInLastActiveElement(element: Element): boolean {
  return Boolean(lastActiveElement?.contains(element));
}

/** Shows on a component's own elements that they are hovered, pressed or focused. */
export class StatefulWidget extends DefaultsWidget {
  declare activeableEventNamespace: string;
  declare hoverableEventNamespace: string;
  /** Passive listeners, which the DOM utility library can't add. */
  declare _touchstartListeners: WeakMap<Element, (event: TouchEvent) => void>;

  /** Keeps "zq-hover" on the element while the mouse is over it. */
  _AddHoverable(target: JQuery | StateTarget): void {
    const { element, afterToggle } = toStateTarget(target);
    const namespace = this.hoverableEventNamespace;
    element.on(`mouseenter${namespace}`, (event) => {
      if (startState('zq-hover', event, afterToggle)) hovered.set(event.currentTarget, afterToggle);
    });
    element.on(`mouseleave${namespace}`, ({ currentTarget }) => endHover(currentTarget, afterToggle));
  }

  _RemoveHoverable(element: JQuery): void {
    for (const target of element.get()) hovered.delete(target);
    element.off(this.hoverableEventNamespace);
  }

  /** Keeps "zq-active" on the element while it is pressed and the pointer has not left it. */
  _AddActiveable(target: JQuery | StateTarget): void {
    const { element, afterToggle } = toStateTarget(target);
    const start = (event: StateEvent) => {
      const current = event.currentTarget as Element;
      if (event.type === 'mouseenter' && !isInLastActiveElement(current)) return;
      startState('zq-active', event, afterToggle);
      if (event.type !== 'mousedown') return;
      lastActiveElement = current;
      document.addEventListener('mouseup', forgetActiveElement, { once: true, capture: true });
    };
    const end = (event: StateEvent) => {
      if (event.type === 'mouseleave' && !isInLastActiveElement(event.currentTarget as Element)) return;
      (event.currentTarget as Element).classList.remove('zq-active');
      afterToggle?.(event.type);
    };
    const on = (types: string[], listener: (event: JQuery.TriggeredEvent) => void) =>
      element.on(types.map((type) => type + this.activeableEventNamespace).join(' '), listener);

    if (DomUtils.isTouchSupported()) {
      for (const pressed of element.toArray()) this._listenToTouchStart(pressed, start);
      on(['touchend', 'touchcancel'], end);
    }
    on(['mousedown', 'mouseenter'], start);
    on(['mouseup', 'mouseleave'], end);
  }

  _RemoveActiveable(element?: JQuery): void {
    if (!element) return;
    for (const pressed of element.toArray()) this._listenToTouchStart(pressed);
    element.off(this.activeableEventNamespace);
    forgetActiveElement();
  }

  /** Gives an element this touch-start listener in place of the one it had, if any. */
  _listenToTouchStart(element: HTMLElement, listener?: (event: TouchEvent) => void): void {
    this._touchstartListeners ??= new WeakMap();
    const previous = this._touchstartListeners.get(element);
    if (previous) element.removeEventListener('touchstart', previous);
    if (!listener) return;
    element.addEventListener('touchstart', listener, { passive: true });
    this._touchstartListeners.set(element, listener);
  }

  /** Keeps "zq-focus" on the element while it holds the focus, and a highlight where the record asks for it. */
  override _focusable(target: JQuery | FocusableOptions): void {
    DomUtils.makeFocusable({ ...toStateTarget(target), component: this });
  }

  /** Forgets the listeners on a node that the component is about to remove, or to handle by itself. */
  _UnregisterChildNode(node: JQuery | Element): void {
    const element = $(node as HTMLElement);
    this._off(element);
    this._RemoveHoverable(element);
    this._RemoveActiveable(element);
    DomUtils.makeFocusable({ element, remove: true });
  }

  /** Takes the states and their listeners off what is left of the component. */
  _ReleaseStates(): void {
    const remains = this.element.find('*').addBack();
    this._RemoveHoverable(remains);
    this._RemoveActiveable(remains);
    DomUtils.makeFocusable({ element: this.focusable, remove: true });
    this._removeStateClasses(this.element);
  }

  _removeStateClasses(element: JQuery): void {
    element
      .find(STATE_CLASSES.map((name) => `.${name}`).join())
      .addBack()
      .removeClass(STATE_CLASSES);
  }
}

function toStateTarget<T extends StateTarget>(target: JQuery | T): T | StateTarget {
  return CollectionUtils.isPlainObject(target) ? (target as T) : { element: target as JQuery };
}

/** Answers whether the element now shows the state. */
function startState(stateClass: string, event: StateEvent, afterToggle: StateTarget['afterToggle']): boolean {
  const { classList } = event.currentTarget as Element;
  if (classList.contains(DISABLED_CLASS) || DomUtils.isCompatibilityMouseEvent(event)) return false;
  classList.add(stateClass);
  afterToggle?.(event.type);
  return true;
}
