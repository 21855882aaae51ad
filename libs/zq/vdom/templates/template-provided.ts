/** Values that elements hand down to their descendants: the binding context holds them by name in `$provided`. */
import ko from 'knockout';
import type { PlainRecord } from 'zqs/zqcore-base';
import { getPropertiesForElementTag } from 'zqs/zqcustomelement-registry';
import type { PropertyBinding } from 'zqs/zqmetadatautils';
import {
  _createCallNodeWithContext,
  extendContext,
  type Properties,
  type TemplateContext,
} from './template-nodes';

/** The properties of a tag that take or hand down values, but for those that the virtual tree cares for itself. */
function getPropertyBindings(tagName: string): [property: string, binding: PropertyBinding][] {
  return Object.entries(getPropertiesForElementTag(tagName) ?? {}).flatMap(([property, { binding }]) =>
    binding && !property.startsWith('__zq_private_') ? [[property, binding]] : [],
  );
}

/**
 * The props that an element takes from its ancestors.
 * @param authored what the element's own attributes say, which holds
 */
export function getConsumedProperties(tagName: string, authored: Properties): Properties {
  const properties: Properties = {};
  for (const [property, { consume }] of getPropertyBindings(tagName)) {
    if (!consume || property in authored) continue;
    properties[property] = _createCallNodeWithContext(({ $provided }) =>
      ko.unwrap(($provided as PlainRecord | undefined)?.[consume.name]),
    );
  }
  return properties;
}

type ProvideValues = (context: TemplateContext, props: PlainRecord) => TemplateContext;

/** Makes the context of an element's descendants from the element's props; absent where it hands nothing down. */
export function getProvider(tagName: string): ProvideValues | undefined {
  const variables = getPropertyBindings(tagName).flatMap(([property, { provide = [] }]) =>
    provide.map((variable) => ({ property, ...variable })),
  );
  if (variables.length === 0) return undefined;
  return (context, props) => {
    const $provided = { ...(context.$provided as PlainRecord | undefined) };
    for (const { property, name, default: initial, transform } of variables) {
      const value = props[property] ?? initial;
      $provided[name] =
        transform && Object.hasOwn(transform, String(value)) ? transform[String(value)] : value;
    }
    return extendContext(context, { $provided });
  };
}
