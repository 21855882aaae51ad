import ko, { type BindingContext, type Observable } from 'knockout';
import { getElementProperties } from 'zqs/zqcustomelement-registry';
import { AttributeUtils, CustomElementUtils } from 'zqs/zqcustomelement-utils';
import type { PropertiesMetadata, PropertyBinding } from 'zqs/zqmetadatautils';
import { extendNestedContext } from '../provider/zqbindingprovider';
import type { BindableElement } from './bound-property';

/** A map of virtual-DOM contexts. What an element publishes under this name adds to what its ancestors do. */
const PRIVATE_CONTEXTS = '__zq_private_contexts';

interface ProvidedVariable {
  name: string;
  obs: Observable | Map<unknown, unknown>;
}

/** What an element publishes to its descendants, by the property that holds it. */
export type ProvideMap = Map<string, ProvidedVariable[]>;

const bindingsByMetadata = new WeakMap<PropertiesMetadata, [property: string, binding: PropertyBinding][]>();

/** The properties that an element takes from ancestors or hands to descendants. */
export function getPropertyBindings(element: Element): [property: string, binding: PropertyBinding][] {
  const properties = getElementProperties(element);
  if (!properties) return [];
  let bindings = bindingsByMetadata.get(properties);
  if (!bindings) {
    bindings = Object.entries(properties).flatMap(([name, { binding }]) =>
      binding ? [[name, binding]] : [],
    );
    bindingsByMetadata.set(properties, bindings);
  }
  return bindings;
}

/** An observable that holds, for each value that the record names, what the record gives in its place. */
export function createTransformedObservable(
  transform: Record<string, unknown> | undefined,
  initialValue: unknown,
): Observable {
  const observable: Observable = ko.observable(initialValue);
  if (!transform) return observable;
  return ko.pureComputed({
    read: () => observable(),
    write: (value: string) => {
      observable(Object.hasOwn(transform, value) ? transform[value] : value);
    },
  }) as unknown as Observable;
}

function getContexts(provided: unknown): Iterable<[context: unknown, value: unknown]> {
  return (ko.unwrap(provided) as Map<unknown, unknown> | undefined) ?? [];
}

/** The binding context of an element's descendants, with what the element provides under `$provided`. */
export function createChildContext(context: BindingContext, provideMap?: ProvideMap): BindingContext {
  if (!provideMap?.size) return context;
  const outer: Record<string, unknown> = context.$provided ?? {};
  const published = { ...outer };
  for (const variable of [...provideMap.values()].flat()) {
    if (variable.name === PRIVATE_CONTEXTS) {
      variable.obs = new Map([...getContexts(outer[PRIVATE_CONTEXTS]), ...getContexts(variable.obs)]);
    }
    published[variable.name] = variable.obs;
  }
  return extendNestedContext(context, { $provided: published });
}

/** Publishes properties of an element to its descendants, and follows their changes. */
export class PropertyPublisher implements EventListenerObject {
  readonly provideMap: ProvideMap = new Map();

  /** Most elements publish nothing, and need none. */
  static create(element: BindableElement): PropertyPublisher | undefined {
    const publishes = getPropertyBindings(element).some(([, { provide }]) => provide);
    return publishes ? new PropertyPublisher(element) : undefined;
  }

  private constructor(private readonly element: BindableElement) {
    for (const [property, { provide }] of getPropertyBindings(element)) {
      if (!provide) continue;
      const variables = provide.map(({ name, default: value, transform }) => ({
        name,
        obs: createTransformedObservable(transform, value),
      }));
      this.provideMap.set(property, variables);
      const value = this.#readProperty(property);
      if (value != null) this.publish(property, value);
      element.addEventListener(AttributeUtils.propertyNameToChangeEventType(property), this);
    }
    // What the page sets before then waits, and no event tells of it. So it is after each move of the element.
    CustomElementUtils.getElementState(element)?.setCompleteCallback(() => this.#publishAll());
  }

  #publishAll(): void {
    for (const property of this.provideMap.keys()) {
      const value = this.element.getProperty(property);
      if (value != null) this.publish(property, value);
    }
  }

  publish(property: string, value: unknown): void {
    for (const { obs } of this.provideMap.get(property) ?? []) {
      if (ko.isObservable(obs)) obs(value);
    }
  }

  handleEvent({ type, detail }: CustomEvent<{ value: unknown }>): void {
    for (const property of this.provideMap.keys()) {
      if (AttributeUtils.propertyNameToChangeEventType(property) === type)
        this.publish(property, detail.value);
    }
  }

  teardown(): void {
    for (const property of this.provideMap.keys()) {
      this.element.removeEventListener(AttributeUtils.propertyNameToChangeEventType(property), this);
    }
  }

  /** An element that isn't connected yet hasn't read its attributes. */
  #readProperty(property: string): unknown {
    const attribute = AttributeUtils.propertyNameToAttribute(property);
    const text = this.element.getAttribute(attribute);
    const metadata = getElementProperties(this.element)?.[property];
    return text === null || AttributeUtils.getExpressionInfo(text).expr || !metadata
      ? this.element.getProperty(property)
      : AttributeUtils.attributeToPropertyValue(this.element, attribute, text, metadata);
  }
}
