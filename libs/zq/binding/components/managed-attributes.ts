import type { AllBindings, BindingContext } from 'knockout';
import type { PlainRecord } from 'zqs/zqcore-base';
import $ from 'zqs/zqjquery';
import type { WidgetFunction } from 'zqs/zqservices';

/** What a handler of a managed option is told of the binding that it works for. */
export type ManagedBinding = [
  element: HTMLElement,
  component: WidgetFunction,
  valueAccessor: () => unknown,
  allBindings: AllBindings,
  context: BindingContext,
];

type ValueHandler = (name: string, value: unknown, ...binding: ManagedBinding) => PlainRecord | undefined;
type NoticeHandler = (name: string, ...binding: ManagedBinding) => void;

/** Options whose values go through a handler before they reach the component. */
export interface ManagedAttributes {
  attributes: string[];
  /** Gives the options to set on the new component in place of the managed one, or nothing. */
  init: ValueHandler;
  /** The same when the managed option changes. */
  update: ValueHandler;
  afterCreate?: NoticeHandler;
  beforeDestroy?: NoticeHandler;
  /** The widget that the record applies to, with all that extend it. Without it, every component. */
  for?: string;
}

interface WidgetPrototype {
  widgetName?: string;
}

/** The names of a widget and of the widgets that it extends. */
function getWidgetHierarchy(widgetName: string): string[] {
  const widgets = ($ as unknown as { zq?: Record<string, { prototype: WidgetPrototype }> }).zq;
  const names: string[] = [];
  let prototype: WidgetPrototype | null | undefined = widgets?.[widgetName]?.prototype;
  while (prototype?.widgetName) {
    names.push(prototype.widgetName);
    prototype = Object.getPrototypeOf(prototype) as WidgetPrototype | null;
  }
  return names;
}

/** The managed options of all components, in the order in which they were registered. */
export class ManagedAttributesRegistry {
  readonly #records: ManagedAttributes[] = [];

  register(record: ManagedAttributes): void {
    this.#records.push(record);
  }

  /** The managed options of a component, each with its record. */
  find(widgetName: string): Map<string, ManagedAttributes> {
    const hierarchy = getWidgetHierarchy(widgetName);
    const records = this.#records.filter((record) => !record.for || hierarchy.includes(record.for));
    return new Map(records.flatMap((record) => record.attributes.map((name) => [name, record])));
  }
}
