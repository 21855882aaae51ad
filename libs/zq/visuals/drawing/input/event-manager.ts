import { isMadeUp, type LumoMouseEvent } from '../events/mouse-event';
import type { Point } from '../geometry/point';
import type { Displayable } from '../scene/displayable';
import type { EventCallback } from '../scene/listener-list';
import { isNear, SvgDocumentUtils } from '../scene/svg-document-utils';
import { DropEvents } from './drop-events';
import { keepClicks } from './kept-clicks';

type MouseHandler = (event: LumoMouseEvent) => void;
type Listener = [type: string, callback: EventCallback];

/**
 * Turns what the user does with pointer, fingers and keyboard on a component into what happens to its objects: they are
 * hovered, described, selected, dragged and reached by keys. Each component has a manager of a class of its own. The
 * form of a method's name tells whether that may override it: see "Classes" in `ARCHITECTURE.md`.
 *
 *     this.EventManager = new LegendEventManager(context, this.processEvent, this, this);
 *     this.EventManager.addListeners(this);
 *     this.EventManager.associate(marker, item);
 *
 * It stands on ten classes, of which each extends the one before:
 *
 * 1. `ObjectEvents` finds the object that a shape stands for, and tells the component's host what happens to it.
 * 2. `ObjectTips` shows the tips of objects.
 * 3. `SelectionEvents` selects them, and lets them stand out by their categories.
 * 4. `KeyboardEvents` leads the keyboard from one to the next.
 * 5. `PopupEvents` offers their commands in a popup.
 * 6. `MouseEvents` follows the pointer.
 * 7. `TouchActions` lets fingers do what a pointer does.
 * 8. `TouchEvents` hears of fingers, and lets them act at once, when they are held or when they tap.
 * 9. `DragEvents` lets objects be dragged out of the component.
 * 10. `DropEvents` lets things be dropped on it.
 */
