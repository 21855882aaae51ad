/*
 * Translates both ways between names such as "dataItem[0][2]" and the DOM elements of a drawn
 * chart, and gives tests plain records of its legend and items. From an element, the label in the
 * pie's centre is tried first, then the legend, the axes and at last the logical object that the
 * event manager finds; the first to claim it decides. From a name, the prefix decides which
 * automation or peer looks for the element. Options and legend are taken once in the constructor,
 * while axes and peers are read from the chart at each call.
 */
import { type Legend, type LegendItem, LumoLegendAutomation } from 'zqs/zqlegend-toolkit';
import {
  ArrayUtils,
  Automation,
  type Displayable,
  type LogicalObject,
  SimpleObjPeer,
} from 'zqs/zqlumo-toolkit';
import type { LumoChartAxis } from '../axes/chart-axis';
import type { Chart } from '../chart';
import { LumoChartDataCursor } from '../interaction/data-cursor';
import { LumoChartObjPeer } from '../interaction/object-peer';
import { isDataCursorEnabled } from '../interaction/tooltips';
import { isPie } from '../model/chart-types';
import type { ChartOptions } from '../model/options';
import { LumoChartPieSlice } from '../pie/pie-slice';
import { LumoChartRefObjPeer } from '../plot/reference-objects';
import { type DataItemRecord, describeItem } from './chart-records';

type AxisName = 'xAxis' | 'yAxis' | 'y2Axis';

/**
 * The order in which axes are asked about an element, and also the list of owners that a name such
 * as "yAxis:title" may begin with.
 */
const AXES: readonly AxisName[] = ['xAxis', 'yAxis', 'y2Axis'];
const PIE_CENTER = 'pieCenterLabel';
const PLOT_AREA = 'plotArea';

/** The legend as tests see it, with its place on the stage. */
export interface LegendRecord {
  bounds: { x: number; y: number; width: number; height: number };
  title: string | null;
}

/** The numbers in square brackets. */
function readIndexes(subId: string): number[] {
  // Takes runs of digits only, in order: "dataItem[0][2]" gives [0, 2]. A name without brackets
  // gives an empty list, so callers that destructure it get undefined.
  return Array.from(subId.matchAll(/\[(\d+)\]/g), ([, index]) => Number(index));
}

/** Leads tests to the parts of a chart by names such as "dataItem[0][2]", and back. It knows one layout. */
export class LumoChartAutomation extends Automation<Chart> {
  readonly #options: ChartOptions;
  readonly #legend: Legend | null;

  constructor(chart: Chart) {
    super(chart);
    // Both are kept for the life of the instance. If the chart gets another options object or
    // legend, this one goes on with the old.
    this.#options = chart.getOptions();
    this.#legend = chart.legend;
  }

  // From elements to names

  override getSubIdForDomElement(element?: Element | null): string | null {
    if (element && this._component.pieCenterDiv?.contains(element)) return PIE_CENTER;
    return super.getSubIdForDomElement(element);
  }

  override GetSubIdForDomElement(displayable: Displayable): string | null {
    // Once the legend has claimed the element, its answer is final, even if the conversion ends in
    // null; axes and peers aren't asked.
    const legendSubId = this.#legend?.getAutomation().GetSubIdForDomElement(displayable);
    if (legendSubId) return this._convertLegendSubIdToChartSubId(legendSubId);
    for (const name of AXES) {
      const axis = this.#getAxis(name);
      const subId = axis?.getAutomation().GetSubIdForDomElement(displayable);
      // Numbers and times belong to no group.
      if (subId && subId !== 'title' && !axis?.getInfo()?.isGroupAxis()) return null;
      if (subId) return this._convertAxisSubIdToChartSubId(subId, name);
    }
    return this.#getPeerSubId(this._component.EventManager?.GetLogicalObject(displayable));
  }

  /** The tip that is shown. What the data cursor is at has one of its own. */
  override GetTooltipElement(chart: Chart): HTMLElement {
    const tip = super.GetTooltipElement(chart);
    // With a data cursor enabled, the usual tip still wins while it is visible. Otherwise the tip
    // comes from the manager registered under the cursor's own id.
    if (!isDataCursorEnabled(chart) || tip.style.visibility === 'visible') return tip;
    return chart.getCtx().getTooltipManager(LumoChartDataCursor.TOOLTIP_ID).getTooltipElem();
  }

