import type { ItemOptions } from 'zqs/zqlumo-items';
import type { CSSStyle, DragSourceOptions, ShortDesc, TipDataContext, TipRenderer } from 'zqs/zqlumo-toolkit';

/** What identifies a row or a column. Those of cells and nodes are compared as texts, so "2" is 2. */
export type NBoxValue = string | number;

/** Properties by the names that scripts have for them, or an inline style. */
export type NBoxStyle = object | string;

/** A row or a column. */
export interface NBoxAxisItem {
  /** By this cells and nodes name it. */
  id: NBoxValue;
  /** Default: nothing stands beside it. */
  label?: string | null;
  labelStyle?: NBoxStyle | null;
}

/** The state that a cell is drawn in. */
export type CellState = 'normal' | 'minimized' | 'maximized';

/** The looks of a cell by its state. The names with "svg" go first. */
interface CellLooks {
  style?: NBoxStyle | null;
  svgStyle?: NBoxStyle | null;
  minimizedStyle?: NBoxStyle | null;
  minimizedSvgStyle?: NBoxStyle | null;
  maximizedStyle?: NBoxStyle | null;
  maximizedSvgStyle?: NBoxStyle | null;
}

export interface NBoxCellItem extends CellLooks {
  /** The `id` of the row that the cell is in. */
  row: NBoxValue;
  column: NBoxValue;
  /** Stands above the nodes. */
  label?: string | null;
  /** Default: "start". */
  labelHalign?: 'start' | 'center' | 'end' | null;
  labelStyle?: NBoxStyle | null;
  /** What screen readers say in place of the labels of the cell, its row and its column. */
  shortDesc?: string | null;
  /** In place of the number of nodes. */
  countLabel?: string | null;
  /** Style classes for the ground, by the state of the cell as the styles are. */
  className?: string | null;
  svgClassName?: string | null;
  minimizedClassName?: string | null;
  minimizedSvgClassName?: string | null;
  maximizedClassName?: string | null;
  maximizedSvgClassName?: string | null;
}

export interface NBoxMarker {
  /** The name of a shape, or the path data of one. */
  shape?: string | null;
  color?: string | null;
  /** The address of a picture, which takes the place of the shape. */
  source?: string | null;
}

export interface NBoxNode {
  /** Default: the place in the list. */
  id?: unknown;
  row: NBoxValue;
  column: NBoxValue;
  label?: string | null;
  secondaryLabel?: string | null;
  categories?: string[] | null;
  /** Names the group of the node. Otherwise the group attributes decide. */
  groupCategory?: string | null;
  color?: string | null;
  indicatorColor?: string | null;
  icon?: NBoxMarker | null;
  indicatorIcon?: NBoxMarker | null;
  shortDesc?: ShortDesc<NBoxNodeContext>;
}

/** What functions of the application are told of a node. */
export interface NBoxNodeContext extends TipDataContext {
  id: unknown;
  label?: string | null;
  secondaryLabel?: string | null;
  row: NBoxValue;
  column: NBoxValue;
  color: string | null;
  indicatorColor: string | null;
}

/** What they are told of a group. */
export interface NBoxGroupContext extends TipDataContext {
  id: string;
  color: string | null;
  indicatorColor: string | null;
  /** The number of nodes. */
  size: number;
  /** Of the cell that the group is in, unless it reaches across cells. */
  row?: NBoxValue;
  column?: NBoxValue;
}

/** What they are told of a cell whose nodes are counted. */
export interface NBoxCountContext {
  row: NBoxValue;
  column: NBoxValue;
  nodeCount: number;
  highlightedNodeCount: number;
  /** Of all cells. */
  totalNodeCount: number;
}

export type GroupBehavior = 'withinCell' | 'acrossCells' | 'none';

export interface NBoxStyleDefaults {
  /** Milliseconds, or a time as styles have it. */
  animationDuration: number | string;
  hoverBehaviorDelay: number | string;
  columnLabelStyle: CSSStyle;
  rowLabelStyle: CSSStyle;
  columnsTitleStyle: CSSStyle;
  rowsTitleStyle: CSSStyle;
  cellDefaults: CellLooks & {
    labelHalign: string;
    labelStyle: CSSStyle;
    /** Of the counts that stand in place of nodes. */
    bodyCountLabelStyle: CSSStyle;
    countLabelStyle: CSSStyle;
    dropTargetStyle: CSSStyle;
    _style: CSSStyle;
    _minimizedStyle: CSSStyle;
    _maximizedStyle: CSSStyle;
    _labelMinimizedStyle: CSSStyle;
  };
  nodeDefaults: {
    color: string;
    indicatorColor: string;
    labelStyle: CSSStyle;
    secondaryLabelStyle: CSSStyle;
    iconDefaults: NBoxMarker;
    indicatorIconDefaults: NBoxMarker;
    borderRadius: number | string;
    /** Of nodes without a colour of their own. */
    borderColor: string;
    hoverColor: string;
    selectionColor: string;
  };
  _drawerStyle: CSSStyle;
  _drawerLabelStyle: CSSStyle;
}

/** The application's part in a drag over a cell. */
export interface NBoxDropTarget {
  /** The kinds of data that can be dropped. */
  dataTypes?: string | string[];
  dragEnter?: Function;
  dragOver?: Function;
  dragLeave?: Function;
  /** Gets the event and the `row` and `column` of the cell. */
  drop?: Function;
}

export interface NBoxDndOptions {
  /** A drag carries what can be said of the nodes as JSON, under each of the types. */
  drag?: { nodes?: DragSourceOptions };
  drop?: { cells?: NBoxDropTarget };
}

export interface NBoxOptions extends ItemOptions {
  rows?: NBoxAxisItem[] | null;
  columns?: NBoxAxisItem[] | null;
  rowsTitle?: string | null;
  columnsTitle?: string | null;
  cells?: NBoxCellItem[] | null;
  nodes?: NBoxNode[] | null;
  /** "counts" shows how many nodes there are in a cell, and not the nodes. */
  cellContent: 'auto' | 'counts';
  countLabel?: ((context: NBoxCountContext) => string | null | undefined) | null;
  maximizedRow?: NBoxValue | null;
  maximizedColumn?: NBoxValue | null;
  groupBehavior: GroupBehavior;
  /** The attributes of nodes that groups have in common. */
  groupAttributes?: string[] | null;
  /** The part of all nodes that a group must have to stand by itself. */
  otherThreshold: number;
  otherColor: string;
  tooltip?: { renderer?: TipRenderer<NBoxNodeContext | NBoxGroupContext> | null } | null;
  dnd?: NBoxDndOptions | null;
  /** The group whose nodes are listed. */
  _drawer?: { id: string } | null;
  /** What people read in place of the values by which nodes were grouped. */
  _groupLabels?: Record<string, string> | null;
  _resources?: { close?: string };
  _statusMessageStyle: CSSStyle;
  /** Pixels between cells. */
  _gridGap: number | string;
  styleDefaults: NBoxStyleDefaults;
}
