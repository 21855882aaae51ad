/** `zq-row-expander`: opens and closes the rows of a tree that a table or data grid shows, from within a cell. */
import './expander-widget';

export { FlattenedTreeDataSource } from 'zqs/zqflattenedtreedatasource';
export type { RowDetail, RowExpanderMethods, RowExpanderProps, RowExpanderTexts } from './expander-props';
export type { ExpanderContext } from './expander-row';
