/** `zq-form-layout`: the fields of a form in columns, with their labels. */
export type { FormLayoutProps } from './form-layout-element';

import './form-layout-element';
