/** The n-box. */
export { NBox } from './n-box';
export type * from './n-box-options';
