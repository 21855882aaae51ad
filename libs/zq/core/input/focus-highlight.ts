import $ from '../dom/zqjquery';

const FOCUS_CLASS = 'zq-focus';
const FOCUS_HIGHLIGHT_CLASS = 'zq-focus-highlight';
const FOCUS_CLASSES = [FOCUS_CLASS, FOCUS_HIGHLIGHT_CLASS];
const EVENT_NAMESPACE = '.zqFocusable';

/** Shows on an element that the focus is there, or that it is there no more. */
export type FocusHandler = (element: JQuery | Element) => void;

export interface FocusableOptions {
  /** The element that has "zq-focus" while the focus is on it or inside it. */
  element: JQuery;
  /** Also gives it "zq-focus-highlight" while the focus is one that the browser would highlight. */
  applyHighlight?: boolean;
  /** Called with the event type each time the classes were put on or taken off. */
  afterToggle?(eventType: 'focusin' | 'focusout'): void;
  /** Takes the two handlers, and calls them where its own focus handling needs them, instead of listeners. */
  setupHandlers?(focusIn: FocusHandler, focusOut: FocusHandler): void;
  /** The widget that undoes this when it is destroyed, for all its `focusable` elements. */
  component?: { focusable: JQuery };
  /** Undoes what an earlier call did for the element. */
  remove?: boolean;
}

/** Whether people have last used a key, other than for a shortcut. From then on, browsers highlight the focus. */
let isByKey = false;
addEventListener(
  'keydown',
  ({ isTrusted, ctrlKey, altKey, metaKey }) => {
    if (isTrusted && !ctrlKey && !altKey && !metaKey) isByKey = true;
  },
  true,
);
addEventListener(
  'mousedown',
  () => {
    isByKey = false;
  },
  true,
);

// After a press, Safari highlights what a key leads to only when it is told to.
const { focus } = HTMLElement.prototype;
HTMLElement.prototype.focus = function (options) {
  focus.call(this, isByKey ? { focusVisible: true, ...options } : options);
};

/**
 * True when the focus came by keyboard or went into a text field: what the browser itself would highlight. Firefox leaves
 * out what people have pressed and then use by keys.
 */
function isFocusVisible(): boolean {
  return Boolean(document.activeElement?.matches(isByKey ? ':focus' : ':focus-visible'));
}

/** Gives an element the toolkit's focus state classes. Widgets and all else show their focus through this. */
export function makeFocusable(options: FocusableOptions): void {
  const { element, applyHighlight, afterToggle, setupHandlers, component, remove } = options;
  if (remove) {
    element.off(EVENT_NAMESPACE).removeClass(FOCUS_CLASSES);
    return;
  }
  const focusIn: FocusHandler = (target) => {
    $(target as Element)
      .addClass(FOCUS_CLASS)
      .toggleClass(FOCUS_HIGHLIGHT_CLASS, Boolean(applyHighlight) && isFocusVisible());
    afterToggle?.('focusin');
  };
  const focusOut: FocusHandler = (target) => {
    $(target as Element).removeClass(FOCUS_CLASSES);
    afterToggle?.('focusout');
  };
  if (setupHandlers) {
    setupHandlers(focusIn, focusOut);
    return;
  }
  const listeners = getPlainFocusHandlers(focusIn, focusOut);
  element.on(`focusin${EVENT_NAMESPACE}`, listeners.focusIn);
  element.on(`focusout${EVENT_NAMESPACE}`, listeners.focusOut);
  if (component) component.focusable = component.focusable.add(element);
}

type FocusListener = (event: { currentTarget: EventTarget | null }) => void;

/** Makes listeners for "focusin" and "focusout" of the handlers that `setupHandlers` was given. */
export function getPlainFocusHandlers(
  focusIn: FocusHandler,
  focusOut: FocusHandler,
): { focusIn: FocusListener; focusOut: FocusListener } {
  return {
    focusIn: (event) => focusIn(event.currentTarget as Element),
    focusOut: (event) => focusOut(event.currentTarget as Element),
  };
}
