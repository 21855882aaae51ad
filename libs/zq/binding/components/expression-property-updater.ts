import ko, { type BindingContext, type Computed } from 'knockout';
import { getElementProperties } from 'zqs/zqcustomelement-registry';
import { AttributeUtils, CustomElementUtils, type ExpressionInfo } from 'zqs/zqcustomelement-utils';
import { isSameValue, readValue } from '../observables/observed-values';
import { BindingProviderImpl, type Evaluator, GlobalChangeQueue } from '../provider/zqbindingprovider';
import { BoundListeners } from './bound-listeners';
import { HeldValues } from './held-values';
import { OperationCounts } from './operation-counts';
import { OptionWriter } from './option-writer';

/** A custom element, as bindings see it. */
export interface BindableElement extends HTMLElement {
  /** Reads a property by its name, or a sub-property by its dotted path. */
  getProperty(path: string): unknown;
  setProperty(path: string, value: unknown): void;
}

interface PropertyChange {
  value: unknown;
  /** The part of the property that changed, when it didn't change as a whole. */
  subproperty?: { path: string; value: unknown };
  /** "external" for a value that was set on the element, "internal" for one that the component itself changed. */
  updatedFrom?: 'external' | 'internal';
}

interface WrittenProperty {
  expression: string;
  evaluate: Evaluator;
}

function getTopLevelName(path: string): string {
  return path.split('.', 1)[0];
}

function isWithin(path: string, outer: string): boolean {
  return `${path}.`.startsWith(`${outer}.`);
}

/** Puts the updates of an expression off to the next delivery of component changes. */
function delayToDelivery(update: () => void): () => void {
  const tracker = { flushChanges: () => undefined, applyChanges: update };
  return () => GlobalChangeQueue.registerComponentChanges(tracker);
}

/** Keeps the properties of one element in step with the expressions in its attributes, in both directions. */
export class ExpressionPropertyUpdater {
  readonly #listeners: BoundListeners;
  /** The values of expressions by property path; null once the attribute holds a plain value instead. */
  readonly #values = new Map<string, Computed | null>();
  /** The expressions that changes of the element are written to, by property path. */
  readonly #written = new Map<string, WrittenProperty>();
  readonly #writer: OptionWriter;
  readonly #changeEvents = new Set<string>();
  /** By property path. */
  readonly #held = new HeldValues();
  /** What the element made of the values set here, by property path, until it tells of them. */
  readonly #given = new Map<string, unknown>();
  readonly #settings = new OperationCounts('Property count undefrlow');

  /**
   * @param skipThrottling sets properties at once, instead of with the next delivery of component changes
   * @param onSet told of each property set, since the element announces none before it is complete
   */
  constructor(
    private readonly element: BindableElement,
    private readonly context: BindingContext,
    private readonly skipThrottling: boolean,
    private readonly onSet: (path: string, value: unknown) => void = () => {},
  ) {
    this.#listeners = new BoundListeners(element, context);
    this.#writer = new OptionWriter(context);
  }

  /** Binds what an attribute stands for to the expression that it holds. */
  bindAttribute(attribute: string, { expr: expression = '', downstreamOnly }: ExpressionInfo): void {
    const path = AttributeUtils.attributeToPropertyName(attribute);
    const evaluate = BindingProviderImpl.createEvaluator(expression, this.context);
    if (AttributeUtils.isEventListenerProperty(path)) {
      const eventType = AttributeUtils.eventListenerPropertyToEventType(path);
      this.#follow(path, evaluate, (listener) => this.#listeners.setListener(eventType, listener));
      return;
    }
    if (!getElementProperties(this.element)?.[getTopLevelName(path)]?.readOnly) {
      this.bindProperty(path, evaluate);
    }
    if (!downstreamOnly) this.#writeBackChanges(path, { expression, evaluate });
  }

  bindProperty(path: string, evaluate: Evaluator): void {
    this.#follow(path, evaluate, (value) => this.#updateProperty(path, value), !this.skipThrottling);
  }

  /** Leaves a property alone from now on, because its attribute holds a plain value instead. */
  releaseAttribute(attribute: string): void {
    const path = AttributeUtils.attributeToPropertyName(attribute);
    const value = this.#values.get(path);
    if (!value) return;
    value.dispose();
    this.#values.set(path, null);
    this.#written.delete(path);
  }

  setProperty(path: string, value: unknown): void {
    const state = CustomElementUtils.getElementState(this.element);
    this.#settings.start(path);
    try {
      this.element.setProperty(path, value);
      // Virtual-DOM elements that are complete tell of it too, but only after the task.
      if (this.skipThrottling && state?.isComplete()) this.#given.set(path, this.element.getProperty(path));
      this.onSet(path, value);
    } catch (error) {
      state?.rejectBindingProvider(error);
      throw error;
    } finally {
      this.#settings.end(path);
    }
  }

  teardown(): void {
    for (const value of this.#values.values()) value?.dispose();
    this.#values.clear();
    for (const eventType of this.#changeEvents)
      this.element.removeEventListener(eventType, this.#handleChange);
    this.#changeEvents.clear();
    this.#listeners.teardown();
  }

  #updateProperty(path: string, value: unknown): void {
    if (this.#held.update(path, value)) this.setProperty(path, value);
  }

  #follow(path: string, evaluate: Evaluator, apply: (value: unknown) => void, isThrottled = false): void {
    const value = ko
      .computed(() => readValue(evaluate(this.context, this.element)))
      .extend({ notify: 'always' });
    this.#values.set(path, value);
    if (isThrottled) value.extend({ rateLimit: { timeout: 0, method: delayToDelivery } });
    value.subscribe(apply);
    apply(value.peek());
  }

  #writeBackChanges(path: string, written: WrittenProperty): void {
    const eventType = AttributeUtils.propertyNameToChangeEventType(getTopLevelName(path));
    this.#written.set(path, written);
    this.#changeEvents.add(eventType);
    this.element.addEventListener(eventType, this.#handleChange);
  }

  readonly #handleChange = (event: Event) => {
    const { value, subproperty, updatedFrom } = (event as CustomEvent<PropertyChange>).detail;
    for (const [path, written] of this.#written) {
      const property = getTopLevelName(path);
      if (AttributeUtils.propertyNameToChangeEventType(property) !== event.type) continue;
      const changed = subproperty?.path ?? property;
      // A property that is being set by its own expression has nothing new to tell.
      if (this.#settings.isUnderWay(path) || !(isWithin(path, changed) || isWithin(changed, path))) continue;
      const reported = CustomElementUtils.getPropertyValue({ [property]: value }, path);
      const isGiven =
        updatedFrom === 'external' && this.#given.has(path) && this.#given.get(path) === reported;
      this.#given.delete(path);
      if (!isGiven) this.#writeBack(path, reported, written);
    }
  };

  #writeBack(path: string, reported: unknown, { expression, evaluate }: WrittenProperty): void {
    this.#held.report(path, reported);
    const read = () => evaluate(this.context, this.element);
    const taken = this.#writer.write(path, reported, read, expression);
    // An observable that keeps its old value doesn't tell so.
    if (isSameValue(taken, reported)) return;
    const correct = () => {
      const current = this.#values.get(path);
      if (current) this.#updateProperty(path, current.peek());
    };
    (this.skipThrottling ? correct : delayToDelivery(correct))();
  }
}