  #getPeerSubId(peer?: LogicalObject | null): string | null {
    if (peer instanceof LumoChartObjPeer) {
      const [series, group] = [peer.getSeriesIndex(), peer.getGroupIndex()];
      // A negative group index marks a peer of the whole series: series 1 with group -1 is
      // "series[1]", series 0 with group 2 is "dataItem[0][2]".
      return group < 0 ? `series[${series}]` : `dataItem[${series}][${group}]`;
    }
    if (peer instanceof LumoChartPieSlice) {
      const series = peer.getSeriesIndex();
      // Slices have no groups, so the second index is fixed at 0. The loose test lets series 0
      // through and turns away only null and undefined.
      return series == null ? null : `dataItem[${series}][0]`;
    }
    if (peer instanceof LumoChartRefObjPeer)
      return `${peer.getAxisType()}:referenceObject[${peer.getIndex()}]`;
    const params = peer instanceof SimpleObjPeer ? (peer.getParams() as { type?: string } | null) : null;
    return params?.type === PLOT_AREA ? PLOT_AREA : null;
  }

  /** What the legend calls an item is a series here, if it stands for one. */
  _convertLegendSubIdToChartSubId(subId: string): string | null {
    const item = this.#legend && LumoLegendAutomation.getLegendItem(this.#legend.getOptions(), subId);
    if (!item) return null;
    const { text } = item as LegendItem;
    // Legend items are matched to series by their text, so of two series with the same name the
    // first is found. With series "A" and "B", the text "B" gives "series[1]"; a text that no
    // series has keeps its legend name behind "legend:".
    const index = (this.#options.series ?? []).findIndex(({ name }) => text != null && String(name) === text);
    return index < 0 ? `legend:${subId}` : `series[${index}]`;
  }

  _convertAxisSubIdToChartSubId(subId: string, axisName?: AxisName | null): string | null {
    if (subId === 'title' && axisName) return `${axisName}:title`;
    const start = subId.indexOf('[');
    // Keeps everything from the first bracket on, so nested paths survive: "item[0][1]" becomes
    // "group[0][1]". getDomElementForSubId swaps the word back.
    return start < 0 ? null : `group${subId.slice(start)}`;
  }

  // From names to elements

  override getDomElementForSubId(subId: string): Element | null {
    if (subId === Automation.TOOLTIP_SUBID) return super.getDomElementForSubId(subId);
    if (subId === PIE_CENTER) return this._component.pieCenterDiv;
    if (subId === PLOT_AREA) return this._component.getPlotArea()?.getElem() ?? null;
    if (subId.startsWith('group[')) {
      const itemSubId = subId.replace('group', 'item');
      return this._component.xAxis?.getAutomation().getDomElementForSubId(itemSubId) ?? null;
    }
    const legendAutomation = this.#legend?.getAutomation();
    if (subId.startsWith('series[')) {
      return legendAutomation?.getDomElementForSubId(this._convertToLegendSubId(subId)) ?? null;
    }
    if (subId.startsWith('dataItem[')) return this.#getItemElement(subId);
    // The captured rest keeps later colons, where a plain split would cut it:
    // "legend:section[0]:item[1]" gives "legend" and "section[0]:item[1]". Without a colon the
    // part is empty.
    const [owner, part = ''] = subId.split(/:(.*)/);
    if (owner === 'legend') return legendAutomation?.getDomElementForSubId(part) ?? null;
    const axisName = AXES.find((name) => name === owner);
    return axisName ? this.#getAxisPart(axisName, part) : null;
  }

  /** The item of the legend that stands for a series. */
  _convertToLegendSubId(subId: string): string {
    const [index] = readIndexes(subId);
    const series = this.#options.series?.[index];
    const indices =
      series && this.#legend && LumoLegendAutomation.getIndicesFromSeries(series, this.#legend.getOptions());
    return `section${indices}`;
  }

  #getItemElement(subId: string): Element | null {
    const [series, group] = readIndexes(subId);
    // For a pie only the first index counts. The slice is looked up by its series index, not by
    // its place in the list.
    if (isPie(this._component)) {
      const slices = this._component.pieChart?.__getSlices() ?? [];
      return (
        slices
          .find((slice) => slice.getSeriesIndex() === series)
          ?.getDisplayables()[0]
          ?.getElem() ?? null
      );
    }
    return this._getChartObjPeer(series, group)?.getDisplayables()[0]?.getElem() ?? null;
  }

  #getAxisPart(axisName: AxisName, part: string): Element | null {
    if (part === 'title') return this.#getAxis(axisName)?.getAutomation().getDomElementForSubId(part) ?? null;
    const [index] = readIndexes(part);
    // Axis and index must both match, as each axis can have a reference object with the same
    // index.
    const isWanted = (peer: LogicalObject): peer is LumoChartRefObjPeer =>
      peer instanceof LumoChartRefObjPeer && peer.getAxisType() === axisName && peer.getIndex() === index;
    return this._component.getObjects().find(isWanted)?.getDisplayables()[0]?.getElem() ?? null;
  }

  #getAxis(name: AxisName): LumoChartAxis | null {
    return this._component[name];
  }

  // What tests are told

  /** @param seriesIndex also as text, as names of parts have it */
  _getChartObjPeer(seriesIndex: number | string, itemIndex: number | string): LumoChartObjPeer | null {
    return this._component.getObject(Number(seriesIndex), Number(itemIndex));
  }

  /** @param group the keys that lead to the group */
  _getChartObjPeerFromId(
    series: unknown,
    group: readonly unknown[],
    itemIndex?: number | null,
  ): LumoChartObjPeer | null {
    // A key that is a list is compared with the whole path; a plain string fits only a path of
    // one, so "Q1" matches ["Q1"] but not ["2020", "Q1"]. Keys of other types match nothing.
    const isGroup = (key: unknown) =>
      Array.isArray(key)
        ? ArrayUtils.equals(key, group)
        : typeof key === 'string' && group.length === 1 && group[0] === key;
    // The series is compared by identity, without conversion. Leaving out itemIndex accepts any
    // nested item, and the first peer that fits is returned.
    const isWanted = (peer: LumoChartObjPeer) =>
      peer.getSeries() === series &&
      isGroup(peer.getGroup()) &&
      (itemIndex == null || peer.getNestedDataItemIndex() === itemIndex);
    return this._component.getChartObjPeers().find(isWanted) ?? null;
  }

  getLegend(): LegendRecord | null {
    const bounds = this.#legend?.__getBounds();
    if (!this.#legend || !bounds) return null;
    // Only the corner is converted from the legend's own coordinates to those of the stage; width
    // and height are taken as they are.
    const { x, y } = this.#legend.localToStage(bounds);
    const title = this.#legend.getOptions().title ?? null;
    return { bounds: { x, y, width: bounds.w, height: bounds.h }, title };
  }

  getDataItem(seriesIndex: number, itemIndex: number): DataItemRecord | null {
    return describeItem(this._component, seriesIndex, itemIndex);
  }
}
