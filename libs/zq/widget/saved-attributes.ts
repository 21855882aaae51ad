/** What the attributes of one element were before its widget was created. */
export interface SavedAttributes {
  element: HTMLElement;
  attributes: AttributeRecord;
}

export type AttributeRecord = Record<string, { attr: string }>;

export function saveAttributes(elements: JQuery<HTMLElement>): SavedAttributes[] {
  return elements.toArray().map((element) => {
    const attributes: AttributeRecord = Object.create(null);
    for (const { name, value } of element.attributes) attributes[name] = { attr: value };
    return { element, attributes };
  });
}

export function restoreAttributes(saved: readonly SavedAttributes[]): void {
  for (const { element, attributes } of saved) {
    for (const name of element.getAttributeNames()) {
      if (!(name in attributes)) removeAttribute(element, name);
    }
    for (const [name, { attr }] of Object.entries(attributes)) {
      if (name === 'style' && attr === '') removeAttribute(element, name);
      else element.setAttribute(name, attr);
    }
  }
}

/** A strict content security policy refuses to have the style attribute removed or emptied. */
function removeAttribute(element: HTMLElement, name: string): void {
  if (name === 'style') element.style.cssText = '';
  else element.removeAttribute(name);
}
