import { CollectionUtils, type PlainRecord } from 'zqs/zqcore-base';
import { __zqDynamicGetter, type DynamicPropertyContext } from './option-defaults';

/** What a computed option needs of its widget. */
interface OptionOwner {
  /** While the option call reads or writes one sub-option: its dotted path below the option's name. */
  _settingNestedKey?: string;
}

type Getter<C> = (context: C) => unknown;

/**
 * Turns an option into one whose value is computed from its defaults at each read, until it is replaced as a
 * whole. After a set of a sub-option the defaults still show everywhere else.
 */
export function _defineDynamicProperty(
  widget: OptionOwner,
  classDefault: unknown,
  constructorValue: unknown,
  options: object,
  option: string,
  // biome-ignore lint/suspicious/noExplicitAny: the getter takes what the callback gives, or the option's name
  getter: Getter<any>,
  contextCallback?: () => unknown,
): void {
  let override = constructorValue;
  let isReplaced = false;
  const overriddenPaths = new Set<string>();

  Object.defineProperty(options, option, {
    configurable: true,
    enumerable: true,
    get() {
      // A set of a sub-option starts from what the application gave, or the defaults would become its own.
      if (isReplaced || widget._settingNestedKey !== undefined) return override;
      const defaultValue = getter(contextCallback ? contextCallback() : option);
      return _mergeOptionLayers([classDefault, defaultValue, override], overriddenPaths);
    },
    set(value) {
      override = value;
      if (widget._settingNestedKey !== undefined) {
        overriddenPaths.add(widget._settingNestedKey);
        return;
      }
      // Without a value the option goes back to its defaults, to all of them.
      isReplaced = value !== undefined;
      overriddenPaths.clear();
    },
  });
}

/** One getter for a list of defaults of which some are computed, or none when all are plain values. */
export function _getCompoundDynamicGetter(
  values: readonly unknown[],
): Getter<DynamicPropertyContext> | undefined {
  const [first] = values;
  if (values.length === 1) return first instanceof __zqDynamicGetter ? first.getCallback() : undefined;
  if (!values.some((value) => value instanceof __zqDynamicGetter)) return undefined;
  return (context) =>
    _mergeOptionLayers(
      values.map((value) => (value instanceof __zqDynamicGetter ? value.getCallback()(context) : value)),
    );
}

/** Lays option values over each other, the strongest last: records merge, any other value replaces. */
export function _mergeOptionLayers(
  values: readonly unknown[],
  overriddenSubkeys?: ReadonlySet<string>,
): unknown {
  let result: unknown;
  values.forEach((layer, index) => {
    if (layer === undefined) return;
    if (!CollectionUtils.isPlainObject(layer)) {
      result = layer;
      return;
    }
    const records = CollectionUtils.isPlainObject(result) ? [result, layer] : [layer];
    const isLast = index === values.length - 1;
    // The last layer is the application's, for whose own sub-values the others make room.
    result = _mergeObjectsWithExclusions({}, records, isLast ? undefined : overriddenSubkeys);
  });
  return result;
}

/** Merges records in depth, without the excluded dotted paths. The sources stay as they are. */
export function _mergeObjectsWithExclusions(
  target: PlainRecord,
  sources: readonly PlainRecord[],
  ignoreSubkeys?: ReadonlySet<string>,
  basePath?: string,
): PlainRecord {
  for (const source of sources) {
    for (const [name, value] of Object.entries(source)) {
      const path = basePath ? `${basePath}.${name}` : name;
      if (value === undefined || name === '__proto__' || ignoreSubkeys?.has(path)) continue;
      if (!CollectionUtils.isPlainObject(value)) {
        target[name] = value;
        continue;
      }
      const current = target[name];
      const layers = CollectionUtils.isPlainObject(current) ? [current, value] : [value];
      target[name] = _mergeObjectsWithExclusions({}, layers, ignoreSubkeys, path);
    }
  }
  return target;
}