export class EventManager extends DropEvents {
  /** Whether there was a tip when the component began to draw anew. */
  #isTipDue = false;
  /** The last that was heard of the mouse, while it is on the component. */
  #lastOfMouse: LumoMouseEvent | null = null;
  /** Whether what the mouse shows waits for the end of an animation. */
  #isHoverPaused = false;
  #heldMove: LumoMouseEvent | null = null;
  readonly #listeners: Listener[] = [
    ['click', this.#ofMouse(this._onClick)],
    ['dblclick', this.#ofMouse(this._onDblClick)],
    ['contextmenu', this.#ofMouse(this.OnContextMenu)],
    ['mouseover', this.#ofHover(this.PreOnMouseOver)],
    ['mouseout', this.#ofHover(this.PreOnMouseOut)],
    ['mouseleave', this.#ofHover(this.leaveComponent)],
    ['mousemove', this.#ofHover(this.OnMouseMove)],
    ['mousedown', this.#ofMouse(this.OnMouseDown)],
    ['mouseup', this.#ofMouse(this.OnMouseUp)],
    ['keydown', this.OnKeyDown],
    ['keyup', this.OnKeyUp],
    ['focus', this.OnFocus],
    ['blur', this.OnBlur],
    ['touchstart', this.OnTouchStartBubble],
    ['dragenter', (event: LumoMouseEvent) => this._handleDropTargetEvent(event, 'dragEnter', true)],
    ['dragover', (event: LumoMouseEvent) => this._handleDropTargetEvent(event, 'dragOver', true)],
    ['dragleave', (event: LumoMouseEvent) => this._handleDropTargetEvent(event, 'dragLeave', false)],
    ['drop', (event: LumoMouseEvent) => this._handleDropTargetEvent(event, 'drop', false)],
  ];

  /** Begins to follow the user on a displayable, which is usually the component itself. */
  addListeners(displayable: Displayable): void {
    for (const [type, callback] of this.#listeners) {
      displayable.addEvtListener(type, callback, { passive: false }, this);
    }
    this.addDragListeners();
    keepClicks(this._context.getContainer());
  }

  removeListeners(displayable: Displayable): void {
    this.RemoveListeners(displayable);
  }

  RemoveListeners(displayable: Displayable): void {
    for (const [type, callback] of this.#listeners)
      displayable.removeEvtListener(type, callback, false, this);
    this.removeDragListeners();
    this.releaseFingers();
  }

  /** Has what the mouse shows wait, since shapes on their way out no longer fit the data. */
  pauseHover(): void {
    this.#isHoverPaused = true;
  }

  /** Catches up with the mouse when all shapes are in their places. */
  resumeHover(): void {
    if (!this.#isHoverPaused) return;
    this.#isHoverPaused = false;
    const [place, move] = [this.#lastOfMouse, this.#heldMove];
    this.#heldMove = null;
    if (!place || !this.#isHovered()) {
      this.leaveComponent(null);
      return;
    }
    const target = this.findAt(place.getNativeEvent());
    this.hover(target);
    if (move) this.OnMouseMove(Object.assign(move, { target }));
  }

  /** Leaves the tip of what is about to be drawn anew where it is, so that it doesn't blink with live data. */
  interruptTip(): void {
    if (!this.isTipShown()) return;
    this.#isTipDue = true;
    this.keepTooltip();
  }

  /**
   * Lets the user read on when all is drawn, as with live data: of what is under the pointer now, or of the object that
   * the keyboard is at.
   */
  resumeTip(): void {
    if (this.#lastOfMouse && !this.#isHovered()) {
      this.#lastOfMouse = null;
      this.leaveComponent(null);
    }
    if (!this.#isTipDue) return;
    this.#isTipDue = false;
    const [focus, place] = [this.getFocus(), this.lastPlace];
    this.suspendTooltip();
    if (this.isPointing && place) this.#describePlace(place);
    else if (focus?.isShowingKeyboardFocusEffect?.()) this.ShowFocusEffect(null, focus);
    if (!this.isTipShown()) this.hideTooltip();
  }

  /** Lets go of the page. Remove the listeners first. */
  destroy(): void {
    this.releaseTip();
    this.releasePopup();
    this.releasePointer();
    this.releaseKeyboard();
    this.TouchManager.destroy();
    this.RolloverHandler.destroy();
  }

  /** What lies at a place now. */
  protected findAt(place: Pick<MouseEvent, 'clientX' | 'clientY'>): Displayable | null {
    return SvgDocumentUtils.elementFromTouch(place);
  }

  /** When what it describes is drawn anew, the tip waits for the end of that. */
  protected override suspendTooltip(): void {
    if (!this.#isTipDue) super.suspendTooltip();
  }

  /** Not every browser tells of a mouse that leaves the window from what was drawn anew. */
  #isHovered(): boolean {
    return this._context.getContainer().matches(':hover');
  }

  #describePlace({ x, y }: Point): void {
    // The pointer may have left since it was last seen to move.
    if (!this.#isHovered()) return;
    const target = this.findAt({ clientX: x - window.scrollX, clientY: y - window.scrollY });
    const object = this.GetLogicalObject(target);
    if (object) this.ProcessObjectTooltip(null, x, y, object, target);
  }

  #ofHover(handle: MouseHandler): MouseHandler {
    return this.#ofMouse((event) => {
      this.#lastOfMouse = event.type === 'mouseleave' ? null : event;
      if (!this.#isHoverPaused) handle.call(this, event);
      else this.#holdHover(event);
    });
  }

  #holdHover(event: LumoMouseEvent): void {
    if (event.type === 'mousemove') this.#heldMove = event;
    const { lastPlace: place, isPointing } = this;
    // Elsewhere, the tip would be taken for that of something else.
    if (isPointing && place && !isNear({ pageX: place.x, pageY: place.y }, event)) this.hideTooltip();
  }

  #ofMouse(handle: MouseHandler): MouseHandler {
    return (event) => {
      if (!isMadeUp(event)) handle.call(this, event);
    };
  }
}
