import type { MetadataOf, PropertyChanged } from 'zqs/zqcomponentcore';
import type { DataProvider } from 'zqs/zqdataprovider';
import { ITEM_VISUAL_PROPERTIES, type ItemVisualProps } from 'zqs/zqlumo-itemwidget';
import type {
  GroupBehavior,
  NBoxAxisItem,
  NBoxCellItem,
  NBoxCountContext,
  NBoxDndOptions,
  NBoxGroupContext,
  NBoxMarker,
  NBoxNode,
  NBoxNodeContext,
  NBoxStyle,
  NBoxValue,
} from './n-box-options';

export interface NBoxProps extends ItemVisualProps {
  /** The rows, from top to bottom. */
  rows?: NBoxAxisItem[];
  /** The columns, in the direction of reading. */
  columns?: NBoxAxisItem[];
  /** What the rows mean together. */
  rowsTitle?: string;
  columnsTitle?: string;
  /** What there is to say of single cells, which name their row and column. */
  cells?: NBoxCellItem[];
  /** The nodes, which name their row and column. */
  nodes?: NBoxNode[];
  /**
   * Gives the nodes, in place of `nodes`. The template "nodeTemplate" says what becomes of a row; without it, rows are
   * taken as they are. Nodes may also stand in the element as `zq-n-box-node`.
   */
  data?: DataProvider;
  /** "counts" shows in each cell how many nodes it has, and not the nodes. Default: "auto". */
  cellContent?: 'auto' | 'counts';
  /** Writes the count of a cell. Default: the number of its nodes. */
  countLabel?: ((context: NBoxCountContext) => string | null | undefined) | null;
  /** The `id` of the row that gets most of the room. With a column, it is the room of one cell. */
  maximizedRow?: NBoxValue | null;
  onMaximizedRowChanged?: PropertyChanged<NBoxValue | null>;
  maximizedColumn?: NBoxValue | null;
  onMaximizedColumnChanged?: PropertyChanged<NBoxValue | null>;
  /**
   * Draws groups in place of single nodes, those of each cell or of all cells together. A click on a group lists its
   * nodes; where nodes can be selected, a double click does. Default: "none".
   */
  groupBehavior?: GroupBehavior;
  /**
   * The properties that the nodes of a group have in common, unless they name it by `groupCategory`. Default: "color" and
   * "indicatorColor".
   */
  groupAttributes?: string[];
  /** Groups with a smaller part of all nodes become one, from 0 to 1. Default: 0. */
  otherThreshold?: number;
  /** Of that group. */
  otherColor?: string;
  /** The looks of all. */
  styleDefaults?: {
    /** Milliseconds. */
    animationDuration?: number;
    /** Milliseconds for which the pointer rests before the first node stands out. Default: 200. */
    hoverBehaviorDelay?: number;
    rowLabelStyle?: NBoxStyle;
    columnLabelStyle?: NBoxStyle;
    rowsTitleStyle?: NBoxStyle;
    columnsTitleStyle?: NBoxStyle;
    cellDefaults?: Pick<
      NBoxCellItem,
      'labelHalign' | 'labelStyle' | 'svgStyle' | 'minimizedSvgStyle' | 'maximizedSvgStyle'
    >;
    nodeDefaults?: {
      color?: string;
      indicatorColor?: string;
      labelStyle?: NBoxStyle;
      secondaryLabelStyle?: NBoxStyle;
      /** For nodes whose `icon` says less. Default: the shape "human". */
      iconDefaults?: Omit<NBoxMarker, 'source'>;
      /** For nodes whose `indicatorIcon` says less. Default: the shape "circle". */
      indicatorIconDefaults?: Omit<NBoxMarker, 'source'>;
    };
  };
  /**
   * Makes the content of the tip of a node or a group. The template "tooltipTemplate" can do so too. Default: the
   * `shortDesc` of a node, and the label and the size of a group.
   */
  tooltip?: {
    renderer?:
      | ((context: NBoxNodeContext | NBoxGroupContext) => {
          insert?: Element | string;
          preventDefault?: boolean;
        })
      | null;
  };
  /** What can be dragged out, and dropped on cells. */
  dnd?: NBoxDndOptions;
  /** When a finger begins to act on nodes, and no longer scrolls the page. Default: "auto". */
  touchResponse?: 'touchStart' | 'auto';
}

