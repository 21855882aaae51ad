import { isLogicalAncestorOrSelf } from '../dom/ancestry';
import { services } from '../page/zqservices';
import { FocusUtils } from './zqfocusutils';
import { getPressedKey } from './zqpressedkey';

/** A part of the page away from where the user works, such as its messages or an open popup. */
export interface FocusRegion {
  /** None while the region shows nothing. */
  readonly element?: Element | null;
  /** Whether an element is in the region. Default: whether it is in `element`. */
  contains?(element: Element): boolean;
  /** Moves the focus into the region. Answers false when there is nothing to focus. */
  focus(): boolean;
  /** The focus has come from outside all regions. */
  onFocus?(): void;
  /** F6 has taken the focus to another region, or back to where it was. */
  onFocusLeave?(): void;
}

/**
 * The way of keyboard users to the regions of a page and back: F6 goes from one to the next and then to where the
 * focus was before. Whatever appears away from the user's work joins here, for as long as it is there.
 */
class FocusRegions {
  /** F6 begins with the last one. */
  #order: FocusRegion[] = [];
  /** Where the focus was before it came into a region from outside. */
  readonly #priorFocus = new Map<FocusRegion, HTMLElement>();
  #listening?: AbortController;
  /** What outside all regions has last lost the focus, perhaps to nothing at all and before there was a region. */
  #lastFocused?: WeakRef<HTMLElement>;

  constructor() {
    document.addEventListener('focusout', ({ target }) => this.#remember(target), { capture: true });
  }

  register(region: FocusRegion): void {
    if (this.#order.includes(region)) return;
    this.#order.push(region);
    if (this.#listening) return;
    this.#listening = new AbortController();
    // No element on the way may keep the key, with which some web views leave the page.
    const options = { capture: true, signal: this.#listening.signal };
    document.addEventListener('keydown', (event) => this.#handleKey(event), options);
    document.addEventListener('focusin', (event) => this.#handleFocus(event), options);
  }

  unregister(region: FocusRegion): void {
    this.#order = this.#order.filter((other) => other !== region);
    this.#priorFocus.delete(region);
    if (this.#order.length > 0) return;
    this.#listening?.abort();
    this.#listening = undefined;
  }

  /** Makes a region the first that F6 goes to. */
  prioritize(region: FocusRegion): void {
    if (!this.#order.includes(region)) return;
    this.#order = [...this.#order.filter((other) => other !== region), region];
  }

  /**
   * Gives the focus back to where it was before it came into the region.
   * @param event what the user did to get there. It is used up when that succeeds.
   */
  togglePreviousFocus(region: FocusRegion, event?: Event): boolean {
    // The regions before this one on the way of F6 stand behind it in the order.
    const way = this.#order.slice(this.#order.indexOf(region));
    const passed = way.find((other) => this.#priorFocus.has(other)) ?? this.#findDetour(region);
    const element = passed && this.#priorFocus.get(passed);
    const isReachable = element && FocusUtils.isFocusable(element) && !isCovered(element);
    if (!isReachable) return false;
    element.focus();
    region.onFocusLeave?.();
    this.#priorFocus.clear();
    event?.preventDefault();
    return true;
  }

  /** A region that has become the first one meanwhile stands no longer on the way of who is in another. */
  #findDetour(region: FocusRegion): FocusRegion | undefined {
    const isInside = this.#find(document.activeElement) === region;
    return isInside ? [...this.#priorFocus.keys()].at(-1) : undefined;
  }

  #handleKey(event: KeyboardEvent): void {
    if (getPressedKey(event) !== 'F6' || event.defaultPrevented) return;
    const current = this.#find(document.activeElement);
    const rest = current ? this.#order.slice(0, this.#order.indexOf(current)) : this.#order;
    if (rest.findLast((region) => !isCovered(region.element) && region.focus())) {
      event.preventDefault();
      current?.onFocusLeave?.();
    } else if (current) {
      this.togglePreviousFocus(current, event);
    }
  }

  #handleFocus({ target, relatedTarget }: FocusEvent): void {
    const region = this.#find(target);
    // Who has gone on by other ways isn't to be taken back.
    if (!region) this.#priorFocus.clear();
    if (!region || this.#find(relatedTarget)) return;
    // The window has been left and is back.
    if (!relatedTarget && this.#priorFocus.has(region)) return;
    const prior = this.#lastFocused?.deref();
    if (prior) this.#priorFocus.set(region, prior);
    region.onFocus?.();
  }

  #remember(target: EventTarget | null): void {
    if (target instanceof HTMLElement && !this.#find(target)) this.#lastFocused = new WeakRef(target);
  }

  /** What was opened from inside a region, such as a menu, belongs to it. */
  #find(element: EventTarget | null): FocusRegion | undefined {
    if (!(element instanceof Element)) return undefined;
    return (
      this.#order.find((region) => region.contains?.(element) ?? region.element?.contains(element)) ??
      this.#order.findLast((region) => region.element && isLogicalAncestorOrSelf(region.element, element))
    );
  }
}

/** Whether a dialog keeps the user from the element. */
function isCovered(element?: Element | null): boolean {
  return Boolean(element) && services.popups?.isAboveTopModalLayer(element as Element) === false;
}

export const focusRegions = new FocusRegions();
