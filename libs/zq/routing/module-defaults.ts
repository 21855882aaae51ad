/** The conventions of modules that are shown by name. An application may change them before its first region. */
export const MODULE_DEFAULTS = {
  /** Methods of the view models, called at these points. */
  attachedHandler: 'handleAttached',
  bindingsAppliedHandler: 'handleBindingsApplied',
  detachedHandler: 'handleDetached',
  transitionCompletedHandler: 'handleTransitionCompleted',
  disposeMethod: 'dispose',

  /** What stands before and after a module's name in the ids of its two parts. */
  modelPath: '',
  viewPath: 'text!',
  viewSuffix: '.html',
};
