import { __registerWidget, CustomElementBridge } from 'zqs/zqcomponentcore';
import { LumoBaseComponent, type RowContext, VISUAL_METHODS, type VisualMethods } from 'zqs/zqlumo-base';
import type { DiagramContentContext, DiagramDataContext } from './diagram-options';
import { DIAGRAM_METADATA, LINK_PROPERTIES, NODE_PROPERTIES } from './element/diagram-metadata';
import type { DiagramLinkProps, DiagramNodeProps, DiagramProps } from './element/diagram-props';
import { ZqDiagram } from './element/diagram-widget';
import { parseNodeShapes } from './element/node-shapes';

export { ConversionDiagramDataSource } from './data/conversion-source';

__registerWidget('zq.zqDiagram', LumoBaseComponent, ZqDiagram);

declare global {
  interface TorvikComponents {
    /** Shows how things hang together, as nodes and links that a layout of the page's own places. */
    'zq-diagram': { props: DiagramProps; methods: VisualMethods };
    /** Says in the template "nodeTemplate" of a diagram what a row looks like. */
    'zq-diagram-node': { props: DiagramNodeProps };
    /** Says in the template "linkTemplate" of a diagram which nodes a row joins, and what it looks like. */
    'zq-diagram-link': { props: DiagramLinkProps };
  }
}

CustomElementBridge.register('zq-diagram', {
  metadata: {
    ...DIAGRAM_METADATA,
    methods: VISUAL_METHODS,
    slots: {
      /** Makes a node of each row: it holds a `zq-diagram-node`. */
      nodeTemplate: { data: {} as RowContext },

      /** Makes a link of each row of `linkData`: it holds a `zq-diagram-link`. */
      linkTemplate: { data: {} as RowContext },

      /** Draws a node in the diagram's place. */
      nodeContentTemplate: { data: {} as DiagramContentContext },

      /** Draws a link in the diagram's place. */
      linkContentTemplate: { data: {} as DiagramContentContext },

      /** Makes what tips show. */
      tooltipTemplate: { data: {} as DiagramDataContext },
      contextMenu: {},
    },
    extension: { _WIDGET_NAME: 'zqDiagram' },
  },
});

// Only their properties are read.

CustomElementBridge.register('zq-diagram-node', {
  metadata: { properties: NODE_PROPERTIES, extension: { _CONSTRUCTOR: class {} } },
  parseFunction: parseNodeShapes,
});

CustomElementBridge.register('zq-diagram-link', {
  metadata: { properties: LINK_PROPERTIES, extension: { _CONSTRUCTOR: class {} } },
});
