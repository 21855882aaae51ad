import { CollectionUtils, type PlainRecord } from 'zqs/zqcore-base';
import { getMetadata } from 'zqs/zqcustomelement-registry';
import { DomUtils } from 'zqs/zqdomutils';
import $ from 'zqs/zqjquery';
import { FactoryWidget, type WidgetEvent } from './widget-factory';

/** How an event ended: whether the application lets the action proceed, and the event itself. */
export interface TriggerResult {
  proceed: boolean;
  event: Event | JQuery.Event;
}

/** Knows what a component lives on, and announces what happens to it there. */
export class EventWidget extends FactoryWidget {
  /** The custom element around the init node, when the widget lives on an inner element. */
  declare OuterWrapper?: HTMLElement;

  /** Whether the widget backs a custom element, rather than being created on a plain element by itself. */
  _IsCustomElement(): boolean {
    if (this.OuterWrapper) return true;
    return getMetadata(this.element[0].localName)?.extension?._WIDGET_NAME === this.widgetName;
  }

  /** The custom element that the widget backs. */
  _GetCustomElement(): HTMLElement {
    return this.OuterWrapper ?? this.element[0];
  }

  /** The component's outermost element. */
  override widget(): JQuery<HTMLElement> {
    return this.OuterWrapper ? $(this.OuterWrapper) : this.element;
  }

  _getRootElement(): HTMLElement {
    return this._IsCustomElement() ? this._GetCustomElement() : this.widget()[0];
  }

  _GetReadingDirection(): 'ltr' | 'rtl' {
    return DomUtils.getReadingDirection();
  }

  /** Fires a component event. False when a listener or the option callback of that name refuses the action. */
  override _trigger(type: string, event?: WidgetEvent | null, data?: unknown): boolean {
    // Elements tell of their creation through their busy state.
    if (type === 'create' && this._IsCustomElement()) return true;
    return this._trigger2(type, event, data).proceed;
  }

  _trigger2(type: string, event?: WidgetEvent | null, data?: unknown): TriggerResult {
    const eventData = data ?? {};
    if (this._IsCustomElement()) return this._triggerCustomEvent(type, event, eventData);

    const [initNode] = this.element;
    const fired = $.Event(getNativeEvent(event) as unknown as string, {
      type: `${this.widgetEventPrefix}${type}`.toLowerCase(),
      target: initNode,
      // The event that caused this one keeps its own fate: what was prevented there isn't here, nor the reverse.
      isDefaultPrevented: () => false,
      isSimulated: true,
    });
    const details = Array.isArray(eventData) ? eventData : [eventData];
    this.element.trigger(fired, details);

    const callback = (this.options as PlainRecord)[type];
    const isRefused =
      typeof callback === 'function' && callback.apply(initNode, [fired, ...details]) === false;
    return { proceed: !isRefused && !fired.isDefaultPrevented(), event: fired };
  }

  /** The same for a custom element, as a DOM event: `beforeOpen` becomes "zqBeforeOpen". */
  _triggerCustomEvent(
    type: string,
    _event: WidgetEvent | null | undefined,
    eventData: unknown,
  ): TriggerResult {
    const event = new CustomEvent(`${this.widgetEventPrefix}${type[0].toUpperCase()}${type.slice(1)}`, {
      bubbles: true,
      cancelable: true,
      detail: CollectionUtils.isPlainObject(eventData) ? this._resolveWrappedNodes(eventData) : eventData,
    });
    this._GetCustomElement().dispatchEvent(event);
    return { proceed: !event.defaultPrevented, event };
  }

  /** A copy of the record with plain elements in place of the DOM utility library's collections. */
  _resolveWrappedNodes(data: PlainRecord): PlainRecord {
    const copy = CollectionUtils.copyInto<PlainRecord>({}, data);
    for (const [name, value] of Object.entries(copy)) {
      if (value instanceof $) copy[name] = unwrap(value as JQuery);
    }
    return copy;
  }
}

function unwrap(collection: JQuery): HTMLElement | HTMLElement[] | null {
  return collection.length > 1 ? collection.toArray() : (collection[0] ?? null);
}

function getNativeEvent(event?: WidgetEvent | null): Event | undefined {
  if (!event) return undefined;
  return 'originalEvent' in event ? (event.originalEvent as Event) : (event as Event);
}
