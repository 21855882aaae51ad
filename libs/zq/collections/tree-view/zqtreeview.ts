/** `zq-tree-view`: a hierarchy whose branches people open, and in which they select. */
import 'zqs/zqlistviewdnd';
import 'zqs/zqselector';
import './tree-widget';

export type { CurrentItemChange, TreeItemContext, TreeViewMethods, TreeViewProps } from './tree-options';
