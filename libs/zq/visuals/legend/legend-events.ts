/*
 * Turns clicks, taps, keys, hovering and dragging on a legend into changes of its state and events
 * for its owner. Clicks, taps, Enter and Space all meet in `#act`, which tries to hide or show a
 * category and then to drill or to toggle a section. Its boolean result decides whether the input
 * counts as used up. Hovering writes `highlightedCategories` into the legend's options, while
 * dropping works on the legend's background.
 */
import {
  ComponentEventType,
  type ComponentTouchEvent,
  CSSStyle,
  EventFactory,
  EventManager,
  hasMembers,
  IconButton,
  type InputEvent,
  JsonUtils,
  KeyboardHandler,
  type LogicalObject,
  LumoKeyboardEvent,
  type LumoMouseEvent,
  type Rect,
  ToolkitUtils,
} from 'zqs/zqlumo-toolkit';
import type { Legend } from './legend';
import type { LegendItem, LegendSection } from './legend-options';
import { LumoLegendObjPeer } from './legend-peer';
import { LumoLegendUtils } from './legend-state';

/** Leads the keyboard through a legend, in which nothing is selected. */
export class LumoLegendKeyboardHandler extends KeyboardHandler {
  override isSelectionEvent(): boolean {
    return false;
  }

  override isMultiSelectEvent(): boolean {
    return false;
  }
}

/** Lets people hide and show categories, single them out, open sections and drag items. */
export class LumoLegendEventManager extends EventManager {
  constructor(private readonly _legend: Legend) {
    super(_legend.getCtx(), _legend.processEvent, _legend, _legend);
  }

