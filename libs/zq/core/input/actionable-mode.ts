import { DomUtils } from '../dom/zqdomutils';
import { Context } from '../page/zqcontext';
import {
  disableAllFocusableElements,
  enableAllFocusableElements,
  getFocusableElementsInNode,
  getLogicalChildPopup,
} from './zqkeyboardfocus-utils';
import { getPressedKey } from './zqpressedkey';

/** Milliseconds in which the focus may come back, as from a popup that closes. */
const RETURN_TIME = 100;

/** Keeps Tab inside an item: from one end of its controls the focus goes on at the other. */
function wrapFocus(event: Event, item: Element, from: -1 | 0, to: -1 | 0): boolean {
  const controls = getFocusableElementsInNode(item);
  if (controls.length === 0 || event.target !== controls.at(from)) return false;
  controls.at(to)?.focus();
  return true;
}

export function handleActionableTab(event: Event, item: Element): boolean {
  return wrapFocus(event, item, -1, 0);
}

export function handleActionablePrevTab(event: Event, item: Element): boolean {
  return wrapFocus(event, item, 0, -1);
}

export interface ActionableModeOwner {
  /** The component that the items are in. */
  root: Element;
  /** Gives the focus back to the item after a key has ended the mode. */
  focusItem(): void;
  /** Hears that the mode has ended because the user is at work elsewhere in the page. */
  leave(): void;
  /** Whether the page has changed the items since the component has last shown them. */
  isBehind?(): boolean;
}

/**
 * Lets the keyboard work with the controls inside one item of a component. Tab stays among them until the mode ends;
 * otherwise they are out of the tab order.
 */
export class ActionableMode {
  /** What the controls are in. Nothing while the mode is off. */
  #content?: Element;
  #listening?: AbortController;
  #leaveTimer?: ReturnType<typeof setTimeout>;
  #endLeaving?: () => void;

  constructor(private readonly owner: ActionableModeOwner) {}

  isOn(): boolean {
    return this.#content !== undefined;
  }

  /**
   * @param others a part of the content that has items of its own, whose controls stay out of reach
   * @returns false for an item without controls
   */
  enter(content: Element, others?: Element | null): boolean {
    this.exit();
    // Some controls may have come since the item was rendered.
    disableAllFocusableElements(content);
    enableAllFocusableElements(content);
    if (others) disableAllFocusableElements(others);
    const [first] = getFocusableElementsInNode(content);
    if (!first) return false;
    this.#content = content;
    this.#watchFocus();
    const { activeElement } = document;
    const isAtControl = activeElement !== content && content.contains(activeElement);
    if (isAtControl && !others?.contains(activeElement)) return true;
    first.focus();
    // An item that makes its content anew when it loses the focus has other controls now.
    if (!first.isConnected) getFocusableElementsInNode(content)[0]?.focus();
    return true;
  }

  /** Goes on at the same control when the item was made anew. */
  continueIn(content: Element, others?: Element | null): boolean {
    const place = this.#content
      ? getFocusableElementsInNode(this.#content).indexOf(document.activeElement as HTMLElement)
      : -1;
    if (!this.enter(content, others)) return false;
    getFocusableElementsInNode(content)[place]?.focus();
    return true;
  }

  exit(): void {
    this.#listening?.abort();
    this.#cancelLeaving();
    if (this.#content) disableAllFocusableElements(this.#content);
    this.#content = undefined;
  }

  /**
   * Takes the keys of the mode: Tab goes on from one end of the controls at the other, F2 and Escape end it. The owner
   * cancels those, and leaves the keys alone for which the answer is false: they are the control's.
   */
  handleKey(event: KeyboardEvent): boolean {
    // An open list of choices, for instance, closes with Escape.
    if (!this.#content || event.defaultPrevented) return false;
    const key = getPressedKey(event);
    if (key === 'Tab') {
      const wrapFocus = event.shiftKey ? handleActionablePrevTab : handleActionableTab;
      return wrapFocus(event, this.#content);
    }
    if (key !== 'Escape' && key !== 'F2') return false;
    this.exit();
    this.owner.focusItem();
    return true;
  }

  /** On the document, since the user may also leave from a popup that a control has opened. */
  #watchFocus(): void {
    this.#listening = new AbortController();
    const options = { capture: true, signal: this.#listening.signal };
    document.addEventListener('focusin', () => this.#followFocus(), options);
    document.addEventListener(
      'focusout',
      ({ relatedTarget }) => !relatedTarget && this.#followFocus(),
      options,
    );
    // What was pressed may save or replace what the user has entered here. So the owner hears of the end first, unless
    // something else has come in the item's place already, as when the mouse went down.
    document.addEventListener('click', ({ target }) => this.#followClick(target as Element), options);
  }

  #followFocus(): void {
    if (this.#isAtWork()) {
      this.#cancelLeaving();
      return;
    }
    if (this.#endLeaving) return;
    const description = 'waiting for the focus to come back to the controls of an item';
    this.#endLeaving = Context.getContext(this.owner.root).getBusyContext().addBusyState({ description });
    this.#leaveTimer = setTimeout(() => this.#leave(), RETURN_TIME);
  }

  #followClick(target: Element): void {
    const { root } = this.owner;
    if (!this.#endLeaving || DomUtils.isLogicalAncestorOrSelf(root, target)) return;
    if (!this.owner.isBehind?.()) this.#leave();
  }

  #leave(): void {
    if (this.#isAtWork()) {
      this.#cancelLeaving();
      return;
    }
    this.exit();
    this.owner.leave();
  }

  /** When the whole window loses the focus, it comes back to the same place. */
  #isAtWork(): boolean {
    const { root } = this.owner;
    const active = document.activeElement ?? document.body;
    if (DomUtils.isLogicalAncestorOrSelf(root, active)) return true;
    const popup = getLogicalChildPopup(root);
    // A press beside the controls of a popup takes the focus from everything.
    return popup !== null && (active === document.body || popup.contains(active));
  }

  #cancelLeaving(): void {
    clearTimeout(this.#leaveTimer);
    this.#endLeaving?.();
    this.#endLeaving = undefined;
  }
}
