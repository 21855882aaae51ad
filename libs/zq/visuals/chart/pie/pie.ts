import {
  Agent,
  type AnimatedItem,
  Animator,
  AnimFadeOut,
  CategoryRolloverHandler,
  Container,
  CustomAnimation,
  DataAnimationHandler,
  ParallelPlayable,
  Playable,
  type Rectangle,
} from 'zqs/zqlumo-toolkit';
import type { Chart } from '../chart';
import * as Data from '../model/data';
import { isEqualId } from '../model/data-item';
import type { SelectionEntry } from '../model/options';
import * as PieData from '../model/pie-data';
import { renderPieCenter } from './pie-center';
import { PieFrame } from './pie-frame';
import { renderInsideLabel, renderOutsideLabels } from './pie-labels';
import { LumoChartPieSlice } from './pie-slice';
import { renderSurfaces } from './pie-surfaces';

/** The slices of a pie chart. For each frame of an animation the pie draws them all anew. */
export class LumoChartPie extends PieFrame implements AnimatedItem {
  /** The slice that stands for all small series. */
  otherSlice: LumoChartPieSlice | null;
  protected _shapesContainer: Container | null = null;
  /** How many shapes stay above the tops of all slices. */
  protected _numFrontObjs = 0;
  protected _numSelectedObjsInFront = 0;
  /** What is changing into this pie. */
  private pieBefore: LumoChartPie | null = null;
  /** Whether the slices are on their way, and know themselves where they are. */
  private isMoving = false;

  constructor(chart: Chart, space: Rectangle) {
    super(chart, space);
    this._slices = this._createSlices((seriesIndex) => new LumoChartPieSlice(this, seriesIndex));
    this.otherSlice = this._slices.find((slice) => slice.getSeriesIndex() === null) ?? null;
  }

  render(): void {
    if (this.isMoving) this.turnSlices();
    else this.layOut();
    this._shapesContainer = new Container(this.getCtx());
    this.addChild(this._shapesContainer);
    renderSurfaces(this._slices, this._shapesContainer);
    if (!this.isMoving) {
      this.#renderLabels();
      renderPieCenter(this);
      for (const slice of this._slices) slice.showState();
    }
    const categories = Data.getHighlightedCategories(this.chart);
    if (categories?.length) this.highlight(categories);
  }

