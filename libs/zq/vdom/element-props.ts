import { type Component, createRef, type RefObject } from 'preact';
import { CollectionUtils, type PlainRecord } from 'zqs/zqcore-base';
import {
  AttributeUtils,
  CustomElementUtils,
  TorvikElementError,
  transformVDomValue,
} from 'zqs/zqcustomelement-utils';
import {
  type ComponentMetadata,
  type EventMetadata,
  MetadataUtils,
  type PropertyMetadata,
} from 'zqs/zqmetadatautils';
import { createActionCallback, ElementEvents } from './element-events';
import type { VComponentState } from './vcomponent-state';

/** What an attribute says about a prop. It is empty where the attribute means nothing to the component. */
interface AttributeMeaning {
  propPath?: string;
  propValue?: unknown;
  propMeta?: PropertyMetadata;
  subPropMeta?: PropertyMetadata;
}

/**
 * Keeps the props of an element's component, as the attributes and properties of the element and the component's
 * own reports make them.
 */
export abstract class ElementProps {
  /** Receives the component instance. */
  readonly ref: RefObject<Component> = createRef();
  readonly _props: PlainRecord = { ref: this.ref };
  protected readonly state: VComponentState;
  /** True while the element renders into itself: what it writes to itself then is no news to it. */
  protected patching = false;
  /** The props that the component's root last gave the element; none before the first render. */
  protected rootProps?: PlainRecord;
  readonly #earlySets: { property: string; value: unknown }[] = [];
  readonly #events: ElementEvents;

  /**
   * @param controlledProperties the global properties that the component takes as props
   * @param defaultProps frozen, and shared by all elements of the tag
   */
  constructor(
    protected readonly element: HTMLElement,
    protected readonly metadata: ComponentMetadata,
    protected readonly controlledProperties: ReadonlySet<string>,
    private readonly defaultProps: PlainRecord | null,
  ) {
    this.state = CustomElementUtils.getElementState<VComponentState>(element) as VComponentState;
    this.#events = new ElementEvents(element);
  }

  /** Renders the component again, once for all that asks within a task. */
  abstract _queueRender(): void;

  getProps(): PlainRecord {
    return this._props;
  }

  attributeChangedCallback(name: string, oldValue: string | null, newValue: string | null): void {
    if (this.patching) return;
    const property = AttributeUtils.getTopLevelName(AttributeUtils.attributeToPropertyName(name));
    // The same text is news when the property has been set to something else since.
    const isNews = this.state.dirtyProps.delete(property) || oldValue !== newValue;
    if (!isNews) return;
    const value = newValue ?? undefined;
    if (!this.state.canHandleAttributes()) {
      // A text waits on the element, and is read when the component is created. A removal leaves nothing to read.
      const { propPath } = value === undefined ? this._getPropValueInfo(name, value) : {};
      if (propPath) this._updateProps(propPath.split('.'), undefined);
      return;
    }
    if (this.state.getBindingProviderType() === 'observable' && !AttributeUtils.isGlobalOrData(name)) {
      const detail = { attribute: name, value, previousValue: oldValue };
      this.element.dispatchEvent(new CustomEvent('attribute-changed', { detail }));
    }
    const { propPath, propValue, propMeta, subPropMeta } = this._getPropValueInfo(name, value);
    if (propPath) this._updatePropsAndQueueRenderAsNeeded(propPath, propValue, propMeta, subPropMeta);
  }

  getProperty(path: string): unknown {
    return this.#getMetadata(path).prop ? this.#read(path) : (this.element as unknown as PlainRecord)[path];
  }

