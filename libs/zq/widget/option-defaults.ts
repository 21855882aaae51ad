import { CollectionUtils, type PlainRecord } from 'zqs/zqcore-base';

/** Tells a computed option default where its component sits. */
export interface DynamicPropertyContext {
  /** Widget names of the containers around the component, such as "zqTable", the innermost first. */
  containers: string[];
  /** The init node. */
  element: Element;
  isCustomElement: boolean;
  customElement?: Element;
}

export type DynamicPropertyCallback = (context: DynamicPropertyContext) => unknown;

/** An option default that is computed for each component, each time the option is read. */
export class __zqDynamicGetter {
  readonly #callback: DynamicPropertyCallback;

  constructor(callback: DynamicPropertyCallback) {
    this.#callback = callback;
  }

  getCallback(): DynamicPropertyCallback {
    return this.#callback;
  }
}

/** The registered defaults of each option, in the order of registration. */
export type OptionDefaults = Record<string, unknown[]>;

/** Option defaults by widget name; those under "default" are for every widget. */
const store: Record<string, OptionDefaults> = Object.create(null);

export function createDynamicPropertyGetter(callback: DynamicPropertyCallback): __zqDynamicGetter {
  return new __zqDynamicGetter(callback);
}

/** Registers defaults, by widget name and option name, for the widgets that are created from now on. */
export function setDefaultOptions(defaults: Record<string, PlainRecord>): void {
  for (const [widgetName, options] of Object.entries(defaults)) {
    store[widgetName] ??= Object.create(null) as OptionDefaults;
    _accumulateValues(store[widgetName], liftNestedGetters(options));
  }
}

export function getDefaultOptions(): Record<string, OptionDefaults> {
  return store;
}

/** The defaults registered for a widget's hierarchy, from the most general to the most specific. */
export function __getDefaultOptions(hierarchyNames: readonly string[]): OptionDefaults {
  const defaults: OptionDefaults = Object.create(null);
  for (const name of hierarchyNames.toReversed()) {
    if (store[name]) _accumulateValues(defaults, store[name], true);
  }
  return defaults;
}

/**
 * Appends each value of the source to the list that the target holds under its name.
 * @param valueInArray the source holds lists of values
 */
export function _accumulateValues(
  target: OptionDefaults,
  source: PlainRecord | OptionDefaults,
  valueInArray = false,
): OptionDefaults {
  for (const [name, value] of Object.entries(source)) {
    if (!Object.hasOwn(target, name)) target[name] = [];
    target[name].push(...(valueInArray ? (value as unknown[]) : [value]));
  }
  return target;
}

/** Turns records that hold getters somewhere inside into getters for the whole record. */
function liftNestedGetters(options: PlainRecord): PlainRecord {
  return Object.fromEntries(
    Object.entries(options).map(([name, value]) => [
      name,
      CollectionUtils.isPlainObject(value) && holdsGetter(value)
        ? createDynamicPropertyGetter((context) => resolveGetters(value, context))
        : value,
    ]),
  );
}

function holdsGetter(value: unknown): boolean {
  if (CollectionUtils.isPlainObject(value)) return Object.values(value).some(holdsGetter);
  return value instanceof __zqDynamicGetter;
}

function resolveGetters(value: unknown, context: DynamicPropertyContext): unknown {
  if (value instanceof __zqDynamicGetter) return value.getCallback()(context);
  if (!CollectionUtils.isPlainObject(value)) return value;
  return Object.fromEntries(
    Object.entries(value).map(([name, member]) => [name, resolveGetters(member, context)]),
  );
}
