import { DomUtils } from 'zqs/zqdomutils';
import {
  type ComponentCallback,
  type Context,
  type Displayable,
  EventManager,
  KeyboardHandler,
  type LogicalObject,
  type LumoFocusEvent,
  type LumoKeyboardEvent,
  type LumoMouseEvent,
  type LumoTouchEvent,
  OutputText,
  type Point,
  SimpleObjPeer,
  SvgDocumentUtils,
} from 'zqs/zqlumo-toolkit';
import type { Overview } from './overview';
import { findDrawable } from './overview-parts';
import { WindowPeer } from './window-peer';

type DragEvent = LumoMouseEvent | LumoTouchEvent;

/** The window is all that the keyboard can be at. */
class OverviewKeyboardHandler extends KeyboardHandler {
  constructor(
    manager: EventManager,
    private readonly overview: Overview,
    private readonly peer: LogicalObject,
  ) {
    super(manager);
  }

  override processKeyDown(event: LumoKeyboardEvent): LogicalObject | null {
    if (!this.overview.HandleKeyDown(event)) return null;
    EventManager.consumeEvent(event);
    return this.peer;
  }

  override isSelectionEvent(): boolean {
    return false;
  }

  override isMultiSelectEvent(): boolean {
    return false;
  }
}

/**
 * Brings the user's hands to an overview. Where that is a part of another component, the keyboard comes from the event
 * manager of that, once it has taken this one in by `addComponentKeyboardHandlerAt`.
 */
export class LumoOverviewEventManager extends EventManager {
  readonly #peer: WindowPeer;
  #stopDragging: () => void = () => {};

  constructor(
    private readonly overview: Overview,
    context: Context,
    callback?: ComponentCallback | null,
    callbackObj?: unknown,
  ) {
    super(context, callback, callbackObj);
    this.#peer = new WindowPeer(overview);
    this.setKeyboardHandler(new OverviewKeyboardHandler(this, overview, this.#peer));
    this.setInitialFocus(this.#peer);
    // Clicks on the overview are for nothing around it.
    this.associate(overview, {});
  }

  override addListeners(displayable: Displayable): void {
    super.addListeners(displayable);
    const [start, move, end] = [this.#startDrag, this.#drag, this.#endDrag];
    this.#stopDragging = SvgDocumentUtils.addDragListeners(displayable, start, move, end, this);
  }

  override RemoveListeners(displayable: Displayable): void {
    this.#stopDragging();
    super.RemoveListeners(displayable);
  }

  /** Called when all has been drawn anew. */
  followRender(drawn: readonly Displayable[]): void {
    const window = this.overview.getSlidingWindow();
    if (window) {
      window.setAriaRole('img');
      this.associate(window, this.#peer);
      if (this.#peer.isShowingKeyboardFocusEffect()) this.#peer.showKeyboardFocusEffect();
    }
    for (const label of drawn) if (label instanceof OutputText && label.isTruncated()) this.#describe(label);
  }

  override OnMouseOver(event: LumoMouseEvent): void {
    super.OnMouseOver(event);
    this.overview.HandleShapeMouseOver(event);
  }

  override OnMouseOut(event: LumoMouseEvent): void {
    super.OnMouseOut(event);
    this.overview.HandleShapeMouseOut(event);
  }

  override OnClick(event: LumoMouseEvent): void {
    super.OnClick(event);
    this.overview.HandleShapeClick(event, event.pageX, event.pageY);
  }

  override HandleImmediateTouchStartInternal(event: LumoTouchEvent): void {
    // There is nothing to rest on.
    event.blockTouchHold();
    this.overview.HandleTouchStart(event);
  }

  override HandleImmediateTouchMoveInternal(event: LumoTouchEvent): void {
    this.overview.HandleTouchMove(event);
  }

  override HandleImmediateTouchEndInternal(event: LumoTouchEvent): void {
    this.overview.HandleTouchEnd(event);
  }

  override OnFocus(event: LumoFocusEvent): void {
    if (this.#isAlone()) super.OnFocus(event);
  }

  override OnBlur(event: LumoFocusEvent): void {
    this.overview.HandleKeyUp();
    if (this.#isAlone()) super.OnBlur(event);
  }

  override OnKeyDown(event: LumoKeyboardEvent): void {
    if (this.#isAlone()) super.OnKeyDown(event);
  }

  override OnKeyUp(event: LumoKeyboardEvent): void {
    this.overview.HandleKeyUp(event);
    if (this.#isAlone()) super.OnKeyUp(event);
  }

  /** Lets a tip show what there is no room for. */
  #describe(label: OutputText): void {
    this.associate(label, new SimpleObjPeer(null, label.getUntruncatedTextString(), '#000000'));
  }

  #isAlone(): boolean {
    return this.overview.getParent() === this.getCtx().getStage();
  }

  #startDrag(event: DragEvent): boolean {
    const place = this.#getPlace(event);
    const part = place && this.#findPart(event.target, place);
    if (!part) return false;
    this.overview.beginDragPan(part, place.x, place.y);
    return true;
  }

  #drag(event: DragEvent): void {
    const place = this.#getPlace(event);
    if (place) this.overview.contDragPan(event, place.x, place.y);
  }

  #endDrag(): void {
    this.overview.endDragPan();
  }

  /** Of the main button or the only finger, in the overview. Mouse events that follow a touch have nothing to say. */
  #getPlace(event: DragEvent): Point | null {
    if ('touches' in event) return event.touches.length === 1 ? this.#toLocal(event.touches[0]) : null;
    const isMadeUp = DomUtils.isCompatibilityMouseEvent(event.getNativeEvent());
    return event.button !== 0 || isMadeUp ? null : this.#toLocal(event);
  }

  #toLocal({ pageX, pageY }: { pageX: number; pageY: number }): Point {
    return this.overview.stageToLocal(this.getCtx().pageToStageCoords(pageX, pageY));
  }

  /** Fingers can also drag what lies beside the window. */
  #findPart(target: Displayable | null, { x, y }: Point): Displayable | null {
    const drawable = findDrawable(this.overview, target);
    return drawable && this.overview.isHandle(drawable) ? drawable : this.overview.findPartAt(x, y);
  }
}
