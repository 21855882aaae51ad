/** Trees as drawings: nested rectangles and rings. */
export { Sunburst } from './sunburst/sunburst';
export type { NodeContentContext } from './tree/node-contents';
export type { TreeNodeDataContext, TreeNodeOptions, TreeNodeShortDescContext } from './tree/tree-options';
export { Treemap } from './treemap/treemap';
