/** `zq-buttonset-one` and `zq-buttonset-many`: toggle buttons made of options, one or several of which are chosen. */

import {
  __registerWidget,
  BaseComponent,
  type ComponentOptions,
  Components,
  CustomElementBridge,
  createDynamicPropertyGetter,
  type OptionFlags,
  setDefaultOptions,
} from 'zqs/zqcomponentcore';
import { ZqObject } from 'zqs/zqcore-base';
import type { PropertyChanged } from 'zqs/zqcustomelement';
import { CustomElementUtils, ElementUtils, relocatingSlots } from 'zqs/zqcustomelement-utils';
import $ from 'zqs/zqjquery';
import {
  _getDisplayOptionClass,
  type ButtonLook,
  getChromingClass,
  inheritChroming,
  LOOK_PROPERTIES,
  setLookClasses,
} from './button-classes';
import type { OptionElement } from './zqoption';

export interface ButtonsetOneProps extends ButtonLook {
  /** The value of the chosen option; null when none is. */
  value?: unknown;
  onValueChanged?: PropertyChanged<unknown>;
}

export interface ButtonsetManyProps extends ButtonLook {
  /** The values of the chosen options, in the options' order. */
  value?: unknown[] | null;
  onValueChanged?: PropertyChanged<unknown[]>;
}

/**
 * What the widget works with for both elements; `value` is a single value or a list, depending on
 * the element's tag.
 */
export interface ButtonsetOptions extends ComponentOptions, ButtonLook {
  value?: unknown;
}

const TOGGLE_CLASS = 'zq-button-toggle';
const WIDGET_NAME = 'zqButtonset';

/** One option shown as a toggle button. */
interface Toggle {
  button: HTMLElement;
  input: HTMLInputElement;
  option: OptionElement;
}

/**
 * Wraps each `zq-option` child in a button with a hidden-from-the-page's-markup input and label of
 * its own. `_takeOptions` keeps `_toggles` in line with the DOM, `_render` carries the options
 * over to the buttons, and `_handleChange` carries the user's choice back into the `value` option.
 */
export class ButtonsetWidget extends BaseComponent {
  static override options: Partial<ButtonsetOptions> = { disabled: false, display: 'all' };
  /**
   * `declare` only states the type and emits no field, so what the base class has set is not
   * overwritten with undefined.
   */
  declare options: ButtonsetOptions;
  /** The radios of one set form a group of their own. */
  declare _groupName: string;
  declare _toggles: Toggle[];
  declare _observer?: MutationObserver;

  override _ComponentCreate(): void {
    super._ComponentCreate();
    this._groupName = ElementUtils.getUniqueId();
    // Has to be there before `_render` loops over it; `_takeOptions` fills it.
    this._toggles = [];
    this.element
      .addClass('zq-buttonset zq-component')
      .attr({ role: this._isMany() ? 'group' : 'radiogroup', [Components._ZQ_CONTAINER_ATTR]: WIDGET_NAME });
    // Change events bubble, so one listener on the set also serves buttons that are added later.
    this._on(this.element, { change: this._handleChange });
    this._render();
  }

  override __getContentElement(): Element {
    return this.element[0];
  }

  /** Options may come and go with the page's data. */
  override _SetupResources(): void {
    super._SetupResources();
    // Moving options into their buttons wakes the observer once more. That pass finds no option
    // directly under the set and ends there, so there is no endless loop.
    this._observer = new MutationObserver(() => relocatingSlots(() => this._takeOptions()));
    // `subtree` is needed because options that have been taken in sit deep inside their buttons,
    // where their removal would otherwise go unnoticed.
    this._observer.observe(this.element[0], { childList: true, subtree: true });
    // The observer reports later changes only, so options already present are taken here.
    this._takeOptions();
  }

  override _ReleaseResources(): void {
    super._ReleaseResources();
    this._observer?.disconnect();
  }

  _isMany(): boolean {
    return this.element[0].localName === 'zq-buttonset-many';
  }

  /** Makes buttons of new options, and removes those whose options are gone. */
  _takeOptions(): void {
    const [element] = this.element;
    // A toggle is stale when its button has left the set, or when the option has been taken out
    // and left its button behind. Once such a button is removed the test still holds for it, so
    // the second filter drops the same toggles.
    const isStale = ({ button, option }: Toggle) => !element.contains(button) || !button.contains(option);
    for (const { button } of this._toggles.filter(isStale)) button.remove();
    this._toggles = this._toggles.filter((toggle) => !isStale(toggle));

    // Only options not yet wrapped are direct children, so none gets a second button.
    const options = element.querySelectorAll<OptionElement>(':scope > zq-option');
    if (options.length === 0) return;
    for (const option of options) this._toggles.push(this._makeToggle(option));
    // New toggles were pushed to the end. With B inserted between A and C the list reads A, C, B
    // until this puts it in document order, the order in which `_handleChange` collects values.
    this._toggles.sort((a, b) => (isBefore(a.button, b.button) ? -1 : 1));
    this._render();
  }

  _makeToggle(option: OptionElement): Toggle {
    const button = document.createElement('span');
    button.className = `zq-button ${TOGGLE_CLASS}`;
    const input = document.createElement('input');
    input.type = this._isMany() ? 'checkbox' : 'radio';
    input.name = this._groupName;
    // Or browsers bring back what was chosen before they loaded the page anew.
    input.autocomplete = 'off';
    input.id = ElementUtils.getUniqueId();
    input.className = 'zq-button-input';
    const label = document.createElement('label');
    label.htmlFor = input.id;
    label.className = 'zq-button-label';
    // The button must take the option's place before the option moves into the label. Afterwards
    // the button would land inside the label, which it is itself meant to contain.
    option.before(button);
    label.append(option);
    button.append(input, label);

    const element = $(button);
    this._AddHoverable(element);
    this._AddActiveable(element);
    this._focusable({ element, applyHighlight: true });
    const toggle = { button, input, option };
    // Lets a single option have its own button redrawn, without a pass over the whole set.
    (option as CustomizableOption).customOptionRenderer = () => this._renderToggle(toggle);
    return toggle;
  }

