/*
 * Turns the toolkit's `NBox` into the custom element `zq-n-box`. The widget class creates the
 * component, tells the base class which CSS classes feed which options, and translates between
 * locators, the objects that name a part for a page, and the string ids of the toolkit. It asks
 * the component's automation for that, so without a component its lookups give null or a bare
 * fallback. The calls at the end register the widget and then the two elements; `zq-n-box-node`
 * has no behaviour and merely carries the properties of a node.
 */
import { __registerWidget, CustomElementBridge, type SubIdLocator } from 'zqs/zqcomponentcore';
import LumoAttributeUtils, { type RowContext, VISUAL_METHODS, type VisualMethods } from 'zqs/zqlumo-base';
import { ItemWidget } from 'zqs/zqlumo-itemwidget';
import type { ComponentCallback, Context } from 'zqs/zqlumo-toolkit';
import {
  toLocator,
  toSubId,
  ZQ_NBOX_DIALOG_CLOSE_BUTTON,
  ZQ_NBOX_OVERFLOW,
  ZQ_NBOX_TOOLTIP,
} from './n-box-locators';
import type { NBoxGroupContext, NBoxNodeContext } from './n-box-options';
import { NBOX_NODE_PROPERTIES, NBOX_PROPERTIES, type NBoxNodeProps, type NBoxProps } from './n-box-props';
import type { CellRecord, GroupKey, GroupNodeRecord, NodeRecord } from './n-box-records';
import { NBox, type NBoxOptions, type NBoxValue } from './zqnbox-toolkit';

export type { NBoxNodeProps, NBoxProps };

/** A cell, as tests see it. */
export interface NBoxCellRecord extends CellRecord {
  /** @param group its id, or the attributes that its nodes have in common */
  getGroupNode(group: GroupKey): GroupNodeRecord | null;
  /** @param index among the nodes that can be seen in the cell */
  getNode(index: number): NodeRecord | null;
}

interface NBoxMethods extends VisualMethods {
  /** What there is to know of the cell in a row and a column. */
  getCell(row: NBoxValue, column: NBoxValue): NBoxCellRecord | null;
  /** The part of the n-box that an element of the page belongs to. */
  getContextByNode(node: Node): SubIdLocator | null;
}

/** People can do nothing in particular with these. */
const PARTS_WITHOUT_CONTEXT = [ZQ_NBOX_TOOLTIP, ZQ_NBOX_DIALOG_CLOSE_BUTTON, ZQ_NBOX_OVERFLOW];

const BORDER_COLOR = 'border-color';

/**
 * The instance fields are marked `declare` because the base class owns them. A plain field could
 * be set to undefined after the base constructor has run.
 */
class ZqNBox extends ItemWidget {
  static override options: object = {};
  declare options: ItemWidget['options'] & Partial<NBoxOptions>;
  declare _component: NBox | null;

  override _CreateLumoComponent(context: Context, callback: ComponentCallback, callbackObj: unknown): NBox {
    return new NBox(context, callback, callbackObj);
  }

  /**
   * Adds to the classes of the base. The key `zq-lumobase zq-nbox` in the style map below counts
   * on this name.
   */
  override _GetComponentStyleClasses(): string[] {
    return [...super._GetComponentStyleClasses(), 'zq-nbox'];
  }

  /**
   * Maps CSS classes to the options that they fill: `zq-nbox-cell zq-minimized`, for example,
   * gives its background to `styleDefaults/cellDefaults/_minimizedStyle`. A class can feed several
   * options, as `zq-nbox-node` does with a list of three. Its radius is read from the top left
   * corner, which stands for all four. The base entries come first, so an entry with the same key
   * here would win.
   */
  override _GetChildStyleClasses() {
    const [cells, nodes] = ['styleDefaults/cellDefaults', 'styleDefaults/nodeDefaults'];
    return {
      ...super._GetChildStyleClasses(),
      'zq-lumobase zq-nbox': { path: 'styleDefaults/animationDuration', property: 'ANIM_DUR' },
      'zq-nbox-columns-title': { path: 'styleDefaults/columnsTitleStyle', property: 'TEXT' },
      'zq-nbox-rows-title': { path: 'styleDefaults/rowsTitleStyle', property: 'TEXT' },
      'zq-nbox-column-label': { path: 'styleDefaults/columnLabelStyle', property: 'TEXT' },
      'zq-nbox-row-label': { path: 'styleDefaults/rowLabelStyle', property: 'TEXT' },
      'zq-nbox-cell': { path: `${cells}/_style`, property: 'BACKGROUND' },
      'zq-nbox-cell zq-minimized': { path: `${cells}/_minimizedStyle`, property: 'BACKGROUND' },
      'zq-nbox-cell zq-maximized': { path: `${cells}/_maximizedStyle`, property: 'BACKGROUND' },
      'zq-nbox-cell-label': { path: `${cells}/labelStyle`, property: 'TEXT' },
      'zq-nbox-cell-label zq-minimized': { path: `${cells}/_labelMinimizedStyle`, property: 'TEXT' },
      'zq-nbox-cell-count': { path: `${cells}/countLabelStyle`, property: 'TEXT' },
      'zq-nbox-cell-body-count': { path: `${cells}/bodyCountLabelStyle`, property: 'TEXT' },
      'zq-nbox-cell zq-active-drop': { path: `${cells}/dropTargetStyle`, property: 'BACKGROUND' },
      'zq-nbox-node': [
        { path: `${nodes}/color`, property: 'background-color' },
        { path: `${nodes}/borderColor`, property: BORDER_COLOR },
        { path: `${nodes}/borderRadius`, property: 'border-top-left-radius' },
      ],
      'zq-nbox-node zq-hover': { path: `${nodes}/hoverColor`, property: BORDER_COLOR },
      'zq-nbox-node zq-selected': { path: `${nodes}/selectionColor`, property: BORDER_COLOR },
      'zq-nbox-node-label': { path: `${nodes}/labelStyle`, property: 'TEXT' },
      'zq-nbox-node-secondary-label': { path: `${nodes}/secondaryLabelStyle`, property: 'TEXT' },
      'zq-nbox-other-group': { path: 'otherColor', property: 'background-color' },
      'zq-nbox-drawer': { path: 'styleDefaults/_drawerStyle', property: 'BACKGROUND' },
      'zq-nbox-drawer-label': { path: 'styleDefaults/_drawerLabelStyle', property: 'TEXT' },
      'zq-nbox-status': { path: '_statusMessageStyle', property: 'TEXT' },
    };
  }

