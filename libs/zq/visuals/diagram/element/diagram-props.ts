import type { Action, CancelableAction, PropertyChanged } from 'zqs/zqcomponentcore';
import type { DataProvider } from 'zqs/zqdataprovider';
import type { KeySet } from 'zqs/zqkeyset';
import type { ItemVisualProps } from 'zqs/zqlumo-itemwidget';
import type {
  DiagramContentContext,
  DiagramDataContext,
  DiagramIcon,
  DiagramLayout,
  DiagramOptions,
  OverviewIcon,
  PanZoomState,
  ShortDescContext,
} from '../diagram-options';

/** What a function that draws a node or a link gives back. */
interface DrawnContent {
  insert?: Element | Element[];
  /** Whether there is nothing to draw. */
  preventDefault?: boolean;
}

type ContentRenderer = (context: DiagramContentContext) => DrawnContent | undefined;

export interface LinkContentProps {
  /** Draws a link in the diagram's place. The template "linkContentTemplate" can do so too. */
  renderer?: ContentRenderer;
  /** Called instead when the link is selected or no longer. What gives nothing changes nothing. */
  selectionRenderer?: ContentRenderer;
  /** The same for the pointer. */
  hoverRenderer?: ContentRenderer;
  /** The same for the keyboard. */
  focusRenderer?: ContentRenderer;
}

export interface NodeContentProps extends LinkContentProps {
  /** The same for another zoom. */
  zoomRenderer?: ContentRenderer;
}

type DndSide = Record<string, unknown>;

/** The id of the container that opens or closes. */
export interface DisclosureDetail {
  nodeId: unknown;
}

export interface DiagramProps extends Omit<ItemVisualProps, 'animationOnDisplay' | 'animationOnDataChange'> {
  /**
   * Gives the nodes. Those of a tree can be opened and hold others. The template "nodeTemplate" says what becomes of a
   * row; without it, rows are taken as they are.
   */
  nodeData?: DataProvider;
  /** Gives the links between them, by the template "linkTemplate". */
  linkData?: DataProvider;
  /**
   * Places the nodes, links and labels. It may answer with a promise. What it leaves alone stands in rows, and links are
   * straight.
   */
  layout?: DiagramLayout;
  /** The keys of the open containers. Default: none. */
  expanded?: KeySet;
  onExpandedChanged?: PropertyChanged<KeySet>;
  /** How other data take their place. "auto" moves what stays. Default: "none". */
  animationOnDataChange?: 'auto' | 'none';
  /**
   * How far people can move the diagram: "fixed" keeps them to what they see at the smallest zoom, "none" lets them move
   * nothing. Default: "auto".
   */
  panning?: DiagramOptions['panning'];
  /** Whether people can zoom. Default: "auto". */
  zooming?: DiagramOptions['zooming'];
  /** The zoom, and the point of the layout that is in the middle. A zoom of 0 shows everything. Default: everything. */
  panZoomState?: PanZoomState | null;
  onPanZoomStateChanged?: PropertyChanged<PanZoomState | null>;
  /** The smallest zoom. 0 stands for one at which everything can be seen. Default: 0. */
  minZoom?: number;
  /** The largest zoom. Default: 1. */
  maxZoom?: number;
  /**
   * What stands for links into closed containers: "lazy" draws one link for all whose ends are known, "full" reads the
   * containers for that, "none" draws nothing. Default: "lazy".
   */
  promotedLinkBehavior?: DiagramOptions['promotedLinkBehavior'];
  /** What stands out together with a highlighted node. Default: "node". */
  nodeHighlightMode?: DiagramOptions['nodeHighlightMode'];
  /** A small map of everything, on which people move what they see. It appears when they don't see everything. */
  overview?: {
    /** Default: "off". */
    rendered?: 'on' | 'off';
    /** In pixels. Default: 160. */
    width?: number;
    /** In pixels. Default: 100. */
    height?: number;
    /** Default: "end". */
    halign?: DiagramOptions['overview']['halign'];
    /** Default: "bottom". */
    valign?: DiagramOptions['overview']['valign'];
    /** "canvas" also shows how far people can move. Default: "content". */
    fitArea?: DiagramOptions['overview']['fitArea'];
  };
  /** Draws nodes in the diagram's place. */
  nodeContent?: NodeContentProps;
  /** Draws links in the diagram's place. */
  linkContent?: LinkContentProps;
  /** Makes the content of a tip. The template "tooltipTemplate" can do so too. Default: the `shortDesc`. */
  tooltip?: { renderer?: ((context: DiagramDataContext) => { insert?: Element | string }) | null };
  /** What can be dragged out of the diagram: "nodes", and "ports" from which people draw links. And what onto it. */
  dnd?: {
    drag?: { nodes?: DndSide; ports?: DndSide };
    drop?: { background?: DndSide; nodes?: DndSide; links?: DndSide; ports?: DndSide };
  };
  /** The look of all nodes and links. */
  styleDefaults?: {
    /** Milliseconds. */
    animationDuration?: number;
    /** Milliseconds for which the pointer rests before the first node stands out. Default: 200. */
    hoverBehaviorDelay?: number;
    nodeDefaults?: DiagramNodeProps;
    linkDefaults?: DiagramLinkProps;
    /** How links differ that stand for others. */
    promotedLink?: DiagramLinkProps;
  };
  /** What stands there without nodes. Default: a text in the user's language. */
  emptyText?: string;
  /** When a finger begins to act, in a diagram that people can't move. Default: "auto". */
  touchResponse?: 'touchStart' | 'auto';

  /** Raised before a container opens by the user's hand. */
  onZqBeforeExpand?: CancelableAction<DisclosureDetail>;
  /** Raised when it is open. */
  onZqExpand?: Action<DisclosureDetail>;
  /** Raised before a container closes by the user's hand. */
  onZqBeforeCollapse?: CancelableAction<DisclosureDetail>;
  /** Raised when it is closed. */
  onZqCollapse?: Action<DisclosureDetail>;
}

interface DiagramObjectProps {
  /** By these it is hidden and highlighted. A node without any has its id. */
  categories?: string[];
  label?: string;
  /** The look of the label, by the names of style properties. Its width limits the label. */
  labelStyle?: object;
  /** "off" keeps it from being selected. Default: "auto". */
  selectable?: 'auto' | 'off';
  /** What screen readers say, and the tip shows. */
  shortDesc?: string | ((context: ShortDescContext) => string);
}

export interface DiagramNodeProps extends DiagramObjectProps {
  /** The symbol of the node, or a picture. Default: a circle, but nothing on a background. */
  icon?: DiagramIcon;
  /** The ground behind the icon and the label, by the names of style properties. Its size counts too. */
  backgroundStyle?: string | object;
  backgroundSvgStyle?: object;
  /** The same for an open container, with its padding. */
  containerStyle?: string | object;
  containerSvgStyle?: object;
  /** How the node looks on the small map. */
  overview?: { icon?: OverviewIcon };
  /** Whether a container has a button that opens and closes it. Default: "on". */
  showDisclosure?: 'on' | 'off';
}

export interface DiagramLinkProps extends DiagramObjectProps {
  /** The key of the node where the link begins. */
  startNode?: unknown;
  endNode?: unknown;
  color?: string;
  /** In pixels. Default: 1. */
  width?: number;
  /** The mark at the start: "arrow", "arrowOpen", "arrowConcave", "circle", "rectangle" or "rectangleRounded". */
  startConnectorType?: string;
  endConnectorType?: string;
  /** A style class for the line. */
  svgClassName?: string;
  /** The look of the line, by the names of style properties. */
  svgStyle?: object;
}
