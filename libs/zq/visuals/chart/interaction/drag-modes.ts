import { DomUtils } from 'zqs/zqdomutils';
import {
  Agent,
  EventManager,
  type IconButton,
  type MarqueeHandler,
  type PanZoomHandler,
  type Point,
} from 'zqs/zqlumo-toolkit';
import { isScrollable } from '../axes/behavior';
import type { Chart } from '../chart';
import { isBLAC } from '../model/chart-types';

/** What the user can choose by a button. */
type ButtonMode = 'pan' | 'zoom' | 'select';
export type DragMode = ButtonMode | 'off';

const BUTTON_MODES: readonly ButtonMode[] = ['pan', 'zoom', 'select'];

export type DragHandler = PanZoomHandler | MarqueeHandler;

/** Knows what a drag does: move the chart, enlarge a part of it or select what lies in it. */
export abstract class DragModes extends EventManager {
  static readonly DRAG_MODE_PAN = 'pan';
  static readonly DRAG_MODE_ZOOM = 'zoom';
  static readonly DRAG_MODE_SELECT = 'select';
  static readonly DRAG_MODE_OFF = 'off';

  // The chart fills these in each layout that has such buttons.
  panButton: IconButton | null = null;
  zoomButton: IconButton | null = null;
  selectButton: IconButton | null = null;
  /** From the start of a drag that the chart follows until its end. */
  protected _isDragging = false;
  protected _panZoomHandler: PanZoomHandler | null = null;
  #marqueeZoomHandler: MarqueeHandler | null = null;
  #marqueeSelectHandler: MarqueeHandler | null = null;
  #dragMode: DragMode | null = null;
  /** What the user has chosen by a button. It outlives the layout. */
  #chosenMode: ButtonMode | null = null;
  #areButtonsVisible = Agent.isTouchDevice();

  constructor(protected readonly _chart: Chart) {
    super(_chart.getCtx(), _chart.processEvent, _chart, _chart);
  }

  getDragMode(): DragMode | null {
    return this.#dragMode;
  }

  /** Without a mode, the one that the user has chosen or that suits the chart. */
  setDragMode(dragMode: DragMode | null): void {
    const chosen = this.#chosenMode;
    const isChosenPossible = chosen !== null && this[`${chosen}Button`] !== null;
    // New data doesn't change what a drag does that is going on.
    if (!this._isDragging) {
      this.#dragMode = dragMode ?? (isChosenPossible ? chosen : this._getDefaultDragMode());
    }
    // What a mouse does by itself, a finger only does once it is chosen.
    this.panButton?.setToggled(this.#chosenMode === 'pan');
    this.selectButton?.setToggled(this.#chosenMode === 'select');
    this.zoomButton?.setToggled(this.#dragMode === 'zoom');
    if (this.#isAllInView()) this.autoToggleZoomButton();
    this.setDragButtonsVisible(this.#areButtonsVisible);
  }

  /** Whether the user has said by a button what a drag does, wherever it begins. */
  protected _isDragModeChosen(): boolean {
    return this.#chosenMode !== null && this.#dragMode === this.#chosenMode;
  }

  _getDefaultDragMode(): DragMode | null {
    // There a finger moves the page.
    if (Agent.isTouchDevice()) return DragModes.DRAG_MODE_OFF;
    if (isScrollable(this._chart)) return DragModes.DRAG_MODE_PAN;
    return this._chart.Options.selectionMode === 'multiple' ? DragModes.DRAG_MODE_SELECT : null;
  }

  /** Zooms by marquee while all is to be seen, and pans otherwise. */
  autoToggleZoomButton(): void {
    const { zoomButton } = this;
    if (Agent.isTouchDevice() || !zoomButton || this.#chosenMode === 'pan') return;
    const isAllInView = this.#isAllInView();
    if (this.#dragMode !== (isAllInView ? DragModes.DRAG_MODE_PAN : DragModes.DRAG_MODE_ZOOM)) return;
    zoomButton.setToggled(isAllInView);
    this.onZoomButtonClick(null);
  }

  // The buttons call these once they have their new state.

  onPanButtonClick(_event: unknown): void {
    this.#choose('pan');
  }

  onSelectButtonClick(_event: unknown): void {
    this.#choose('select');
  }

  /** @param event nothing if the chart itself has switched */
  onZoomButtonClick(event: unknown): void {
    // If the chart has switched it on, that is for the mouse alone.
    if (event && this.#chosenMode !== 'zoom' && DomUtils.recentTouchEnd()) this.zoomButton?.setToggled(true);
    const isOn = this.zoomButton?.isToggled() ?? false;
    this.#chosenMode = event && isOn ? 'zoom' : null;
    this.panButton?.setToggled(false);
    this.selectButton?.setToggled(false);
    this.#dragMode = isOn ? DragModes.DRAG_MODE_ZOOM : DragModes.DRAG_MODE_PAN;
  }

  /** Hidden buttons are out of the way of the data. */
  setDragButtonsVisible(isVisible: boolean): void {
    this.#areButtonsVisible = isVisible;
    this._chart.dragButtons?.setVisible(isVisible);
  }

  setPanZoomHandler(handler: PanZoomHandler | null): void {
    this._panZoomHandler?.processDragEnd();
    this._panZoomHandler = handler;
  }

  setMarqueeZoomHandler(handler: MarqueeHandler | null): void {
    this.#marqueeZoomHandler?.cancelMarquee();
    this.#marqueeZoomHandler = handler;
  }

  setMarqueeSelectHandler(handler: MarqueeHandler | null): void {
    this.#marqueeSelectHandler?.cancelMarquee();
    this.#marqueeSelectHandler = handler;
  }

  /** Gives up the marquee that is being drawn, and with it what it has selected. */
  cancelMarquee(event: { preventDefault(): void }): void {
    if (this.#dragMode === DragModes.DRAG_MODE_ZOOM) {
      if (this.#marqueeZoomHandler?.cancelMarquee()) event.preventDefault();
    } else if (this.#dragMode === DragModes.DRAG_MODE_SELECT) {
      if (this.#marqueeSelectHandler?.cancelMarquee()) this._chart.render();
    }
  }

  /**
   * What follows a drag now.
   * @param position on the stage, where a drag begins. Between the axes it moves the chart, and on them it enlarges.
   */
  _getDragHandler(position?: Point): DragHandler | null {
    const { DRAG_MODE_PAN: PAN, DRAG_MODE_ZOOM: ZOOM, DRAG_MODE_SELECT: SELECT } = DragModes;
    const isFree = this.#dragMode === PAN || this.#dragMode === ZOOM;
    if (position && isFree && this._chart.Options.dragMode === 'user' && isBLAC(this._chart)) {
      this.#dragMode = this._panZoomHandler?.isWithinBounds(position) ? PAN : ZOOM;
    }
    if (this.#dragMode === PAN) return this._panZoomHandler;
    if (this.#dragMode === ZOOM) return this.#marqueeZoomHandler;
    return this.#dragMode === SELECT ? this.#marqueeSelectHandler : null;
  }

  #choose(mode: 'pan' | 'select'): void {
    const isOn = this[`${mode}Button`]?.isToggled() ?? true;
    for (const other of BUTTON_MODES) if (other !== mode) this[`${other}Button`]?.setToggled(false);
    this.#chosenMode = isOn ? mode : null;
    if (isOn) this.#dragMode = mode;
    else this.setDragMode(null);
  }

  #isAllInView(): boolean {
    const { xAxis, yAxis } = this._chart;
    return (xAxis?.isFullViewport() ?? false) && (yAxis?.isFullViewport() ?? true);
  }
}
