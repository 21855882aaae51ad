import ko from 'knockout';
import type { PlainRecord } from 'zqs/zqcore-base';
import $ from 'zqs/zqjquery';
import type { WidgetFunction } from 'zqs/zqservices';
import { InvalidComponentTracker } from './invalid-component-tracker';
import { ComponentBinding } from './zqbindings';

export { InvalidComponentTracker };

/** What the listener for a component's option changes works with. */
interface ListenerData {
  tracker: unknown;
  component: WidgetFunction;
  element: Element;
}

const TRACKER_OPTION = 'invalidComponentTracker';
const OPTION_CHANGE = `zqoptionchange.${TRACKER_OPTION}`;
const MESSAGE_OPTIONS = ['messagesShown', 'messagesHidden'];
const TRACKED_OPTIONS = ['disabled', 'readOnly', ...MESSAGE_OPTIONS];

/** The tracker's observable, as the application gave it among the options of the binding. */
function getObservable(valueAccessor: () => unknown): unknown {
  return (ko.unwrap(valueAccessor()) as PlainRecord | undefined)?.[TRACKER_OPTION];
}

/** Changes the tracker and tells its observable, which can't see that, since it keeps the same tracker. */
function changeTracker(observable: unknown, change: (tracker: InvalidComponentTracker) => boolean): void {
  if (!ko.isWriteableObservable<InvalidComponentTracker | null | undefined>(observable)) return;
  // Whoever sets a component's options must not come to depend on the tracker.
  const tracker = observable.peek();
  if (tracker && change(tracker)) observable.notifySubscribers(tracker);
}

/** Keeps the tracker that an application binds to its value-editing components in step with them. */
export class ValueBinding {
  static _update(
    option: string,
    value: unknown,
    element: Element,
    component: WidgetFunction,
    valueAccessor: () => unknown,
  ): PlainRecord | undefined {
    if (option !== 'disabled' && option !== 'readOnly') return undefined;
    changeTracker(getObservable(valueAccessor), (tracker) =>
      tracker._update(component, element, option, value),
    );
    return { [option]: value };
  }

  /** Starts to follow the component. An empty observable gets its tracker here. */
  static _afterCreate(
    option: string,
    element: Element,
    component: WidgetFunction,
    valueAccessor: () => unknown,
  ): PlainRecord {
    const tracker = option === TRACKER_OPTION && getObservable(valueAccessor);
    if (!tracker) return {};
    if (ko.isWriteableObservable(tracker) && !tracker.peek()) tracker(new InvalidComponentTracker());
    // The component may have found itself invalid while it was created, before anybody listened.
    changeTracker(tracker, (current) =>
      TRACKED_OPTIONS.map((name) =>
        current._update(component, element, name, component('option', name)),
      ).includes(true),
    );
    const data: ListenerData = { tracker, component, element };
    $(element as HTMLElement).on(OPTION_CHANGE, data, ValueBinding._updateInvalidComponentTracker);
    return {};
  }

  static _beforeDestroy(
    option: string,
    element: Element,
    component: WidgetFunction,
    valueAccessor: () => unknown,
  ): void {
    if (option !== TRACKER_OPTION) return;
    $(element as HTMLElement).off(OPTION_CHANGE);
    changeTracker(getObservable(valueAccessor), (tracker) => tracker._remove(component));
  }

  static _updateInvalidComponentTracker(
    event: { data: ListenerData; target?: unknown },
    { option, value }: { option: string; value: unknown },
  ): void {
    const { tracker, component, element } = event.data;
    // Components inside this one report changes too, and those events bubble.
    if (event.target !== element || !MESSAGE_OPTIONS.includes(option)) return;
    changeTracker(tracker, (current) => current._update(component, element, option, value));
  }
}

ComponentBinding.getDefaultInstance().setupManagedAttributes({
  attributes: [TRACKER_OPTION, 'disabled', 'readOnly'],
  init: ValueBinding._update,
  update: ValueBinding._update,
  afterCreate: ValueBinding._afterCreate,
  beforeDestroy: ValueBinding._beforeDestroy,
  for: 'editableValue',
});
