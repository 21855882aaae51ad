import $ from 'zqs/zqjquery';

export type WidgetEvent = Event | JQuery.Event | JQuery.TriggeredEvent;
export type WidgetEventHandler = (event: JQuery.TriggeredEvent, ...data: unknown[]) => unknown;
type Handlers = Record<string, string | WidgetEventHandler>;
/** What listens, by default on the widget's element. After a true it also listens while the widget is disabled. */
export type Listening = [Handlers] | [JQuery | Element, Handlers] | [boolean, JQuery | Element, Handlers];

/**
 * The widget factory's base widget. The factory makes the instances, not the class: constructors and field
 * initialisers of widget classes never run, so a widget `declare`s its fields and sets them in its hooks. For
 * the same reason it has no `#private` members.
 */
export interface FactoryWidget {
  /** The init node: the element that the widget was created on. */
  element: JQuery<HTMLElement>;
  document: JQuery<Document>;
  window: JQuery<Window>;
  uuid: number;
  /** The namespace of this instance's listeners, with its leading dot. */
  eventNamespace: string;
  namespace: string;
  widgetName: string;
  /** Namespace, "-" and widget name, such as "zq-zqMenu": the key of the instance in the init node's data. */
  widgetFullName: string;
  widgetEventPrefix: string;
  options: object;
  /** The elements that `_focusable` serves. */
  focusable: JQuery;

  _createWidget(options: object | undefined, element: Element): void;
  _create(): void;
  _destroy(): void;
  destroy(): void;
  widget(): JQuery<HTMLElement>;
  enable(): this;
  disable(): this;
  _setOption(name: string, value: unknown, flags?: object): this;
  _setOptions(options: object, flags?: object): this;
  _setOptionDisabled(disabled: boolean): void;
  _trigger(type: string, event?: WidgetEvent | null, data?: unknown): boolean;
  /** Adds listeners, by "event selector", that run with the widget as their receiver until it is destroyed. */
  _on(...listening: Listening): void;
  _focusable(element: JQuery): void;
  _off(element: JQuery, eventNames?: string): void;
}

export const FactoryWidget = $.Widget as unknown as new () => FactoryWidget;
