/** The Gantt chart as a component of the drawing toolkit. */
export { Gantt } from './gantt';
export type * from './gantt-options';
