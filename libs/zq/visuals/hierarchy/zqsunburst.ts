import {
  __registerWidget,
  type Action,
  type CancelableAction,
  CustomElementBridge,
  type MetadataOf,
  type PropertyChanged,
} from 'zqs/zqcomponentcore';
import { AllKeySetImpl, type KeySet } from 'zqs/zqkeyset';
import {
  type RowContext,
  setExpandedDefault,
  VISUAL_METHODS,
  type VisualEvent,
  type VisualMethods,
} from 'zqs/zqlumo-base';
import type { ComponentCallback, Context } from 'zqs/zqlumo-toolkit';
import { Sunburst } from './sunburst/sunburst';
import type { SunburstLabelAlignment, SunburstLabelDisplay } from './sunburst/sunburst-options';
import type { NodeContentContext } from './tree/node-contents';
import type { TreeNodeDataContext, TreeNodeOptions } from './tree/tree-options';
import {
  type DrillDetail,
  NODE_CONTENT_METADATA,
  type NodeContentProps,
  TREE_NODE_PROPERTIES,
  TREE_VIEW_METADATA,
  type TreeNodeProps,
  type TreeViewProps,
} from './tree/tree-props';
import { TreeWidget } from './tree/tree-widget';

export interface SunburstNodeProps extends TreeNodeProps {
  /** "rotated" writes the label along the radius, "horizontal" as all other texts. Default: "auto". */
  labelDisplay?: SunburstLabelDisplay;
  /** Where a label along the radius stands. Default: "center". */
  labelHalign?: SunburstLabelAlignment;
  /** How thick the ring is at the node, beside the others. Default: 1, and 0.5 for the root. */
  radius?: number;
  /** Whether a button opens and closes the node. Default: "inherit", which is what `nodeDefaults` says. */
  showDisclosure?: 'on' | 'off' | 'inherit';
}

export interface SunburstProps extends TreeViewProps<SunburstNodeProps> {
  /** The keys of the nodes that are open. Default: all. */
  expanded?: KeySet;
  onExpandedChanged?: PropertyChanged<KeySet>;
  /** Where the first node begins: degrees from the way to the right, against the clock. Default: 90. */
  startAngle?: number;
  onStartAngleChanged?: PropertyChanged<number>;
  /** Whether people can turn the rings by what lies around them. Default: "on". */
  rotation?: 'on' | 'off';
  /** Whether the largest siblings come first. Default: "off". */
  sorting?: 'on' | 'off';
  /** Makes what the root shows in place of its label. The template "rootNodeContentTemplate" can do so too. */
  rootNodeContent?: NodeContentProps;
  /** How nodes look that say nothing themselves. */
  nodeDefaults?: Pick<SunburstNodeProps, 'labelDisplay' | 'labelHalign' | 'labelStyle'> & {
    borderColor?: string;
    /** In pixels. Default: 1. */
    borderWidth?: number;
    /** Of the line around the node under the pointer. */
    hoverColor?: string;
    /** Of the two lines around a selected node. */
    selectedInnerColor?: string;
    selectedOuterColor?: string;
    /** Whether buttons open and close nodes. Default: "off". */
    showDisclosure?: 'on' | 'off';
  };
  /** Raises "zqBeforeExpand", which can be cancelled, when people want to open a node. */
  onZqBeforeExpand?: CancelableAction<DrillDetail>;
  /** Raises "zqExpand" when they do. */
  onZqExpand?: Action<DrillDetail>;
  /** Raises "zqBeforeCollapse", which can be cancelled, when people want to close a node. */
  onZqBeforeCollapse?: CancelableAction<DrillDetail>;
  /** Raises "zqCollapse" when they do. */
  onZqCollapse?: Action<DrillDetail>;
}

class ZqSunburst extends TreeWidget {
  static override options: object = {};
  declare options: TreeWidget['options'] & {
    rootNodeContent?: { _renderer?: Parameters<TreeWidget['_GetTemplateRenderer']>[0]; renderer?: unknown };
  };

  override _CreateLumoComponent(
    context: Context,
    callback: ComponentCallback,
    callbackObj: unknown,
  ): Sunburst {
    return new Sunburst(context, callback, callbackObj);
  }

  override _GetKind(): string {
    return 'sunburst';
  }

  override _GetExpandedKeys() {
    return this.options.expanded;
  }

  override _LoadResources(): void {
    this.options._resources = {
      expand: 'zq-fwk-icon zq-fwk-icon-plus',
      collapse: 'zq-fwk-icon zq-fwk-icon-minus',
    };
  }

