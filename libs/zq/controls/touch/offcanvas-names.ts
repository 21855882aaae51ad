/** The classes and attributes by which style sheets know what a drawer beyond an edge is doing. */
export const OUTER_WRAPPER = 'zq-offcanvas-outer-wrapper';
/** On an open drawer. */
export const OPEN_SELECTOR = 'zq-offcanvas-open';
/** On what moves, while it does so by itself. */
export const TRANSITION_SELECTOR = 'zq-offcanvas-transition';
/** The same on a drawer for which the content makes room. */
export const REFLOW_TRANSITION_SELECTOR = 'zq-offcanvas-reflow-transition';
/** On the outer wrapper while its content makes room. */
export const REFLOW_WRAPPER_SELECTOR = 'zq-offcanvas-reflow-wrapper';
export const GLASSPANE_SELECTOR = 'zq-offcanvas-glasspane';
export const GLASSPANE_DIM_SELECTOR = 'zq-offcanvas-glasspane-dim';
/** On a drawer away from its place: the id of what stands there. */
export const SURROGATE_ATTR = 'data-zq-offcanvas-surrogate-id';
