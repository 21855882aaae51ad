/** The DOM utility library's positions (`$.ui.position`, `.position()`), mouse support and dragging. */
import './zqjquery';
import 'jquery-ui/ui/data.js';
import 'jquery-ui/ui/plugin.js';
import 'jquery-ui/ui/position.js';
import 'jquery-ui/ui/scroll-parent.js';
import 'jquery-ui/ui/widgets/mouse.js';
import 'jquery-ui/ui/widgets/draggable.js';

export { default } from './zqjquery';
