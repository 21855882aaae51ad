import {
  __registerWidget,
  type Action,
  CustomElementBridge,
  type PropertyChanged,
  type SubIdLocator,
} from 'zqs/zqcomponentcore';
import type { DataProvider } from 'zqs/zqdataprovider';
import LumoAttributeUtils, { type VisualEvent } from 'zqs/zqlumo-base';
import { ItemWidget } from 'zqs/zqlumo-itemwidget';
import type { ComponentCallback, Context } from 'zqs/zqlumo-toolkit';
import {
  type LayoutOrigin,
  PictoChart,
  type PictoChartOptions,
  type PictoContext,
  type PictoItem,
} from './zqpictochart-toolkit';

type Animation = 'auto' | 'alphaFade' | 'zoom' | 'none';

/**
 * The grid fills the element. Where a style gives the element no height, it takes the height that the shapes need; with
 * `display: inline-block`, the width too.
 */
export interface PictoChartProps {
  items?: PictoItem[];
  /**
   * Gives the items, in place of `items`. The template "itemTemplate" says what becomes of a row; without it, rows are
   * taken as they are. Items may also stand in the element as `zq-picto-chart-item`.
   */
  data?: DataProvider;
  /** Whether the grid is filled row by row or column by column. Default: "horizontal". */
  layout?: 'horizontal' | 'vertical';
  /** The corner from which the grid is filled. Default: "topStart". */
  layoutOrigin?: LayoutOrigin;
  /** Default: as many as there is room for. */
  columnCount?: number;
  rowCount?: number;
  /** Of a cell, in pixels. Default: as large as there is room for, or 32 where the element has no height. */
  columnWidth?: number;
  rowHeight?: number;
  /** The ids of the selected items. With a data provider these are the keys of their rows. */
  selection?: unknown[];
  onSelectionChanged?: PropertyChanged<unknown[]>;
  /** How many items can be selected. Default: "none". */
  selectionMode?: 'single' | 'multiple' | 'none';
  /** The categories whose items are hidden. */
  hiddenCategories?: string[];
  onHiddenCategoriesChanged?: PropertyChanged<string[]>;
  /** "dim" lets the items stand out that share the categories of the one under the pointer. Default: "none". */
  hoverBehavior?: 'dim' | 'none';
  /** Milliseconds for which the pointer rests before the first item stands out. Default: 200. */
  hoverBehaviorDelay?: number;
  /** The categories whose items stand out. */
  highlightedCategories?: string[];
  onHighlightedCategoriesChanged?: PropertyChanged<string[]>;
  /** Whether an item stands out by any of the highlighted categories, or only when it has all. Default: "all". */
  highlightMatch?: 'any' | 'all';
  /** Whether items lead to more. Items can say so themselves. Default: "off". */
  drilling?: 'on' | 'off';
  /** How the first items appear. "auto" lets each fade in. Default: "none". */
  animationOnDisplay?: Animation;
  /** How other items take their place. "auto" moves the shapes that stay. Default: "none". */
  animationOnDataChange?: Animation;
  /** Milliseconds. Default: what the theme says. */
  animationDuration?: number;
  /** Makes the content of an item's tip. The template "tooltipTemplate" can do so too. Default: name and count. */
  tooltip?: {
    renderer?: ((context: PictoContext) => { insert?: Element | string; preventDefault?: boolean }) | null;
  };
  /** "off" for a drawing that keeps its size when the element has another one. Default: "on". */
  trackResize?: 'on' | 'off';
  /** The user asks for what lies behind an item. Raises "zqDrill". */
  onZqDrill?: Action<{ id: unknown }>;
}

export interface PictoChartItemProps {
  /** What screen readers and the tip say. */
  name?: string;
  /** How many shapes there are. Of the last one a part may be drawn. Default: 1. */
  count?: number;
  /** A shape by its name, the path of one, or "none" for an empty place. Default: "rectangle". */
  shape?: string;
  /** The address of a picture in place of the shape. */
  source?: string;
  color?: string;
  /** How many columns of the grid each shape takes. Default: 1. */
  columnSpan?: number;
  rowSpan?: number;
  /** By these the item is hidden and highlighted. Default: its id. */
  categories?: string[];
  /** Whether there is more to see of the item. Default: "inherit", which is what the chart says. */
  drilling?: 'on' | 'off' | 'inherit';
  /** What screen readers and the tip say in place of name and count. */
  shortDesc?: string | ((context: PictoContext) => string);
}

interface PictoChartMethods {
  refresh(): void;
  whenReady(): Promise<boolean>;
  getNodeBySubId(locator: SubIdLocator): Element | null;
  getSubIdByNode(node: Node): SubIdLocator | null;
}

class ZqPictoChart extends ItemWidget {
  static override options: object = {};
  declare options: ItemWidget['options'] & Partial<PictoChartOptions>;

  override _CreateLumoComponent(
    context: Context,
    callback: ComponentCallback,
    callbackObj: unknown,
  ): PictoChart {
    return new PictoChart(context, callback, callbackObj);
  }

