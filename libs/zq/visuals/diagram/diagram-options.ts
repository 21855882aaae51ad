import type { PageData } from 'zqs/zqcore-base';
import type { DataProvider } from 'zqs/zqdataprovider';
import type { KeySet } from 'zqs/zqkeyset';
import type { ItemContext, ItemRenderer } from 'zqs/zqlumo-itemcontent';
import type { CSSStyle, ShortDesc, StyleSource, TipDataContext, TipRenderer } from 'zqs/zqlumo-toolkit';
import type { LumoDiagramLayoutContext } from './layout/layout-context';

/** What a diagram shows: how large, and which point of the layout is in the middle. */
export interface PanZoomState {
  /** 1 for the natural size, 0 to fit all into the view. */
  zoom: number;
  centerX?: number | null;
  centerY?: number | null;
}

/** Places nodes, links and labels. May answer with a promise where it takes its time. */
export type DiagramLayout = (context: LumoDiagramLayoutContext) => unknown;

/** What functions of the application are told of a node or a link. */
export interface DiagramDataContext extends TipDataContext {
  id: PageData;
  type: 'node' | 'link' | 'promotedLink';
  label?: string | null;
  data: PageData;
  itemData: PageData;
  /** The element of the diagram. */
  componentElement?: Element;
}

export type ShortDescContext = Pick<DiagramDataContext, 'id' | 'label' | 'data' | 'itemData'>;

/** What renderers are told of what the user does with a node or a link. */
export interface DiagramObjectState {
  hovered: boolean;
  selected: boolean;
  focused: boolean;
}

export interface DiagramNodeState extends DiagramObjectState {
  zoom: number;
  /** Whether it is a container whose children are shown. */
  expanded: boolean;
  /** Whether the keyboard is at the controls in the node. */
  inActionableMode: boolean;
}

export interface DiagramContentContext extends DiagramDataContext, ItemContext {
  parentElement: Element;
  rootElement: Element;
  /** Holds the nodes in an open container. */
  content?: Element | null;
  state: DiagramObjectState;
  previousState: DiagramObjectState;
  /** The same as `previousState`, for templates. */
  prevState: DiagramObjectState;
}

export type DiagramRenderer = ItemRenderer<DiagramContentContext>;

/** Functions that draw nodes or links. Those for states count only beside the first one. */
export interface DiagramContentOptions {
  renderer?: DiagramRenderer | null;
  selectionRenderer?: DiagramRenderer | null;
  hoverRenderer?: DiagramRenderer | null;
  focusRenderer?: DiagramRenderer | null;
  zoomRenderer?: DiagramRenderer | null;
}

/** What the records of nodes and links have in common. */
export interface DiagramObjectRecord {
  id?: unknown;
  label?: string | null;
  labelStyle?: StyleSource;
  selectable?: 'auto' | 'off' | null;
  shortDesc?: ShortDesc<ShortDescContext>;
  categories?: string[] | null;
  /** The application's own record. */
  _itemData?: unknown;
  /** Whether the record was made without a template. */
  _noTemplate?: boolean;
}

export interface DiagramIcon {
  /** The name of a marker, or the path data of one. */
  shape?: string | null;
  /** The address of a picture that takes the place of the marker. */
  source?: string | null;
  /** In pixels. */
  width?: number | null;
  height?: number | null;
  color?: string | null;
  borderColor?: string | null;
  borderWidth?: number | null;
  borderRadius?: string | null;
  opacity?: number | null;
  svgStyle?: object | null;
  svgClassName?: string | null;
}

export interface OverviewIcon {
  shape?: string | null;
  svgStyle?: object | null;
  svgClassName?: string | null;
}

export interface DiagramNodeRecord extends DiagramObjectRecord {
  icon?: DiagramIcon | null;
  overview?: { icon?: OverviewIcon | null } | null;
  /** The ground behind the icon and the label, whose size stands in it too. */
  backgroundStyle?: StyleSource;
  backgroundSvgStyle?: object | null;
  containerStyle?: StyleSource;
  containerSvgStyle?: object | null;
  /** Whether containers have a button that opens and closes them. */
  showDisclosure?: 'on' | 'off' | null;
  /** Of a container. Missing until they were fetched. */
  nodes?: DiagramNodeRecord[] | null;
}

export interface DiagramLinkRecord extends DiagramObjectRecord {
  startNode?: unknown;
  endNode?: unknown;
  color?: string | null;
  /** In pixels. */
  width?: number | null;
  startConnectorType?: string | null;
  endConnectorType?: string | null;
  /** "solid", "dash", "dot" or "dashDot", or a record of style properties. */
  style?: string | object | null;
  svgStyle?: object | null;
  svgClassName?: string | null;
  /** Of a link that stands for others. */
  _links?: DiagramLinkRecord[];
}

export interface DiagramNodeDefaults extends DiagramNodeRecord {
  icon: DiagramIcon;
  hoverInnerColor: string;
  hoverOuterColor: string;
  selectionColor: string;
  /** What the theme says of open containers. */
  _containerStyle: StyleSource;
  /** Whether the page has said anything of the icon. */
  _hasOwnIcon?: boolean;
}

