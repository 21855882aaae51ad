import { BaseComponent, type CustomElementBridge, type SubIdLocator } from 'zqs/zqcomponentcore';
import { CustomElementUtils } from 'zqs/zqcustomelement-utils';
import $ from 'zqs/zqjquery';
import { LabelledByUtils } from 'zqs/zqlabelledbyutils';
import { _getCustomZqLabelElements, addLabelsOf, splitIds } from '../labels/field-labels';
import type { LabelWidget } from '../labels/label-widget';
import type { EditableValueOptions } from './value-options';

/** On the root of a field that is part of another one, and so has no label of its own. */
const NO_LABEL_ATTR = 'data-zq-no-label';
const HELP_ICON_CLASS = 'zq-label-help-icon';

export function hasNoLabelFlag(root: JQuery): boolean {
  return root[0]?.hasAttribute(NO_LABEL_ATTR) ?? false;
}

/** Calls the label widget on the label element of a plain input. */
type CallLabel = (
  ...args: [Partial<LabelWidget['options']>] | [method: 'refresh' | 'destroy'] | ['option', 'help', object]
) => void;

/** Knows the labels of a field: a plain label element of the page, or `zq-label` elements by their ids. */
export class LabelledWidget extends BaseComponent {
  declare options: EditableValueOptions;
  /** The label element of a widget on a plain element. */
  declare $label?: JQuery<HTMLLabelElement>;
  declare _isNamedByHint?: boolean;

  override _AfterCreate(): void {
    super._AfterCreate();
    if (!this._IsCustomElement()) {
      this._createZqLabel();
      return;
    }
    const { labelledBy } = this.options;
    const labels = addLabelsOf(this._getRootElement().id, labelledBy);
    if (labels !== splitIds(labelledBy).join(' ')) {
      this._internalSetOptions({ labelledBy: labels });
    }
    this._labelledByUpdated(labels);
  }

  /** The stem of the style classes that tell this kind of field from others. */
  _GetDefaultStyleClass(): string {
    return 'zq-form-control';
  }

  _GetContentElement(): JQuery {
    return this.element;
  }

  /** Names the field for those who don't see it, where no label shows. */
  _SetAriaLabel(name: string | null): void {
    this._GetContentElement().attr('aria-label', name);
  }

  /** Lets the label hint name a field that has no label, neither its own nor one around it. */
  _nameByHint(): void {
    const { labelEdge, labelHint, labelledBy } = this.options;
    const name = (labelEdge !== 'inside' && !labelledBy && labelHint) || null;
    // The page may have named the field by itself.
    if (name || this._isNamedByHint) this._SetAriaLabel(name);
    this._isNamedByHint = name !== null;
  }

  _GetLabelElement(): JQuery<HTMLLabelElement> | null {
    if (this._IsCustomElement()) return null;
    if (this.$label) return this.$label;
    if (hasNoLabelFlag(this.widget())) return null;
    const [{ id }] = this.element;
    const group = this.element[0].parentElement?.closest('[aria-labelledby]');
    const label =
      findLabelById(this.element[0].getAttribute('aria-labelledby')) ??
      (id ? document.querySelector<HTMLLabelElement>(`label[for="${CSS.escape(id)}"]`) : null) ??
      findLabelById(group?.getAttribute('aria-labelledby'));
    return label && $(label);
  }

  /** The text of all labels, for messages that name the field. */
  _getLabelText(): string | null {
    const labels = this._GetLabelElement()?.get() ?? _getCustomZqLabelElements(this.options.labelledBy);
    // Once somebody has read the help of a label, that stands beside its text.
    const texts = labels.map((label) => (label.querySelector('label') ?? label).textContent?.trim());
    return texts.length > 0 ? texts.join(' ') : null;
  }

  /** Gives the labels the look of a field of this kind. */
  _labelledByUpdated(labelledBy?: string | null): void {
    const { readOnly } = this.options;
    const isInternal = this._getRootElement().hasAttribute('data-zq-internal');
    for (const { classList } of _getCustomZqLabelElements(labelledBy)) {
      classList.add(`${this._GetDefaultStyleClass()}-label`);
      if (readOnly != null && !isInternal) classList.toggle('zq-read-only', readOnly);
    }
  }

  _createZqLabel(): void {
    this.$label = this._GetLabelElement() ?? undefined;
    const rootAttributes = { class: `${this._GetDefaultStyleClass()}-label` };
    this._callLabel({ rootAttributes, help: this._getLabelHelp() });
    this._describeByLabelHelp();
  }

  _refreshLabelHelp(): void {
    this._callLabel('option', 'help', this._getLabelHelp());
    this._describeByLabelHelp();
  }

  _getLabelHelp() {
    const { definition, source } = this.options.help ?? {};
    return { definition, source };
  }

  _describeByLabelHelp(): void {
    const id = this.$label?.[0].id;
    if (!id) return;
    const { definition, source } = this._getLabelHelp();
    const hasHelp = Boolean(definition || source);
    const helpId = id + LabelledByUtils.HELP_ID_SUFFIX;
    LabelledByUtils._addRemoveAriaBy(this._GetContentElement(), 'aria-describedby', helpId, hasHelp);
  }

  /** Lets the labels, which may be the field's own, take in another locale. */
  _renewLabels(): void {
    this._callLabel('refresh');
    if (!this._IsCustomElement()) return;
    for (const label of _getCustomZqLabelElements(this.options.labelledBy)) {
      CustomElementUtils.getElementBridge<CustomElementBridge>(label)?._WIDGET_INSTANCE?.refresh();
    }
  }

  /** Does nothing for a field without a label, or with one whose widget went first. */
  _callLabel(...args: Parameters<CallLabel>): void {
    const { $label } = this;
    if (!$label) return;
    const isCreation = typeof args[0] === 'object';
    if (isCreation || $label.is(':zq-label')) ($label as unknown as { zqLabel: CallLabel }).zqLabel(...args);
  }

  /** "zq-label-help-icon" is the help icon beside the label of a widget. */
  override getNodeBySubId(locator?: SubIdLocator | null): Element | null {
    const node = super.getNodeBySubId(locator);
    if (node || locator?.subId !== HELP_ICON_CLASS) return node;
    return this.$label?.parent().find(`.${HELP_ICON_CLASS}`)[0] ?? null;
  }

  /** Names the part that a node belongs to. */
  override getSubIdByNode(node: Node): SubIdLocator | null {
    const icon = (node instanceof Element ? node : node.parentElement)?.closest(`a.${HELP_ICON_CLASS}`);
    const label = icon?.closest('.zq-label')?.querySelector('label');
    return label && label === this.$label?.[0] ? { subId: HELP_ICON_CLASS } : super.getSubIdByNode(node);
  }

  override _destroy(): void {
    super._destroy();
    this._callLabel('destroy');
  }
}

function findLabelById(id?: string | null): HTMLLabelElement | null {
  const element = id ? document.getElementById(id) : null;
  return element instanceof HTMLLabelElement ? element : null;
}
