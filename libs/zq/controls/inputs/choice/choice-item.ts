import {
  __registerWidget,
  BaseComponent,
  type ComponentOptions,
  type OptionFlags,
  type SubIdLocator,
} from 'zqs/zqcomponentcore';
import type { PlainRecord } from 'zqs/zqcore-base';
import { DomUtils } from 'zqs/zqdomutils';
import $ from 'zqs/zqjquery';
import { Logger } from 'zqs/zqlogger';

export type ChoiceType = 'checkbox' | 'radio';

interface ChoiceItemOptions extends ComponentOptions {
  type: ChoiceType;
  checked: boolean;
}

const ITEM_CLASS = 'zq-choice-item';
/** Marks what goes again with the widget. */
const ADDED_CLASS = 'zq-choice-item-added';
/** Older pages have other names for the element around an input and its label. */
const ITEM_CLASSES = [ITEM_CLASS, 'zq-choice-row', 'zq-choice-row-inline'];
const LABEL_TEXT_CLASS = 'zq-radiocheckbox-label-text';
/** Around the input, so that a theme can draw another one in its place. */
const ICON_CLASS = 'zq-radiocheckbox-icon zq-component-icon';

/** Page authors know the set as the component, not its inputs. */
const INTERNAL_ATTR = 'data-zq-internal';

const ITEM_MISSING = `The radioset/checkboxset's input and label dom should be wrapped in a dom node with class \
'zq-choice-item'. Torvik is adding this missing dom to make the component work correctly.`;

/** One input of a set with its label. The set tells it what to show, and reads the input by itself. */
export class ChoiceItemWidget extends BaseComponent {
  static override options: Partial<ChoiceItemOptions> = {};
  declare options: ChoiceItemOptions;
  declare _labels: JQuery<HTMLElement>;
  /** The element that holds the input and its label. */
  declare _choiceItem: JQuery<HTMLElement>;
  declare _initialClass?: string;

  get input(): HTMLInputElement {
    return this.element[0] as HTMLInputElement;
  }

  /** The set may have changed anything else on the input, and that stays. */
  override _SaveAttributes(element: JQuery<HTMLElement>): void {
    this._initialClass = element.attr('class');
  }

  override _RestoreAttributes(): void {
    this.element.attr('class', this._initialClass ?? null);
  }

  override _InitOptions(originalDefaults: PlainRecord, constructorOptions: PlainRecord): void {
    super._InitOptions(originalDefaults, constructorOptions);
    const { type, checked, disabled } = this.input;
    const own = { type: type as ChoiceType, checked, disabled };
    Object.assign(this.options, { ...own, ...constructorOptions });
  }

  override _ComponentCreate(): void {
    super._ComponentCreate();
    const { type } = this.options;
    this._labels = $(findLabels(this.input));
    this._choiceItem = $(this._findChoiceItem());
    this.element.addClass(`zq-${type} zq-component`).attr(INTERNAL_ATTR, '');
    wrap(this.input, ICON_CLASS);
    this._labels.addClass(`zq-${type}-label`);
    for (const label of this._labels) {
      const text = makeSpan(LABEL_TEXT_CLASS);
      text.append(...label.childNodes);
      label.append(text);
    }
    this._focusable(this.element);
    this._focusable({ element: this._choiceItem, applyHighlight: true });
    for (const part of [this._choiceItem, this._labels]) {
      this._AddHoverable(part);
      this._AddActiveable(part);
    }
    this.refreshDisabled();
    this._showChecked();
  }

  _findChoiceItem(): HTMLElement {
    const { parentElement, id } = this.input;
    if (parentElement && ITEM_CLASSES.some((name) => parentElement.classList.contains(name))) {
      return parentElement;
    }
    Logger.warn(ITEM_MISSING);
    const item = wrap(this.input, `${ITEM_CLASS} ${ADDED_CLASS}`);
    const label = findSibling(item, id);
    if (label) item.append(label);
    return item;
  }

