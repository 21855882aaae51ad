import { registerLegacyNamespaceProp, ZqObject } from 'zqs/zqcore-base';

/**
 * Gives each category of data a value of its own, in the order in which the categories are first asked for. After the
 * last value of the ramp comes the first again.
 */
export abstract class AttributeGroupHandler<V = string> extends ZqObject {
  // By the text of a category, since data may hold any kind.
  declare private _matchRules: Map<string, V>;
  declare private _assignments: Map<string, V>;
  declare private _valueIndex: number;
  declare private _values?: readonly V[];

  /** @param matchRules the values of categories that don't take theirs from the ramp */
  constructor(matchRules?: Record<string, V> | null) {
    super(matchRules);
  }

  override Init(matchRules?: Record<string, V> | null): void {
    super.Init();
    this._matchRules = new Map();
    this._assignments = new Map();
    this._valueIndex = 0;
    for (const [category, value] of Object.entries(matchRules ?? {})) this.addMatchRule(category, value);
  }

  abstract getValueRamp(): readonly V[];

  getValue(category: unknown): V {
    const key = String(category);
    const value = this._matchRules.get(key) || this._assignments.get(key);
    return value ?? this.#assignValue(key);
  }

  /** Fixes the value of a category, also when it had one of the ramp before. */
  addMatchRule(category: unknown, value: V): void {
    this._matchRules.set(String(category), value);
  }

  #assignValue(key: string): V {
    this._values ??= [...this.getValueRamp()];
    const value = this._values[this._valueIndex];
    this._assignments.set(key, value);
    this._valueIndex = (this._valueIndex + 1) % this._values.length;
    return value;
  }
}
ZqObject.createSubclass(AttributeGroupHandler, ZqObject, 'zq.AttributeGroupHandler');

/** Gives categories the shapes of markers. */
export class ShapeAttributeGroupHandler extends AttributeGroupHandler {
  static readonly #SHAPES = ['square', 'circle', 'diamond', 'plus', 'triangleDown', 'triangleUp', 'human'];

  override getValueRamp(): readonly string[] {
    return ShapeAttributeGroupHandler.#SHAPES;
  }
}
ZqObject.createSubclass(ShapeAttributeGroupHandler, AttributeGroupHandler, 'zq.ShapeAttributeGroupHandler');

/** The theme's style classes for categories, in the order of the ramp: "zq-category1" and so on. */
const CATEGORY_CLASSES = Array.from({ length: 12 }, (_, i) => `zq-category${i + 1}`);

/** Gives categories the colours of the theme. */
export class ColorAttributeGroupHandler extends AttributeGroupHandler {
  /** A hidden element with one child for each colour, which has that as its text colour once it is in the page. */
  static __createAttrDiv(): HTMLElement {
    const ramp = document.createElement('div');
    ramp.id = 'attrGps';
    ramp.hidden = true;
    for (const className of CATEGORY_CLASSES) {
      const color = document.createElement('div');
      color.className = className;
      ramp.append(color);
    }
    return ramp;
  }

  override getValueRamp(): readonly string[] {
    const ramp = ColorAttributeGroupHandler.__createAttrDiv();
    document.body.append(ramp);
    const colors = [...ramp.children].map((child) => getComputedStyle(child).color);
    ramp.remove();
    return colors;
  }
}
ZqObject.createSubclass(ColorAttributeGroupHandler, AttributeGroupHandler, 'zq.ColorAttributeGroupHandler');

registerLegacyNamespaceProp('AttributeGroupHandler', AttributeGroupHandler);
registerLegacyNamespaceProp('ShapeAttributeGroupHandler', ShapeAttributeGroupHandler);
registerLegacyNamespaceProp('ColorAttributeGroupHandler', ColorAttributeGroupHandler);
