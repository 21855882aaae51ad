import { attributeToPropertyName } from './attribute-names';
import { attributeToPropertyValue } from './attribute-values';
import { CustomElementUtils } from './custom-element-utils';
import { TorvikElementError } from './element-error';
import type { PropertyMetadata } from './metadata';
import { getElementDescriptor, getElementProperties } from './zqcustomelement-registry';
import { MetadataUtils } from './zqmetadatautils';

/** "a.b" would set a part of what "a" sets, so an element has one of them only. */
export function checkOverlappingAttribute(element: Element, attribute: string): void {
  for (let end = attribute.lastIndexOf('.'); end > 0; end = attribute.lastIndexOf('.', end - 1)) {
    const prefix = attribute.slice(0, end);
    if (element.hasAttribute(prefix)) {
      throw new TorvikElementError(
        element,
        `Cannot set overlapping attributes '${attribute}' and '${prefix}'.`,
      );
    }
  }
}

/** The value of an attribute's text, read by the component's own parse function where it has one. */
export function parseAttributeValue(
  element: Element,
  attribute: string,
  _property: string,
  text: string | null | undefined,
  metadata: PropertyMetadata,
): unknown {
  if (text == null) return text;
  const parse = (value: string) => attributeToPropertyValue(element, attribute, value, metadata);
  const parseFunction = getElementDescriptor(element.localName)?.parseFunction;
  return parseFunction ? parseFunction(text, attribute, metadata, parse) : parse(text);
}

/**
 * Reads the element's attributes into its component's properties. Expressions are left to the binding layer, and
 * attributes of read-only properties are ignored.
 */
export function readAttributes(element: Element, properties: object): void {
  const metadataRecord = getElementProperties(element);
  const bridge = CustomElementUtils.getElementBridge(element);
  if (!metadataRecord || !bridge) return;
  const expressions = bridge.State.getAuthoredExpressions();
  const getAlias = (name: string) => bridge.GetAliasForProperty(name);
  for (const name of element.getAttributeNames()) {
    const property = attributeToPropertyName(name);
    const metadata = MetadataUtils.getPropertyMetadata(property, metadataRecord);
    if (!metadata || metadata.readOnly) continue;
    checkOverlappingAttribute(element, name);
    if (expressions.has(name)) continue;
    const value = parseAttributeValue(element, name, property, element.getAttribute(name), metadata);
    bridge.ValidateAndSetProperty(getAlias, properties, property, value, element);
  }
}
