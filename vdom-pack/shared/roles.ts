/** The names of accessibility roles by kind. */
import { stringLiteralArray } from './lists';

/**
 * The helper returns the array unchanged, but typed by its texts: an entry here has the type
 * 'button', not string.
 */
export const button = stringLiteralArray(['button']);

/**
 * Holds 'button' as well, so that role is found in two lists.
 */
export const widget = stringLiteralArray([
  'button',
  'checkbox',
  'gridcell',
  'link',
  'menuitem',
  'menuitemcheckbox',
  'menuitemradio',
  'option',
  'progressbar',
  'radio',
  'scrollbar',
  'searchbox',
  'separator',
  'slider',
  'spinbutton',
  'switch',
  'tab',
  'tabpanel',
  'textbox',
  'treeitem',
]);

/**
 * Shares no entry with `widget`: 'tablist' is here, 'tab' and 'tabpanel' are there.
 */
export const compositeWidget = stringLiteralArray([
  'combobox',
  'grid',
  'listbox',
  'menu',
  'menubar',
  'radiogroup',
  'tablist',
  'tree',
  'treegrid',
]);

/**
 * 'search' belongs here, while 'searchbox' is in `widget`.
 */
export const landmark = stringLiteralArray([
  'banner',
  'complementary',
  'contentinfo',
  'form',
  'main',
  'navigation',
  'region',
  'search',
]);

/**
 * 'status' is also the role that `EmptyResults` gives its message.
 */
export const liveRegion = stringLiteralArray(['alert', 'log', 'marquee', 'status', 'timer']);

/**
 * 'row' and 'cell' are here, but 'gridcell' is in `widget`.
 */
export const content = stringLiteralArray([
  'application',
  'article',
  'blockquote',
  'caption',
  'cell',
  'code',
  'columnheader',
  'definition',
  'deletion',
  'directory',
  'document',
  'emphasis',
  'feed',
  'figure',
  'generic',
  'group',
  'heading',
  'img',
  'insertion',
  'list',
  'listitem',
  'math',
  'meter',
  'none',
  'note',
  'paragraph',
  'presentation',
  'row',
  'rowgroup',
  'rowheader',
  'strong',
  'subscript',
  'superscript',
  'table',
  'term',
  'time',
  'toolbar',
  'tooltip',
]);
