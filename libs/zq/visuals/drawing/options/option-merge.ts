import { type PlainRecord, RecordCopier, type SharedPaths } from 'zqs/zqcore-base';
import { CSSStyle, type StyleSource } from '../style/css-style';

/**
 * Which values of a record are shared instead of copied: those whose name has the value true here. A record here tells
 * the same of the record under that name, or of each in the list there.
 */
export type NoCloneMap = SharedPaths;

type KeyFilter = (name: string) => boolean;

/** The constructor of the element that a component draws for, and the application's own record behind an item. */
const SHARED_NAMES = ['_widgetConstructor', '_itemData'];

function isFlagged(value: unknown): boolean {
  return Boolean((value as PlainRecord | null | undefined)?._lumoNoClone);
}

/** Whether a value belongs to the page, whose elements are never copied with options. */
function isOfPage(value: object): boolean {
  return (
    value instanceof Node || value instanceof NodeList || value instanceof HTMLCollection || 'jquery' in value
  );
}

class OptionCopier extends RecordCopier {
  constructor(private readonly keyFilter?: KeyFilter | null) {
    super();
  }

  /** Key sets, promises and instances of other classes lose what they can do when copied name by name. */
  protected override isRecord(value: unknown): value is PlainRecord {
    if (typeof value !== 'object' || value === null) return false;
    if (isFlagged(value) || 'has' in value || 'then' in value) return false;
    const prototype = Object.getPrototypeOf(value);
    return prototype === Object.prototype || prototype === null;
  }

  protected override isKept(name: string): boolean {
    return super.isKept(name) && this.keyFilter?.(name) !== false;
  }

  protected override findShared(name: string, shared?: NoCloneMap): true | NoCloneMap | undefined {
    return SHARED_NAMES.includes(name) || super.findShared(name, shared);
  }

  protected override copyOther(value: object): unknown {
    if (value instanceof CSSStyle) return value.clone();
    if (value instanceof Date) return value.getTime();
    return isOfPage(value) ? null : value;
  }

  protected override replace(current: unknown, value: unknown): unknown {
    if (!(current instanceof CSSStyle)) return value;
    current.parseInlineStyle(value as StyleSource);
    return current;
  }
}

/** Copies and merges the options of components. */
export const JsonUtils = {
  /**
   * A deep copy of lists and plain records. Dates become their milliseconds, elements of the page null.
   * @param keyFilter tells which names to keep; all without it
   */
  clone<T>(value: T, keyFilter?: KeyFilter | null, noClone?: NoCloneMap): T {
    return (new OptionCopier(keyFilter).copy(value, noClone) ?? null) as T;
  },

  /**
   * A copy of the base with a copy of the overlay laid over it. Records and styles merge, all else replaces.
   * Neither argument changes.
   */
  merge<T extends object>(overlay: object | null | undefined, base?: T | null, noClone?: NoCloneMap): T {
    if (isFlagged(base)) throw new Error('Do not merge because content will be modified.');
    if (!overlay) return JsonUtils.clone(base, null, noClone) as T;
    if (base) return new OptionCopier().merge([base, overlay], noClone) as T;
    if (isFlagged(overlay)) throw new Error('Do not return an uncloned object.');
    return JsonUtils.clone(overlay, null, noClone) as T;
  },
};
