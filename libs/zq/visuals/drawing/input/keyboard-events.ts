import { LumoTimer } from '../animation/timer';
import {
  BaseEvent,
  type LumoFocusEvent,
  LumoKeyboardEvent,
  type LumoMouseEvent,
} from '../events/event-wrappers';
import { isShiftOfTab } from '../events/keyboard-event';
import { Agent } from '../page/agent';
import { Displayable } from '../scene/displayable';
import { type ControlsMode, InnerControls } from './inner-controls';
import { findDisplayable, type LogicalObject, type LumoKeyboardNavigable } from './logical-object';
import { NO_DATA_ID, SelectionEvents } from './selection-events';

type Navigable = LogicalObject & LumoKeyboardNavigable;

/** What decides where a key leads. */
export interface NavigationHandler {
  processKeyDown(event: LumoKeyboardEvent): LogicalObject | null | undefined;
  isSelectionEvent(event: LumoKeyboardEvent): boolean;
  isMultiSelectEvent(event: LumoKeyboardEvent): boolean;
}

/** Milliseconds between a focus that another key brings from outside and the release of that key. */
const ENTRANCE_TIME = 200;

/** Touch devices don't tell that they have a keyboard before somebody uses it. */
let hasKeyboard = false;

function isNoData(object: LogicalObject | null): boolean {
  return object?.getId?.() === NO_DATA_ID;
}

function isNavigable(object?: LogicalObject | null): object is Navigable {
  return object?.getNextNavigable !== undefined;
}

/** The displayable itself or the nearest one around it that assistive technology knows the part of. */
function findWithRole(displayable: Displayable | null): Displayable | null {
  let found = displayable;
  while (found && !found.getAriaRole()) found = found.getParent();
  return found;
}

/** Leads the keyboard from object to object, and from the managers of components inside to the next. */
export abstract class KeyboardEvents extends SelectionEvents {
  #navigation: NavigationHandler | null = null;
  #focus: LogicalObject | null = null;
  /** In the order of Tab. */
  readonly #handlers: KeyboardEvents[] = [this];
  #current = 0;
  /** Gets the keys from the manager around it. */
  #isInside = false;
  /** Whether the user got here by keyboard, and wants to see where he is. */
  #isFocusShown = false;
  #isKeyDown = false;
  readonly #controls = new InnerControls(this);
  /** A key has just brought the focus in. The component gets only the release of that key. */
  #isEntering = false;
  readonly #entranceTimer = new LumoTimer(this._context, ENTRANCE_TIME, this.#endEntrance, this, 1);

  /** Marks an event as done: nobody else hears of it, and the browser does nothing by itself. */
  static consumeEvent(event: Pick<BaseEvent, 'preventDefault' | 'stopPropagation'>): void {
    event.preventDefault();
    event.stopPropagation();
  }

  /** Nothing as long as there is no keyboard. */
  get KeyboardHandler(): NavigationHandler | null {
    return hasKeyboard || !Agent.isTouchDevice() ? this.#navigation : null;
  }

  setKeyboardHandler(handler?: NavigationHandler | null): void {
    this.#navigation = handler ?? null;
  }

  getKeyboardHandler(): NavigationHandler | null {
    return this.KeyboardHandler;
  }

  /** Lets F2 lead into the controls that applications put into objects. Without it, only a pointer does. */
  setActionableMode(mode: ControlsMode): void {
    this.#controls.mode = mode;
  }

  getFocus(): LogicalObject | null {
    return this.#focus;
  }

  /** Changes nothing that is seen. */
  setFocus(object?: LogicalObject | null): void {
    this.#focus = object ?? null;
  }

  /** Says where the keyboard starts after a render. */
  setInitialFocus(object?: LogicalObject | null): void {
    this.setFocus(object);
  }