export interface NBoxNodeProps {
  /** The `id` of the row that the node belongs to. */
  row?: NBoxValue;
  column?: NBoxValue;
  label?: string;
  /** Below the label. */
  secondaryLabel?: string;
  /** By these the node is hidden and highlighted. */
  categories?: string[];
  /** The name of the node's group, where nodes are drawn in groups. */
  groupCategory?: string;
  color?: string;
  /** Of the strip before the icon. */
  indicatorColor?: string;
  /** A symbol, or a picture by its address `source`. */
  icon?: NBoxMarker;
  /** The same in the strip. */
  indicatorIcon?: NBoxMarker;
  /** What screen readers say instead of the labels, and the tip shows. */
  shortDesc?: string | ((context: NBoxNodeContext) => string);
}

const TEXT = { type: 'string' } as const;
const STYLE = { type: 'object|string' } as const;
const MARKER = { type: 'object', properties: { shape: TEXT, color: TEXT, source: TEXT } } as const;
const MARKER_DEFAULTS = { type: 'object', properties: { shape: TEXT, color: TEXT } } as const;
const RECORD = { type: 'object' } as const;

export const NBOX_PROPERTIES: MetadataOf<NBoxProps>['properties'] = {
  ...ITEM_VISUAL_PROPERTIES,
  rows: { type: 'Array<object>' },
  columns: { type: 'Array<object>' },
  rowsTitle: TEXT,
  columnsTitle: TEXT,
  cells: { type: 'Array<object>' },
  nodes: { type: 'Array<object>' },
  data: RECORD,
  cellContent: { type: 'string', enumValues: ['auto', 'counts'] },
  countLabel: { type: 'function' },
  maximizedRow: { type: 'string|number', writeback: true },
  maximizedColumn: { type: 'string|number', writeback: true },
  groupBehavior: { type: 'string', enumValues: ['withinCell', 'acrossCells', 'none'] },
  groupAttributes: { type: 'Array<string>' },
  otherThreshold: { type: 'number' },
  otherColor: TEXT,
  styleDefaults: {
    type: 'object',
    properties: {
      animationDuration: { type: 'number' },
      hoverBehaviorDelay: { type: 'number' },
      rowLabelStyle: STYLE,
      columnLabelStyle: STYLE,
      rowsTitleStyle: STYLE,
      columnsTitleStyle: STYLE,
      cellDefaults: {
        type: 'object',
        properties: {
          labelHalign: { type: 'string', enumValues: ['start', 'center', 'end'] },
          labelStyle: STYLE,
          svgStyle: STYLE,
          minimizedSvgStyle: STYLE,
          maximizedSvgStyle: STYLE,
        },
      },
      nodeDefaults: {
        type: 'object',
        properties: {
          color: TEXT,
          indicatorColor: TEXT,
          labelStyle: STYLE,
          secondaryLabelStyle: STYLE,
          iconDefaults: MARKER_DEFAULTS,
          indicatorIconDefaults: MARKER_DEFAULTS,
        },
      },
    },
  },
  tooltip: { type: 'object', properties: { renderer: { type: 'function' } } },
  dnd: { type: 'object', properties: { drag: RECORD, drop: RECORD } },
  touchResponse: { type: 'string', enumValues: ['touchStart', 'auto'] },
};

export const NBOX_NODE_PROPERTIES: MetadataOf<NBoxNodeProps>['properties'] = {
  row: { type: 'string|number' },
  column: { type: 'string|number' },
  label: TEXT,
  secondaryLabel: TEXT,
  categories: { type: 'Array<string>' },
  groupCategory: TEXT,
  color: TEXT,
  indicatorColor: TEXT,
  icon: MARKER,
  indicatorIcon: MARKER,
  shortDesc: { type: 'string|function' },
};
