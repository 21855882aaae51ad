import {
  __registerWidget,
  CustomElementBridge,
  type MetadataOf,
  type PropertyChanged,
} from 'zqs/zqcomponentcore';
import type { PlainRecord } from 'zqs/zqcore-base';
import { AllKeySetImpl } from 'zqs/zqkeyset';
import { type RowContext, VISUAL_METHODS, type VisualMethods } from 'zqs/zqlumo-base';
import type { ComponentCallback, Context } from 'zqs/zqlumo-toolkit';
import type { NodeContentContext } from './tree/node-contents';
import type { TreeNodeDataContext } from './tree/tree-options';
import {
  NODE_CONTENT_METADATA,
  type NodeContentProps,
  TREE_NODE_PROPERTIES,
  TREE_VIEW_METADATA,
  type TreeNodeProps,
  type TreeViewProps,
} from './tree/tree-props';
import { TreeWidget } from './tree/tree-widget';
import { Treemap } from './treemap/treemap';
import type { TreemapHeaderOptions, TreemapLabelDisplay, TreemapOptions } from './treemap/treemap-options';

export interface TreemapNodeProps extends TreeNodeProps {
  /**
   * Where the label stands: "header" on a band above all that is in a group, "node" in the middle, "off" nowhere.
   * Default: "header" for a group and "node" for all others.
   */
  labelDisplay?: TreemapLabelDisplay;
  /** Of a group. */
  header?: TreemapHeaderOptions;
}

export interface TreemapProps extends TreeViewProps<TreemapNodeProps> {
  /**
   * How nodes share their room: in rectangles close to squares, or in slices that change their direction from level to
   * level. Default: "squarified".
   */
  layout?: 'squarified' | 'sliceAndDiceHorizontal' | 'sliceAndDiceVertical';
  /** The group that fills the view for a while, or null. People choose it with the button in its header. */
  isolatedNode?: unknown;
  onIsolatedNodeChanged?: PropertyChanged<unknown>;
  /** Makes what nodes show in place of their labels. The template "nodeContentTemplate" can do so too. */
  nodeContent?: NodeContentProps;
  /** How nodes look that say nothing themselves. */
  nodeDefaults?: Pick<TreemapNodeProps, 'labelDisplay' | 'labelStyle' | 'header'> & {
    /** Of the line around the node under the pointer. */
    hoverColor?: string;
    /** Of the two lines around a selected node. */
    selectedInnerColor?: string;
    selectedOuterColor?: string;
  };
}

class ZqTreemap extends TreeWidget {
  static override options: object = {};
  declare options: TreeWidget['options'] & Pick<TreemapOptions, '_isolatedNodes'>;
  static readonly #allKeys = new AllKeySetImpl();

  override _CreateLumoComponent(
    context: Context,
    callback: ComponentCallback,
    callbackObj: unknown,
  ): Treemap {
    return new Treemap(context, callback, callbackObj);
  }

  override _GetKind(): string {
    return 'treemap';
  }

  override _GetExpandedKeys() {
    return ZqTreemap.#allKeys;
  }

  /** The way back from a node that the page has chosen leads to the whole. */
  override _OptionChangeHandler(options: PlainRecord, isByUser: boolean): void {
    if ('isolatedNode' in options && !isByUser) this.options._isolatedNodes = null;
    super._OptionChangeHandler(options, isByUser);
  }

  override _LoadResources(): void {
    this.options._resources = {
      isolate: 'zq-fwk-icon zq-fwk-icon-maximize',
      restore: 'zq-fwk-icon zq-fwk-icon-minimize',
    };
  }

  override _GetComponentRendererOptions() {
    return [
      ...super._GetComponentRendererOptions(),
      { path: 'nodeContent/renderer', slot: 'nodeContentTemplate' },
    ];
  }

  override _GetChildStyleClasses() {
    const header = 'zq-treemap-node-header';
    const place = (name: string, property: string) => ({ path: `nodeDefaults/header/${name}`, property });
    return {
      ...super._GetChildStyleClasses(),
      [header]: [
        place('_labelStyle', 'TEXT'),
        place('backgroundColor', 'background-color'),
        place('borderColor', 'border-top-color'),
      ],
      [`${header} zq-hover`]: place('hoverBackgroundColor', 'background-color'),
      [`${header} zq-selected`]: [
        place('_selectedLabelStyle', 'TEXT'),
        place('selectedBackgroundColor', 'background-color'),
      ],
      [`${header} zq-drillable`]: place('_drillableLabelStyle', 'TEXT'),
    };
  }
}

__registerWidget('zq.zqTreemap', TreeWidget, ZqTreemap);

declare global {
  interface TorvikComponents {
    'zq-treemap': { props: TreemapProps; methods: VisualMethods };
    /** A node: in a treemap, in another node, or in the template "nodeTemplate" for each row. */
    'zq-treemap-node': { props: TreemapNodeProps };
  }
}

const NODE_PROPERTIES: MetadataOf<TreemapNodeProps>['properties'] = {
  ...TREE_NODE_PROPERTIES,
  labelDisplay: { type: 'string', enumValues: ['header', 'node', 'off'] },
  header: {
    type: 'object',
    properties: {
      useNodeColor: { type: 'string', enumValues: ['on', 'off'] },
      labelStyle: { type: 'object' },
    },
  },
};

CustomElementBridge.register('zq-treemap', {
  metadata: {
    properties: {
      ...TREE_VIEW_METADATA.properties,
      layout: {
        type: 'string',
        enumValues: ['squarified', 'sliceAndDiceHorizontal', 'sliceAndDiceVertical'],
      },
      isolatedNode: { type: 'any', writeback: true },
      nodeContent: NODE_CONTENT_METADATA,
      nodeDefaults: {
        type: 'object',
        properties: {
          labelDisplay: NODE_PROPERTIES.labelDisplay,
          labelStyle: { type: 'object' },
          header: NODE_PROPERTIES.header,
          hoverColor: { type: 'string' },
          selectedInnerColor: { type: 'string' },
          selectedOuterColor: { type: 'string' },
        },
      },
    },
    events: TREE_VIEW_METADATA.events,
    methods: VISUAL_METHODS,
    slots: {
      /** Makes a node of each row: it holds a `zq-treemap-node`. */
      nodeTemplate: { data: {} as RowContext },

      /** Makes what nodes show in place of their labels. */
      nodeContentTemplate: { data: {} as NodeContentContext },

      /** Makes what tips show. */
      tooltipTemplate: { data: {} as TreeNodeDataContext },
      contextMenu: {},
    },
    extension: { _WIDGET_NAME: 'zqTreemap', _TRACK_CHILDREN: 'immediate' },
  },
});

CustomElementBridge.register('zq-treemap-node', {
  metadata: {
    properties: NODE_PROPERTIES,
    // Only its properties are read.
    extension: { _CONSTRUCTOR: class {} },
  },
});
