/*
 * Sorts out what a press, a touch, a key or a hover means for the diagram. On each press, a
 * listener in the capture phase settles whether the canvas may move, and the release of the mouse
 * or of the last finger gives that freedom back. For the keyboard, one node at a time can be the
 * one whose controls have the focus; entering, leaving and a new scene update it together with the
 * actionable mode.
 */
import { ActionableMode } from 'zqs/zqactionablemode';
import { isEnterPress } from 'zqs/zqlumo-items';
import {
  CSSStyle,
  type Displayable,
  EventFactory,
  EventManager,
  type InputEvent,
  type LogicalObject,
  type LumoKeyboardEvent,
  type LumoMouseEvent,
  type LumoTouchEvent,
  TouchResponse,
} from 'zqs/zqlumo-toolkit';
import type { Diagram } from '../diagram';
import type { DiagramScene } from '../diagram-scene';
import { LumoDiagramNode } from '../nodes/diagram-node';
import { DiagramDragAndDrop } from './drag-and-drop';
import { LumoDiagramKeyboardHandler } from './keyboard-handler';
import { LumoDiagramCategoryRolloverHandler } from './rollover-handler';

/** Where a drag means the control, and not the diagram. */
const CONTROLS = 'input, textarea, select, button, a, [contenteditable]';

/** Brings the user's hands to the nodes and links of a diagram. */
export class LumoDiagramEventManager extends DiagramDragAndDrop {
  override RolloverHandler = new LumoDiagramCategoryRolloverHandler(this.diagram);
  /** The node whose controls the keyboard is at. */
  #nodeAtWork: LumoDiagramNode | null = null;
  readonly #mode: ActionableMode;

  constructor(diagram: Diagram) {
    super(diagram);
    const root = diagram.getCtx().getContainer();
    const leave = () => this.#setNodeAtWork(null);
    // The node at work is cleared before the root takes the focus. Without preventScroll the
    // browser could scroll the page to the root.
    const focusItem = () => {
      leave();
      root.focus({ preventScroll: true });
    };
    this.#mode = new ActionableMode({ root, focusItem, leave });
    this.setActionableMode({
      isOn: () => this.#mode.isOn(),
      enter: (content) => this.#enterControls(content),
      handleKey: (event) => this.#mode.handleKey(event),
    });
    this.setKeyboardHandler(new LumoDiagramKeyboardHandler(diagram, this));
  }

  override addListeners(displayable: Displayable): void {
    super.addListeners(displayable);
    // Before the canvas hears of a press, by which it would begin to move.
    displayable.addEvtListener('mousedown', this.#decideWhoMoves, true, this);
    displayable.addEvtListener('touchstart', this.#decideWhoMoves, { capture: true, passive: true }, this);
  }

  override RemoveListeners(displayable: Displayable): void {
    // Removal names the same handler, phase and context as addListeners.
    displayable.removeEvtListener('mousedown', this.#decideWhoMoves, true, this);
    displayable.removeEvtListener('touchstart', this.#decideWhoMoves, true, this);
    super.RemoveListeners(displayable);
  }

  isAtControlsOf(node: LumoDiagramNode): boolean {
    return this.#nodeAtWork === node;
  }

  /** Goes on at the controls of a node that was made anew. */
  followNodeAtWork({ nodes }: DiagramScene): void {
    // The new scene is searched by id, since its node may be another object. If it is the same
    // object, nothing has to move.
    const node = nodes.get(this.#nodeAtWork?.getId());
    if (!node || node === this.#nodeAtWork) return;
    const isAtControls = this.#mode.continueIn(node.getTargetElem(), node.childPane?.getElem());
    // Set before followControls, so that isAtControlsOf already gives the new answer there.
    this.#nodeAtWork = isAtControls ? node : null;
    node.followControls();
  }

  override OnMouseUp(event: LumoMouseEvent): void {
    super.OnMouseUp(event);
    this.letCanvasMove(true);
  }

  override HandleImmediateTouchEndInternal(event: LumoTouchEvent): void {
    // The list holds the fingers still down: when one of two lifts, its length is 1 and the
    // decision of the press stays.
    if (event.touches.length === 0) this.letCanvasMove(true);
  }

  override GetTouchResponse(): string {
    const { panning, zooming, touchResponse } = this.diagram.getOptions();
    if (panning !== 'none' || zooming !== 'none') return TouchResponse.TOUCH_HOLD;
    return touchResponse === TouchResponse.TOUCH_START ? TouchResponse.TOUCH_START : TouchResponse.AUTO;
  }

  override ProcessRolloverEvent(_event: InputEvent | null, object: LogicalObject, isOver: boolean): void {
    const { hoverBehavior, styleDefaults } = this.diagram.getOptions();
    if (hoverBehavior !== 'dim' || !object.getCategories) return;
    // On leaving, the list of categories is empty, as it is for an object whose getCategories
    // gives null.
    this.RolloverHandler.processEvent(
      EventFactory.newCategoryHighlightEvent(isOver ? [...(object.getCategories() ?? [])] : [], isOver),
      this.diagram.scene?.getObjects(),
      CSSStyle.getTimeMilliseconds(styleDefaults.hoverBehaviorDelay),
    );
  }

  /** Control and Enter open and close a container. */
  override ProcessKeyboardEvent(event: LumoKeyboardEvent): boolean {
    const focus = this.getFocus();
    const isToggle = isEnterPress(event) && event.ctrlKey;
    if (!isToggle || !(focus instanceof LumoDiagramNode) || !focus.isContainer()) {
      // Control and Enter on a link or on a node that is no container goes to the base class, like
      // other keys.
      return super.ProcessKeyboardEvent(event);
    }
    EventManager.consumeEvent(event);
    this.diagram.toggle(focus);
    return true;
  }

  override ShowFocusEffect(event: LumoKeyboardEvent | null, object: LogicalObject): void {
    if (event && object.getKeyboardBoundingBox)
      this.diagram.view.bringIntoView(object.getKeyboardBoundingBox());
    super.ShowFocusEffect(event, object);
  }

  /**
   * A press on a button inside a node holds the canvas still, and so does one finger on a node
   * that can be dragged. Two fingers on that node make isAlone false, so the canvas may move, as
   * for a pinch.
   */
  #decideWhoMoves(event: LumoMouseEvent | LumoTouchEvent): void {
    const { target } = event.getNativeEvent();
    const isAtControl = target instanceof Element && target.closest(CONTROLS) !== null;
    const isAlone = !('touches' in event) || event.touches.length < 2;
    this.letCanvasMove(
      !isAtControl && !(isAlone && this.IsDragCandidate(this.GetLogicalObject(event.target))),
    );
  }

  #enterControls(content: Element): boolean {
    // Without a matching node the mode may still be entered, but no node counts as at work.
    const node = [...(this.diagram.scene?.nodes.values() ?? [])].find(
      (each) => each.getTargetElem() === content,
    );
    const hasEntered = this.#mode.enter(content, node?.childPane?.getElem());
    this.#setNodeAtWork(hasEntered ? (node ?? null) : null);
    return hasEntered;
  }

  #setNodeAtWork(node: LumoDiagramNode | null): void {
    const previous = this.#nodeAtWork;
    this.#nodeAtWork = node;
    // Both are told after the field has changed: the old node to let go, the new one to take over.
    for (const changed of [previous, node]) changed?.followControls();
  }
}
