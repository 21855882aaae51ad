/*
 * Describes the properties and events of the diagram as plain data: types, permitted values,
 * nested properties and which events can be cancelled. Small shared descriptors are combined into
 * tables for a node and for a link, and these appear again as the defaults inside the table for
 * the whole diagram. All of it is built once when the module loads, so each constant must stand
 * above those that use it.
 */
import type { MetadataOf } from 'zqs/zqcomponentcore';
import { ITEM_VISUAL_PROPERTIES } from 'zqs/zqlumo-itemwidget';
import type { DiagramLinkProps, DiagramNodeProps, DiagramProps } from './diagram-props';

/**
 * The type parameter keeps the literal values: oneOf('on', 'off') has enumValues of type ('on' |
 * 'off')[] rather than string[].
 */
const oneOf = <T extends string>(...enumValues: T[]) => ({ type: 'string' as const, enumValues });
/**
 * Without "as const" the type would widen to string and no longer match a literal type name. The
 * same object is used in many places below, so changing it at run time would change them all.
 */
const TEXT = { type: 'string' } as const;
const NUMBER = { type: 'number' } as const;
const RECORD = { type: 'object' } as const;
const CALLBACK = { type: 'function' } as const;
const ANY = { type: 'any' } as const;
/**
 * For styles given either as text or as a record. The Svg variants below take a record only.
 */
const STYLE = { type: 'string|object' } as const;

/**
 * What nodes and links have in common; a property added here reaches both tables, and through them
 * the style defaults.
 */
const OBJECT = {
  categories: { type: 'Array<string>' },
  label: TEXT,
  labelStyle: RECORD,
  selectable: oneOf('auto', 'off'),
  shortDesc: { type: 'string|function' },
} as const;

const OVERVIEW_ICON = {
  type: 'object',
  properties: { shape: TEXT, svgClassName: TEXT, svgStyle: RECORD },
} as const;

/**
 * Also describes styleDefaults.nodeDefaults, so whatever a single node accepts can be given as a
 * default for all nodes too.
 */
export const NODE_PROPERTIES: MetadataOf<DiagramNodeProps>['properties'] = {
  ...OBJECT,
  icon: {
    type: 'object',
    properties: {
      shape: TEXT,
      source: TEXT,
      width: NUMBER,
      height: NUMBER,
      color: TEXT,
      borderColor: TEXT,
      borderWidth: NUMBER,
      borderRadius: TEXT,
      opacity: NUMBER,
      svgStyle: RECORD,
      svgClassName: TEXT,
    },
  },
  backgroundStyle: STYLE,
  backgroundSvgStyle: RECORD,
  containerStyle: STYLE,
  containerSvgStyle: RECORD,
  overview: { type: 'object', properties: { icon: OVERVIEW_ICON } },
  showDisclosure: oneOf('on', 'off'),
};

/**
 * Used again for both linkDefaults and promotedLink, which therefore accept the same properties,
 * including startNode and endNode.
 */
export const LINK_PROPERTIES: MetadataOf<DiagramLinkProps>['properties'] = {
  ...OBJECT,
  startNode: ANY,
  endNode: ANY,
  color: TEXT,
  width: NUMBER,
  startConnectorType: TEXT,
  endConnectorType: TEXT,
  svgClassName: TEXT,
  svgStyle: RECORD,
};

/**
 * Node content takes these four as well and adds zoomRenderer, which link content doesn't have.
 */
const LINK_CONTENT = {
  renderer: CALLBACK,
  selectionRenderer: CALLBACK,
  hoverRenderer: CALLBACK,
  focusRenderer: CALLBACK,
} as const;

/**
 * Takes animationOnDisplay out of the shared visual properties, so that the diagram doesn't
 * declare it; the rest is spread below. The "!" only quiets the type check: were the shared table
 * undefined, destructuring would throw as the module loads.
 */
const { animationOnDisplay: _, ...VISUAL_PROPERTIES } = ITEM_VISUAL_PROPERTIES!;

/**
 * The shared properties are spread first, so an entry written out here wins over a shared one of
 * the same name. Those marked writeback, expanded and panZoomState, hold state that changes as
 * people use the diagram, not just settings from the page.
 */
export const DIAGRAM_METADATA: Pick<MetadataOf<DiagramProps>, 'properties' | 'events'> = {
  properties: {
    ...VISUAL_PROPERTIES,
    animationOnDataChange: oneOf('auto', 'none'),
    nodeData: RECORD,
    linkData: RECORD,
    layout: CALLBACK,
    expanded: { type: 'object', writeback: true },
    panning: oneOf('auto', 'centerContent', 'fixed', 'none'),
    zooming: oneOf('auto', 'none'),
    panZoomState: {
      type: 'object',
      writeback: true,
      properties: { zoom: NUMBER, centerX: NUMBER, centerY: NUMBER },
    },
    minZoom: NUMBER,
    maxZoom: NUMBER,
    promotedLinkBehavior: oneOf('none', 'lazy', 'full'),
    nodeHighlightMode: oneOf('node', 'nodeAndIncomingLinks', 'nodeAndOutgoingLinks', 'nodeAndLinks'),
    overview: {
      type: 'object',
      properties: {
        rendered: oneOf('on', 'off'),
        width: NUMBER,
        height: NUMBER,
        halign: oneOf('start', 'center', 'end', 'left', 'right'),
        valign: oneOf('top', 'middle', 'bottom'),
        fitArea: oneOf('content', 'canvas'),
      },
    },
    nodeContent: { type: 'object', properties: { ...LINK_CONTENT, zoomRenderer: CALLBACK } },
    linkContent: { type: 'object', properties: LINK_CONTENT },
    tooltip: { type: 'object', properties: { renderer: CALLBACK } },
    dnd: {
      type: 'object',
      properties: {
        drag: { type: 'object', properties: { nodes: RECORD, ports: RECORD } },
        drop: {
          type: 'object',
          properties: { background: RECORD, nodes: RECORD, links: RECORD, ports: RECORD },
        },
      },
    },
    styleDefaults: {
      type: 'object',
      properties: {
        animationDuration: NUMBER,
        hoverBehaviorDelay: NUMBER,
        nodeDefaults: { type: 'object', properties: NODE_PROPERTIES },
        linkDefaults: { type: 'object', properties: LINK_PROPERTIES },
        promotedLink: { type: 'object', properties: LINK_PROPERTIES },
      },
    },
    emptyText: TEXT,
    touchResponse: oneOf('touchStart', 'auto'),
  },
  events: {
    zqBeforeExpand: { cancelable: true },
    zqExpand: {},
    zqBeforeCollapse: { cancelable: true },
    zqCollapse: {},
  },
};