  override _GetComponentRendererOptions() {
    return [
      ...super._GetComponentRendererOptions(),
      { path: 'rootNodeContent/renderer', slot: 'rootNodeContentTemplate' },
    ];
  }

  override _ProcessOptions(): void {
    super._ProcessOptions();
    const { rootNodeContent } = this.options;
    if (typeof rootNodeContent?._renderer !== 'function') return;
    const renderer = this._GetTemplateRenderer(rootNodeContent._renderer, 'rootNodeContent');
    this.options.rootNodeContent = { renderer };
  }

  /** What the user opens is read alone. */
  override _OptionChangeHandler(options: object, isByUser: boolean): void {
    if ('expanded' in options && !isByUser) this._readAnew('data');
    super._OptionChangeHandler(options as Record<string, unknown>, isByUser);
  }

  override _HandleEvent(event: VisualEvent): void {
    if (event.type === 'expand' || event.type === 'collapse') {
      this._toggle(event.type === 'expand', event.id, event.data as TreeNodeOptions);
    } else if (event.type === 'rotation') {
      if (event.complete) this._UserOptionChange('startAngle', event.startAngle);
    } else {
      super._HandleEvent(event);
    }
  }

  _toggle(isExpanded: boolean, id: unknown, record: TreeNodeOptions): void {
    const detail = this._describeNode(id, record);
    if (!this._trigger(isExpanded ? 'beforeExpand' : 'beforeCollapse', null, detail)) return;
    if (isExpanded) this._openNode('data', id);
    else this._closeNode(id);
    this._trigger(isExpanded ? 'expand' : 'collapse', null, detail);
  }
}

__registerWidget('zq.zqSunburst', TreeWidget, ZqSunburst);
setExpandedDefault('zqSunburst', new AllKeySetImpl());

declare global {
  interface TorvikComponents {
    'zq-sunburst': { props: SunburstProps; methods: VisualMethods };
    /** A node: in a sunburst, in another node, or in the template "nodeTemplate" for each row. */
    'zq-sunburst-node': { props: SunburstNodeProps };
  }
}

const NODE_PROPERTIES: MetadataOf<SunburstNodeProps>['properties'] = {
  ...TREE_NODE_PROPERTIES,
  labelDisplay: { type: 'string', enumValues: ['auto', 'rotated', 'horizontal', 'off'] },
  labelHalign: { type: 'string', enumValues: ['inner', 'center', 'outer'] },
  radius: { type: 'number' },
  showDisclosure: { type: 'string', enumValues: ['on', 'off', 'inherit'] },
};

CustomElementBridge.register('zq-sunburst', {
  metadata: {
    properties: {
      ...TREE_VIEW_METADATA.properties,
      expanded: { type: 'object', writeback: true },
      startAngle: { type: 'number', writeback: true },
      rotation: { type: 'string', enumValues: ['on', 'off'] },
      sorting: { type: 'string', enumValues: ['on', 'off'] },
      rootNodeContent: NODE_CONTENT_METADATA,
      nodeDefaults: {
        type: 'object',
        properties: {
          labelDisplay: NODE_PROPERTIES.labelDisplay,
          labelHalign: NODE_PROPERTIES.labelHalign,
          labelStyle: { type: 'object' },
          borderColor: { type: 'string' },
          borderWidth: { type: 'number' },
          hoverColor: { type: 'string' },
          selectedInnerColor: { type: 'string' },
          selectedOuterColor: { type: 'string' },
          showDisclosure: { type: 'string', enumValues: ['on', 'off'] },
        },
      },
    },
    events: {
      ...TREE_VIEW_METADATA.events,
      zqBeforeExpand: { cancelable: true },
      zqExpand: {},
      zqBeforeCollapse: { cancelable: true },
      zqCollapse: {},
    },
    methods: VISUAL_METHODS,
    slots: {
      /** Makes a node of each row: it holds a `zq-sunburst-node`. */
      nodeTemplate: { data: {} as RowContext },

      /** Makes what the root shows in place of its label. */
      rootNodeContentTemplate: { data: {} as NodeContentContext },

      /** Makes what tips show. */
      tooltipTemplate: { data: {} as TreeNodeDataContext },
      contextMenu: {},
    },
    extension: { _WIDGET_NAME: 'zqSunburst', _TRACK_CHILDREN: 'immediate' },
  },
});

CustomElementBridge.register('zq-sunburst-node', {
  metadata: {
    properties: NODE_PROPERTIES,
    // Only its properties are read.
    extension: { _CONSTRUCTOR: class {} },
  },
});
