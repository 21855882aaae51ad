import {
  Agent,
  type AnimatedItem,
  AnimFadeIn,
  AnimFadeOut,
  type DataAnimationHandler,
  Displayable,
  KeyboardHandler,
  type LogicalObject,
  type LumoKeyboardEvent,
  type LumoKeyboardNavigable,
  type LumoMouseEvent,
  type LumoSelectable,
  type Matrix,
  type Point,
  type Rectangle,
  ResourceUtils,
  SelectionEffectUtils,
  type TipContent,
} from 'zqs/zqlumo-toolkit';
import type { LumoMapDataLayer } from '../layers/data-layer';
import {
  getItemId,
  type MapItemContext,
  type MapItemState,
  type MapMarker,
  type MapTipContext,
} from '../map-options';
import type { ThematicMap } from '../thematic-map';
import type { LumoMapLinkPeer } from './link-object';
import { findNextObject } from './map-navigation';

/** What is drawn of an item and shows its state. */
export interface MapDisplayable extends Displayable {
  setSelected(selected: boolean): void;
  showHoverEffect(): void;
  hideHoverEffect(): void;
}

/** Shows where the keyboard is. */
export interface FocusEffect {
  show(): void;
  hide(): void;
}

export type StateRenderer = 'selectionRenderer' | 'hoverRenderer' | 'focusRenderer';

export const AnimationPhase = { DELETE: 0, UPDATE: 1, INSERT: 2 } as const;

