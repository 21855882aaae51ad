import ko from 'knockout';
import type { CompositeElementBridge } from 'zqs/zqcomposite';
import type { PropertyChangeDetail } from 'zqs/zqcustomelement';
import { isComposite, isVComponent } from 'zqs/zqcustomelement-registry';
import { AttributeUtils, CustomElementUtils } from 'zqs/zqcustomelement-utils';
import { services } from 'zqs/zqservices';
import { type ValueSource, writeBack } from '../expressions/write-back';
import { GlobalChangeQueue } from '../observables/change-queue';
import { isSameValue, readValue } from '../observables/observed-values';
import { HeldValue } from './held-value';

/** A custom element, as bindings see it. */
export interface BindableElement extends HTMLElement {
  /** Reads a property by its name, or a sub-property by its dotted path. */
  getProperty(path: string): unknown;
  setProperty(path: string, value: unknown): void;
}

/** Stands for a value that isn't there, since any value could be. */
const NOTHING = Symbol('nothing');

/** Composites and virtual-DOM elements gather their changes themselves. */
export function takesValuesAtOnce({ localName }: Element): boolean {
  return isComposite(localName) || isVComponent(localName);
}

/** Puts an update off to the next delivery of component changes. */
export function delayToDelivery(update: () => void): () => void {
  const tracker = { flushChanges: () => undefined, applyChanges: update };
  return () => GlobalChangeQueue.registerComponentChanges(tracker);
}

function isWithin(path: string, outer: string): boolean {
  return `${path}.`.startsWith(`${outer}.`);
}

/**
 * A property of one element, on the road between view model and component. In pages and in compiled templates alike,
 * what its expression gives is set here, and what the element reports is written back from here.
 */
export class BoundProperty {
  readonly #held: HeldValue;
  /** How many sets of what the expression gives are in progress. They nest. */
  #settingCount = 0;
  /** What the element made of the last value set here, while it has yet to tell of it. */
  #given: unknown = NOTHING;

  /** @param path the property's name, or the dotted path of a sub-property */
  constructor(
    private readonly element: BindableElement,
    readonly path: string,
  ) {
    this.#held = new HeldValue(element, path);
  }

  /** Takes note of a change in the expression, whose value is given later. */
  noteChange(): void {
    this.#held.noteChange();
  }

  /** Sets what the expression gives, unless the element holds it already. Answers whether it was set. */
  give(value: unknown): boolean {
    const isNew = this.#held.update(value);
    if (isNew) this.#set(value);
    if (isComposite(this.element.localName) && services.hasLostEntry?.(this.element)) this.#renew();
    return isNew;
  }

  /**
   * Writes a change that the element reports back to the view model, unless it came from there.
   * @param source none for an expression that only gives: then the change is noted, so that the next value replaces it
   */
  handleChange({ value, subproperty, updatedFrom }: PropertyChangeDetail, source?: ValueSource): void {
    const { path } = this;
    const property = AttributeUtils.getTopLevelName(path);
    const changed = subproperty?.path ?? property;
    // A property that is being set by its own expression has nothing new to tell.
    if (this.#settingCount > 0 || !(isWithin(path, changed) || isWithin(changed, path))) return;
    const reported = CustomElementUtils.getPropertyValue({ [property]: value }, path);
    const isGiven = updatedFrom === 'external' && this.#given === reported;
    this.#given = NOTHING;
    if (isGiven || !(source || updatedFrom === 'internal')) return;

    this.#held.report(reported, source);
    if (!source) return;
    // An observable that keeps its old value doesn't tell so.
    if (isSameValue(writeBack(reported, source), reported)) return;
    const correct = () => this.give(readValue(ko.ignoreDependencies(source.read)));
    if (takesValuesAtOnce(this.element)) correct();
    else delayToDelivery(correct)();
  }

  /** Composites hand on only what is new, but a field inside shows an entry that goes now. */
  #renew(): void {
    const bridge = CustomElementUtils.getElementBridge<CompositeElementBridge>(this.element);
    bridge?.__renewProperty(AttributeUtils.getTopLevelName(this.path));
  }

  #set(value: unknown): void {
    const { element, path } = this;
    const state = CustomElementUtils.getElementState(element);
    this.#settingCount++;
    try {
      element.setProperty(path, value);
      // Virtual-DOM elements that are complete tell of it too, but only after the task.
      if (isVComponent(element.localName) && state?.isComplete()) this.#given = element.getProperty(path);
    } catch (error) {
      state?.rejectBindingProvider(error);
      throw error;
    } finally {
      this.#settingCount--;
    }
  }
}
