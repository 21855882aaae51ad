/** The diagram of nodes and links. */
export { Diagram } from './diagram';
export type * from './diagram-options';
export { LumoDiagramPoint, LumoDiagramRectangle, type Padding } from './layout/geometry';
export type { LumoDiagramLayoutContext } from './layout/layout-context';
export type {
  LinkPoints,
  LumoDiagramLayoutContextLink,
  LumoDiagramLayoutContextNode,
} from './layout/layout-records';