  #renderLabels(): void {
    for (const slice of this._slices) {
      const isInside = !this.outsideSlices.includes(slice);
      if (isInside && this.getSeriesLabelPos(slice.getSeriesIndex()) !== 'none')
        renderInsideLabel(this, slice);
    }
    renderOutsideLabels(this, this.outsideSlices);
  }

  // Selection and highlight

  /** Selects what the chart's options say. */
  setInitialSelection(): void {
    const { chart, _slices: slices, otherSlice } = this;
    const handler = chart.getSelectionHandler();
    if (!handler) return;
    const selection = Data.getInitialSelection(chart) as SelectionEntry[];
    const isNamed = ({ id, series, group }: SelectionEntry, slice: LumoChartPieSlice) => {
      const own = slice.getId();
      return (
        (id != null && isEqualId(id, own.id)) ||
        (isEqualId(series, own.series) && isEqualId(group, own.group))
      );
    };
    const selected = slices.filter((slice) => selection.some((entry) => isNamed(entry, slice)));
    if (otherSlice && PieData.isOtherSliceSelected(chart, selection)) selected.push(otherSlice);
    handler.processInitialSelections(
      selected.map((slice) => slice.getId()),
      slices,
    );
  }

  /** Dims all slices that don't belong to the categories. */
  highlight(categories?: readonly unknown[] | null): void {
    const matchesAny = this.chart.getOptions().highlightMatch === 'any';
    CategoryRolloverHandler.highlight(categories, this._slices, matchesAny);
  }

  /** Shows the top of a slice with its rings over its neighbours. */
  bringToFrontOfSelection(slice: LumoChartPieSlice): void {
    this.#moveTop(slice, 0);
  }

  /** Puts the top of a slice below those of the selected ones. */
  pushToBackOfSelection(slice: LumoChartPieSlice): void {
    this._numSelectedObjsInFront = this._slices.filter((other) => other.isSelected()).length;
    this.#moveTop(slice, this._numSelectedObjsInFront);
  }

  /** @param countAbove how many tops stay over it */
  #moveTop(slice: LumoChartPieSlice, countAbove: number): void {
    const container = this._shapesContainer;
    const [top] = slice._topSurface;
    if (!container || !top) return;
    const index = container.getNumChildren() - this._numFrontObjs - 1 - countAbove;
    // A shape that is put in anew under the pointer would lose the click that has begun there.
    if (index >= 0 && container.getChildAt(index) !== top) container.addChildAt(top, index);
  }

  // Animations

  /** Both the pie before a change and the one after it are the same item. */
  override getId(): string {
    return 'pie';
  }

  /** Fans the slices out from the top. */
  getDisplayAnim(duration: number): Playable {
    const slices = [...this._slices];
    const filler = LumoChartPieSlice.createFillerSlice(this, this.getTotalValue());
    const playables: Playable[] = slices.map((slice) => {
      const animation = slice._animateTo(slice.GetAnimParams(), duration);
      slice.SetAnimParams(slice.getDeletedAnimParams());
      return animation;
    });
    playables.push(filler._animateTo(filler.getDeletedAnimParams(), duration));
    if (Agent.isRightToLeft(this.getCtx())) this._slices.unshift(filler);
    else this._slices.push(filler);
    Playable.appendOnEnd(playables[playables.length - 1], filler._removeDeletedSlice, filler);
    return this.#redrawDuring(playables, duration);
  }

  /** During a change of data, where slices come from. */
  getPieBefore(): LumoChartPie {
    return this.pieBefore ?? this;
  }

  animateUpdate(handler: DataAnimationHandler, oldPie: AnimatedItem): void {
    this.pieBefore = oldPie as LumoChartPie;
    const sliceHandler = new DataAnimationHandler(this.getCtx(), this);
    // Slices that go move from one list to the other meanwhile.
    sliceHandler.constructAnimation([...this.pieBefore._slices], [...this._slices]);
    if (sliceHandler.getNumPlayables() > 0)
      handler.add(this.#redrawDuring([sliceHandler.getAnimation(true)], this.getAnimDuration()), 0);
    else this.pieBefore = null;
  }

  animateInsert(handler: DataAnimationHandler): void {
    handler.add(this.getDisplayAnim(this.getAnimDuration()), 0);
  }

  animateDelete(handler: DataAnimationHandler, deleteContainer: Container): void {
    deleteContainer.addChild(this);
    handler.add(new AnimFadeOut(this.getCtx(), this, this.getAnimDuration()), 0);
  }

  /** Shows what others do with the slices, and at the end the pie as it is by itself. */
  #redrawDuring(playables: readonly Playable[], duration: number): Playable {
    const redrawing = new CustomAnimation(this.getCtx(), this, duration);
    const getNothing = () => [];
    redrawing.getAnimator().addProp(Animator.TYPE_NUMBER_ARRAY, this, getNothing, this._setAnimParams, []);
    const animation = new ParallelPlayable(this.getCtx(), [...playables, redrawing]);
    this.isMoving = true;
    this._setAnimParams();
    Playable.appendOnEnd(animation, () => {
      this.isMoving = false;
      this.pieBefore = null;
      this._setAnimParams();
    });
    return animation;
  }

  /** @param params the height, the vertical radius and the y of the centre; nothing to leave them as they are */
  _setAnimParams(params?: readonly number[] | null): void {
    while (this.getNumChildren() > 0) {
      const child = this.getChildAt(0);
      child?.removeFromParent();
      // Or its gradients would stay.
      child?.destroy();
    }
    this._shapesContainer = null;
    if (params?.length) [this._depth, this._radiusY, this._center.y] = params;
    this.render();
  }
}
