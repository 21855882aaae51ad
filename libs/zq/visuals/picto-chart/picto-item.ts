/*
 * Represents one data item on screen: a container with a ground path at the bottom and one marker
 * for each drawn shape. It resolves the item's options against those of the chart, and tooltips,
 * labels and drawing read the results. Selection and hover are passed on to the markers, while
 * keyboard focus is shown on the ground. The renderer constructs the item, adds its markers and
 * then calls setGround, so tooltip location and focus outline depend on that last step. On a data
 * change, the markers of the old item give the new ones their starting places.
 */
import { getItemCategories, type ItemObject } from 'zqs/zqlumo-items';
import {
  Agent,
  type AnimatedItem,
  AnimFadeIn,
  AnimFadeOut,
  AnimMoveTo,
  Container,
  type DataAnimationHandler,
  Displayable,
  HtmlTooltipManager,
  type LumoKeyboardEvent,
  type LumoKeyboardNavigable,
  type LumoMouseEvent,
  type LumoSelectable,
  type Path,
  Point,
  type Rectangle,
  ResourceUtils,
  SelectionEffectUtils,
  Stroke,
  type TipContent,
} from 'zqs/zqlumo-toolkit';
import type { PictoChart } from './picto-chart';
import { LumoPictoChartKeyboardHandler } from './picto-keyboard';
import { LumoPictoChartImageMarker, LumoPictoChartShapeMarker } from './picto-markers';
import type { PictoContext, PictoItem } from './picto-options';

type Marker = LumoPictoChartShapeMarker | LumoPictoChartImageMarker;

const SHAPE_NONE = 'none';

