import { CollectionUtils, isSafePath, type PlainRecord, ZqObject } from 'zqs/zqcore-base';
import { BaseCustomElementBridge } from 'zqs/zqcustomelement';
import { getMetadata } from 'zqs/zqcustomelement-registry';
import { CustomElementUtils, relocatingSlots } from 'zqs/zqcustomelement-utils';
import { EventWidget } from './component-events';
import type { WidgetEvent } from './widget-factory';

/** A menu, or a selector that finds it in the document. */
export type ContextMenuChoice = string | Element | JQuery | null | undefined;

/** Options that every component has. */
export interface ComponentOptions {
  disabled?: boolean;
  /** For a component on a plain element: its context menu, or a function that gives it. */
  contextMenu?: ContextMenuChoice | (() => ContextMenuChoice);
  rootAttributes?: RootAttributes;
  /** The component's own texts, by key. */
  translations?: PlainRecord;
  /** Called when the component has been created. */
  create?: OptionCallback | null;
  /** Called before the component is destroyed. */
  destroy?: OptionCallback | null;
  optionChange?: OptionCallback<OptionChange> | null;
}

export type OptionCallback<T = unknown> = (event: JQuery.Event, data: T) => unknown;

/** Attributes for the component's root element. */
export interface RootAttributes {
  /** Class names, separated by blanks. */
  class?: string;
  id?: string;
}

/** How an option is set. */
export interface OptionFlags {
  /** True announces the value without comparing it to the old one, false stores it without announcing it. */
  changed?: boolean;
  /** The dotted path below the option's name when only that sub-option is being set. */
  subkey?: string;
  _context?: {
    /** The component sets the option itself, not the application. */
    internalSet?: boolean;
    /** Also write the value back to the expression that the application bound to it. */
    writeback?: boolean;
    /** The user's event that caused the change. */
    originalEvent?: WidgetEvent | null;
    /** The caller announces the change itself. */
    skipEvent?: boolean;
    /** Further members of the change event. */
    extraData?: PlainRecord;
    /** The option is one that only the component sets. */
    readOnly?: boolean;
  };
}

/** What "zqoptionchange" tells. */
export interface OptionChange {
  option: string;
  previousValue: unknown;
  value: unknown;
  subproperty?: { path: string; value: unknown };
  optionMetadata: { writeback: 'shouldWrite' | 'shouldNotWrite'; readOnly?: boolean };
}

type Name<O> = keyof O & string;
/** A sub-option, such as "translations.required". */
type DottedName = `${string}.${string}`;

/** The option call of a component, and how its changes become known. */
export class OptionWidget extends EventWidget {
  declare options: ComponentOptions;
  /** While one sub-option is read or written: its dotted path below the option's name. */
  declare _settingNestedKey?: string;

  option(): this['options'];
  option<K extends Name<this['options']>>(name: K): this['options'][K];
  option(name: DottedName): unknown;
  option<K extends Name<this['options']>>(name: K, value: this['options'][K], flags?: OptionFlags): this;
  option(name: DottedName, value: unknown, flags?: OptionFlags): this;
  option<K extends Name<this['options']>>(values: Pick<this['options'], K>, flags?: OptionFlags): this;
  option(...args: [(string | object)?, unknown?, OptionFlags?]): unknown {
    const [name, value, flags] = args;
    if (name === undefined) return { ...this.options };
    if (typeof name !== 'string') return this._setOptions(name, value as OptionFlags);
    // An absent value is a value too: only the number of arguments tells a set from a get.
    if (args.length === 1) return CustomElementUtils.getPropertyValue(this.options, name) ?? null;

    const [option, ...path] = name.split('.');
    if (path.length === 0) return this._setOptions({ [option]: value }, flags);
    if (!isSafePath(path)) return this;
    const subkey = path.join('.');
    const current = withinSubOption(this, subkey, () => (this.options as PlainRecord)[option]);
    return this._setOptions({ [option]: withValueAt(current, path, value) }, { ...flags, subkey });
  }

  /** Sets the options one by one. Meanwhile the component may move the nodes in its slots. */
  override _setOptions(options: object, flags: OptionFlags = {}): this {
    relocatingSlots(() => {
      for (const [name, value] of Object.entries(options)) this._setOption(name, value, flags);
    });
    return this;
  }

