/*
 * Makes a pie slice the object that selection, hover, keyboard, drag and data animation deal with,
 * on top of the drawing state it inherits from PieSliceShape. Selection and hover are flags on the
 * slice, not on its shapes, so showState can restore the look once new shapes exist. Stacking and
 * the order of neighbours are left to the pie, whose slice list the keyboard and deletion code use
 * directly. Data changes play as a move between two arrays of numbers, read by GetAnimParams and
 * written by SetAnimParams; a deleted slice joins the new pie's list until its move ends.
 */
import {
  Agent,
  type AnimatedItem,
  Animator,
  type Container,
  CustomAnimation,
  type DataAnimationHandler,
  Displayable,
  type LogicalObject,
  LumoKeyboardEvent,
  type LumoKeyboardNavigable,
  type LumoMouseEvent,
  Playable,
  type Rectangle,
  ResourceUtils,
  RingKeeper,
} from 'zqs/zqlumo-toolkit';
import { getDatatip, getOtherSliceDatatip } from '../interaction/tooltips';
import * as Data from '../model/data';
import { isEqualId, LumoChartDataItem } from '../model/data-item';
import * as PieData from '../model/pie-data';
import * as Styles from '../model/styles';
import { generateSlicePercentageString } from './label-text';
import type { LumoChartPie } from './pie';
import { PieSliceShape } from './slice-shape';
import { LumoChartSelectableWedge } from './wedge';

type Slice = LogicalObject & LumoKeyboardNavigable & AnimatedItem;

/** A slice of a pie, which is itself what its shapes stand for. */
export class LumoChartPieSlice extends PieSliceShape implements Slice {
  protected _id: LumoChartDataItem;
  protected _selected = false;
  /** Whether the pointer is at it. */
  protected _selecting = false;
  /**
   * Belongs to the slice and not to a shape, so showState can still ask whether the ring was on
   * after the top has been replaced.
   */
  readonly #ring = new RingKeeper();

  constructor(pie: LumoChartPie, seriesIndex: number | null = null) {
    super(pie, seriesIndex);
    const { _chart: chart } = this;
    // A null index stands for the slice of the other values, which has no series of its own to
    // take an id from.
    this._id = seriesIndex === null ? PieData.getOtherSliceId(chart) : PieData.getSliceId(chart, seriesIndex);
  }

  /** A slice that can't be seen, and takes room until the others need it. */
  static createFillerSlice(pie: LumoChartPie, value: number): LumoChartPieSlice {
    const slice = new LumoChartPieSlice(pie);
    // The constructor, given no series index, has set the id of the other slice; an empty id keeps
    // the filler from being matched with it.
    slice._id = new LumoChartDataItem(null, null, null);
    slice._value = value;
    slice._bFillerSlice = true;
    // With an alpha of 0, createLateralSurface makes no sides or rim for the filler, though it
    // still gets a top.
    slice._fillColor = slice._strokeColor = 'rgba(255,255,255,0)';
    const { x, y } = pie.getCenter();
    slice._centerX = x;
    slice._centerY = y;
    return slice;
  }

  getId(): LumoChartDataItem {
    return this._id;
  }

  getCategories(): readonly unknown[] {
    // The same id that the pie looks for among the hidden categories when it decides whether to
    // make this slice.
    return this._seriesIndex === null
      ? [PieData.OTHER_ID]
      : Data.getCategories(this._chart, this._seriesIndex, 0);
  }

  isDrillable(): boolean {
    if (this._seriesIndex !== null) return Data.isDataItemDrillable(this._chart, this._seriesIndex, 0);
    // The filler has a null series index too, so the flag has to rule it out here.
    return !this._bFillerSlice && this._chart.getOptions().multiSeriesDrilling === 'on';
  }

  // Tips and texts

  getDatatip(): ReturnType<typeof getDatatip> {
    return this.#makeDatatip(true);
  }

  getTooltip(): null {
    return null;
  }

  getDatatipColor(): string {
    return this._fillColor;
  }

