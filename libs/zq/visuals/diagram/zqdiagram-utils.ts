/** Layouts of diagrams from data. */
export type { DefaultLabelLayout, LabelLayout, LayoutData, LinkPath, NodePlace } from './layout/data-layout';
export { DiagramUtils } from './layout/data-layout';
