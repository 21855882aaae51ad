/** What every field that edits a value is built on. */
import { ComponentMessaging } from 'zqs/zqcomponentcore';
import { InlineMessagingStrategy } from './messages/inline-messages';
import { InsideLabelStrategy } from './messages/inside-label';
import { PopupMessagingStrategy } from './messages/note-window-messages';
import { InsideFormControlLabelStrategy } from './messages/own-label';
import { InlineUserAssistanceStrategy } from './messages/user-assistance';

export { DelayedIndicator } from './field/delayed-indicator';
export { EditableValueWidget } from './field/editable-value';
export {
  ALIASED_PROPS,
  EDITABLE_VALUE_METHODS,
  EDITABLE_VALUE_PROPERTIES,
  type EditableValueMethods,
  type EditableValueProps,
} from './field/editable-value-element';
export { EditableValueUtils } from './field/editable-value-utils';
export { InputlessWidget } from './field/inputless-widget';
export { isPromise, type MaybePromise, whenKnown } from './value/maybe-promise';

/**
 * Runs once, when this module is first evaluated. Importing even just `whenKnown` from here
 * therefore registers all the strategies below, while importing it straight from
 * `./value/maybe-promise` registers none.
 */
const { _STRATEGY_TYPE: TYPE } = ComponentMessaging;
// The modules imported and re-exported above are evaluated before this call, so their top-level
// code can't count on a strategy being registered yet.
ComponentMessaging.registerMessagingStrategy(TYPE.INLINE, InlineMessagingStrategy);
ComponentMessaging.registerMessagingStrategy(TYPE.NOTEWINDOW, PopupMessagingStrategy);
ComponentMessaging.registerMessagingStrategy(TYPE.INLINE_USER_ASSISTANCE, InlineUserAssistanceStrategy);
ComponentMessaging.registerMessagingStrategy(TYPE.LABEL_EDGE_INSIDE, InsideLabelStrategy);
// This key differs from the previous one only in its ending, but takes a strategy of its own, so
// the two must not be swapped.
ComponentMessaging.registerMessagingStrategy(
  TYPE.LABEL_EDGE_INSIDE_FORM_CNTRL,
  InsideFormControlLabelStrategy,
);
