import { Agent } from '../page/agent';
import { AriaUtils } from '../page/aria-text';
import type { Displayable } from './displayable';

/** The page elements whose label is ours to change. Others have theirs from the application. */
const labelled = new WeakSet<Element>();

/** What assistive technology learns of a drawing from the page element around it. */
export class HostAccessibility {
  /** An application that gave the element a role before keeps it. */
  readonly #applicationRole: string | null;
  #role: string | null;
  /** Has an id only for as long as it is the active one. */
  #activeElement: Element | null = null;

  constructor(private readonly container: Element) {
    this.#applicationRole = container.getAttribute('role');
    this.#role = this.#applicationRole;
  }

  setRole(role: string | null): void {
    if (this.#applicationRole) return;
    this.#role = role;
    if (role) this.container.setAttribute('role', role);
    else this.container.removeAttribute('role');
  }

  setLabel(label?: string | null): void {
    const { container } = this;
    if (container.hasAttribute('aria-label') && !labelled.has(container)) return;
    labelled.add(container);
    if (label) container.setAttribute('aria-label', AriaUtils.toSpokenText(label));
    else container.removeAttribute('aria-label');
  }

  /** Tells which of the drawn things the keyboard is at. */
  setActiveElement(displayable: Displayable): void {
    this.#activeElement?.removeAttribute('id');
    this.#activeElement = null;
    const element = displayable.getElem();
    if (!element.id) {
      element.id = generateActiveElementId(displayable);
      this.#activeElement = element;
    }
    displayable.applyAriaProperties();
    if (this.#role === 'application') this.container.setAttribute('aria-activedescendant', element.id);
  }
}

export function generateActiveElementId(displayable: Displayable): string {
  const number = Agent.isEnvironmentTest() ? '' : Math.floor(Math.random() * 1_000_000_000);
  const id = displayable._makeElementId();
  return `_lumoActiveElement${number}${id === null ? '' : `_${id}`}`;
}
