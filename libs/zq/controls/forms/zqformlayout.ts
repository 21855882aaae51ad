/** `zq-form-layout`: the fields of a form in columns, with their labels. */
export type { FormLayoutProps } from './layout/form-layout-element';

import './layout/form-layout-element';
