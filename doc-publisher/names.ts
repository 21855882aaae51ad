import { propertyNameToAttribute } from '../libs/zq/elements/attribute-names';

/** "valueFormat" is the attribute "value-format", also where it is nested in another one. */
export function getAttributeName(name: string): string {
  return propertyNameToAttribute(name);
}