/** What an area, a marker or a link on the map stands for. */
export abstract class LumoMapObjPeer
  implements LogicalObject, LumoKeyboardNavigable, LumoSelectable, AnimatedItem
{
  /** The place of the item in the application's list. */
  index = 0;
  protected state: MapItemState = { hovered: false, selected: false, focused: false };
  #focusEffect: FocusEffect | null = null;

  /** @param _center in coordinates of the map */
  constructor(
    protected readonly _data: MapMarker,
    protected readonly _dataLayer: LumoMapDataLayer,
    readonly Displayable: MapDisplayable,
    protected readonly _center: Point,
    private readonly _locationName: string | null,
  ) {
    this.Displayable.setAriaRole('img');
    this.Displayable.setCursor(this.isSelectable() ? SelectionEffectUtils.getSelectingCursor() : null);
    this.UpdateAriaLabel();
  }

  protected get _view(): ThematicMap {
    return this._dataLayer.getMap();
  }

  /** Follows a change of the zoom. */
  abstract HandleZoomEvent(matrix: Matrix): void;

  /** Around the item, in coordinates of the map. @param margin around what has no extent there */
  abstract getMapBounds(margin: number): Rectangle;

  abstract getKeyboardBoundingBox(target?: Displayable | null): Rectangle;

  /** Those that arrow keys lead to. */
  abstract GetNavigables(): readonly LumoMapObjPeer[];

  protected abstract makeFocusEffect(): FocusEffect;

  getId(): unknown {
    return getItemId(this._data);
  }

  getData(): MapMarker {
    return this._data;
  }

  getDataLayer(): LumoMapDataLayer {
    return this._dataLayer;
  }

  getCenter(): Point {
    return this._center;
  }

  getDisplayable(): Displayable {
    return this.Displayable;
  }

  getDisplayables(): readonly Displayable[] {
    return [this.Displayable];
  }

  getCategories(): readonly unknown[] {
    const { categories } = this._data;
    return categories?.length ? categories : [this.getId()];
  }

  // What there is to say

  getLocation(): string | null {
    const { location } = this._data;
    return location == null || location === '' ? null : String(location);
  }

  getLocationName(): string | null {
    return this._locationName;
  }

  getLabelText(): string | null {
    return this._data.label || null;
  }

  /** What functions that describe the item are told. */
  getShortDescContext(): MapItemContext {
    const { _itemData: itemData, _noTemplate, x = null, y = null } = this._data;
    return {
      data: _noTemplate ? itemData : this._data,
      id: this.getId(),
      itemData,
      label: this.getLabelText(),
      location: this.getLocation(),
      locationName: this.getLocationName(),
      x,
      y,
    };
  }

  getDataContext(): MapTipContext {
    const component = this._view.getOptions()._widgetConstructor;
    const [color, tooltip] = [this.getDatatipColor(), this.getShortDesc()];
    return Object.assign(this.getShortDescContext(), { component, color, tooltip });
  }

  /** The name of the place, and then what the application says of the item. */
  getShortDesc(): string | null {
    const { shortDesc, label } = this._data;
    const own = Displayable.resolveShortDesc(shortDesc, () => this.getShortDescContext()) || label || null;
    const place = this.getLocationName();
    if (!own || !place || own === place) return own ?? place;
    const { labelAndValue = '{0}: {1}' } = this._view.getOptions().translations;
    return ResourceUtils.format(labelAndValue, [place, own]);
  }

  getDatatip(): TipContent | true | null {
    const { tooltip, tooltipDisplay } = this._view.getOptions();
    if (tooltipDisplay === 'none') return null;
    if (!tooltip?.renderer) return this.getShortDesc();
    const manager = this._view.getCtx().getTooltipManager();
    return manager.getCustomTooltip(tooltip.renderer, this.getDataContext()) ?? null;
  }

  getDatatipColor(): string | null {
    return this._data.color || this._view.getOptions().styleDefaults._dataColor;
  }

  getAriaLabel(): string {
    const { stateSelected, stateUnselected } = this._view.getOptions().translations;
    const states = this.isSelectable() ? [this.isSelected() ? stateSelected : stateUnselected] : [];
    return Displayable.generateAriaLabel(this.getShortDesc(), states);
  }

  /** Most labels are only written when the user comes to the item. */
  UpdateAriaLabel(): void {
    if (!Agent.deferAriaCreation()) this.Displayable.setAriaProperty('label', this.getAriaLabel());
  }

  // What the user does with it

  isSelectable(): boolean {
    return this._dataLayer._selectionHandler !== null && this._data.selectable !== 'off';
  }

  isSelected(): boolean {
    return this.state.selected;
  }

  isHovered(): boolean {
    return this.state.hovered;
  }

  setSelected(selected: boolean): void {
    if (!this.isSelectable()) return;
    this.#change({ selected }, 'selectionRenderer', () => this.processDefaultSelectionEffect(selected));
    this.UpdateAriaLabel();
  }

  showHoverEffect(): void {
    if (this.state.hovered) return;
    this.#change({ hovered: true }, 'hoverRenderer', () => this.processDefaultHoverEffect(true));
  }

  hideHoverEffect(): void {
    if (!this.state.hovered) return;
    this.#change({ hovered: false }, 'hoverRenderer', () => this.processDefaultHoverEffect(false));
  }

  showKeyboardFocusEffect(): void {
    if (this.state.focused) return;
    this.#change({ focused: true }, 'focusRenderer', () => this.processDefaultFocusEffect(true));
  }

  hideKeyboardFocusEffect(): void {
    if (!this.state.focused) return;
    this.#change({ focused: false }, 'focusRenderer', () => this.processDefaultFocusEffect(false));
  }

  isShowingKeyboardFocusEffect(): boolean {
    return this.state.focused;
  }

  processDefaultSelectionEffect(isSelected: boolean): void {
    this.Displayable.setSelected(isSelected);
  }

  processDefaultHoverEffect(isHovered: boolean): void {
    if (isHovered) this.Displayable.showHoverEffect();
    else this.Displayable.hideHoverEffect();
  }

  processDefaultFocusEffect(isFocused: boolean): void {
    this.#focusEffect?.hide();
    this.#focusEffect = isFocused ? this.makeFocusEffect() : null;
    this.#focusEffect?.show();
  }

  /** Brings the ring of the keyboard to where the item is now. */
  protected moveFocusEffect(): void {
    if (this.#focusEffect) this.processDefaultFocusEffect(true);
  }

  /** Whether the application shows the state by itself. */
  protected renderState(_renderer: StateRenderer, _previousState: MapItemState): boolean {
    return false;
  }

  // The keyboard

  getNextNavigable(event: LumoKeyboardEvent | LumoMouseEvent): LumoMapObjPeer | null {
    const handler = this._view.getEventManager()?.getKeyboardHandler();
    if (!('keyCode' in event) || handler?.isMultiSelectEvent(event)) return this;
    const next = findNextObject(this._view.getLayers(), this, event);
    if (next) this._view.ensureObjInViewport(event, next);
    return next;
  }

  /** The nearest one in the direction of an arrow key. */
  findNeighbour(event: LumoKeyboardEvent): LumoMapObjPeer | null {
    return KeyboardHandler.getNextNavigable<LumoMapObjPeer>(this, event, this.GetNavigables());
  }

  /** The links that begin or end here. */
  getLinksAround(): readonly LumoMapLinkPeer[] {
    return this._dataLayer.getNavigableLinksForNodeId(this.getId());
  }

  /** Where these links meet. */
  getOrigin(): Point {
    return this._center;
  }

  getTargetElem(): Element {
    return this.Displayable.getElem();
  }

  // Dragging

  getDragTransferable(): unknown[] | null {
    return this._dataLayer.__getDragTransferable(this);
  }

  getDragFeedback(): readonly Displayable[] {
    const selection = this._dataLayer._selectionHandler?.getSelection() ?? [];
    return selection.flatMap((object) => object.getDisplayables?.() ?? []);
  }

  // Animations, between this and the object of the same item in the last drawing

  /** Goes on with what was drawn of the item. */
  takeOver(_previous: LumoMapObjPeer): void {}

  animateInsert(handler: DataAnimationHandler): void {
    const fadeIn = new AnimFadeIn(this._view.getCtx(), [...this.getDisplayables()], this.getDuration());
    handler.add(fadeIn, AnimationPhase.INSERT);
  }

  abstract animateUpdate(handler: DataAnimationHandler, old: LumoMapObjPeer): void;

  /** The old drawing stays until the animation is over, and the item in it. */
  animateDelete(handler: DataAnimationHandler): void {
    const fadeOut = new AnimFadeOut(this._view.getCtx(), [...this.getDisplayables()], this.getDuration());
    handler.add(fadeOut, AnimationPhase.DELETE);
  }

  hide(): void {
    for (const item of this.getDisplayables()) item.setVisible(false);
  }

  protected getDuration(): number {
    return this._view.getAnimDur();
  }

  #change(change: Partial<MapItemState>, renderer: StateRenderer, showDefault: () => void): void {
    const previousState = this.state;
    this.state = { ...previousState, ...change };
    if (!this.renderState(renderer, previousState)) showDefault();
  }
}
