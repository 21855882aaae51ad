import { AttributeUtils } from 'zqs/zqcustomelement-utils';
import type { ComponentMetadata } from 'zqs/zqmetadatautils';
import type { HTMLTorvikElement } from './torvik-element';

/** Whether a prop listens to an event of the DOM, and not to one that the component raises itself. */
export function isGlobalEventListenerProperty(property: string, metadata: ComponentMetadata): boolean {
  if (metadata.properties && Object.hasOwn(metadata.properties, property)) return false;
  if (!AttributeUtils.isEventListenerProperty(property)) return false;
  const type = AttributeUtils.eventListenerPropertyToEventType(property);
  return !metadata.events || !Object.hasOwn(metadata.events, type);
}

/** Whether a prop means the element itself, as every element of the page has it. */
export function isGlobalProperty(property: string, metadata: ComponentMetadata): boolean {
  return (
    AttributeUtils.getGlobalAttrForProp(property) !== undefined ||
    isGlobalEventListenerProperty(property, metadata)
  );
}

/** A global attribute that the component takes as a prop may no longer stand on the element. */
export function getDescriptiveTransferAttributeValue(element: Element, attribute: string): unknown {
  return (
    element.getAttribute(attribute) || (element as HTMLTorvikElement)._getHelper().getProps?.()[attribute]
  );
}
