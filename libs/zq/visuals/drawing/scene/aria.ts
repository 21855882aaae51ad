import { Agent } from '../page/agent';
import { AriaUtils } from '../page/aria-text';
import { PaintedNode } from './painting';

/** A node that assistive technology can tell people about. */
export abstract class DescribedNode extends PaintedNode {
  /** By their names without "aria-". Most nodes have none. */
  declare private ariaProperties: Map<string, string | null> | null;

  override Init(...args: Parameters<PaintedNode['Init']>): void {
    super.Init(...args);
    this.ariaProperties = null;
  }

  GetAriaElem(): SVGElement {
    return this.element;
  }

  getAriaRole(): string | null {
    return this.getAriaProperty('role');
  }

  /** @param applyNow writes the role at once, also where items get theirs only when they become active */
  setAriaRole(role: string | null, applyNow = false): void {
    this.setAriaProperty('role', role, applyNow);
  }

  getAriaProperty(property: string): string | null {
    return this.ariaProperties?.get(property) ?? null;
  }

  /** @param property the attribute's name without "aria-", such as "label" */
  setAriaProperty(property: string, value: string | null, applyNow = false): void {
    this.ariaProperties ??= new Map();
    this.ariaProperties.set(property, value);
    if (applyNow || !Agent.deferAriaCreation()) this._setAriaProperty(property, value);
  }

  /** Writes all that was put off. */
  applyAriaProperties(): void {
    this.ariaProperties?.forEach((value, property) => {
      this._setAriaProperty(property, value);
    });
  }

  _setAriaProperty(property: string, value: string | null): void {
    const text = value && property === 'label' ? AriaUtils.toSpokenText(value) : value;
    const name = property === 'role' ? property : `aria-${property}`;
    this._writeAttribute(this.GetAriaElem(), name, text || null);
  }
}