  _render(): void {
    const { disabled } = this.options;
    // With null jQuery removes the attribute.
    this.element.attr('aria-disabled', disabled ? 'true' : null);
    this._setOptionDisabled(disabled);
    for (const toggle of this._toggles) this._renderToggle(toggle);
  }

  _renderToggle({ button, input, option }: Toggle): void {
    const { chroming, display, disabled } = this.options;
    const isDisabled = Boolean(disabled || option.disabled);
    const isChosen = this._isChosen(option.value);
    input.disabled = isDisabled;
    // Setting `checked` from code fires no change event, so rendering does not lead back into
    // `_handleChange`.
    input.checked = isChosen;
    button.classList.toggle('zq-disabled', isDisabled);
    button.classList.toggle('zq-enabled', !isDisabled);
    button.classList.toggle('zq-selected', isChosen);

    const { startIcon, endIcon } = CustomElementUtils.getSlotMap(option);
    const displayClass = _getDisplayOptionClass(display, Boolean(startIcon), Boolean(endIcon));
    setLookClasses(button, getChromingClass(chroming), displayClass);
    const text = option.textContent?.trim();
    // The text becomes a tooltip only where it is not visible. With "icons" but no icon in the
    // option, the button shows its text and needs no title.
    if (display === 'icons' && (startIcon || endIcon) && text) button.title = text;
    else button.removeAttribute('title');
  }

  _isChosen(value: unknown): boolean {
    const { value: chosen } = this.options;
    if (!this._isMany()) return ZqObject.compareValues(value, chosen);
    // Anything but an array, such as null, means that nothing is chosen.
    return Array.isArray(chosen) && chosen.some((one) => ZqObject.compareValues(one, value));
  }

  /** What the user chose goes to the page; the buttons follow the value. */
  _handleChange(event: JQuery.TriggeredEvent): void {
    const changed = this._toggles.find(({ input }) => input === event.target);
    // Content of an option may hold inputs whose changes bubble up here too; they are not the
    // set's own.
    if (!changed) return;
    // The browser has updated `checked` before this event. With 3 chosen among 1, 2 and 3, ticking
    // 1 gives [1, 3], whichever was ticked first.
    const chosen = this._toggles.filter(({ input }) => input.checked).map(({ option }) => option.value);
    const value = this._isMany() ? chosen : changed.option.value;
    // `writeback` marks the value as one to hand on to the page, along with the event that caused
    // it.
    this.option('value', value, { _context: { writeback: true, originalEvent: event } });
  }

  override _setOption(name: string, value: unknown, flags?: OptionFlags): this {
    // The new value must be stored first, because `_render` reads it from `this.options`.
    super._setOption(name, value, flags);
    if (['value', 'disabled', 'chroming', 'display'].includes(name)) this._render();
    return this;
  }

  /** Takes in the chroming of the toolbar that now stands around the set. */
  override refresh(): void {
    super.refresh();
    this._propertyContext = undefined;
    this._takeOptions();
    // `_takeOptions` renders only when it finds new options, so the existing buttons need this
    // call.
    this._render();
  }
}

function isBefore(a: Node, b: Node): boolean {
  // The result is a set of bits, so the one for "b comes after a" is picked out.
  return Boolean(a.compareDocumentPosition(b) & Node.DOCUMENT_POSITION_FOLLOWING);
}

type CustomizableOption = OptionElement & { customOptionRenderer?: () => void };

__registerWidget(`zq.${WIDGET_NAME}`, BaseComponent, ButtonsetWidget);
// Computed from where the element stands, so a set without a chroming of its own takes that of its
// container, else the theme's.
setDefaultOptions({
  [WIDGET_NAME]: { chroming: createDynamicPropertyGetter(({ element }) => inheritChroming(element)) },
});

declare global {
  interface TorvikComponents {
    /** Buttons of which one is chosen. */
    'zq-buttonset-one': {
      props: ButtonsetOneProps;
      methods: Pick<BaseComponent, 'getNodeBySubId' | 'getSubIdByNode' | 'refresh'>;
    };
    /** Buttons of which any number is chosen. */
    'zq-buttonset-many': {
      props: ButtonsetManyProps;
      methods: Pick<BaseComponent, 'getNodeBySubId' | 'getSubIdByNode' | 'refresh'>;
    };
  }
}

/**
 * Shared by both elements, which run the same widget and differ in tag and `value` alone.
 */
const metadata = {
  methods: { getNodeBySubId: {}, getSubIdByNode: {}, refresh: {} },
  slots: {
    /** The buttons, each a `zq-option`. */
    '': {},
    contextMenu: {},
  },
  // The set is complete once its options are.
  extension: { _WIDGET_NAME: WIDGET_NAME, _TRACK_CHILDREN: 'nearestCustomElement' },
};

CustomElementBridge.register('zq-buttonset-one', {
  metadata: {
    properties: { ...LOOK_PROPERTIES, value: { type: 'any', writeback: true, value: null } },
    ...metadata,
  },
});

// Starts from an empty list where the single form starts from null.
CustomElementBridge.register('zq-buttonset-many', {
  metadata: {
    properties: { ...LOOK_PROPERTIES, value: { type: 'Array<any>', writeback: true, value: [] } },
    ...metadata,
  },
});