export interface DiagramLinkDefaults extends DiagramLinkRecord {
  color: string;
  width: number;
  hoverColor: string;
  selectionColor: string;
  /** Pixels by which the pointer may miss a link, on both sides together. */
  _hitDetectionOffset: number | string;
  _style?: object | null;
}

export interface DiagramStyleDefaults {
  /** Milliseconds, or a time as styles have it. */
  animationDuration: number | string;
  hoverBehaviorDelay: number | string;
  nodeDefaults: DiagramNodeDefaults;
  linkDefaults: DiagramLinkDefaults;
  /** How links differ that stand for others. */
  promotedLink: Partial<DiagramLinkDefaults>;
  /** Of what isn't highlighted, from 0 to 1. */
  _highlightAlpha: number;
  _overviewStyles: {
    overview: { backgroundColor: string; padding: number | string };
    viewport: { backgroundColor: string; borderColor: string };
    overviewContent: { padding: number | string };
    node: OverviewIcon;
  };
}

interface DragSide {
  dataTypes?: string | string[] | null;
  selector?: string | null;
  [callback: string]: unknown;
}

export interface DiagramDndOptions {
  drag?: { nodes?: DragSide; ports?: DragSide };
  drop?: { background?: DragSide; nodes?: DragSide; links?: DragSide; ports?: DragSide };
}

export interface DiagramOverviewOptions {
  rendered: 'on' | 'off';
  /** In pixels at most, as is the height. */
  width: number;
  height: number;
  halign: 'start' | 'center' | 'end' | 'left' | 'right';
  valign: 'top' | 'middle' | 'bottom';
  /** Whether it shows all that the diagram can be moved over, or just the nodes. */
  fitArea: 'content' | 'canvas';
}

/** The older way to feed a diagram, which fetches the children of containers when they are needed. */
export interface DiagramDataSourceLike {
  getData(node?: object | null): PromiseLike<DiagramData | null | undefined>;
  /** -1 when that isn't known yet. */
  getChildCount(node?: object | null): number;
  getDescendantsConnectivity(node?: object | null): 'connected' | 'disjoint' | 'unknown';
  on(type: string, handler: (change: DiagramSourceChange) => void): void;
  off(type: string, handler: (change: DiagramSourceChange) => void): void;
}

export interface DiagramData {
  nodes?: DiagramNodeRecord[] | null;
  links?: DiagramLinkRecord[] | null;
}

export interface DiagramSourceChange {
  data: DiagramData;
  /** Of the container. Null at the top level. */
  parentId?: unknown;
  /** Among the nodes there. */
  index?: number;
}

/** Fetches the children of a node into its record. */
export type ChildFetcher = (
  provider: DataProvider,
  expanded: KeySet | undefined,
  record: DiagramNodeRecord,
  id: unknown,
) => Promise<unknown>;

export interface DiagramOptions {
  data?: DiagramDataSourceLike | null;
  nodeData?: DataProvider | null;
  linkData?: DataProvider | null;
  nodes?: DiagramNodeRecord[] | null;
  links?: DiagramLinkRecord[] | null;
  layout?: DiagramLayout | null;
  /** The open containers: a set of ids, a list of them, or "all". */
  expanded?: KeySet | unknown[] | 'all' | null;
  selection?: unknown[] | null;
  selectionMode: 'none' | 'single' | 'multiple';
  panning: 'none' | 'auto' | 'fixed' | 'centerContent';
  zooming: 'none' | 'auto';
  panZoomState?: PanZoomState | null;
  /** 0 for as small as all needs to be seen. */
  minZoom: number;
  maxZoom: number;
  animationOnDataChange: 'auto' | 'none';
  promotedLinkBehavior: 'none' | 'lazy' | 'full';
  hiddenCategories?: string[] | null;
  highlightedCategories?: string[] | null;
  highlightMatch: 'any' | 'all';
  hoverBehavior: 'dim' | 'none';
  nodeHighlightMode: 'node' | 'nodeAndIncomingLinks' | 'nodeAndOutgoingLinks' | 'nodeAndLinks';
  overview: DiagramOverviewOptions;
  nodeContent?: DiagramContentOptions | null;
  linkContent?: Omit<DiagramContentOptions, 'zoomRenderer'> | null;
  nodeProperties?: ((node: object) => Partial<DiagramNodeRecord> | null) | null;
  linkProperties?: ((link: object) => Partial<DiagramLinkRecord> | null) | null;
  tooltip?: { renderer?: TipRenderer<DiagramDataContext> | null } | null;
  touchResponse?: 'auto' | 'touchStart';
  emptyText?: string | null;
  dnd: DiagramDndOptions;
  styleDefaults: DiagramStyleDefaults;
  translations?: Record<string, string>;
  _statusMessageStyle: CSSStyle;
  /** The icons of the buttons that open and close containers. */
  _resources?: Partial<Record<'expand' | 'collapse', { icon: string; width: number; height: number }>>;
  _widgetConstructor?: unknown;
  _fetchDataHandler?: ChildFetcher;
}