  /** Moves the keyboard to an object of this manager, and takes the ring off the last one. */
  setFocusObj(object?: LogicalObject | null): void {
    const previous = this.#focus;
    if (object !== previous) {
      this.setFocus(object);
      previous?.hideKeyboardFocusEffect?.();
      const current = this.#handlers[this.#current];
      if (current !== this) current?.hideKeyboardFocusEffect();
    }
    this.setCurrentKeyboardHandler(this);
  }

  hideKeyboardFocusEffect(): void {
    this.#focus?.hideKeyboardFocusEffect?.();
  }

  /** Called when the component gets the keyboard or loses it, and when it is back from an animation. */
  setFocused(isFocused: boolean): void {
    if (!isFocused) {
      if (this.KeyboardHandler) this.hideKeyboardFocusEffect();
      this.#isFocusShown = false;
    } else if (this.KeyboardHandler && this.#isFocusShown && this.#handlers[this.#current] === this) {
      this.#focus?.showKeyboardFocusEffect?.();
    }
  }

  /** @param handler the manager of a component inside this one */
  addComponentKeyboardHandlerAt(handler: KeyboardEvents, index: number): void {
    handler.#isInside = true;
    this.#handlers.splice(index, 0, handler);
    if (index <= this.#current) this.#current += 1;
  }

  removeComponentKeyboardHandler(handler?: KeyboardEvents | null): void {
    const index = handler ? this.#handlers.indexOf(handler) : -1;
    if (!handler || index < 0) return;
    handler.#isInside = false;
    // The next one follows the first one; any other is followed by the one before.
    if (index <= this.#current && this.#current > 0) this.#current -= 1;
    this.#handlers.splice(index, 1);
  }

  /** Has no effect for a handler that wasn't added. */
  setCurrentKeyboardHandler(handler: KeyboardEvents): void {
    const index = this.#handlers.indexOf(handler);
    if (index >= 0) this.#current = index;
  }

  /**
   * Shows the user where the keyboard has brought him, with the tip that a pointer would get there.
   * @param event nothing if no key has just done so
   */
  ShowFocusEffect(event: LumoKeyboardEvent | null, object: LogicalObject): void {
    object.showKeyboardFocusEffect?.();
    if (!isNavigable(object)) return;
    const place =
      object.getKeyboardTooltipLocation?.() ??
      object.getKeyboardBoundingBox(this._context.getStage()).getCenter();
    const { x, y } = this._context.stageToPageCoords(place.x, place.y);
    this.ProcessObjectTooltip(event, x, y, object, BaseEvent.FindDisplayable(object.getTargetElem()));
    this.UpdateActiveElement(object);
  }

  /** Shows the user where the keyboard is now, without a key that has led there. */
  ShowFocus(event: LumoKeyboardEvent | null = null): void {
    if (!this.KeyboardHandler || !this.#focus) return;
    this.#isFocusShown = true;
    this.ShowFocusEffect(event, this.#focus);
  }

  /** Whether the key has done something here. Components handle their own keys first. */
  ProcessKeyboardEvent(event: LumoKeyboardEvent): boolean {
    const handler = this.KeyboardHandler;
    if (!handler || this.#leavesNoData(event)) return false;
    const next = handler.processKeyDown(event) ?? (this.#isEntering ? this.#focus : null);
    if (!next) return false;
    this.setFocusObj(next);
    this.#isFocusShown = true;
    const isMultiSelect = handler.isMultiSelectEvent(event);
    const isSelecting = isMultiSelect || handler.isSelectionEvent(event);
    if (isSelecting) this.ProcessSelectionEventHelper(next, isMultiSelect);
    // What is said of the object tells whether it is selected. The host may have drawn it anew for that.
    if (this.#focus) this.ShowFocusEffect(event, this.#focus);
    return true;
  }

  OnKeyDown(event: LumoKeyboardEvent): void {
    this.isPointing = false;
    if (this.#isInside || this.#controls.takePress(event, this.#getCurrent().#focus)) return;
    hasKeyboard = true;
    // The key that brings the focus goes down elsewhere.
    this.#endEntrance();
    this.#isKeyDown = true;
    this.#route(event);
  }

  OnKeyUp(event: LumoKeyboardEvent): void {
    const { hasLeft } = this.#controls;
    if (this.#controls.takeRelease(event)) return;
    hasKeyboard = true;
    const isShiftFirst = this.#isEntering && isShiftOfTab(event);
    if (isShiftFirst) Object.assign(event, { keyCode: LumoKeyboardEvent.TAB, shiftKey: true });
    const isTab = event.keyCode === LumoKeyboardEvent.TAB;
    // A Tab that went down elsewhere has led here, or a key in a control, however long it was held.
    const isEntrance = this.#isEntering || hasLeft || (isTab && !this.#isKeyDown && !this.#isInside);
    // Tab is let go after Shift then, and has done its work.
    this.#isKeyDown = isShiftFirst;
    if (!isEntrance) return;
    if (isTab) this.#enter(event.shiftKey ? this.#handlers.length - 1 : 0, event);
    else this.#getCurrent().ShowFocus(event);
    this.#endEntrance();
  }

  OnFocus(event: LumoFocusEvent): void {
    this.#endEntrance();
    if (this.#isInside || this.#isKeyDown || event.isPropagationStopped()) return;
    this.#isEntering = true;
    this.#entranceTimer.start();
    event.stopPropagation();
  }

  OnBlur(_event: LumoFocusEvent): void {
    this.loseFocus();
    this.releaseTip();
  }

  /** Tells assistive technology that the user is at an object. */
  UpdateActiveElement(object: LogicalObject, displayable?: Displayable | null): void {
    const own = displayable ?? findDisplayable(object) ?? (object instanceof Displayable ? object : null);
    const label = object.getAriaLabel?.();
    if (label) own?.setAriaProperty('label', label);
    const active = object.getAriaLabel ? own : findWithRole(own);
    if (active && active !== this._context.getStage()) this._context.setActiveElement(active);
  }

  /** Moves the keyboard to what was clicked. The user looks at the pointer, so there is no ring. */
  protected followClick(event: LumoMouseEvent, object?: LogicalObject): void {
    this.#isFocusShown = false;
    this.hideKeyboardFocusEffect();
    if (this.KeyboardHandler && isNavigable(object)) this.setFocusObj(object.getNextNavigable(event));
  }

  /** For keys that a component handles itself. From then on the user sees where he is. */
  protected followKey(): void {
    this.#isFocusShown = true;
  }

  protected loseFocus(): void {
    this.#isKeyDown = false;
    for (const handler of this.#handlers) handler.setFocused(false);
  }

  protected releaseKeyboard(): void {
    this.#entranceTimer.stop();
  }

  /** The manager whose turn it is. */
  #getCurrent(): KeyboardEvents {
    return this.#handlers[this.#current] ?? this;
  }

  /** Lets a key act on the manager whose turn it is. Tab goes on to the next one, and out behind the last. */
  #route(event: LumoKeyboardEvent): void {
    const current = this.#getCurrent();
    if (current.ProcessKeyboardEvent(event) || event.keyCode !== LumoKeyboardEvent.TAB) return;
    const next = this.#current + (event.shiftKey ? -1 : 1);
    if (!this.#handlers[next]) return;
    current.hideKeyboardFocusEffect();
    if (this.#enter(next, event)) KeyboardEvents.consumeEvent(event);
  }

  #enter(index: number, event: LumoKeyboardEvent): boolean {
    const handler = this.#handlers[index];
    if (!handler) return false;
    this.#current = index;
    handler.#isEntering = true;
    const hasEntered = handler.ProcessKeyboardEvent(event);
    handler.#isEntering = false;
    return hasEntered;
  }

  #endEntrance(): void {
    this.#isEntering = false;
    this.#entranceTimer.reset();
  }

  #leavesNoData(event: LumoKeyboardEvent): boolean {
    return event.keyCode === LumoKeyboardEvent.TAB && !this.#isEntering && isNoData(this.#focus);
  }
}
