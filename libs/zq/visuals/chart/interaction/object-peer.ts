import {
  Agent,
  Displayable,
  type LogicalObject,
  type LumoKeyboardNavigable,
  type LumoSelectable,
  type Point,
  Rectangle,
  RingedObject,
  type RingKeeper,
  SelectionEffectUtils,
} from 'zqs/zqlumo-toolkit';
import type { Chart } from '../chart';
import * as Data from '../model/data';
import { LumoChartDataItem } from '../model/data-item';
import { isVolumeSeries } from '../model/series';
import { isSelectable } from '../model/styles';
import { findNextPeer, type NavigationEvent } from './peer-navigation';
import { _findFirstSeriesInGroup, _findNextDownSeries, _findNextUpSeries } from './series-order';
import { getDatatip, getDatatipColor } from './tooltips';

/** Pixels between an item and the ring that the keyboard draws around it. */
const RING_GAP = 4;

/** What shapes do to show their state. Lines and areas do none of it. */
type ItemShape = Partial<Pick<LumoSelectable, 'setSelected' | 'showHoverEffect' | 'hideHoverEffect'>>;

/** What a drawn part of the data stands for: a whole series, an item or one of the items nested in it. */
export class LumoChartObjPeer
  extends RingedObject
  implements LogicalObject, LumoKeyboardNavigable, LumoSelectable
{
  static readonly _findNextUpSeries = _findNextUpSeries;
  static readonly _findNextDownSeries = _findNextDownSeries;
  static readonly _findFirstSeriesInGroup = _findFirstSeriesInGroup;

  readonly #itemId: unknown;
  #isSelected = false;

  /**
   * Makes a displayable known as what it draws. While the user zooms or scrolls, nothing can be pointed at.
   * @param groupIndex -1 for a whole series
   * @param itemIndex of a nested item
   * @param dataPos where the value is in the plot area
   */
  static associate(
    displayable: Displayable | null,
    chart: Chart,
    seriesIndex: number,
    groupIndex = -1,
    itemIndex: number | null = null,
    dataPos: Point | null = null,
  ): void {
    if (!displayable || chart.Options._duringZoomAndScroll) return;
    const peer = new LumoChartObjPeer(chart, [displayable], seriesIndex, groupIndex, itemIndex, dataPos);
    chart.registerObject(peer);
    chart.EventManager?.associate(displayable, peer);
    if (peer.isDrillable()) displayable.setCursor(SelectionEffectUtils.getSelectingCursor());
    displayable.setAriaRole('img');
    // Elsewhere an item is described when the user comes to it.
    if (!Agent.deferAriaCreation()) displayable.setAriaProperty('label', peer.getAriaLabel());
  }

  /** @param displayables none for an item that isn't drawn, since others cover it */
  constructor(
    private readonly chart: Chart,
    private readonly displayables: readonly Displayable[],
    private readonly seriesIndex: number,
    private readonly groupIndex: number,
    private readonly itemIndex: number | null = null,
    private readonly dataPos: Point | null = null,
  ) {
    super();
    this.#itemId = this.#readItemId();
  }

  getId(): unknown {
    if (this.seriesIndex < 0) return null;
    if (this.groupIndex < 0) return this.getSeries();
    return new LumoChartDataItem(this.#itemId, this.getSeries(), this.getGroup());
  }

  getChart(): Chart {
    return this.chart;
  }

  getDisplayables(): readonly Displayable[] {
    return this.displayables;
  }

  getSeriesIndex(): number {
    return this.seriesIndex;
  }

  getGroupIndex(): number {
    return this.groupIndex;
  }

  getNestedDataItemIndex(): number | null {
    return this.itemIndex;
  }

  getDataPosition(): Point | null {
    return this.dataPos;
  }

  getDataItemId(): unknown {
    return this.#itemId;
  }

  getSeries(): unknown {
    return Data.getSeries(this.chart, this.seriesIndex);
  }

  getGroup(): unknown {
    return Data.getGroup(this.chart, this.groupIndex);
  }

  getCategories(): readonly unknown[] {
    return Data.getCategories(this.chart, this.seriesIndex, this.groupIndex, this.itemIndex);
  }

  isDrillable(): boolean {
    const { chart, seriesIndex, groupIndex, itemIndex } = this;
    if (isVolumeSeries(chart, seriesIndex)) return false;
    if (groupIndex < 0) return Data.isSeriesDrillable(chart, seriesIndex);
    return Data.isDataItemDrillable(chart, seriesIndex, groupIndex, itemIndex);
  }

  // Tips and texts

  getDatatip(): ReturnType<typeof getDatatip> {
    return getDatatip(this.chart, this.seriesIndex, this.groupIndex, this.itemIndex, true);
  }

  getTooltip(): null {
    return null;
  }

  getDatatipColor(): string {
    return getDatatipColor(this.chart, this.seriesIndex, this.groupIndex, this.itemIndex);
  }

  getAriaLabel(): string {
    const { chart, seriesIndex, groupIndex, itemIndex } = this;
    const { translations = {} } = chart.getOptions();
    const states: string[] = [];
    if (this.isSelectable()) {
      states.push(this.#isSelected ? translations.stateSelected : translations.stateUnselected);
    }
    if (this.isDrillable()) states.push(translations.stateDrillable);
    const isSeriesWithStates = groupIndex < 0 && states.length > 0;
    const description =
      getDatatip(chart, seriesIndex, groupIndex, itemIndex, false) ??
      (isSeriesWithStates ? Data.getSeriesLabel(chart, seriesIndex) : null);
    return Displayable.generateAriaLabel(description as string | null, states);
  }

  // Selection and the pointer

  isSelectable(): boolean {
    return isSelectable(this.chart, this.seriesIndex, this.groupIndex);
  }

  isSelected(): boolean {
    return this.#isSelected;
  }

  setSelected(selected: boolean): void {
    this.#isSelected = selected;
    for (const displayable of this.displayables) {
      (displayable as ItemShape).setSelected?.(selected);
      const isDescribed = displayable.getAriaProperty('label') !== null;
      if (isDescribed) displayable.setAriaProperty('label', this.getAriaLabel(), true);
    }
  }

  showHoverEffect(): void {
    for (const displayable of this.displayables) (displayable as ItemShape).showHoverEffect?.();
  }

  hideHoverEffect(): void {
    for (const displayable of this.displayables) (displayable as ItemShape).hideHoverEffect?.();
  }

  getDragTransferable(): unknown {
    return this.getId();
  }

  /** All that is selected is dragged together. */
  getDragFeedback(): readonly Displayable[] {
    const selection = this.chart.getSelectionHandler();
    if (!selection || selection.getSelectedCount() <= 1) return this.displayables;
    return selection.getSelection().flatMap((object) => object.getDisplayables?.() ?? []);
  }

  // The keyboard

  /** Whether the keyboard stops here. The bars of volumes say nothing that their stock doesn't. */
  isNavigable(): boolean {
    return this.groupIndex >= 0 && !isVolumeSeries(this.chart, this.seriesIndex);
  }

  getNextNavigable(event: NavigationEvent): LumoKeyboardNavigable | null {
    return findNextPeer(this, event);
  }

  getKeyboardBoundingBox(target?: Displayable | null): Rectangle {
    const [displayable] = this.displayables;
    return displayable?.getDimensions(target ?? this.chart.getCtx().getStage()) ?? new Rectangle(0, 0, 0, 0);
  }

  getTargetElem(): Element | null {
    return this.displayables[0]?.getElem() ?? null;
  }

  protected override showRing(ring: RingKeeper): void {
    const plotArea = this.chart.getPlotArea() ?? this.chart;
    ring.show(plotArea, this.getKeyboardBoundingBox(plotArea), RING_GAP);
  }

  #readItemId(): unknown {
    const { chart, seriesIndex, groupIndex, itemIndex } = this;
    if (groupIndex < 0) return null;
    if (itemIndex === null || itemIndex < 0) return Data.getDataItemId(chart, seriesIndex, groupIndex);
    return Data.getNestedDataItemId(chart, seriesIndex, groupIndex, itemIndex);
  }
}
