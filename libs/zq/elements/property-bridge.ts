import { CollectionUtils, type PlainRecord } from 'zqs/zqcore-base';
import { Logger } from 'zqs/zqlogger';
import {
  eventListenerPropertyToEventType,
  getTopLevelName,
  propertyNameToChangeEventType,
} from './attribute-names';
import type { BridgedElement } from './bridged-element';
import { CustomElementUtils } from './custom-element-utils';
import { TorvikElementError } from './element-error';
import type { ElementState } from './element-state';
import { type ElementEventListener, EventListenerWrapper } from './listener-properties';
import type { ComponentMetadata, PropertyMetadata } from './metadata';
import type { PropertyChangeDetail } from './property-change';
import { checkType, storeValue, throwTypeError } from './property-values';
import { transformVDomValue } from './value-transform';
import { getElementProperties } from './zqcustomelement-registry';
import { MetadataUtils } from './zqmetadatautils';

/** A record that is set again counts as new, since it may have changed inside. */
function isSame(value: unknown, previousValue: unknown): boolean {
  return value === previousValue && (value === null || typeof value !== 'object');
}

/** The properties of one element: holds and checks their values, and announces changes. */
export abstract class PropertyBridge {
  declare METADATA: ComponentMetadata;
  declare State: ElementState;

  /** While set, property changes of the element are not announced. */
  _SKIP_PROP_CHANGE_EVENT = false;

  readonly #values: PlainRecord = {};
  /** Lists and records that were read as defaults. Kept, so that each is the same when it is read twice. */
  #defaults?: Map<string, unknown>;
  #listeners?: Map<string, EventListenerWrapper>;
  readonly #earlySets: { property: string; value: unknown }[] = [];

  /** Called for each property change before its event, also when the event is then withheld. */
  beforePropertyChangedEvent?(element: BridgedElement, property: string, detail: PropertyChangeDetail): void;

  /** The component's name for a property, or its path to a sub-property. */
  GetAliasForProperty(path: string): string {
    return path;
  }

  /** Reads a property or, by its dotted path, a sub-property from a record whose members are the properties. */
  GetProperty(element: Element, path: string, properties: object): unknown {
    const isDeclaredPath =
      path.includes('.') && MetadataUtils.getPropertyMetadata(path, getElementProperties(element));
    return isDeclaredPath
      ? CustomElementUtils.getPropertyValue(properties, path)
      : (properties as PlainRecord)[path];
  }

  /**
   * Sets a property or, by its dotted path, a sub-property, and announces the change.
   * @param properties the record whose members are the properties: the element, or its component's view of it
   * @param isOuter true for sets by the application, which are checked; components may set what they like
   */
  SetProperty(
    element: BridgedElement,
    path: string,
    value: unknown,
    properties: object,
    isOuter: boolean,
  ): void {
    const metadata = MetadataUtils.getPropertyMetadata(path, this.METADATA.properties);
    if (metadata?._eventListener) {
      this.SetEventListenerProperty(element, path, value as ElementEventListener);
      return;
    }
    const isChecked = isOuter || !metadata;
    const checkedValue = isChecked
      ? this.ValidatePropertySet(element, path, transformVDomValue(element, metadata, value))
      : value;
    if (!metadata) return;
    const name = getTopLevelName(path);
    if (isOuter) this.State.dirtyProps.add(name);
    const updatedFrom = isOuter ? 'external' : 'internal';
    if (name === path) {
      this.#setValue(element, name, metadata, checkedValue, updatedFrom);
    } else {
      const subValue = checkedValue === undefined ? MetadataUtils.getDefaultValue(metadata) : checkedValue;
      this.#setSubValue(element, path, subValue, properties as PlainRecord, updatedFrom);
    }
  }

  /** Sets several top-level properties. */
  BatchedPropertySet(element: BridgedElement, values: PlainRecord): void {
    for (const [name, value] of Object.entries(values)) element.setProperty(name, value);
  }

  /** Checks a value and stores it in a record of properties, under the names that the component has for them. */
  ValidateAndSetProperty(
    getAlias: (path: string) => string,
    properties: object,
    property: string,
    value: unknown,
    element: Element,
  ): void {
    storeValue(getAlias, properties, property, this.ValidatePropertySet(element, property, value));
  }

  /** Checks a value that comes from outside and gives the value to set. */
  ValidatePropertySet(element: Element, path: string, value: unknown): unknown {
    const properties = getElementProperties(element);
    const metadata = MetadataUtils.getPropertyMetadata(path, properties);
    if (!metadata) {
      const info = CustomElementUtils.getElementInfo(element);
      Logger.warn(`${info}: Ignoring property set for undefined property '${path}'.`);
      return undefined;
    }
    if (properties?.[getTopLevelName(path)].readOnly) {
      throw new TorvikElementError(element, `Read-only property '${path}' cannot be set.`);
    }
    try {
      MetadataUtils.checkEnumValues(element, path, value, metadata);
    } catch (error) {
      throw new TorvikElementError(element, (error as Error).message);
    }
    return value == null ? value : checkType(element, path, value, metadata);
  }

