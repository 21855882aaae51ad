/** `zq-menu-select-many`: items of a menu that can be checked, any number of them. */

import { Composite, type CompositeContext, type PropertyChanged } from 'zqs/zqcomposite';
import { ZqObject } from 'zqs/zqcore-base';
import type { PropertyChangeDetail } from 'zqs/zqcustomelement';
import './zqmenu';
import type { OptionElement } from './zqoption';

export interface MenuSelectManyProps {
  /** The values of the checked options, in the options' order. */
  value?: unknown[] | null;
  onValueChanged?: PropertyChanged<unknown[]>;
  /** Disables every option. */
  disabled?: boolean;
}

declare global {
  interface TorvikComponents {
    /** A group in a menu, in which any number of options is chosen. */
    'zq-menu-select-many': { props: MenuSelectManyProps };
  }
}

const ICON = '.zq-menucheckbox-icon';
/**
 * Options that lack the class are left out, so until the menu has rendered its items the list is
 * empty and no state is set.
 */
const RENDERED_OPTIONS = 'zq-option.zq-menu-item';

class MenuSelectManyViewModel {
  readonly #element: HTMLElement;
  readonly #properties: CompositeContext<MenuSelectManyProps>['properties'];
  readonly #optionIdPrefix: string;
  #optionObserver?: MutationObserver;

  constructor({ element, properties, unique }: CompositeContext<MenuSelectManyProps>) {
    this.#element = element as HTMLElement;
    this.#properties = properties;
    this.#optionIdPrefix = `${unique}_opt`;
    this.#element.setAttribute('role', 'group');
    this.#showDisabled();
  }

  connected(): void {
    // Capturing makes this run before listeners on the option itself, so they already find the new
    // value. Removal must pass the same flag.
    this.#element.addEventListener('zqAction', this.#handleAction, true);
    // The menu renders its items only when it first opens, and states can show only on rendered ones.
    this.#optionObserver = new MutationObserver(() => this.#handleOptionMutations());
    // Handling mutations writes ids, classes and aria states but neither adds nodes nor sets a
    // role, so it doesn't set off the observer again.
    const attributeFilter = ['role'];
    this.#optionObserver.observe(this.#element, { childList: true, subtree: true, attributeFilter });
    // The observer reports later changes only; options already rendered are marked here.
    this.#handleOptionMutations();
  }

  disconnected(): void {
    this.#element.removeEventListener('zqAction', this.#handleAction, true);
    // Disconnecting discards records not yet delivered, so they are handled first.
    if (this.#optionObserver?.takeRecords().length) this.#handleOptionMutations();
    this.#optionObserver?.disconnect();
    this.#optionObserver = undefined;
  }

  propertyChanged({ property, updatedFrom }: PropertyChangeDetail & { property: string }): void {
    // A choice made here needs no new pass, as #handleAction sets the mark itself before it writes
    // the value.
    if (updatedFrom !== 'external') return;
    if (property === 'disabled') this.#showDisabled();
    this.#handleOptionMutations();
  }

  #showDisabled(): void {
    if (this.#properties.disabled) this.#element.setAttribute('aria-disabled', 'true');
    else this.#element.removeAttribute('aria-disabled');
  }

  #getOptions(): OptionElement[] {
    return [...this.#element.querySelectorAll<OptionElement>(RENDERED_OPTIONS)];
  }

  /**
   * Brings ids, checks and disabled states in line with the properties. With options a, b, c and
   * the value [c, a], a and c are checked and b isn't; a null value unchecks all.
   */
  #handleOptionMutations(): void {
    const { value, disabled } = this.#properties;
    for (const [i, option] of this.#getOptions().entries()) {
      option.id ||= `${this.#optionIdPrefix}${i}`;
      setChecked(option, value?.some((one) => ZqObject.compareValues(one, option.value)) ?? false);
      setDisabled(option, Boolean(disabled || option.disabled));
    }
  }

  /**
   * The marks hold the state between actions: the chosen option's is flipped first, then the value
   * is collected from all marks in the options' order. With a and c checked, an action on b gives
   * [a, b, c], and one on a gives [c]. Events whose target isn't a rendered option change nothing.
   */
  readonly #handleAction = ({ target }: Event) => {
    const options = this.#getOptions();
    const chosen = options.find((option) => option === target);
    if (!chosen) return;
    setChecked(chosen, !isChecked(chosen));
    this.#properties.value = options.filter(isChecked).map((option) => option.value);
  };
}

/**
 * Null for an option without a child element, which then counts as unchecked and is passed over by
 * the setters.
 */
function getAnchor(option: HTMLElement): Element | null {
  return option.firstElementChild;
}

function isChecked(option: HTMLElement): boolean {
  return getAnchor(option)?.getAttribute('aria-checked') === 'true';
}

function setChecked(option: HTMLElement, checked: boolean): void {
  const anchor = getAnchor(option);
  anchor?.setAttribute('aria-checked', String(checked));
  anchor?.querySelector(ICON)?.classList.toggle('zq-selected', checked);
}

function setDisabled(option: HTMLElement, disabled: boolean): void {
  const anchor = getAnchor(option);
  if (!anchor) return;
  option.classList.toggle('zq-disabled', disabled);
  anchor.querySelector(ICON)?.classList.toggle('zq-disabled', disabled);
  if (disabled) anchor.setAttribute('aria-disabled', 'true');
  else anchor.removeAttribute('aria-disabled');
}

// The view model assigns value itself, hence its writeback; disabled is only read.
Composite.register('zq-menu-select-many', {
  view: '<zq-bind-slot></zq-bind-slot>',
  viewModel: MenuSelectManyViewModel,
  metadata: {
    properties: { value: { type: 'Array<any>|null', writeback: true }, disabled: { type: 'boolean' } },
    slots: {
      /** The choices, each a `zq-option`. */
      '': {},
    },
  },
});