  override OnClick(event: LumoMouseEvent): void {
    super.OnClick(event);
    // Only a click that did something is kept from the elements around the legend; one on a plain
    // item travels on.
    if (this.#act(this.GetLogicalObject(event.target))) event.stopPropagation();
  }

  override HandleTouchClickInternal(event: ComponentTouchEvent): boolean {
    if (!this.#act(this.GetLogicalObject(event.target))) return false;
    // Browsers can follow a tap with a mouse click of their own, which would toggle the same
    // category straight back.
    event.getNativeEvent()?.preventDefault();
    return true;
  }

  /** Enter and Space do what a click does. */
  override ProcessKeyboardEvent(event: LumoKeyboardEvent): boolean {
    const isPress = event.keyCode === LumoKeyboardEvent.ENTER || event.keyCode === LumoKeyboardEvent.SPACE;
    const focus = this.getFocus();
    // The action runs inside this condition, so a press that achieves nothing still reaches the
    // base class.
    if (!isPress || !focus || !this.#act(focus)) return super.ProcessKeyboardEvent(event);
    EventManager.consumeEvent(event);
    // The focus is read again because the action may have changed which object holds it.
    const current = this.getFocus();
    if (current) this.ShowFocusEffect(event, current);
    return true;
  }

  override ProcessRolloverEvent(_event: InputEvent | null, object: LogicalObject, isOver: boolean): void {
    const options = this._legend.getOptions();
    if (object.getDisplayables?.()?.[0] instanceof IconButton) return;
    if (options.hoverBehavior !== 'none') {
      // The list is a copy, so the options never share an item's own array. Over a section title
      // it is empty; on leaving it is null.
      const categories = isOver ? ([...(object.getCategories?.() ?? [])] as string[]) : null;
      options.highlightedCategories = categories;
      this.RolloverHandler.processEvent(
        EventFactory.newCategoryHighlightEvent(categories, isOver),
        this._legend.__getObjects(),
        CSSStyle.getTimeMilliseconds(options.hoverBehaviorDelay),
        true,
      );
    }
    // The ground lights up only where a click can hide a category, whatever `hoverBehavior` says.
    if (!LumoLegendUtils.canHide(options) || !(object instanceof LumoLegendObjPeer)) return;
    if (isOver) object.showHoverEffect();
    else object.hideHoverEffect();
  }

  /** Hides the category of an item, or shows it again. */
  processHideShowEvent(object: LogicalObject): boolean {
    const options = this._legend.getOptions();
    const category = object instanceof LumoLegendObjPeer ? object.getCategory() : null;
    if (category === null || !LumoLegendUtils.canHide(options)) return false;
    // Taken before the change, so it also picks the event type. With `['a']` hidden, a click on
    // "b" gives `['a', 'b']` and CATEGORY_HIDE; a click on "a" then gives `['b']` and
    // CATEGORY_SHOW. Each time a new array is made and the old one stays as it was.
    const isHidden = LumoLegendUtils.isCategoryHidden(category, options);
    const hiddenCategories = isHidden
      ? options.hiddenCategories.filter((hidden) => hidden !== category)
      : [...options.hiddenCategories, category];
    this._legend.setHiddenCategories(hiddenCategories);
    const { CATEGORY_HIDE, CATEGORY_SHOW } = ComponentEventType;
    const event = { type: isHidden ? CATEGORY_SHOW : CATEGORY_HIDE, category, hiddenCategories };
    this.FireEvent(event);
    return true;
  }

  /** Asks the owner for what lies behind an item. */
  processDrillEvent(object: LogicalObject): boolean {
    if (!(object instanceof LumoLegendObjPeer) || !object.isDrillable()) return false;
    const event = { type: ComponentEventType.DRILL, id: object.getId(), item: object.getData() };
    this.FireEvent(event);
    return true;
  }

  handleClick(object: LogicalObject): boolean {
    // Drilling comes first and ends the matter. For a peer that is neither drillable nor a
    // collapsible section the result is false.
    if (this.processDrillEvent(object)) return true;
    const section = object instanceof LumoLegendObjPeer ? object.getCollapsibleSection() : null;
    if (section) this.toggleSectionCollapse(section);
    return section !== null;
  }

  toggleSectionCollapse(section: LegendSection): void {
    // The legend changes first, because the event carries the value that the toggle returns.
    const expanded = this._legend.toggleSection(section);
    this.FireEvent(EventFactory.newOptionChangeEvent('expanded', expanded));
  }

  // Drag and drop

  override IsDragCandidate(object?: LogicalObject): boolean {
    return (
      object instanceof LumoLegendObjPeer && object.getCategory() !== null && this.IsDragSupported('series')
    );
  }

  override GetDragSourceType(): string {
    return 'series';
  }

  override GetDragDataContexts(isSanitized = false): object[] {
    const object = this.DragSource?.getDragCandidate();
    if (!(object instanceof LumoLegendObjPeer)) return [];
    // The cast relies on `IsDragCandidate`, which admits only peers with a category, and sections
    // have none.
    const item = object.getData() as LegendItem;
    const context = item._getDataContext?.() ?? item;
    if (!isSanitized) return [context];
    const copy = JsonUtils.clone(context, null, { component: true, componentElement: true });
    return [ToolkitUtils.cleanDragDataContext(copy)];
  }

  override GetDropTargetType(event: LumoMouseEvent): string | null {
    // The background is drawn from 0, 0 of the legend, so the pointer goes from page to stage to
    // legend coordinates before the test.
    const { x, y } = this._legend.stageToLocal(this.getCtx().pageToStageCoords(event.pageX, event.pageY));
    const isTarget = hasMembers(this._legend.getOptions().dnd?.drop?.legend);
    return isTarget && this._legend.getBackground()?.getDimensions().containsPoint(x, y) ? 'legend' : null;
  }

  override ShowDropEffect(event: LumoMouseEvent): void {
    this.#showEffect(event, 'zq-active-drop')?.setSolidFill(this._legend.getOptions()._dropColor);
  }

  override ShowRejectedDropEffect(event: LumoMouseEvent): void {
    this.#showEffect(event, 'zq-invalid-drop');
  }

  override ClearDropEffect(): void {
    const background = this._legend.getBackground();
    const { backgroundColor } = this._legend.getOptions();
    // Puts back the fill that `drawBackground` chose, since `ShowDropEffect` paints over it.
    if (backgroundColor) background?.setSolidFill(backgroundColor);
    else background?.setInvisibleFill();
    for (const name of ['zq-invalid-drop', 'zq-active-drop']) background?.removeClassName(name);
  }

  /** Marks the ground if the pointer is over it. */
  #showEffect(event: LumoMouseEvent, className: string): Rect | null {
    // Clearing first keeps the two drop classes from piling up, and leaves the ground unmarked
    // once the pointer is off it.
    this.ClearDropEffect();
    const ground = this.GetDropTargetType(event) ? this._legend.getBackground() : null;
    ground?.addClassName(className);
    return ground;
  }

  /** Does all that a click on an object asks for, and tells whether that was anything. */
  #act(object?: LogicalObject): boolean {
    if (!object) return false;
    // Kept in a variable so that `handleClick` runs in any case: one click on a drillable item can
    // both hide its category and fire the drill event, in that order.
    const hasToggled = this.processHideShowEvent(object);
    return this.handleClick(object) || hasToggled;
  }
}
