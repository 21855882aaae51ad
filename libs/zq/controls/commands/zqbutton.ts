/** The command buttons: `zq-button`, `zq-menu-button`, `zq-buttonset-one` and `zq-buttonset-many`. */
export type { ButtonDisplay, Chroming } from './button-classes';
export type { ButtonsetManyProps, ButtonsetOneProps } from './button-set';
export type { ButtonOptions, ButtonProps } from './push-button';

import './button-set';
import './menu-button';
import './push-button';
import './zqoption';
