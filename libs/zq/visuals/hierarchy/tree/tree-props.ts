import type { Action, CancelableAction, MetadataOf, PropertyChanged } from 'zqs/zqcomponentcore';
import type { PageData } from 'zqs/zqcore-base';
import type { DataProvider } from 'zqs/zqdataprovider';
import { ITEM_VISUAL_PROPERTIES, type ItemVisualProps } from 'zqs/zqlumo-itemwidget';
import type { DragSourceOptions, DropTargetOptions } from 'zqs/zqlumo-toolkit';
import type { NodeContentContext } from './node-contents';
import type { TreeNodeDataContext, TreeNodeShortDescContext } from './tree-options';

/** What is told of a node that people go into. */
export interface DrillDetail {
  /** Null for the whole tree. */
  id: PageData;
  /** The record of the node, or its row. */
  data: PageData;
  /** The row that it comes from, if there is one. */
  itemData?: PageData;
}

type Renderer<C> = (context: C) => { insert?: Element | string; preventDefault?: boolean };

/** A node in a list: what its element could say too, with the nodes below it. */
type NodeRecord<P> = P & {
  /** By this the node is selected and gone into. Default: the label. */
  id?: unknown;
  nodes?: NodeRecord<P>[];
};

/** What pages can say of every tree. Its nodes have the props `P`. */
export interface TreeViewProps<P extends TreeNodeProps = TreeNodeProps> extends ItemVisualProps {
  /** The nodes of the top level, each with those below it in its own `nodes`. */
  nodes?: NodeRecord<P>[];
  /**
   * Gives the nodes, in place of `nodes`. The template "nodeTemplate" says what becomes of a row; without it, rows are
   * taken as they are. Nodes may also stand in the element, one inside the other.
   */
  data?: DataProvider;
  /** The node that people have gone into, or null. */
  rootNode?: unknown;
  onRootNodeChanged?: PropertyChanged<unknown>;
  /** Whether people can go into nodes. Nodes can say so themselves. Default: "off". */
  drilling?: 'on' | 'off';
  /** How many levels are drawn. Default: all. */
  displayLevels?: number;
  /** What the sizes of nodes stand for, such as "Costs". */
  sizeLabel?: string;
  /** What their colours stand for. */
  colorLabel?: string;
  /** What stands there without nodes. Default: a text in the user's language. */
  emptyText?: string;
  /** Milliseconds. Default: what the theme says. */
  animationDuration?: number;
  /** Milliseconds for which the pointer rests before the first node stands out. Default: 200. */
  hoverBehaviorDelay?: number;
  /** Makes the content of a node's tip. The template "tooltipTemplate" can do so too. Default: its `shortDesc`. */
  tooltip?: { renderer?: Renderer<TreeNodeDataContext> | null };
  /** Lets nodes be dragged elsewhere, and others be dropped on them. */
  dnd?: {
    drag?: { nodes?: DragSourceOptions };
    drop?: { nodes?: DropTargetOptions<TreeNodeDataContext> };
  };
  /** When a finger begins to act on nodes, and no longer scrolls the page. Default: "auto". */
  touchResponse?: 'touchStart' | 'auto';
  /** Raises "zqBeforeDrill", which can be cancelled, when people want to see a node alone. */
  onZqBeforeDrill?: CancelableAction<DrillDetail>;
  /** Raises "zqDrill" when they do. */
  onZqDrill?: Action<DrillDetail>;
}

/** A renderer that makes what nodes show. */
export type NodeContentProps = { renderer?: Renderer<NodeContentContext> | null };

/** What pages can say of a node in every tree. */
export interface TreeNodeProps {
  /** By these the node is hidden and highlighted. Default: its id and those of the nodes above it. */
  categories?: string[];
  /** Default: "#000000". */
  color?: string;
  /** Whether people can go into the node. Default: "inherit", which is what the view says. */
  drilling?: 'on' | 'off' | 'inherit';
  label?: string;
  /** The look of the label, by the names of style properties. */
  labelStyle?: object;
  /** A pattern in the node's colour, such as "smallChecker". */
  pattern?: string;
  /** "off" for a node that can't be selected. Default: "auto". */
  selectable?: 'auto' | 'off';
  /** What screen readers and the tip say. Default: the label. */
  shortDesc?: string | ((context: TreeNodeShortDescContext) => string);
  /** A style class for what is drawn. */
  svgClassName?: string;
  /** The look of what is drawn, by the names of style properties. */
  svgStyle?: object;
  /** The size of the node beside its siblings. What is no number above 0 takes no room. */
  value?: number;
}

const RENDERER = { type: 'object', properties: { renderer: { type: 'function' } } } as const;

/** The metadata of what all trees have. */
export const TREE_VIEW_METADATA = {
  properties: {
    ...ITEM_VISUAL_PROPERTIES,
    nodes: { type: 'Array<object>' },
    data: { type: 'object' },
    rootNode: { type: 'any', writeback: true },
    drilling: { type: 'string', enumValues: ['on', 'off'] },
    displayLevels: { type: 'number' },
    sizeLabel: { type: 'string' },
    colorLabel: { type: 'string' },
    emptyText: { type: 'string' },
    animationDuration: { type: 'number' },
    hoverBehaviorDelay: { type: 'number' },
    tooltip: RENDERER,
    dnd: { type: 'object', properties: { drag: { type: 'object' }, drop: { type: 'object' } } },
    touchResponse: { type: 'string', enumValues: ['touchStart', 'auto'] },
  },
  events: { zqBeforeDrill: { cancelable: true }, zqDrill: {} },
} satisfies Pick<MetadataOf<TreeViewProps>, 'properties' | 'events'>;

export const NODE_CONTENT_METADATA = RENDERER;

export const TREE_NODE_PROPERTIES: MetadataOf<TreeNodeProps>['properties'] = {
  categories: { type: 'Array<string>' },
  color: { type: 'string' },
  drilling: { type: 'string', enumValues: ['on', 'off', 'inherit'] },
  label: { type: 'string' },
  labelStyle: { type: 'object' },
  pattern: { type: 'string' },
  selectable: { type: 'string', enumValues: ['auto', 'off'] },
  shortDesc: { type: 'string|function' },
  svgClassName: { type: 'string' },
  svgStyle: { type: 'object' },
  value: { type: 'number' },
};
