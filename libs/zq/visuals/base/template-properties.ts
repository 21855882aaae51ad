import { BaseCustomElementBridge } from 'zqs/zqcustomelement';
import { getMetadata } from 'zqs/zqcustomelement-registry';
import { TorvikElementError } from 'zqs/zqcustomelement-utils';
import { MetadataUtils } from 'zqs/zqmetadatautils';
import type { PropertyValidator } from 'zqs/zqtemplateengine-utils';

const propertyNames = new Map<string, Set<string>>();

/** The properties that an element of the tag declares, without those for event listeners. */
export function getPropertyNames(tagName: string): Set<string> {
  let names = propertyNames.get(tagName);
  if (!names) {
    const properties = Object.entries(getMetadata(tagName)?.properties ?? {});
    names = new Set(properties.filter(([, metadata]) => !metadata._eventListener).map(([name]) => name));
    propertyNames.set(tagName, names);
  }
  return names;
}

/** Refuses the values that the element of the tag would refuse. Errors name the template that they come from. */
export function makeValidator(template: Element, tagName: string): PropertyValidator {
  const properties = getMetadata(tagName)?.properties;
  return (path, value) => {
    const name = path.join('.');
    const metadata = MetadataUtils.getPropertyMetadata(name, properties);
    if (!metadata || value == null) return;
    try {
      MetadataUtils.checkEnumValues(template, name, value, metadata);
    } catch (error) {
      throw new TorvikElementError(template, (error as Error).message);
    }
    BaseCustomElementBridge.checkType(template, name, value, metadata);
  };
}