  /** Keeps a property set that comes too early. Answers whether it did; otherwise the caller applies the set. */
  SaveEarlyPropertySet(_element: Element, property: string, value: unknown): boolean {
    if (this.State.allowPropertySets(this.#earlySets.length > 0)) return false;
    this.#earlySets.push({ property, value });
    return true;
  }

  PlaybackEarlyPropertySets(element: BridgedElement): void {
    for (const { property, value } of this.#earlySets.splice(0)) {
      this.State.applyWaitingValue(() => element.setProperty(property, value));
    }
  }

  GetEventListenerProperty(property: string): ElementEventListener | null {
    return this.#listeners?.get(eventListenerPropertyToEventType(property))?.getListener() ?? null;
  }

  SetEventListenerProperty(
    element: Element,
    property: string,
    listener: ElementEventListener | null | undefined,
  ): void {
    const type = eventListenerPropertyToEventType(property);
    this.#listeners ??= new Map();
    let wrapper = this.#listeners.get(type);
    if (!wrapper) {
      wrapper = this._createEventListenerWrapper();
      this.#listeners.set(type, wrapper);
      element.addEventListener(type, wrapper);
    }
    if (listener != null && typeof listener !== 'function') {
      throwTypeError(element, property, listener, 'function');
    }
    wrapper.setListener(listener ?? null);
  }

  _createEventListenerWrapper(): EventListenerWrapper {
    return new EventListenerWrapper();
  }

  /** Top-level names are set together, then each dotted path alone. */
  _setProperties(element: BridgedElement, values: PlainRecord): void {
    const entries = Object.entries(values);
    const topLevel = entries.filter(([name]) => !name.includes('.'));
    if (topLevel.length > 0) this.BatchedPropertySet(element, Object.fromEntries(topLevel));
    for (const [path, value] of entries) {
      if (path.includes('.')) element.setProperty(path, value);
    }
  }

  /** The default of a property that holds no value. */
  _getDefaultValue(_property: string, metadata: PropertyMetadata): unknown {
    return MetadataUtils.getDefaultValue(metadata);
  }

  _readProperty(name: string, metadata: PropertyMetadata): unknown {
    if (metadata._eventListener) return this.GetEventListenerProperty(name);
    const value = this.#values[name];
    if (value !== undefined) return value;
    if (this.#defaults?.has(name)) return this.#defaults.get(name);
    const defaultValue = this._getDefaultValue(name, metadata);
    if (defaultValue instanceof Object) {
      this.#defaults ??= new Map();
      this.#defaults.set(name, defaultValue);
    }
    return defaultValue;
  }

  /** Dispatches the event of a property change. What the application sets before the element is complete has none. */
  static __FirePropertyChangeEvent(
    element: Element,
    property: string,
    value: unknown,
    previousValue: unknown,
    updatedFrom: PropertyChangeDetail['updatedFrom'],
    subproperty?: PropertyChangeDetail['subproperty'],
    extraData?: PlainRecord,
  ): void {
    const bridge: PropertyBridge | null = CustomElementUtils.getElementBridge(element);
    if (!bridge || bridge._SKIP_PROP_CHANGE_EVENT) return;
    const change = { value, previousValue, updatedFrom, ...extraData };
    const detail: PropertyChangeDetail = subproperty ? { subproperty, ...change } : change;
    bridge.beforePropertyChangedEvent?.(element as BridgedElement, property, detail);
    if (updatedFrom === 'external' && !bridge.State.isComplete()) return;
    element.dispatchEvent(new CustomEvent(propertyNameToChangeEventType(property), { detail }));
  }

  #setValue(
    element: BridgedElement,
    name: string,
    metadata: PropertyMetadata,
    value: unknown,
    updatedFrom: PropertyChangeDetail['updatedFrom'],
  ): void {
    const previousValue = this._readProperty(name, metadata);
    this.#values[name] = value;
    // A sub-property set may have changed the default that was read.
    this.#defaults?.delete(name);
    if (isSame(value, previousValue)) return;
    PropertyBridge.__FirePropertyChangeEvent(element, name, value, previousValue, updatedFrom);
  }

  #setSubValue(
    element: BridgedElement,
    path: string,
    value: unknown,
    properties: PlainRecord,
    updatedFrom: PropertyChangeDetail['updatedFrom'],
  ): void {
    if (isSame(value, CustomElementUtils.getPropertyValue(properties, path))) return;
    const name = getTopLevelName(path);
    const current = properties[name];
    const previousValue = CollectionUtils.isPlainObject(current)
      ? CollectionUtils.copyInto({}, current, null, true)
      : current;
    // A top-level record that is made on the way is no change of its own.
    this._SKIP_PROP_CHANGE_EVENT = true;
    try {
      storeValue((part) => part, properties, path, value);
    } finally {
      this._SKIP_PROP_CHANGE_EVENT = false;
    }
    const subproperty = { path, value };
    PropertyBridge.__FirePropertyChangeEvent(
      element,
      name,
      properties[name],
      previousValue,
      updatedFrom,
      subproperty,
    );
  }
}
