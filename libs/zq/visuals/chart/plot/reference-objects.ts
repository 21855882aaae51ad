import type { Displayable, LogicalObject } from 'zqs/zqlumo-toolkit';
import type { Chart } from '../chart';
import { getRefObjTooltip } from '../interaction/tooltips';
import * as Types from '../model/chart-types';
import * as Data from '../model/data';
import type { RefObject, RefObjectItem } from '../model/options';

export type RefObjectAxis = 'xAxis' | 'yAxis' | 'y2Axis';
export type RefObjectLocation = 'front' | 'back';

/** Areas let the data behind them through. */
const DEFAULT_COLORS = { line: '#5a5a5a', area: 'rgba(90,90,90,0.15)' };

/** The reference object that hides and shows with a category. */
export function getRefObj(chart: Chart, category: unknown): RefObject | null {
  const belongs = (refObj: RefObject | null) => refObj && getRefObjCategories(refObj).includes(category);
  return Data.getRefObjs(chart).find(belongs) ?? null;
}

export function getId(refObj: RefObject): unknown {
  return refObj.id ?? null;
}

/** The object's own categories, or else its id, or else the text by which the legend knows it. */
export function getRefObjCategories({ categories, id, text, displayInLegend }: RefObject): unknown[] {
  const own = id ?? (displayInLegend === 'on' ? text : null);
  return categories ?? (own == null ? [] : [own]);
}

export function getType(refObj: RefObject): string {
  return refObj.type ?? 'line';
}

export function getLocation(refObj: RefObject): RefObjectLocation {
  return refObj.location === 'front' ? 'front' : 'back';
}

/** Where an area begins; null for one without a lower end. */
export function getLowVal(refObj: RefObject): unknown {
  return refObj.low ?? null;
}

export function getHighVal(refObj: RefObject): unknown {
  return refObj.high ?? null;
}

export function getColor(_chart: Chart, refObj: RefObject): string {
  return refObj.color || DEFAULT_COLORS[getType(refObj) === 'area' ? 'area' : 'line'];
}

/** Pixels, of a reference line. */
export function getLineWidth(refObj: RefObject): number {
  return refObj.lineWidth || 1;
}

/** Whether the object is shown: neither hidden itself nor in a hidden category. */
export function isObjRendered(chart: Chart, refObj?: RefObject | null): boolean {
  if (!refObj || refObj.visibility === 'hidden') return false;
  const hidden: readonly unknown[] = Data.getHiddenCategories(chart);
  return !getRefObjCategories(refObj).some((category) => hidden.includes(category));
}

/**
 * Where an item of a varying reference object stands on the x axis, as a value of that axis. Items without an own x
 * follow the groups.
 */
export function getXVal(
  chart: Chart,
  items: readonly (RefObjectItem | number | null)[],
  index: number,
): unknown {
  const item = items[index];
  const x = item !== null && typeof item === 'object' ? item.x : null;
  if (Types.hasGroupAxis(chart)) {
    const groupIndex = x == null ? index : Data.getGroupIdx(chart, x);
    return groupIndex < 0 ? x : groupIndex;
  }
  return x ?? (Types.hasTimeAxis(chart) ? Data.getGroupLabel(chart, index) : null);
}

/** What a drawn reference line or area stands for. */
export class LumoChartRefObjPeer implements LogicalObject {
  /** @param displayables the line or area itself, then what goes with it */
  constructor(
    private readonly chart: Chart,
    private readonly displayables: readonly Displayable[],
    private readonly refObj: RefObject,
    private readonly index: number,
    private readonly axisType: RefObjectAxis,
  ) {}

  getId(): unknown {
    return getId(this.refObj);
  }

  getRefObj(): RefObject {
    return this.refObj;
  }

  /** The place in the axis' list of reference objects. */
  getIndex(): number {
    return this.index;
  }

  getAxisType(): RefObjectAxis {
    return this.axisType;
  }

  getDisplayables(): readonly Displayable[] {
    return this.displayables;
  }

  getCategories(): unknown[] {
    return getRefObjCategories(this.refObj);
  }

  getDatatip(): ReturnType<typeof getRefObjTooltip> {
    return getRefObjTooltip(this.chart, this.refObj, this.axisType, this.index);
  }

  getDatatipColor(): string {
    return getColor(this.chart, this.refObj);
  }

  getAriaLabel(): string | null {
    const { shortDesc, text } = this.refObj;
    return (typeof shortDesc === 'string' && shortDesc) || text || null;
  }
}
