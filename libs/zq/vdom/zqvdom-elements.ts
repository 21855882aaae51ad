/**
 * Lets virtual-DOM trees show elements of any form. It is small, since all components bring it along, also to pages that
 * have no such trees.
 */
import './changed-children';
import './listener-like-properties';
import './scheduling';
import './templates/template-render-function';
import './tree-children';
import './vnode-hook';
