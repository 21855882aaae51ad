import type { PageData } from 'zqs/zqcore-base';
import type { DataProvider } from 'zqs/zqdataprovider';
import type { ItemOptions } from 'zqs/zqlumo-items';
import type { CSSStyle, ShortDesc, StyleSource, TipDataContext, TipRenderer } from 'zqs/zqlumo-toolkit';

/** What functions of the application that describe a node are told of it. */
export interface TreeNodeShortDescContext {
  id: PageData;
  label: string;
  /** The size of the node. */
  value: number | null;
  /** The record of the node, or the row that it was made of. */
  data: PageData;
  /** The row that the node comes from, if there is one. */
  itemData?: PageData;
}

/** What renderers of the application are told of a node. */
export interface TreeNodeDataContext extends TreeNodeShortDescContext, TipDataContext {
  color: string;
  /** The widget that draws the node. */
  component?: unknown;
}

export interface TreeNodeOptions {
  /** Default: the label. */
  id?: unknown;
  label?: string | null;
  /** The size of the node beside its siblings. What is no number above 0 takes no room. */
  value?: number | null;
  /** Default: "#000000". */
  color?: string | null;
  /** A pattern in the colour, such as "smallChecker". */
  pattern?: string | null;
  /** Of the label, by the names of style properties. */
  labelStyle?: StyleSource;
  /** "off" for a node that can't be selected. */
  selectable?: 'auto' | 'off' | null;
  /** What screen readers and the tip say. */
  shortDesc?: ShortDesc<TreeNodeShortDescContext>;
  /** The older name of `shortDesc`. */
  tooltip?: ShortDesc<TreeNodeShortDescContext>;
  /** Whether people can go into the node. Default: what the view says. */
  drilling?: 'on' | 'off' | 'inherit' | null;
  /** By these the node is hidden and highlighted. Default: its id and those of the nodes above it. */
  categories?: string[] | null;
  nodes?: readonly TreeNodeOptions[] | null;
  svgClassName?: string | null;
  svgStyle?: object | null;
  /** The row of a data provider. */
  _itemData?: unknown;
  /** Whether the record is nothing but the row. */
  _noTemplate?: boolean;
  /** Marks the record of the view's own that holds several on the top level. */
  bArtificialRoot?: boolean;
}

export interface TreeViewOptions extends ItemOptions {
  nodes?: readonly TreeNodeOptions[] | null;
  data?: DataProvider | null;
  /** The node that people have gone into; null shows the whole tree. */
  rootNode?: unknown;
  /** How many levels are drawn. */
  displayLevels: number;
  drilling: 'on' | 'off';
  /** Milliseconds, or a time as styles have it. */
  animationDuration: number | string;
  hoverBehaviorDelay: number | string;
  emptyText?: string | null;
  /** What the sizes and the colours of nodes stand for. */
  sizeLabel?: string | null;
  colorLabel?: string | null;
  tooltip?: { renderer?: TipRenderer<TreeNodeDataContext> | null } | null;
  nodeDefaults: {
    labelStyle: CSSStyle;
    hoverColor: string;
    selectedInnerColor: string;
    selectedOuterColor: string;
  };
  styleDefaults: {
    _attributeTypeTextStyle: CSSStyle;
    _attributeValueTextStyle: CSSStyle;
    _drillTextStyle: CSSStyle;
    _currentTextStyle: CSSStyle;
    _dropSiteFillColor: string;
    _dropSiteOpacity: number;
    _dropSiteBorderColor: string;
  };
  _statusMessageStyle: CSSStyle;
  /** The classes of icons, by what their buttons do. */
  _resources?: Record<string, string> | null;
  _widgetConstructor?: unknown;
}

/** By this the selection knows a node. */
export function getNodeId({ id, label }: TreeNodeOptions): unknown {
  return (id === '' ? null : id) ?? label ?? undefined;
}

/** Sizes are areas, so they count only above 0. */
export function toSize(value: unknown): number {
  return typeof value === 'number' && Number.isFinite(value) && value > 0 ? value : 0;
}