  override _LoadResources(): void {
    this.options._resources = { close: 'zq-fwk-icon-close' };
  }

  /**
   * These names must stay in step with the registrations at the end: the element, the slot, and
   * the option `nodes` that both of them fill.
   */
  override _GetItemNames() {
    return { locator: 'nbox', element: 'zq-n-box-node', option: 'nodes', slot: 'nodeTemplate' };
  }

  getCell(row: NBoxValue, column: NBoxValue): NBoxCellRecord | null {
    const automation = this._component?.getAutomation();
    const cell = automation?.getCell(row, column);
    // There is nothing to tell before the component exists, or when no such cell is found.
    if (!automation || !cell) return null;
    return {
      ...cell,
      // The two functions keep the cell found by this call. After a change of data, callers should
      // ask for the cell again.
      getGroupNode: (group) => automation.getCellGroupNode(cell, group),
      getNode: (index) => automation.getCellNode(cell, index),
    };
  }

  /**
   * A node of the n-box gives, for example, `{ subId: 'zq-nbox-node', id: 7 }`. Elements that
   * belong to no part give null, and so do the parts in the list above.
   */
  getContextByNode(node: Node): SubIdLocator | null {
    const locator = this.getSubIdByNode(node);
    return locator && !PARTS_WITHOUT_CONTEXT.includes(locator.subId) ? locator : null;
  }

  /**
   * Without a component the row, column or id in the locator cannot be resolved, and the bare
   * `subId` is what remains.
   */
  override _ConvertLocatorToSubId(locator: SubIdLocator): string {
    const automation = this._component?.getAutomation();
    return automation ? toSubId(locator, automation) : locator.subId;
  }

  /**
   * The way back from `_ConvertLocatorToSubId`. Without a component it yields an empty object, not
   * null, so callers can still read from it.
   */
  override _ConvertSubIdToLocator(subId: string): Partial<SubIdLocator> {
    const automation = this._component?.getAutomation();
    return automation ? toLocator(subId, automation) : {};
  }
}

// The last part of this name is what `_WIDGET_NAME` refers to below, so the two have to change
// together.
__registerWidget('zq.zqNBox', ItemWidget, ZqNBox);

declare global {
  interface TorvikComponents {
    'zq-n-box': { props: NBoxProps; methods: NBoxMethods };
    /** A node: in an n-box, or in its template "nodeTemplate" for each row. */
    'zq-n-box-node': { props: NBoxNodeProps };
  }
}

const { shapeParseFunction } = LumoAttributeUtils;

// New public methods of the widget have to be listed here as well as in `NBoxMethods`. The empty
// objects under `data` only carry types. The parser is told which attributes hold shapes, by their
// full dashed paths.
CustomElementBridge.register('zq-n-box', {
  metadata: {
    properties: NBOX_PROPERTIES,
    methods: { ...VISUAL_METHODS, getCell: {}, getContextByNode: {} },
    slots: {
      /** Makes a node of each row: it holds a `zq-n-box-node`. */
      nodeTemplate: { data: {} as RowContext },
      /** Makes what the tips of nodes and groups show. */
      tooltipTemplate: { data: {} as NBoxNodeContext | NBoxGroupContext },
      contextMenu: {},
    },
    extension: { _WIDGET_NAME: 'zqNBox', _TRACK_CHILDREN: 'immediate' },
  },
  parseFunction: shapeParseFunction({
    'style-defaults.node-defaults.icon-defaults.shape': true,
    'style-defaults.node-defaults.indicator-icon-defaults.shape': true,
  }),
});

// The paths of the shapes start at the node itself here, as in `icon.shape="star"`, and not at the
// defaults for all nodes.
CustomElementBridge.register('zq-n-box-node', {
  metadata: {
    properties: NBOX_NODE_PROPERTIES,
    // Only its properties are read.
    extension: { _CONSTRUCTOR: class {} },
  },
  parseFunction: shapeParseFunction({ 'icon.shape': true, 'indicator-icon.shape': true }),
});
