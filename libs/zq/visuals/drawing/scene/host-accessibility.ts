import { Agent } from '../page/agent';
import { AriaUtils } from '../page/aria-text';
import type { Displayable } from './displayable';

/** What page elements were last given for a label or description. Any other text there is the application's. */
const ours = {
  'aria-label': new WeakMap<Element, string>(),
  'aria-description': new WeakMap<Element, string>(),
};

/** By these an application says that there is nothing to do in a drawing. */
const PICTURE_ROLES = ['img', 'none', 'presentation'];

/** What assistive technology learns of a drawing from the page element around it. */
export class HostAccessibility {
  /** An application that gave the element a role before keeps it. */
  readonly #applicationRole: string | null;
  #role: string | null;
  /** Whether people can work with the drawing, which may have another role from the application. */
  isInteractive = false;
  /** Has an id only for as long as it is the active one. */
  #activeElement: Element | null = null;

  constructor(private readonly container: Element) {
    this.#applicationRole = container.getAttribute('role');
    this.#role = this.#applicationRole;
  }

  setRole(role: string | null): void {
    this.isInteractive = role === 'application' && !PICTURE_ROLES.includes(this.#applicationRole ?? '');
    if (this.#applicationRole) return;
    this.#role = role;
    if (role) this.container.setAttribute('role', role);
    else this.container.removeAttribute('role');
  }

  /** Where the application has named the drawing, what that says of itself is told beside the name. */
  setLabel(label?: string | null): void {
    const isOurs = this.#write('aria-label', label);
    const names = this.container.getAttribute('aria-labelledby')?.split(' ');
    const isHeard = names ? names.includes(this.container.id) : isOurs;
    this.#write('aria-description', isHeard ? null : label);
  }

  /** Tells whether the attribute is ours. */
  #write(name: keyof typeof ours, text?: string | null): boolean {
    const { container } = this;
    const current = container.getAttribute(name);
    if (current !== null && current !== ours[name].get(container)) return false;
    const next = text ? AriaUtils.toSpokenText(text) : '';
    ours[name].set(container, next);
    if (next) container.setAttribute(name, next);
    else container.removeAttribute(name);
    return true;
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
