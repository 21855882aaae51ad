import type { CSSStyle } from 'zqs/zqlumo-toolkit';
import type { NodeContentRenderer } from '../tree/node-contents';
import type { TreeNodeOptions, TreeViewOptions } from '../tree/tree-options';

/** Where the label of a node stands; that of a group in a header above those in it. */
export type TreemapLabelDisplay = 'header' | 'node' | 'off';

export interface TreemapHeaderOptions {
  /** Whether the header is as the node in colour. Default: "off". */
  useNodeColor?: 'on' | 'off';
  /** Of the label there, by the names of style properties. */
  labelStyle?: object;
}

export interface TreemapNodeOptions extends TreeNodeOptions {
  nodes?: readonly TreemapNodeOptions[] | null;
  /** Default: "header" for a group, "node" for all others. */
  labelDisplay?: TreemapLabelDisplay | null;
  header?: TreemapHeaderOptions | null;
}

export interface TreemapOptions extends TreeViewOptions {
  nodes?: readonly TreemapNodeOptions[] | null;
  layout: 'squarified' | 'sliceAndDiceHorizontal' | 'sliceAndDiceVertical';
  /** The node that fills the view for a while, as do those in the list before the last of them. */
  isolatedNode?: unknown;
  _isolatedNodes?: readonly unknown[] | null;
  nodeContent?: { renderer?: NodeContentRenderer | null } | null;
  nodeDefaults: TreeViewOptions['nodeDefaults'] & {
    labelDisplay?: TreemapLabelDisplay | null;
    header: Required<Pick<TreemapHeaderOptions, 'useNodeColor'>> & {
      labelStyle: CSSStyle;
      backgroundColor: string;
      borderColor: string;
      hoverBackgroundColor: string;
      selectedBackgroundColor: string;
      _labelStyle: CSSStyle;
      _selectedLabelStyle: CSSStyle;
      _drillableLabelStyle: CSSStyle;
    };
  };
}
