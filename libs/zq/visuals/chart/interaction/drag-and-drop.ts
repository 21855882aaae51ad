/*
 * Answers the toolkit's drag and drop callbacks for one chart. While an item is dragged out, the
 * logical object of the drag source decides the type, the data that travels and the offset from
 * the pointer. While something is dropped, the event's position on the stage decides the target,
 * and the highlight is derived from that same decision, so the two agree. The highlight is a class
 * name on a background shape, found through the caches of the chart and its axes; this class keeps
 * no drag state of its own.
 */
import {
  hasMembers,
  type LogicalObject,
  type LumoMouseEvent,
  Point,
  type Shape,
  ToolkitUtils,
} from 'zqs/zqlumo-toolkit';
import { axisContainsPoint, isAxisRendered } from '../axes/axis-rules';
import type { LumoChartAxis } from '../axes/chart-axis';
import type { Chart } from '../chart';
import type { ChartDataContext } from '../model/options';
import { getBackgroundColor, getDataContext } from '../model/styles';
import { LumoChartPieSlice } from '../pie/pie-slice';
import { DragGestures } from './drag-gestures';
import { LumoChartObjPeer } from './object-peer';
import { getOwnSeriesIdx } from './stock-series';

/**
 * The axis names are used as members of the chart and as keys of the drop options, so they have to
 * match both.
 */
type DropTarget = 'plotArea' | 'xAxis' | 'yAxis' | 'y2Axis';

const AXES = { x: 'xAxis', y: 'yAxis', y2: 'y2Axis' } as const;
/**
 * ClearDropEffect removes just these names, so a class that #showEffect adds must be listed here
 * or it would stay.
 */
const DROP_CLASSES = ['zq-invalid-drop', 'zq-active-drop'];

/** Lets items be dragged out of a chart, and anything be dropped onto its plot area and its axes. */
export abstract class ChartDragAndDrop extends DragGestures {
  // Dragging

  override IsDragCandidate(object?: LogicalObject): boolean {
    const type = getDragType(object);
    return type !== null && this.IsDragSupported(type);
  }

  override GetDragSourceType(_event: LumoMouseEvent): string | null {
    return getDragType(this.DragSource?.getDragObject());
  }

  /** @param isSanitized for a record that leaves the page */
  override GetDragDataContexts(isSanitized = false): ChartDataContext[] | null {
    const selection = this._chart.getSelectionHandler()?.getSelection() ?? [];
    // Two or more selected objects travel together. With one or none selected, the object being
    // dragged counts alone.
    const dragged = selection.length > 1 ? selection : [this.DragSource?.getDragObject()];
    const contexts = dragged.map((object) => this.#getContext(object)).filter((context) => context !== null);
    if (isSanitized) for (const context of contexts) ToolkitUtils.cleanDragDataContext(context);
    return contexts.length > 0 ? contexts : null;
  }

  /**
   * A slice is looked up with group 0. Other objects first have their series index translated, and
   * anything else yields null, which the caller filters out.
   */
  #getContext(object?: LogicalObject | null): ChartDataContext | null {
    const { _chart: chart } = this;
    if (object instanceof LumoChartPieSlice) return getDataContext(chart, object.getSeriesIndex(), 0);
    if (!(object instanceof LumoChartObjPeer)) return null;
    const seriesIndex = getOwnSeriesIdx(chart, object.getSeriesIndex());
    return getDataContext(chart, seriesIndex, object.getGroupIndex(), object.getNestedDataItemIndex());
  }

  /** From the pointer to the value of the item, so that it is dropped where that was. */
  override GetDropOffset(event: LumoMouseEvent): Point | null {
    const object = this.DragSource?.getDragObject();
    const position = object instanceof LumoChartObjPeer ? object.getDataPosition() : null;
    const space = this._chart.__getPlotAreaSpace();
    if (!position || !space) return null;
    const pointer = this._getPosition(event);
    // The item's position is relative to the plot area, so the origin of that area is added first.
    // With the area at x 50, the item at 30 and the pointer at 85, the offset is -5; a drop at 200
    // is then read at 195.
    return new Point(space.x + position.x - pointer.x, space.y + position.y - pointer.y);
  }

  // Dropping

  override GetDropTargetType(event: LumoMouseEvent): DropTarget | null {
    const { _chart: chart } = this;
    const { x, y } = this._getPosition(event);
    const drop = chart.Options.dnd?.drop;
    // The plot area is tested first, then x, y and y2, and the first hit wins. A region without
    // settings in the drop options is passed over.
    if (hasMembers(drop?.plotArea) && chart.__getPlotAreaSpace()?.containsPoint(x, y)) return 'plotArea';
    for (const type of ['x', 'y', 'y2'] as const) {
      const axis = chart[AXES[type]];
      const isTarget = axis && hasMembers(drop?.[AXES[type]]) && isAxisRendered(chart, type);
      if (isTarget && axisContainsPoint(axis, new Point(x, y))) return AXES[type];
    }
    return null;
  }

  /** The values of the axes where the item comes to stand. Only the drop itself tells how it was held. */
  override GetDropEventPayload(event: LumoMouseEvent): unknown {
    const pointer = this._getPosition(event);
    const offset = this.GetTransferredDropOffset(event);
    return this._chart.getValsAt(pointer.x + offset.x, pointer.y + offset.y);
  }

  override ShowDropEffect(event: LumoMouseEvent): void {
    this.#showEffect(event, 'zq-active-drop');
  }

  override ShowRejectedDropEffect(event: LumoMouseEvent): void {
    this.#showEffect(event, 'zq-invalid-drop');
  }

  /**
   * Restores the plot area to the chart's background colour, or to an invisible fill if there is
   * none. Backgrounds that aren't in a cache are skipped.
   */
  override ClearDropEffect(): void {
    const { _chart: chart } = this;
    const plotArea = getPlotAreaBackground(this._chart);
    const color = getBackgroundColor(chart);
    if (color) plotArea?.setSolidFill(color);
    else plotArea?.setInvisibleFill();
    const axes = [chart.xAxis, chart.yAxis, chart.y2Axis].map(getAxisBackground);
    for (const background of axes) background?.setInvisibleFill();
    for (const background of [plotArea, ...axes]) {
      for (const name of DROP_CLASSES) background?.removeClassName(name);
    }
  }

  /** What shows the user where he can drop. */
  _getDropObject(event: LumoMouseEvent): Shape | null {
    const target = this.GetDropTargetType(event);
    if (target === 'plotArea') return getPlotAreaBackground(this._chart);
    return target && getAxisBackground(this._chart[target]);
  }

  #showEffect(event: LumoMouseEvent, className: string): void {
    // Clearing first keeps a single region marked when the pointer moves from one to another, and
    // none when it is over no target.
    this.ClearDropEffect();
    this._getDropObject(event)?.addClassName(className);
  }
}

function getDragType(object?: LogicalObject | null): 'items' | 'series' | null {
  if (object instanceof LumoChartPieSlice) return 'items';
  if (!(object instanceof LumoChartObjPeer)) return null;
  // A negative group index marks an object that stands for a whole series.
  return object.getGroupIndex() < 0 ? 'series' : 'items';
}

function getPlotAreaBackground(chart: Chart): Shape | null {
  // The shape is cached under this key by addPlotAreaDnDBackground too, which must use the same
  // string.
  return (chart.getCache().getFromCache('plotAreaBackground') as Shape | undefined) ?? null;
}

function getAxisBackground(axis: LumoChartAxis | null): Shape | null {
  return (axis?.getCache().getFromCache('background') as Shape | undefined) ?? null;
}
