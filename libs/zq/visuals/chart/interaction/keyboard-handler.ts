import {
  EventManager,
  KeyboardHandler,
  type LogicalObject,
  LumoKeyboardEvent,
  type LumoKeyboardNavigable,
  Obj,
} from 'zqs/zqlumo-toolkit';
import type { Chart } from '../chart';
import { isPie } from '../model/chart-types';
import { isSeriesRendered } from '../model/data';
import type { LumoChartEventManager } from './event-manager';
import { LumoChartObjPeer } from './object-peer';
import { findNearest } from './peer-navigation';

/** How much nearer a key brings the data, and how much of the view it goes on by. */
const ZOOM_FACTOR = 1.5;
const PAN_SHARE = 0.5;

/** What the keyboard can be at: slices, or the items that were drawn. */
export function getKeyboardNavigables(chart: Chart): (LogicalObject & LumoKeyboardNavigable)[] {
  if (!isPie(chart) || !chart.pieChart) return chart.getChartObjPeers().filter((peer) => peer.isNavigable());
  // Slices that are on their way out stay until their animation ends.
  return chart.pieChart.__getSlices().filter((slice) => {
    const seriesIndex = slice.getSeriesIndex();
    return seriesIndex === null || isSeriesRendered(chart, seriesIndex);
  });
}

/** What has taken the place of an object in a new layout: for an item out of sight, the nearest one of its series. */
export function findRedrawn(chart: Chart, object: LogicalObject): LogicalObject | null {
  const id = object.getId?.();
  const objects = getKeyboardNavigables(chart);
  const same = objects.find((other) => Obj.compareValues(chart.getCtx(), other.getId?.(), id));
  if (same || !(object instanceof LumoChartObjPeer)) return same ?? null;
  const series = chart
    .getChartObjPeers()
    .filter((peer) => peer.isNavigable() && peer.getSeries() === object.getSeries());
  return findNearest(series, (peer) => Math.abs(peer.getGroupIndex() - object.getGroupIndex()));
}

/** Leads the keyboard through the items of a chart, and lets it do what a pointer does there. */
export class LumoChartKeyboardHandler extends KeyboardHandler {
  constructor(
    private readonly _chartEvents: LumoChartEventManager,
    private readonly _chart: Chart,
  ) {
    super(_chartEvents);
  }

  override processKeyDown(event: LumoKeyboardEvent): LogicalObject | null {
    // A click beside all items gives the chart the focus, but none of them.
    const isAtNone = this.isNavigationEvent(event) && !this._chartEvents.getFocus();
    if (event.keyCode === LumoKeyboardEvent.TAB || isAtNone) return this.#enter(event);
    if (event.keyCode === LumoKeyboardEvent.ESCAPE) this._chartEvents.cancelMarquee(event);
    else if (event.keyCode === LumoKeyboardEvent.ENTER)
      this._chartEvents.processDrillEvent(this._chartEvents.getFocus());
    else if (!this.#moveView(event)) return super.processKeyDown(event);
    return null;
  }

  /** Tab comes to the item that had the keyboard last, and from there goes on to what follows the data. */
  #enter(event: LumoKeyboardEvent): LogicalObject | null {
    const objects = getKeyboardNavigables(this._chart);
    const focus = this._chartEvents.getFocus();
    if (focus?.isShowingKeyboardFocusEffect?.()) return null;
    const next = objects.find((object) => object === focus) ?? this.getDefaultNavigable(objects);
    if (!next) return super.processKeyDown(event);
    EventManager.consumeEvent(event);
    return next;
  }

  /** Plus and minus zoom, and the keys for pages go along the data. */
  #moveView(event: LumoKeyboardEvent): boolean {
    // With Control, these keys zoom the page.
    if (event.ctrlKey) return false;
    let isMoved = false;
    if (LumoKeyboardEvent.isPlus(event) || LumoKeyboardEvent.isEquals(event))
      isMoved = this._chartEvents.zoomBy(ZOOM_FACTOR);
    else if (LumoKeyboardEvent.isMinus(event)) isMoved = this._chartEvents.zoomBy(1 / ZOOM_FACTOR);
    else if (event.keyCode === LumoKeyboardEvent.PAGE_UP) isMoved = this._chartEvents.panBy(-PAN_SHARE);
    else if (event.keyCode === LumoKeyboardEvent.PAGE_DOWN) isMoved = this._chartEvents.panBy(PAN_SHARE);
    if (isMoved) EventManager.consumeEvent(event);
    return isMoved;
  }
}
