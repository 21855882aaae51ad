import ko, { type BindingContext } from 'knockout';
import type { PropertyChangeEvent } from 'zqs/zqcustomelement';
import { getElementProperties } from 'zqs/zqcustomelement-registry';
import { AttributeUtils, type ExpressionInfo } from 'zqs/zqcustomelement-utils';
import { createAssign, type ValueSource } from '../expressions/write-back';
import { readValue } from '../observables/observed-values';
import { whileTelling } from '../provider/told-changes';
import { BindingProviderImpl, type Evaluator } from '../provider/zqbindingprovider';
import { BoundListeners } from './bound-listeners';
import { type BindableElement, BoundProperty, delayToDelivery } from './bound-property';

/** Ends what binds an attribute. */
interface Release {
  path: string;
  release(): void;
}

/** Also told of a value that is the same: the element may have got another one meanwhile. */
const AT_ONCE = { notify: 'always' };

/** Keeps the properties of one element in step with the expressions in its attributes, in both directions. */
export class ExpressionPropertyUpdater {
  #bound: Release[] = [];
  #listeners?: BoundListeners;

  /**
   * @param skipThrottling sets properties at once, instead of with the next delivery of component changes
   * @param onSet told of each property set, since the element announces none before it is complete
   */
  constructor(
    private readonly element: BindableElement,
    private readonly context: BindingContext,
    private readonly skipThrottling: boolean,
    private readonly onSet?: (path: string, value: unknown) => void,
  ) {}

  /** Binds what an attribute stands for to the expression that it holds. */
  bindAttribute(attribute: string, { expr: expression = '', downstreamOnly }: ExpressionInfo): void {
    const path = AttributeUtils.attributeToPropertyName(attribute);
    const evaluate = BindingProviderImpl.createEvaluator(expression, this.context);
    if (AttributeUtils.isEventListenerProperty(path)) {
      this.#bindListener(path, evaluate);
      return;
    }
    const property = new BoundProperty(this.element, path);
    const metadata = getElementProperties(this.element)?.[AttributeUtils.getTopLevelName(path)];
    if (!metadata?.readOnly) this.#giveValues(property, evaluate);
    if (!downstreamOnly) this.#followChanges(property, this.#createSource(expression, evaluate));
    // Elements change no other properties by themselves.
    else if (metadata?.writeback) this.#followChanges(property);
  }

  bindProperty(path: string, evaluate: Evaluator): void {
    this.#giveValues(new BoundProperty(this.element, path), evaluate);
  }

  /** Leaves a property alone from now on, because its attribute holds a plain value instead. */
  releaseAttribute(attribute: string): void {
    const released = AttributeUtils.attributeToPropertyName(attribute);
    for (const { path, release } of this.#bound) if (path === released) release();
    this.#bound = this.#bound.filter(({ path }) => path !== released);
  }

  teardown(): void {
    for (const { release } of this.#bound) release();
    this.#bound = [];
    this.#listeners?.teardown();
  }

  #bindListener(path: string, evaluate: Evaluator): void {
    this.#listeners ??= new BoundListeners(this.element, this.context);
    const listeners = this.#listeners;
    const eventType = AttributeUtils.eventListenerPropertyToEventType(path);
    this.#follow(path, evaluate, (listener) => listeners.setListener(eventType, listener));
  }

  #giveValues(property: BoundProperty, evaluate: Evaluator): void {
    const give = (value: unknown) => {
      if (property.give(value)) this.onSet?.(property.path, value);
    };
    const delay = (update: () => void) => {
      const deliver = delayToDelivery(update);
      return () => {
        property.noteChange();
        deliver();
      };
    };
    this.#follow(property.path, evaluate, give, this.skipThrottling ? undefined : delay);
  }

  /** @param delay makes what is called at each change, and puts the update off; none to apply values at once */
  #follow(
    path: string,
    evaluate: Evaluator,
    apply: (value: unknown) => void,
    delay?: (update: () => void) => () => void,
  ): void {
    const value = ko
      .computed(() => readValue(evaluate(this.context, this.element)))
      .extend(delay ? { ...AT_ONCE, rateLimit: { timeout: 0, method: delay } } : AT_ONCE);
    this.#bound.push({ path, release: () => value.dispose() });
    value.subscribe(apply);
    // Only now, since a value that doesn't fit ends the binding, and what follows the expression with it.
    apply(value.peek());
  }

  #createSource(expression: string, evaluate: Evaluator): ValueSource {
    const { element, context } = this;
    const assign = createAssign(expression, BindingProviderImpl.createEvaluator);
    return { read: () => evaluate(context, element), assign: (value) => assign(context, value) };
  }

  /** @param source where changes are written back to */
  #followChanges(property: BoundProperty, source?: ValueSource): void {
    const { element } = this;
    const { path } = property;
    const eventType = AttributeUtils.propertyNameToChangeEventType(AttributeUtils.getTopLevelName(path));
    const handleChange = (event: Event) => {
      if (event.target !== element) return;
      const { detail } = event as PropertyChangeEvent;
      whileTelling(element, event, () => property.handleChange(detail, source));
    };
    // Before the page's own listeners, which read the view model.
    element.addEventListener(eventType, handleChange, true);
    this.#bound.push({ path, release: () => element.removeEventListener(eventType, handleChange, true) });
  }
}
