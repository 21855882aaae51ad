import { type PlainRecord, ZqObject } from 'zqs/zqcore-base';
import type { RenderFunction } from './vdom-template';

/** The properties that a render function gives one element, calculated anew for each new render function. */
export class ObservableProperty {
  #calculated: PlainRecord | null = null;
  #merged: PlainRecord;
  #failure: unknown;
  #subscriber?: (properties: PlainRecord) => void;

  /** @param defaultProps stand where the calculated record has no member of that name */
  constructor(
    private readonly calculate: (renderer: RenderFunction) => PlainRecord,
    renderer: RenderFunction,
    private readonly defaultProps: PlainRecord,
    private readonly disposeCallback: (property: ObservableProperty) => void,
  ) {
    this.#calculate(renderer);
    this.#merged = { ...defaultProps, ...this.#calculated };
  }

  /** The properties as they were at first, or as the subscriber was last told. Throws while there have been none. */
  peek(): PlainRecord {
    if (!this.#calculated) throw this.#failure;
    return this.#merged;
  }

  subscribe(subscriber: (properties: PlainRecord) => void): void {
    if (this.#subscriber)
      throw new Error('Resolved property observable does not support multiple subscribers');
    this.#subscriber = subscriber;
  }

  dispose(): void {
    this.disposeCallback(this);
  }

  recalculateValue(renderer: RenderFunction): void {
    const previous = this.#calculated;
    this.#calculate(renderer);
    if (!this.#subscriber || ZqObject.compareValues(previous, this.#calculated)) return;
    this.#merged = { ...this.defaultProps, ...this.#calculated };
    this.#subscriber(this.#merged);
  }

  /** What fails from the start may miss something that a later render function has. */
  #calculate(renderer: RenderFunction): void {
    try {
      this.#calculated = this.calculate(renderer);
    } catch (error) {
      if (this.#calculated) throw error;
      this.#failure = error;
    }
  }
}
