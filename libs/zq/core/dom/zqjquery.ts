/**
 * The DOM utility library with its widget factory. The factory's files read a global, so every module takes
 * the library from here, where the global is set before they load.
 */
import './jquery-global';
import 'jquery-ui/ui/version.js';
import 'jquery-ui/ui/widget.js';
import $ from 'jquery';

export default $;