  override _GetComponentStyleClasses(): string[] {
    return [...super._GetComponentStyleClasses(), 'zq-pictochart'];
  }

  override _GetChildStyleClasses() {
    return {
      ...super._GetChildStyleClasses(),
      'zq-pictochart-item': { path: '_defaultColor', property: 'background-color' },
      'zq-lumobase zq-pictochart': { path: 'animationDuration', property: 'ANIM_DUR' },
      'zq-lumo-selectable-inner-shape': { path: '_innerColor', property: 'stroke' },
      'zq-lumo-selectable zq-selected': { path: '_outerColor', property: 'stroke' },
    };
  }

  override _GetComponentRendererOptions() {
    return [{ path: 'tooltip/renderer', slot: 'tooltipTemplate' }];
  }

  override _GetItemNames() {
    return { locator: 'pictochart', element: 'zq-picto-chart-item' };
  }

  /** The drawing must not count as room for itself. It is out of the way until all charts of a queue are measured. */
  override _prepareLook(): void {
    this._showDrawing(false);
  }

  override _renderQueued(): void {
    this._showDrawing(true);
    super._renderQueued();
  }

  override _getSize(): { width: number; height: number } {
    const isInQueue = this._context?.getSvgDocument().style.display === 'none';
    this._showDrawing(false);
    const size = super._getSize();
    if (!isInQueue) this._showDrawing(true);
    return size;
  }

  _showDrawing(isShown: boolean): void {
    this._context?.getSvgDocument().style.setProperty('display', isShown ? '' : 'none');
  }

  /** Later, since the element may get another size by that, which browsers don't report while they report one. */
  override _handleResize(): void {
    requestAnimationFrame(() => super._handleResize());
  }

  override _HandleEvent(event: VisualEvent): void {
    if (event.type === 'drill') this._trigger('drill', null, { id: event.id });
    else super._HandleEvent(event);
  }
}

__registerWidget('zq.zqPictoChart', ItemWidget, ZqPictoChart);

declare global {
  interface TorvikComponents {
    'zq-picto-chart': { props: PictoChartProps; methods: PictoChartMethods };
    /** An item: in a picto chart, or in its template "itemTemplate" for each row. */
    'zq-picto-chart-item': { props: PictoChartItemProps };
  }
}

const ANIMATIONS: Animation[] = ['auto', 'alphaFade', 'zoom', 'none'];

CustomElementBridge.register('zq-picto-chart', {
  metadata: {
    properties: {
      items: { type: 'Array<object>' },
      data: { type: 'object' },
      layout: { type: 'string', enumValues: ['horizontal', 'vertical'] },
      layoutOrigin: { type: 'string', enumValues: ['topStart', 'topEnd', 'bottomStart', 'bottomEnd'] },
      columnCount: { type: 'number' },
      rowCount: { type: 'number' },
      columnWidth: { type: 'number' },
      rowHeight: { type: 'number' },
      selection: { type: 'Array<any>', writeback: true },
      selectionMode: { type: 'string', enumValues: ['single', 'multiple', 'none'] },
      hiddenCategories: { type: 'Array<string>', writeback: true },
      hoverBehavior: { type: 'string', enumValues: ['dim', 'none'] },
      hoverBehaviorDelay: { type: 'number' },
      highlightedCategories: { type: 'Array<string>', writeback: true },
      highlightMatch: { type: 'string', enumValues: ['any', 'all'] },
      drilling: { type: 'string', enumValues: ['on', 'off'] },
      animationOnDisplay: { type: 'string', enumValues: ANIMATIONS },
      animationOnDataChange: { type: 'string', enumValues: ANIMATIONS },
      animationDuration: { type: 'number' },
      tooltip: { type: 'object', properties: { renderer: { type: 'function' } } },
      trackResize: { type: 'string', enumValues: ['on', 'off'] },
    },
    events: { zqDrill: {} },
    methods: { refresh: {}, whenReady: {}, getNodeBySubId: {}, getSubIdByNode: {} },
    slots: { itemTemplate: { data: {} }, tooltipTemplate: { data: {} }, contextMenu: {} },
    extension: { _WIDGET_NAME: 'zqPictoChart', _TRACK_CHILDREN: 'immediate' },
  },
});

CustomElementBridge.register('zq-picto-chart-item', {
  metadata: {
    properties: {
      name: { type: 'string' },
      count: { type: 'number' },
      shape: { type: 'string' },
      source: { type: 'string' },
      color: { type: 'string' },
      columnSpan: { type: 'number' },
      rowSpan: { type: 'number' },
      categories: { type: 'Array<string>' },
      drilling: { type: 'string', enumValues: ['on', 'off', 'inherit'] },
      shortDesc: { type: 'string|function' },
    },
    // Only its properties are read.
    extension: { _CONSTRUCTOR: class {} },
  },
  parseFunction: LumoAttributeUtils.shapeParseFunction(
    { shape: true },
    { ...LumoAttributeUtils._SHAPE_ENUMS, none: true },
  ),
});