  setProperty(path: string, value: unknown): void {
    if (this.patching) return;
    const { prop, subProp } = this.#getMetadata(path);
    if (!prop) {
      (this.element as unknown as PlainRecord)[path] = value;
    } else if (this.state.allowPropertySets(this.#earlySets.length > 0)) {
      const adjusted = transformVDomValue(this.element, subProp, value);
      this._updatePropsAndQueueRenderAsNeeded(path, adjusted, prop, subProp);
      this.state.dirtyProps.add(AttributeUtils.getTopLevelName(path));
    } else {
      this.#earlySets.push({ property: path, value });
    }
  }

  setProperties(values: PlainRecord): void {
    for (const [path, value] of Object.entries(values)) this.setProperty(path, value);
  }

  /**
   * Takes over a changed value, tells the page and has the component rendered with it.
   * @param external false when the component itself reports the change, which it may do for read-only properties
   */
  _updatePropsAndQueueRenderAsNeeded(
    path: string,
    value: unknown,
    propMeta: PropertyMetadata | undefined,
    subPropMeta: PropertyMetadata | undefined,
    external = true,
  ): void {
    if (external) this._verifyProps(path, value, propMeta, subPropMeta);
    const [property, ...subPath] = path.split('.');
    const previousValue = this.#read(property);
    const previousAtPath = this.#read(path);
    this._updateProps([property, ...subPath], value);
    const newAtPath = this.#read(path);
    if (Object.is(newAtPath, previousAtPath)) return;

    if (propMeta && (!external || this.state.isComplete())) {
      this.#events.queueChange(property, {
        ...(subPath.length > 0 && { subproperty: { path, value: newAtPath } }),
        value: this.#read(property),
        previousValue,
        updatedFrom: external ? 'external' : 'internal',
      });
    }
    this._queueRender();
  }

  _getPropValueInfo(name: string, text: string | undefined): AttributeMeaning {
    if (this.#isBoundByExpression(name, text)) return {};
    const propPath = AttributeUtils.attributeToPropertyName(name);
    const { prop, subProp } = this.#getMetadata(propPath);
    if (prop) {
      if (prop.readOnly) return {};
      const propValue =
        text === undefined
          ? undefined
          : AttributeUtils.attributeToPropertyValue(this.element, name, text, subProp ?? {});
      return { propPath, propValue, propMeta: prop, subPropMeta: subProp };
    }
    const globalProperty = AttributeUtils.getGlobalPropForAttr(name);
    if (!globalProperty || !this.controlledProperties.has(globalProperty)) return {};
    const domProperty = AttributeUtils.getGlobalValuePropForAttr(name);
    const domValue = domProperty && (this.element as unknown as PlainRecord)[domProperty];
    return { propPath: globalProperty, propValue: text === undefined ? undefined : (domValue ?? text) };
  }

  _verifyProps(
    property: string,
    value: unknown,
    propMeta: PropertyMetadata | undefined,
    subPropMeta: PropertyMetadata | undefined,
  ): void {
    if (!propMeta) return;
    if (propMeta.readOnly) {
      throw new TorvikElementError(this.element, `Read-only property '${property}' cannot be set.`);
    }
    try {
      MetadataUtils.checkEnumValues(this.element, property, value, subPropMeta);
    } catch (error) {
      throw new TorvikElementError(this.element, (error as Error).message);
    }
  }

  /** Changes a sub-property in a copy of its record, so that the component sees a new value of the property. */
  _updateProps(path: string[], value: unknown): void {
    const [property] = path;
    if (path.length > 1) {
      const current = this.#read(property);
      this._props[property] = CollectionUtils.isPlainObject(current)
        ? CollectionUtils.copyInto({}, current, null, true)
        : {};
    }
    let record = this._props;
    for (const name of path.slice(0, -1)) {
      if (!Object.hasOwn(record, name) || record[name] == null) record[name] = {};
      record = record[name] as PlainRecord;
    }
    record[path[path.length - 1]] = value;
  }

  _initializePropsFromDom(): void {
    for (const { name, value } of this.element.attributes) {
      this.state.applyWaitingValue(() => this.#takeAttribute(name, value));
    }
  }

  _playbackEarlyPropertySets(): void {
    for (const { property, value } of this.#earlySets.splice(0)) {
      this.state.applyWaitingValue(() => this.setProperty(property, value));
    }
  }

  /** Gives the component a function for each event that it may raise. */
  _initializeActionCallbacks(events: Record<string, EventMetadata>): void {
    for (const [type, metadata] of Object.entries(events)) {
      const callbackName = AttributeUtils.eventTypeToEventListenerProperty(type);
      this._props[callbackName] = createActionCallback(this.#events, type, metadata);
    }
  }

  /** Gives the component a function for each property that it may change. */
  _initializeWritebackCallbacks(paths: string[]): void {
    for (const path of paths) {
      const { prop, subProp } = this.#getMetadata(path);
      this._props[AttributeUtils.propertyNameToChangedCallback(path)] = (value: unknown) => {
        this._updatePropsAndQueueRenderAsNeeded(path, value, prop, subProp, false);
        this.state.dirtyProps.add(AttributeUtils.getTopLevelName(path));
      };
    }
  }

  /** Whether the element has the value of a global property from its component, and not from the page. */
  protected isFromRoot(name: string, value: unknown): boolean {
    return this.rootProps !== undefined && String(this.rootProps[name]) === String(value);
  }

  /** Leaves out what was set through a property since, and what the component itself wrote to the element. */
  #takeAttribute(name: string, text: string): void {
    const { propPath, propValue, propMeta, subPropMeta } = this._getPropValueInfo(name, text);
    if (!propPath || this.state.dirtyProps.has(AttributeUtils.getTopLevelName(propPath))) return;
    if (this.isFromRoot(propPath, propValue)) return;
    this._verifyProps(propPath, propValue, propMeta, subPropMeta);
    this._updateProps(propPath.split('.'), propValue);
  }

  #getMetadata(path: string) {
    return MetadataUtils.getComplexPropertyMetadata(path, this.metadata.properties);
  }

  #read(path: string): unknown {
    const value = CustomElementUtils.getPropertyValue(this._props, path);
    return value === undefined ? CustomElementUtils.getPropertyValue(this.defaultProps, path) : value;
  }

  /** Whether the text is the expression that the markup's author wrote, which the binding layer evaluates. */
  #isBoundByExpression(name: string, text: string | undefined): boolean {
    if (text === undefined || this.state.getBindingProviderType() !== 'observable') return false;
    const authored = this.state.getAuthoredExpressions().get(name);
    return authored !== undefined && authored.expr === AttributeUtils.getExpressionInfo(text).expr;
  }
}