  /** Stores one option and announces it when it changed. Components that react to it override this. */
  override _setOption(name: string, value: unknown, flags: OptionFlags = {}): this {
    const options = this.options as PlainRecord;
    const { subkey, changed } = flags;
    const previousValue = options[name];
    withinSubOption(this, subkey, () => super._setOption(name, value));
    const currentValue = options[name];

    const isChanged =
      changed ??
      !this._CompareOptionValues(name, valueAt(previousValue, subkey), valueAt(currentValue, subkey));
    if (isChanged) this._optionChanged(name, currentValue, previousValue, flags);
    return this;
  }

  /** Stores options without the component's own reaction to them, and announces each. */
  _internalSetOptions(values: object, flags: OptionFlags = {}): void {
    const options = this.options as PlainRecord;
    for (const [name, value] of Object.entries(values)) {
      const previousValue = options[name];
      options[name] = value;
      this._optionChanged(name, value, previousValue, flags);
    }
  }

  /** Whether two values of an option count as equal. */
  _CompareOptionValues(option: string, value1: unknown, value2: unknown): boolean {
    return this._IsWrittenBack(option) ? ZqObject.compareValues(value1, value2) : value1 === value2;
  }

  /** Whether the component reports changes of the option, which then come back from what the page has bound. */
  _IsWrittenBack(option: string): boolean {
    if (!this._IsCustomElement()) return false;
    return Boolean(findProperty(this._GetCustomElement(), option)?.metadata.writeback);
  }

  _optionChanged(option: string, value: unknown, previousValue: unknown, flags: OptionFlags): void {
    const { skipEvent, originalEvent, internalSet, writeback, readOnly, extraData } = flags._context ?? {};
    if (skipEvent) return;
    const { subkey } = flags;
    const getSubproperty = (name: string) =>
      subkey ? { path: `${name}.${subkey}`, value: valueAt(value, subkey) } : undefined;
    const isByUser = Boolean(writeback || originalEvent);

    if (!this._IsCustomElement()) {
      const optionMetadata = {
        writeback: isByUser ? 'shouldWrite' : 'shouldNotWrite',
        ...(readOnly && { readOnly }),
      };
      const subproperty = getSubproperty(option);
      const change = { option, previousValue, value, ...(subproperty && { subproperty }), optionMetadata };
      this._trigger('optionChange', originalEvent, { ...change, ...extraData });
      return;
    }
    const element = this._GetCustomElement();
    const property = findProperty(element, option);
    if (!property) return;
    BaseCustomElementBridge.__FirePropertyChangeEvent(
      element,
      property.name,
      value,
      previousValue,
      internalSet || isByUser ? 'internal' : 'external',
      getSubproperty(property.name),
      extraData && this._resolveWrappedNodes(extraData),
    );
  }

  override _setOptionDisabled(disabled: unknown): void {
    // Some components have no root yet when they read their options from the markup.
    this.widget()?.toggleClass('zq-disabled', Boolean(disabled));
  }
}

/** The element property that an option serves. The two may have different names. */
function findProperty(element: Element, option: string) {
  const { properties, extension } = getMetadata(element.localName) ?? {};
  const aliases = extension?._ALIASED_PROPS ?? {};
  const name = Object.keys(aliases).find((property) => aliases[property] === option) ?? option;
  const metadata = properties?.[name];
  return metadata && { name, metadata };
}

/** Lets a computed option know that the action is about one sub-option only. */
function withinSubOption<T>(widget: OptionWidget, subkey: string | undefined, action: () => T): T {
  widget._settingNestedKey = subkey;
  try {
    return action();
  } finally {
    widget._settingNestedKey = undefined;
  }
}

function valueAt(value: unknown, subkey: string | undefined): unknown {
  return subkey ? CustomElementUtils.getPropertyValue(value, subkey) : value;
}

/** A copy of the record that holds the value at the path. What lies beside the path is shared. */
function withValueAt(record: unknown, [name, ...path]: string[], value: unknown): PlainRecord {
  const copy: PlainRecord = CollectionUtils.isPlainObject(record) ? { ...record } : {};
  copy[name] = path.length > 0 ? withValueAt(copy[name], path, value) : value;
  return copy;
}
