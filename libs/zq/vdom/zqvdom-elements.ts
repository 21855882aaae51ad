/**
 * Lets virtual-DOM trees show elements of any form. It is small, since all components bring it along, also to pages that
 * have no such trees. When the library renders is left to it: by its own time, a tap finds all that a field has told.
 */
import './changed-children';
import './listener-like-properties';
import './templates/template-render-function';
import './tree-children';
import './vnode-hook';

export { renderAtOnce } from './render-at-once';
