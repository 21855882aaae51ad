import { attributeToPropertyName } from './attribute-names';
import { patchClasses } from './tree-classes';
import { getElementProperties } from './zqcustomelement-registry';

/** How an element shows and names itself through its own attributes. The base of its life-cycle state. */
export class ElementDescription {
  constructor(readonly Element: HTMLElement) {}

  /** What a screen reader would call the element, from its label attributes. */
  getDescriptiveText(): string {
    const text =
      this.GetDescriptiveValue('aria-label') ||
      this.GetDescriptiveValue('title') ||
      this.GetDescriptiveLabelByValue('labelled-by') ||
      this.GetDescriptiveValue('label-hint') ||
      this.GetDescriptiveLabelByValue('aria-labelledby') ||
      '';
    return String(text).trim().replace(/\s+/g, ' ');
  }

  /** Changes the element's classes from one set to another and leaves all others alone. */
  PatchClasses(oldClasses: Set<string>, newClasses: Set<string>): void {
    patchClasses(this.Element, oldClasses, newClasses);
  }

  GetDescriptiveValue(attribute: string): unknown {
    const property = attributeToPropertyName(attribute);
    const properties = getElementProperties(this.Element);
    if (properties && Object.hasOwn(properties, property)) {
      return (this.Element as unknown as Record<string, unknown>)[property];
    }
    return this.IsTransferAttribute(attribute)
      ? this.GetDescriptiveTransferAttributeValue(attribute)
      : this.Element.getAttribute(attribute);
  }

  GetDescriptiveLabelByValue(attribute: string): string | null {
    const id = this.GetDescriptiveValue(attribute);
    return id ? (document.getElementById(String(id))?.textContent ?? null) : null;
  }

  /** Whether an inner element holds the attribute in place of the custom element. */
  IsTransferAttribute(_attribute: string): boolean {
    return false;
  }

  GetDescriptiveTransferAttributeValue(_attribute: string): unknown {
    return null;
  }
}
