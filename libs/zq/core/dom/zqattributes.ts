/** Attribute, property and class names that several modules share. */

/** Marks an element whose subtree has a busy context of its own. */
export const CONTEXT_ATTR = 'data-zq-context';

/** On the layer of an open popup: the id of the placeholder that stands where the popup stood. */
export const SURROGATE_ATTR = 'data-zq-surrogate-id';

/** Names the binding provider of an element's subtree: "observable", "vdom" or "none". */
export const BINDING_PROVIDER_ATTR = 'data-zq-binding-provider';

/** On a template of a virtual tree that reads observables from the view model of the page around it. */
export const USE_OBSERVABLES_ATTR = 'data-zq-use-observables';

/** Marks an element that a virtual-DOM tree renders as the root of a component it runs itself. */
export const JSX_ATTR = 'data-zq-jsx';

/** The tab index that an element had before its collection took it out of the tab order. */
export const TABMOD_ATTR = 'data-zq-tabmod';

/** The "aria-readonly" that an element had before its collection took it away. */
export const ARIA_READONLY_MOD_ATTR = 'data-zq-aria-readonly-mod';

/** The property under which the layer of a virtual-DOM popup keeps the element that launched it. */
export const LOGICAL_PARENT = '__zq_logical_parent';

/** The property that sends the busy states below a temporary container to the element it works for. */
export const REPORT_BUSY = '_zqReportBusy';

/** On elements whose creation has finished. */
export const COMPLETE_CLASS = 'zq-complete';

/** On elements whose creation failed, or whose bindings went away before it finished. */
export const INCOMPLETE_CLASS = 'zq-incomplete';

/** On the root of a subtree that a component has hidden. */
export const SUBTREE_HIDDEN_CLASS = 'zq-subtree-hidden';

/** On an element that will decide what of its subtree shows, until it has its component. */
export const PENDING_SUBTREE_HIDDEN_CLASS = 'zq-pending-subtree-hidden';

/** On such an element while it waits for the page to bind it. */
export const UNBOUND_CLASS = 'zq-unbound';

/** On the children that composites put into the slots of their views: the outermost composite that has the child. */
export const SLOTTED_INTO = '__zq_slots';
