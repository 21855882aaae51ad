import type { PlainRecord } from 'zqs/zqcore-base';

/** What stands behind an element and answers for it. */
export interface ElementHelper {
  appendChildHelper<T extends Node>(element: HTMLElement, node: T): T;
  insertBeforeHelper<T extends Node>(element: HTMLElement, node: T, reference: Node | null): T;
  connectedCallback(): void;
  disconnectedCallback(): void;
  attributeChangedCallback(name: string, oldValue: string | null, newValue: string | null): void;
  getProperty(path: string): unknown;
  setProperty(path: string, value: unknown): void;
  setProperties(values: PlainRecord): void;
  /** The props of the element's component. */
  getProps?(): PlainRecord;
}

/** An element that passes all that happens to it on to its helper. */
export abstract class HTMLTorvikElement extends HTMLElement {
  #helper?: ElementHelper;

  /** Made on first use, when the attributes that tell which helper it takes are set. */
  _getHelper(): ElementHelper {
    this.#helper ??= this._createHelper();
    return this.#helper;
  }

  abstract _createHelper(): ElementHelper;

  override appendChild<T extends Node>(node: T): T {
    return this._getHelper().appendChildHelper(this, node);
  }

  override insertBefore<T extends Node>(node: T, reference: Node | null): T {
    return this._getHelper().insertBeforeHelper(this, node, reference);
  }

  connectedCallback(): void {
    this._getHelper().connectedCallback();
  }

  disconnectedCallback(): void {
    this._getHelper().disconnectedCallback();
  }

  attributeChangedCallback(name: string, oldValue: string | null, newValue: string | null): void {
    this._getHelper().attributeChangedCallback(name, oldValue, newValue);
  }

  /** Reads a property, or a sub-property by its dotted path. */
  getProperty(path: string): unknown {
    return this._getHelper().getProperty(path);
  }

  /** Sets a property, or a sub-property by its dotted path. */
  setProperty(path: string, value: unknown): void {
    this._getHelper().setProperty(path, value);
  }

  setProperties(values: PlainRecord): void {
    this._getHelper().setProperties(values);
  }
}
