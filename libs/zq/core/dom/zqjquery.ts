/**
 * The DOM utility library with its widget factory. The factory's files read a global, so every module takes
 * the library from here, where the global is set before they load.
 */
import './jquery-global';
import 'jquery-ui/ui/version.js';
import 'jquery-ui/ui/widget.js';
import $ from 'jquery';

// Before it first measures anything, the library tries out a table far to the left. Where that is the way on, as in
// Arabic, phones then jump to the top of the page. Here there is no page yet.
$(document.documentElement).width();

export default $;
