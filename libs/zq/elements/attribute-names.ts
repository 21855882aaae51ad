/** The names that one property has as attribute, change event, listener property and write-back callback. */

function capitalize(name: string): string {
  return name.charAt(0).toUpperCase() + name.slice(1);
}

/** The name of the property that a dotted path begins with. */
export function getTopLevelName(path: string): string {
  const end = path.indexOf('.');
  return end < 0 ? path : path.slice(0, end);
}

/** "scroll-policy-options.fetch-size" gives "scrollPolicyOptions.fetchSize". */
export function attributeToPropertyName(name: string): string {
  return name.replace(/-(.)/g, (_dash, letter: string) => letter.toUpperCase());
}

export function propertyNameToAttribute(name: string): string {
  return name.replace(/[A-Z]/g, (letter) => `-${letter.toLowerCase()}`);
}

export function propertyNameToChangeEventType(name: string): string {
  return `${name}Changed`;
}

/** "valueChanged" gives "onValueChanged". */
export function eventTypeToEventListenerProperty(type: string): string {
  return `on${capitalize(type)}`;
}

export function eventListenerPropertyToEventType(name: string): string {
  return name.charAt(2).toLowerCase() + name.slice(3);
}

export function isEventListenerProperty(name: string): boolean {
  return /^on[A-Z]/.test(name);
}

/** The prop through which a virtual-DOM component reports a change of the property. */
export function propertyNameToChangedCallback(name: string): string {
  return eventTypeToEventListenerProperty(propertyNameToChangeEventType(name));
}
