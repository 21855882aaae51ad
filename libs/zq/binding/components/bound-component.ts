import ko, { type AllBindings, type BindingContext, type Computed } from 'knockout';
import type { PlainRecord } from 'zqs/zqcore-base';
import $ from 'zqs/zqjquery';
import type { WidgetFunction } from 'zqs/zqservices';
import { OPTION_MAP, type OptionsRecord } from '../expressions/split-accessor';
import { createAssign, type ValueSource, writeBack } from '../expressions/write-back';
import { isSameValue, readValue } from '../observables/observed-values';
import { BindingProviderImpl } from '../provider/zqbindingprovider';
import { ComponentChangeTracker } from './component-change-tracker';
import { HeldValue } from './held-value';
import type { ManagedAttributes, ManagedBinding } from './managed-attributes';

/** What a component tells of an option that has changed. */
interface OptionChange {
  option: string;
  value: unknown;
  /** `writeback` is "shouldWrite" when the user caused the change. */
  optionMetadata?: { writeback: 'shouldWrite' | 'shouldNotWrite'; readOnly?: boolean };
}

/** An option that the binding gives. */
interface BoundOption {
  value: Computed;
  held: HeldValue;
  assign: ReturnType<typeof createAssign<BindingContext>>;
}

const OPTION_CHANGE = 'zqoptionchange';
const DESTROY = '_zqDestroy';

/** Takes the options with dotted names, which change a part of another option, out of a record. */
export function removeDotNotationOptions(options: PlainRecord): PlainRecord {
  const dotted: PlainRecord = {};
  for (const name of Object.keys(options)) {
    if (!name.includes('.')) continue;
    dotted[name] = options[name];
    delete options[name];
  }
  return dotted;
}

function bindWidget(element: HTMLElement, widgetName: string): WidgetFunction {
  const wrapper = $(element);
  const widget = (wrapper as unknown as Record<string, WidgetFunction | undefined>)[widgetName];
  if (!widget) throw new Error(`The module of the component "${widgetName}" is not loaded`);
  return widget.bind(wrapper);
}

/** A widget that a binding created on an element, and keeps in step with the options that the binding gives. */
export class BoundComponent {
  readonly #component: WidgetFunction;
  readonly #binding: ManagedBinding;
  readonly #tracker = new ComponentChangeTracker((changes) => this.#setOptions(changes));
  readonly #options = new Map<string, BoundOption>();
  /** The options that only the component sets, as far as it has reported them. */
  readonly #readOnlyProperties = new Set<string>();
  /** What the component has put around its element, or the element itself. */
  readonly #root: Element;
  #isReleased = false;

  constructor(
    readonly widgetName: string,
    private readonly managed: ReadonlyMap<string, ManagedAttributes>,
    private readonly element: HTMLElement,
    private readonly valueAccessor: () => unknown,
    allBindings: AllBindings,
    private readonly context: BindingContext,
  ) {
    this.#component = bindWidget(element, widgetName);
    this.#binding = [element, this.#component, valueAccessor, allBindings, context];
    const options: PlainRecord = {};
    for (const [name, value] of this.#followOptions())
      Object.assign(options, this.#convert('init', name, value));
    const dotted = removeDotNotationOptions(options);
    (this.#component as unknown as (options: PlainRecord) => void)(options);
    this.#root = (this.#component('widget') as JQuery<HTMLElement>)[0];
    this.#setParts(dotted);
    for (const [name, { afterCreate }] of managed) afterCreate?.(name, ...this.#binding);

    $(element).on(OPTION_CHANGE, this.#handleOptionChange);
    element.addEventListener(DESTROY, this.release);
    ko.utils.domNodeDisposal.addDisposeCallback(element, this.release);
  }

  /** Takes in the options that the binding gives since it has another value. */
  addOptions(): void {
    if (this.#isReleased) return;
    for (const [name, value] of this.#followOptions()) this.#tracker.queueChange(name, value);
  }

  destroy(): void {
    if (!this.#isReleased) this.#component('destroy');
  }

  /** Takes away the frame that a component leaves around an element while that is being cleaned. */
  removeFrame(): void {
    if (this.#root !== this.element && this.#root.contains(this.element))
      this.#root.replaceWith(this.element);
  }

  /** Leaves the component alone, which is about to go. */
  readonly release = () => {
    if (this.#isReleased) return;
    this.#isReleased = true;
    for (const [name, { beforeDestroy }] of this.managed) beforeDestroy?.(name, ...this.#binding);
    for (const { value } of this.#options.values()) value.dispose();
    $(this.element).off(OPTION_CHANGE, this.#handleOptionChange);
    this.element.removeEventListener(DESTROY, this.release);
    ko.utils.domNodeDisposal.removeDisposeCallback(this.element, this.release);
  };

  #getOptions(): OptionsRecord {
    return ko.unwrap(this.valueAccessor()) as OptionsRecord;
  }

  /** Follows each option that isn't followed yet, and gives their values. */
  #followOptions(): [name: string, value: unknown][] {
    const names = Object.keys(this.#getOptions()).filter(
      (name) => name !== 'component' && !this.#options.has(name),
    );
    return names.map((name) => {
      const value = ko.computed(() => readValue(this.#getOptions()[name])).extend({ notify: 'always' });
      const held = new HeldValue(this.element, name);
      held.update(value.peek());
      value.subscribe((newValue) => {
        held.noteChange();
        if (held.update(newValue)) this.#tracker.queueChange(name, newValue);
      });
      const expression = this.#getOptions()[OPTION_MAP]?.get(name);
      const assign = createAssign(expression, BindingProviderImpl.createEvaluator);
      this.#options.set(name, { value, held, assign });
      return [name, value.peek()];
    });
  }

  /** The options to set on the component for one that the binding gives. */
  #convert(phase: 'init' | 'update', name: string, value: unknown): PlainRecord | undefined {
    const record = this.managed.get(name);
    return record ? record[phase](name, value, ...this.#binding) : { [name]: value };
  }

  #setOptions(changes: PlainRecord): void {
    if (this.#isReleased) return;
    const options: PlainRecord = {};
    for (const [name, value] of Object.entries(changes)) {
      if (!this.#readOnlyProperties.has(name)) Object.assign(options, this.#convert('update', name, value));
    }
    const dotted = removeDotNotationOptions(options);
    this.#component('option', options);
    this.#setParts(dotted);
  }

  /** Sets options by their dotted names. */
  #setParts(options: PlainRecord): void {
    for (const [name, value] of Object.entries(options)) this.#component('option', name, value);
  }

  readonly #handleOptionChange = (event: JQuery.TriggeredEvent, change: OptionChange) => {
    const { option, value, optionMetadata } = change;
    if (event.target !== this.element || optionMetadata?.writeback !== 'shouldWrite') return;
    if (optionMetadata.readOnly) this.#readOnlyProperties.add(option);

    const bound = this.#options.get(option);
    if (!bound) return;
    const source: ValueSource = {
      read: () => this.#getOptions()[option],
      assign: (written) => bound.assign(this.context, written),
    };
    bound.held.report(value, source);
    this.#tracker.suspend(option);
    let taken: unknown;
    try {
      taken = writeBack(value, source);
    } finally {
      this.#tracker.resume(option);
    }
    if (isSameValue(taken, value)) return;
    bound.held.update(taken);
    this.#tracker.queueChange(option, taken);
  };
}
