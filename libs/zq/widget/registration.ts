import { registerLegacyNamespaceProp } from 'zqs/zqcore-base';
import $ from 'zqs/zqjquery';
import type { FactoryWidget } from './widget-factory';

/** A native widget class. Its `static options` are its option defaults, laid over those of its base. */
export interface WidgetClass<W extends FactoryWidget = FactoryWidget> {
  new (): W;
  options?: object;
}

/** A class that widgets extend. It may leave hooks for them to fill in. */
type WidgetBase<W extends FactoryWidget = FactoryWidget> = (abstract new () => W) & { options?: object };

/** A widget given as a plain record. Its functions reach the base's version through `_super`. */
export type WidgetDefinition<W extends FactoryWidget = FactoryWidget> = { options?: object } & Record<
  string,
  unknown
> &
  ThisType<W & { _super(...args: unknown[]): unknown; _superApply(args: ArrayLike<unknown>): unknown }>;

const createFactoryClass = $.widget as unknown as (
  name: string,
  base: WidgetBase,
  members: object,
) => { prototype: FactoryWidget };

/** The plug-in entry points on the DOM utility library, by widget name. */
const plugins = $.fn as unknown as Record<string, unknown>;

/**
 * Registers a widget under its name, such as "zq.zqMenu".
 * @param definition a class that extends the base, or a record of members
 * @param isHidden the widget can't be created on elements: it only serves as the base of others
 */
export function __registerWidget<W extends FactoryWidget>(
  name: string,
  base: WidgetBase<W>,
  definition: WidgetBase<W> | WidgetDefinition<W>,
  isHidden = false,
): void {
  const isClass = typeof definition === 'function';
  const members = isClass ? { options: definition.options } : definition;
  const factoryClass = createFactoryClass(name, base, { widgetEventPrefix: 'zq', ...members });
  if (isClass) lendPrototype(definition, factoryClass);

  const [namespace, widgetName] = name.split('.');
  if (isHidden) delete plugins[widgetName];
  addShortSelector(namespace, widgetName);
}

/**
 * Lets the factory make its instances from the class's own prototype, so that `super`, accessors and
 * `instanceof` work as in any class. What the factory laid on its prototype (names, merged options) moves over.
 */
function lendPrototype(widgetClass: WidgetBase, factoryClass: { prototype: FactoryWidget }): void {
  const { constructor: _, ...identity } = factoryClass.prototype;
  Object.assign(widgetClass.prototype, identity);
  factoryClass.prototype = widgetClass.prototype;
}

/** ":zq-menu" for the widget `zqMenu` and ":_zq-radio" for the private `_zqRadio`. Other names get none. */
function addShortSelector(namespace: string, widgetName: string): void {
  const [, privacy, shortName] = /^(_?)zq(.*)$/.exec(widgetName) ?? [];
  if (namespace !== 'zq' || shortName === undefined) return;
  const fullName = `${namespace}-${widgetName}`;
  const selector = `${privacy}${namespace}-${shortName}`.toLowerCase();
  $.expr.pseudos[selector] = (element: Element) => $.data(element, fullName) !== undefined;
}

registerLegacyNamespaceProp('__registerWidget', __registerWidget);
