import { __registerWidget, type Action, CustomElementBridge } from 'zqs/zqcomponentcore';
import type { PageData } from 'zqs/zqcore-base';
import type { DataProvider } from 'zqs/zqdataprovider';
import LumoAttributeUtils, {
  type RowContext,
  VISUAL_METHODS,
  type VisualEvent,
  type VisualMethods,
} from 'zqs/zqlumo-base';
import { ITEM_VISUAL_PROPERTIES, type ItemVisualProps, ItemWidget } from 'zqs/zqlumo-itemwidget';
import type { ComponentCallback, Context } from 'zqs/zqlumo-toolkit';
import {
  type LayoutOrigin,
  PictoChart,
  type PictoChartOptions,
  type PictoContext,
  type PictoItem,
} from './zqpictochart-toolkit';

/**
 * The grid fills the element. Where a style gives the element no height, it takes the height that the shapes need; with
 * `display: inline-block`, the width too.
 */
export interface PictoChartProps extends ItemVisualProps {
  /** The items, in the order in which they fill the grid. */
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
  /** Default: as many as there is room for. */
  rowCount?: number;
  /** Of a cell, in pixels. Default: as large as there is room for, or 32 where the element has no height. */
  columnWidth?: number;
  /** The height of a cell in pixels. Default: as `columnWidth`. */
  rowHeight?: number;
  /** Milliseconds for which the pointer rests before the first item stands out. Default: 200. */
  hoverBehaviorDelay?: number;
  /** Whether items lead to more. Items can say so themselves. Default: "off". */
  drilling?: 'on' | 'off';
  /** Milliseconds. Default: what the theme says. */
  animationDuration?: number;
  /** Makes the content of an item's tip. The template "tooltipTemplate" can do so too. Default: name and count. */
  tooltip?: {
    renderer?: ((context: PictoContext) => { insert?: Element | string; preventDefault?: boolean }) | null;
  };
  /** The user asks for what lies behind an item. Raises "zqDrill". */
  onZqDrill?: Action<{ id: PageData }>;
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
  /** Default: what the theme says. */
  color?: string;
  /** How many columns of the grid each shape takes. Default: 1. */
  columnSpan?: number;
  /** How many rows of the grid each shape takes. Default: 1. */
  rowSpan?: number;
  /** By these the item is hidden and highlighted. Default: its id. */
  categories?: string[];
  /** Whether there is more to see of the item. Default: "inherit", which is what the chart says. */
  drilling?: 'on' | 'off' | 'inherit';
  /** What screen readers and the tip say in place of name and count. */
  shortDesc?: string | ((context: PictoContext) => string);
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
    /** Shows numbers by so many shapes. */
    'zq-picto-chart': { props: PictoChartProps; methods: VisualMethods };
    /** An item: in a picto chart, or in its template "itemTemplate" for each row. */
    'zq-picto-chart-item': { props: PictoChartItemProps };
  }
}

CustomElementBridge.register('zq-picto-chart', {
  metadata: {
    properties: {
      ...ITEM_VISUAL_PROPERTIES,
      items: { type: 'Array<object>' },
      data: { type: 'object' },
      layout: { type: 'string', enumValues: ['horizontal', 'vertical'] },
      layoutOrigin: { type: 'string', enumValues: ['topStart', 'topEnd', 'bottomStart', 'bottomEnd'] },
      columnCount: { type: 'number' },
      rowCount: { type: 'number' },
      columnWidth: { type: 'number' },
      rowHeight: { type: 'number' },
      hoverBehaviorDelay: { type: 'number' },
      drilling: { type: 'string', enumValues: ['on', 'off'] },
      animationDuration: { type: 'number' },
      tooltip: { type: 'object', properties: { renderer: { type: 'function' } } },
    },
    events: { zqDrill: {} },
    methods: VISUAL_METHODS,
    slots: {
      /** Makes an item of each row: it holds a `zq-picto-chart-item`. */
      itemTemplate: { data: {} as RowContext },
      /** Makes what tips show. */
      tooltipTemplate: { data: {} as PictoContext },
      contextMenu: {},
    },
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