/** An item with all of its shapes. */
export class LumoPictoChartItem
  extends Container
  implements ItemObject, AnimatedItem, LumoKeyboardNavigable, LumoSelectable
{
  #isSelected = false;
  #isShowingFocus = false;
  /**
   * Stays at the origin until setGround has run.
   */
  #tooltipLocation = new Point(0, 0);
  /** Lies behind the shapes and reaches from one to the next. */
  #ground: Path | null = null;

  constructor(
    private readonly _chart: PictoChart,
    private readonly _item: PictoItem,
    id: unknown,
  ) {
    super(_chart.getCtx(), 'g', id);
    if (this.isSelectable() || this.isDrillable()) this.setCursor(SelectionEffectUtils.getSelectingCursor());
    // Event handling looks up the item from the target of an event, which relies on this link.
    _chart.getEventManager()?.associate(this, this);
    if (this.isNone()) {
      // The pointer is over nothing there.
      this.setMouseEnabled(false);
      // Leaving here also means that such an item gets neither a role nor a label.
      return;
    }
    this.setAriaRole('img');
    // The item still counts as unselected at this point; setSelected builds the label anew.
    this.#updateAriaLabel();
  }

  /** @param center of the first shape, where the keyboard brings up the tip */
  setGround(ground: Path, center: Point): void {
    this.#ground = ground;
    this.#tooltipLocation = center;
    // The markers are children already, so index 0 puts the ground beneath them. Appended, it
    // would lie on top of them, and so would its focus stroke.
    this.addChildAt(ground, 0);
  }

  getItem(): PictoItem {
    return this._item;
  }

  /** Nothing for an item that the application has not named. */
  getName(): string | null {
    return this._item.name ?? null;
  }

  getCount(): number {
    // Only a missing count becomes 1, the same rule by which the layout counts shapes.
    return this._item.count ?? 1;
  }

  getColor(): string {
    return this._item.color || this._chart.getOptions()._defaultColor;
  }

  getShortDesc(): PictoItem['shortDesc'] {
    return this._item.shortDesc;
  }

  getShape(): string {
    return this._item.shape || this._chart.getOptions()._defaultShape;
  }

  /** Whether the item only keeps its places free. */
  isNone(): boolean {
    // An image wins over the shape: an item with a source is drawn even if its shape is 'none'.
    // The chart's default shape counts here as well.
    return this.getShape() === SHAPE_NONE && !this._item.source;
  }

  getCategories(): readonly string[] {
    return getItemCategories(this._item, this.getId());
  }

  getDisplayable(): Displayable {
    return this;
  }

  getDisplayables(): readonly Displayable[] {
    return [this];
  }

  // Selection

  isSelectable(): boolean {
    return this._chart.SelectionHandler !== null && !this.isNone();
  }

  isDrillable(): boolean {
    // The item's own setting beats that of the chart: with 'on' for the chart and 'off' for the
    // item, nothing is drilled. A missing value inherits.
    const drilling = this._item.drilling ?? 'inherit';
    return (drilling === 'inherit' ? this._chart.getOptions().drilling : drilling) === 'on' && !this.isNone();
  }

  isSelected(): boolean {
    return this.#isSelected;
  }

  setSelected(isSelected: boolean): void {
    // Has to come before the label is updated, since the label reads this flag to choose its state
    // text.
    this.#isSelected = isSelected;
    this.#updateAriaLabel();
    for (const marker of this.getMarkers()) marker.setSelected(isSelected);
  }

  showHoverEffect(): void {
    for (const marker of this.getMarkers()) marker.showHoverEffect();
  }

  hideHoverEffect(): void {
    for (const marker of this.getMarkers()) marker.hideHoverEffect();
  }

  getMarkers(): Marker[] {
    // Picks the markers out of the children by class, which leaves out the ground. They keep the
    // order in which they were added, and animateUpdate pairs old and new ones by that order.
    const children = Array.from({ length: this.getNumChildren() }, (_, i) => this.getChildAt(i));
    return children.filter(
      (child) => child instanceof LumoPictoChartShapeMarker || child instanceof LumoPictoChartImageMarker,
    );
  }

  // What there is to say

  getDatatip(): TipContent | true | null {
    if (this.isNone()) return null;
    const renderer = this._chart.getOptions().tooltip?.renderer;
    // A custom renderer has the last word: if it yields nothing, there is no tip, and neither the
    // description nor the table steps in.
    if (renderer) {
      return this.context.getTooltipManager().getCustomTooltip(renderer, this.getDataContext()) ?? null;
    }
    const shortDesc = this.getShortDesc();
    if (shortDesc != null)
      return Displayable.resolveShortDesc(shortDesc, () => this.getDataContext()) ?? null;
    return this.#makeTable();
  }

  getDatatipColor(): string {
    return this.getColor();
  }

  getDataContext(): PictoContext {
    return { id: this.getId(), name: this.getName(), count: this.getCount(), color: this.getColor() };
  }

  getAriaLabel(): string {
    const { stateSelected, stateUnselected, stateDrillable, labelAndValue } =
      this._chart.getOptions().translations ?? {};
    const states = [
      ...(this.isSelectable() ? [this.#isSelected ? stateSelected : stateUnselected] : []),
      ...(this.isDrillable() ? [stateDrillable] : []),
    ];
    const [name, count] = [this.getName(), this._chart.formatCount(this.getCount())];
    // With the fallback pattern, a name of Apples and a formatted count of 5 give "Apples: 5". An
    // unnamed item gives just "5".
    const values = name === null ? count : ResourceUtils.format(labelAndValue ?? '{0}: {1}', [name, count]);
    // A short description replaces name and count, but the states are still passed along.
    return Displayable.generateAriaLabel(this.getShortDesc() ?? values, states, () => this.getDataContext());
  }

  // The keyboard

  getNextNavigable(event: LumoKeyboardEvent | LumoMouseEvent): LumoPictoChartItem | null {
    const handler = this._chart.getEventManager()?.getKeyboardHandler();
    // Mouse events carry no keyCode and stay on this item, as do key presses that the handler
    // takes for multiple selection.
    if (!('keyCode' in event) || handler?.isMultiSelectEvent(event)) return this;
    // Any other key that does not navigate has no next item.
    if (!(handler instanceof LumoPictoChartKeyboardHandler) || !handler.isNavigationEvent(event)) return null;
    return handler.getNextNavigable(this._chart, this, event);
  }

  getKeyboardBoundingBox(target?: Displayable | null): Rectangle {
    return this.getDimensions(target ?? this.context.getStage());
  }

  getKeyboardTooltipLocation(): Point {
    return this.#tooltipLocation;
  }

  getTargetElem(): Element {
    return this.getElem();
  }

  showKeyboardFocusEffect(): void {
    this.#isShowingFocus = true;
    // The ground is a single path made of one or more boxes, so an item whose shapes lie apart
    // gets an outline around each box. Before setGround has run, only the flag changes.
    this.#ground?.setStroke(new Stroke(Agent.getFocusColor(), 1, 2));
  }

  hideKeyboardFocusEffect(): void {
    this.#isShowingFocus = false;
    this.#ground?.setStroke(null);
  }

  isShowingKeyboardFocusEffect(): boolean {
    return this.#isShowingFocus;
  }

  // Animations, in the phases for what goes, changes and comes

  animateDelete(handler: DataAnimationHandler, deleteContainer: Container): void {
    // The item moves to the container for deletions so that it can be seen while it fades.
    deleteContainer.addChild(this);
    handler.add(new AnimFadeOut(this.context, this, this.#getDuration()), 0);
  }

  /** Moves the shapes from where they were. Further ones fade in. */
  animateUpdate(handler: DataAnimationHandler, old: LumoPictoChartItem): void {
    const [markers, oldMarkers] = [this.getMarkers(), old.getMarkers()];
    // With 3 old and 5 new markers, 3 move and 2 fade in. With 5 old and 3 new, all 3 move and
    // nothing is added.
    const moved = markers.slice(0, oldMarkers.length);
    moved.forEach((marker, i) => {
      // Shifts the new marker back onto the centre of the old one, from where the animation brings
      // the shift to zero. From an old centre at x 16 to a new one at 80, it starts at 16 - 80 =
      // -64.
      marker.setTranslate(oldMarkers[i].getCx() - marker.getCx(), oldMarkers[i].getCy() - marker.getCy());
    });
    handler.add(new AnimMoveTo(this.context, moved, new Point(0, 0), this.#getDuration()), 1);
    const added = markers.slice(oldMarkers.length);
    if (added.length > 0) handler.add(new AnimFadeIn(this.context, added, this.#getDuration()), 2);
  }

  animateInsert(handler: DataAnimationHandler): void {
    handler.add(new AnimFadeIn(this.context, this, this.#getDuration()), 2);
  }

  #getDuration(): number {
    // The chart gives milliseconds and the animations take seconds: the default of 750 becomes
    // 0.75.
    return this._chart.GetAnimationDuration() / 1000;
  }

  #makeTable(): Node {
    const { createElement } = HtmlTooltipManager;
    const { _tooltipLabelStyle: labelStyle, _tooltipValueStyle: valueStyle } = this._chart.getOptions();
    const [name, count] = [this.getName(), this._chart.formatCount(this.getCount())];
    // An unnamed item gets a row with the count alone, not an empty label cell.
    const cells = [
      ...(name === null ? [] : [createElement('td', labelStyle, name, ['zq-lumo-datatip-label'])]),
      createElement('td', valueStyle, count, ['zq-lumo-datatip-value']),
    ];
    return createElement('table', null, [createElement('tr', null, cells)], ['zq-lumo-datatip-table']);
  }

  #updateAriaLabel(): void {
    this.setAriaProperty('label', this.getAriaLabel());
  }
}