  label(): JQuery<HTMLElement> {
    return this._labels;
  }

  /** Marks the item as chosen or not, for an input that shows it already. */
  setSelectedClass(checked: boolean): void {
    this.options.checked = checked;
    for (const part of this._getParts()) part.toggleClass('zq-selected', checked);
  }

  /** Shows whether the item can be chosen, which also depends on the set. */
  refreshDisabled(): void {
    const isDisabled = this._IsEffectivelyDisabled();
    this.input.disabled = isDisabled;
    // The input says it by itself.
    this.element.removeAttr('aria-disabled');
    for (const part of this._getParts()) {
      part.toggleClass('zq-disabled', isDisabled).toggleClass('zq-enabled', !isDisabled);
    }
  }

  _showChecked(): void {
    const checked = Boolean(this.options.checked);
    this.input.checked = checked;
    this.setSelectedClass(checked);
  }

  _getParts(): JQuery<HTMLElement>[] {
    return [this.element, this._labels, this._choiceItem];
  }

  override _setOption(name: string, value: unknown, flags?: OptionFlags): this {
    super._setOption(name, value, flags);
    if (name === 'disabled') this.refreshDisabled();
    if (name === 'checked') this._showChecked();
    return this;
  }

  /** Only the set has something to announce. */
  override _optionChanged(): void {}

  override getNodeBySubId(locator?: SubIdLocator | null): Element | null {
    const node = super.getNodeBySubId(locator);
    if (node) return node;
    if (locator?.subId === 'zq-radiocheckbox-input') return this.input;
    return locator?.subId === 'zq-radiocheckbox-label' ? (this._labels[0] ?? null) : null;
  }

  override _destroy(): void {
    super._destroy();
    for (const part of [this._choiceItem, this._labels]) {
      this._RemoveHoverable(part);
      this._RemoveActiveable(part);
    }
    const stateClasses = ['zq-enabled', 'zq-disabled', 'zq-selected'];
    this._labels.removeClass([...stateClasses, `zq-${this.options.type}-label`]);
    this._choiceItem.removeClass(stateClasses);
    for (const text of this._labels.children(`.${LABEL_TEXT_CLASS}`)) text.replaceWith(...text.childNodes);
    this.element.removeAttr(INTERNAL_ATTR);
    DomUtils.unwrap(this.element);
    const [item] = this._choiceItem;
    if (item.classList.contains(ADDED_CLASS)) item.replaceWith(...item.childNodes);
  }
}

__registerWidget('zq._zqRadioCheckbox', BaseComponent, ChoiceItemWidget);

/** The item of an input, which becomes one unless it is already. */
export function getChoiceItem(input: HTMLInputElement): ChoiceItemWidget {
  const source = $(input) as unknown as { _zqRadioCheckbox(method?: 'instance'): unknown };
  const find = () => source._zqRadioCheckbox('instance') as ChoiceItemWidget | undefined;
  const item = find();
  if (item) return item;
  source._zqRadioCheckbox();
  return find()!;
}

export function makeSpan(className: string): HTMLSpanElement {
  const span = document.createElement('span');
  span.className = className;
  return span;
}

function wrap(input: HTMLInputElement, className: string): HTMLSpanElement {
  const wrapper = makeSpan(className);
  input.before(wrapper);
  wrapper.append(input);
  return wrapper;
}

/** The browser knows the labels of an input only while both are in the page. */
function findLabels(input: HTMLInputElement): HTMLElement[] {
  if (input.labels?.length) return [...input.labels];
  const label = findSibling(input, input.id);
  return label ? [label] : [];
}

function findSibling(element: HTMLElement, inputId: string): HTMLLabelElement | undefined {
  const siblings = [...(element.parentElement?.children ?? [])];
  return siblings.find(
    (sibling): sibling is HTMLLabelElement =>
      sibling instanceof HTMLLabelElement && inputId !== '' && sibling.htmlFor === inputId,
  );
}
