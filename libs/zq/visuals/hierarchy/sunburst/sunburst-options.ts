import type { KeySet } from 'zqs/zqkeyset';
import type { NodeContentRenderer } from '../tree/node-contents';
import type { TreeNodeOptions, TreeViewOptions } from '../tree/tree-options';

/** How the label of a node is written: along the radius, as other texts, or where it has more room. */
export type SunburstLabelDisplay = 'auto' | 'rotated' | 'horizontal' | 'off';

/** Where a label along the radius stands. */
export type SunburstLabelAlignment = 'inner' | 'center' | 'outer';

export interface SunburstNodeOptions extends TreeNodeOptions {
  nodes?: readonly SunburstNodeOptions[] | null;
  labelDisplay?: SunburstLabelDisplay | null;
  labelHalign?: SunburstLabelAlignment | null;
  /** How thick the ring is there, beside the others. Default: 1, and 0.5 for a root. */
  radius?: number | string | null;
  /** The older names of `svgClassName` and `svgStyle`, which win. */
  className?: string | null;
  style?: string | object | null;
  /** Whether a button opens and closes the node. */
  showDisclosure?: 'on' | 'off' | 'inherit' | null;
}

export interface SunburstOptions extends TreeViewOptions {
  nodes?: readonly SunburstNodeOptions[] | null;
  /** The nodes that those below them are drawn of. */
  expanded?: KeySet | null;
  /** Where the first node begins, in degrees from the way to the right, against the clock. */
  startAngle: number;
  rotation: 'on' | 'off';
  /** Whether the largest siblings come first. */
  sorting: 'on' | 'off';
  rootNodeContent?: { renderer?: NodeContentRenderer | null } | null;
  nodeDefaults: TreeViewOptions['nodeDefaults'] & {
    borderColor: string;
    borderWidth: number;
    labelDisplay: SunburstLabelDisplay;
    labelHalign: SunburstLabelAlignment;
    showDisclosure: 'on' | 'off';
  };
}