  #makeDatatip(isTabular: boolean): ReturnType<typeof getDatatip> {
    return this._seriesIndex === null
      ? getOtherSliceDatatip(this._chart, this._value, isTabular)
      : getDatatip(this._chart, this._seriesIndex, 0, null, isTabular);
  }

  getAriaLabel(): string {
    const { translations = {} } = this._chart.getOptions();
    const states: string[] = [];
    // A slice that can't be selected gets neither state, rather than being read out as unselected.
    if (this.isSelectable()) {
      states.push(this._selected ? translations.stateSelected : translations.stateUnselected);
    }
    if (this.isDrillable()) states.push(translations.stateDrillable);
    const share = [translations.labelPercentage ?? '', generateSlicePercentageString(this)];
    const description = `${this.#makeDatatip(false)}; ${ResourceUtils.format(translations.labelAndValue ?? '', share)}`;
    return Displayable.generateAriaLabel(description, states);
  }

  _updateAriaLabel(): void {
    const [top] = this._topSurface;
    top?.setAriaRole('img');
    top?.setAriaProperty('label', this.getAriaLabel());
  }

  // Selection and the pointer

  isSelectable(): boolean {
    // Must come before the test of the index, since a filler would otherwise pass as the slice of
    // the other values.
    if (this._bFillerSlice || !this._chart.isSelectionSupported()) return false;
    return this._seriesIndex === null || Styles.isSelectable(this._chart, this._seriesIndex, 0);
  }

  isSelected(): boolean {
    return this._selected;
  }

  /** @param isInitial pulls the slice out at once */
  setSelected(selected: boolean, isInitial = false): void {
    // Stored before the early return, so that a slice selected before it has shapes gets its
    // highlight later from showState.
    this._selected = selected;
    if (this._topSurface.length === 0) return;
    if (selected) this._pieChart.bringToFrontOfSelection(this);
    else if (!this._selecting) this._pieChart.pushToBackOfSelection(this);
    if (Styles.isSelectionHighlighted(this._chart)) {
      for (const wedge of this.#getWedges()) wedge.setSelected(selected);
    }
    if (Styles.isSelectionExploded(this._chart)) this.#pull(selected ? 1 : 0, isInitial);
    this._updateAriaLabel();
  }

  /** Gives new shapes the look of a slice that is selected or hovered, or has the keyboard already. */
  showState(): void {
    for (const wedge of this.#getWedges()) {
      if (this._selected && Styles.isSelectionHighlighted(this._chart)) wedge.setSelected(true);
      if (this._selecting) wedge.showHoverEffect();
    }
    if (this._selected) this._pieChart.bringToFrontOfSelection(this);
    this._updateAriaLabel();
    // The ring was measured from the old top, so it is hidden and shown again to fit the new one,
    // and the event manager is told about the new element.
    if (!this.#ring.isShown()) return;
    this.hideKeyboardFocusEffect();
    this.showKeyboardFocusEffect();
    this._chart.EventManager?.UpdateActiveElement(this);
  }

  #pull(explode: number, isInitial: boolean): void {
    // The first selection appears already pulled out; with animation of data changes turned off,
    // later ones jump as well.
    if (isInitial || Styles.getAnimOnDataChange(this._chart) === 'none') {
      this.setExplode(explode);
      return;
    }
    const animation = new CustomAnimation(
      this._pieChart.getCtx(),
      this,
      this._pieChart.getAnimDuration() / 2,
    );
    const { TYPE_NUMBER } = Animator;
    // The getter and setter are handed over unbound, with the slice as their object, and the
    // animator runs the value to 1 or back to 0 in half the pie's usual time.
    animation.getAnimator().addProp(TYPE_NUMBER, this, this.getExplode, this.setExplode, explode);
    animation.play();
  }

  /** What shows the state of the slice. Labels and sides don't. */
  #getWedges(): LumoChartSelectableWedge[] {
    return this._topSurface.filter((shape) => shape instanceof LumoChartSelectableWedge);
  }

  showHoverEffect(): void {
    this._selecting = true;
    this._pieChart.bringToFrontOfSelection(this);
    for (const wedge of this.#getWedges()) wedge.showHoverEffect();
  }

  hideHoverEffect(): void {
    this._selecting = false;
    // A selected slice stays in front when the pointer leaves, just as setSelected leaves a
    // hovered one there when it is deselected.
    if (!this._selected) this._pieChart.pushToBackOfSelection(this);
    for (const wedge of this.#getWedges()) wedge.hideHoverEffect();
  }

  getDragTransferable(): unknown {
    return this._id;
  }

  getDragFeedback(): readonly Displayable[] {
    const selection = this._chart.getSelectionHandler();
    // With one object selected or none, the slice drags its own shapes; with more, those of the
    // whole selection go along, and objects without getDisplayables add nothing.
    if (!selection || selection.getSelectedCount() <= 1) return this.getDisplayables();
    return selection.getSelection().flatMap((object) => object.getDisplayables?.() ?? []);
  }

  // The keyboard

  getNextNavigable(event: LumoKeyboardEvent | LumoMouseEvent): LumoKeyboardNavigable | null {
    // Mouse events and Ctrl+Space keep the focus where it is; other keys that are not arrows end
    // in null below.
    if (!('keyCode' in event) || (event.keyCode === LumoKeyboardEvent.SPACE && event.ctrlKey)) return this;
    const step = this.#getStep(event.keyCode);
    const slices = this._pieChart.__getSlices();
    const next = slices.indexOf(this) + step;
    // Adding the length before the remainder keeps the index from going negative: of 5 slices,
    // going back from 0 gives (-1 + 5) % 5 = 4, and going on from 4 gives 10 % 5 = 0.
    return step === 0 ? null : slices[(next + slices.length) % slices.length];
  }

  /** Down is forwards in the direction in which people read. */
  #getStep(keyCode: number): -1 | 0 | 1 {
    // The pie reverses its list for right-to-left reading, so Down steps back through it to keep
    // the order of the data, while Left and Right follow the list as it stands.
    const isRtl = Agent.isRightToLeft(this._pieChart.getCtx());
    if (keyCode === LumoKeyboardEvent.RIGHT_ARROW) return 1;
    if (keyCode === LumoKeyboardEvent.LEFT_ARROW) return -1;
    if (keyCode === LumoKeyboardEvent.DOWN_ARROW) return isRtl ? -1 : 1;
    if (keyCode === LumoKeyboardEvent.UP_ARROW) return isRtl ? 1 : -1;
    return 0;
  }

  getKeyboardBoundingBox(): Rectangle {
    return this._topSurface[0].getDimensions(this._pieChart.getCtx().getStage());
  }

  getTargetElem(): Element | null {
    return this._topSurface[0]?.getElem() ?? null;
  }

  showKeyboardFocusEffect(): void {
    const [top] = this._topSurface;
    // Measured in the pie's coordinates because the ring is shown in the pie, unlike the bounding
    // box above, which is in those of the stage.
    if (top) this.#ring.show(this._pieChart, top.getDimensions(this._pieChart));
  }

  hideKeyboardFocusEffect(): void {
    this.#ring.hide();
  }

  isShowingKeyboardFocusEffect(): boolean {
    return this.#ring.isShown();
  }

  // Changes of data, each of which the pie shows by drawing itself anew

  animateUpdate(handler: DataAnimationHandler, oldSlice: AnimatedItem): void {
    // Both ends are read before anything is set, since SetAnimParams below overwrites the slice's
    // own numbers with the old ones.
    const [start, end] = [(oldSlice as LumoChartPieSlice).GetAnimParams(), this.GetAnimParams()];
    // Without a difference no animation is added, and the slice stays as it is.
    if (start.every((number, i) => number === end[i])) return;
    handler.add(this._animateTo(end), 0);
    this.SetAnimParams(start);
  }

  animateInsert(handler: DataAnimationHandler): void {
    // The argument captures the final numbers first; the next line then puts the slice at its
    // starting point, so swapping the two would animate it to where it begins.
    handler.add(this._animateTo(this.GetAnimParams()), 0);
    this.SetAnimParams(this.getDeletedAnimParams(this._pieChart.getPieBefore()));
  }

  /** @param newPie where the slice stands until it has gone, behind the one that was before it */
  animateDelete(handler: DataAnimationHandler, newPie: Container): void {
    const oldSlices = this._pieChart.__getSlices();
    // Looked up while _pieChart is still the old pie. For the first slice the index is -1, which
    // gives undefined and leads to the front of the new list.
    const before = oldSlices[oldSlices.indexOf(this) - 1];
    this._pieChart = newPie as LumoChartPie;
    const slices = this._pieChart.__getSlices();
    // Changes the new pie's own list, so the slice counts in its total until removed. If B goes
    // from A, B, C, the new list is A, C; A is found at 0 and B goes in at 1. A neighbour that
    // isn't found gives -1 + 1 = 0, the front.
    slices.splice(before ? slices.findIndex(({ _id }) => isEqualId(_id, before._id)) + 1 : 0, 0, this);
    const animation = this._animateTo(this.getDeletedAnimParams());
    Playable.appendOnEnd(animation, this._removeDeletedSlice, this);
    handler.add(animation, 0);
  }

  _removeDeletedSlice(): void {
    const slices = this._pieChart.__getSlices();
    // Relies on the slice still being in the list, as an index of -1 would make splice take out
    // the last one.
    slices.splice(slices.indexOf(this), 1);
  }

  /** Moves the slice from where it is when the result is played. */
  _animateTo(end: readonly number[], duration = this._pieChart.getAnimDuration()): CustomAnimation {
    const animation = new CustomAnimation(this._pieChart.getCtx(), this, duration);
    const { TYPE_NUMBER_ARRAY } = Animator;
    // The end is fixed here but the start is not, which lets animateUpdate and animateInsert set
    // the starting numbers after they have made the animation.
    animation.getAnimator().addProp(TYPE_NUMBER_ARRAY, this, this.GetAnimParams, this.SetAnimParams, end);
    return animation;
  }
}
