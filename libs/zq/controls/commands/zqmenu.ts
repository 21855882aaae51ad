export type { MenuOpenOptions, MenuProps, MenuWidget } from './menu';

import './menu';
import './zqoption';
