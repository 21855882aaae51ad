import { CollectionUtils, type PlainRecord } from 'zqs/zqcore-base';
import { JsonUtils, type NoCloneMap } from '../options/option-merge';
import { Obj } from '../scene/obj';
import type { LumoContext } from '../scene/rendering-context';
import { CSSStyle } from '../style/css-style';
import { getDefaultFont } from '../style/default-font';

/** The defaults of each skin. The first skin's are complete, those of later ones hold what differs. */
export type DefaultsBySkin = Record<string, PlainRecord>;

/** The merged defaults by skin, of each class of defaults. */
const mergedDefaults = new WeakMap<Function, Map<string, PlainRecord>>();

/** Null in place of a record or a list counts as not given, since components read what stands inside. */
function restoreEmptied(options: PlainRecord, defaults: PlainRecord): void {
  for (const [name, value] of Object.entries(defaults)) {
    if (typeof value !== 'object' || value === null) continue;
    const current = options[name];
    if (current === null) options[name] = value;
    else if (CollectionUtils.isPlainObject(value) && CollectionUtils.isPlainObject(current)) {
      restoreEmptied(current, value);
    }
  }
}

/** What a component takes where the application says nothing. */
export class BaseComponentDefaults<O extends object = PlainRecord> extends Obj<
  [defaults?: DefaultsBySkin | null, context?: LumoContext | null]
> {
  static readonly _SKINS: readonly string[] = [CSSStyle.SKIN_BREVIN];

  declare private defaults: DefaultsBySkin;
  declare private context: LumoContext | null;

  override Init(defaults?: DefaultsBySkin | null, context?: LumoContext | null): void {
    super.Init();
    this.defaults = defaults ?? {};
    this.context = context ?? null;
  }

  /** The start of the style of a text; more declarations may follow. */
  static get FONT_FAMILY_BREVIN(): string {
    return `font-family: ${getDefaultFont().family};`;
  }

  static get FONT_FAMILY_BREVIN_12(): string {
    return `${BaseComponentDefaults.FONT_FAMILY_BREVIN} font-size: 12px;`;
  }

  static get FONT_FAMILY_BREVIN_13(): string {
    return `${BaseComponentDefaults.FONT_FAMILY_BREVIN} font-size: 13px;`;
  }

  getBaseSkinName(): string {
    return BaseComponentDefaults._SKINS[0];
  }

  /** A copy of the defaults of a skin, which the caller may change. */
  getDefaults(skin?: string | null): O {
    const name = skin ?? this.getBaseSkinName();
    let cache = mergedDefaults.get(this.constructor);
    if (!cache) {
      cache = new Map();
      mergedDefaults.set(this.constructor, cache);
    }
    let merged = cache.get(name);
    if (!merged) {
      merged = this.mergeSkins(name);
      cache.set(name, merged);
    }
    return JsonUtils.clone(merged) as O;
  }

  /** The options that a component works with: the application's over the defaults of the skin that they name. */
  calcOptions(userOptions?: (Partial<O> & { skin?: string }) | null): O {
    const defaults = this.getDefaults(userOptions?.skin);
    if (!userOptions) return defaults;
    const noClone = this.getNoCloneObject();
    for (const name of this.context?.dataProviderProps ?? []) noClone[name] = true;
    const options = JsonUtils.merge(userOptions, defaults, noClone);
    restoreEmptied(options as PlainRecord, defaults as PlainRecord);
    if (Number.parseFloat(String(this.getAnimationDuration(options))) === 0) {
      Object.assign(options, { animationOnDataChange: 'none', animationOnDisplay: 'none' });
    }
    return options;
  }

  /** The options to share with the application instead of copying them. A component adds its own to a new record. */
  getNoCloneObject(): NoCloneMap {
    return {};
  }

  /** Milliseconds or a time as styles have it. */
  getAnimationDuration(options: O): unknown {
    return (options as { animationDuration?: unknown }).animationDuration;
  }

  private mergeSkins(skin: string): PlainRecord {
    const [first, ...later] = BaseComponentDefaults._SKINS;
    const count = Math.max(BaseComponentDefaults._SKINS.indexOf(skin), 0);
    let merged = JsonUtils.clone(this.defaults[first]) ?? {};
    for (const name of later.slice(0, count)) merged = JsonUtils.merge(this.defaults[name], merged);
    return merged;
  }
}
