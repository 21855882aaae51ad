import {
  __registerWidget,
  BaseComponent,
  type ComponentOptions,
  type OptionFlags,
  type SubIdLocator,
} from 'zqs/zqcomponentcore';
import { ZqObject } from 'zqs/zqcore-base';
import { ElementUtils } from 'zqs/zqcustomelement-utils';
import { DomUtils } from 'zqs/zqdomutils';
import $ from 'zqs/zqjquery';
import { LabelledByUtils } from 'zqs/zqlabelledbyutils';
import type { HelpHints } from '../field/value-options';
import { showCutText } from './cut-text';
import { registerLabel, unregisterLabel } from './field-labels';
import { LabelHelp } from './label-help';
import { cannotSayRequired, findTarget, setDescription, setLabel } from './label-target';

export interface LabelOptions extends ComponentOptions {
  /** The id of the field that the label names. */
  for?: string | null;
  help?: HelpHints | null;
  labelId?: string | null;
  showRequired?: boolean;
}

/** On an element: the inner input of the field, which takes the focus when the label is pressed. */
const INPUT_ID = 'data-zq-input-id';
/** The same for a set of inputs, none of which the label can focus. */
const SET_ID = 'data-zq-set-id';

/** A label with its marks: whether a value is required, and an icon that brings up help. */
export class LabelWidget extends BaseComponent {
  static override options: Partial<LabelOptions> = {
    help: { definition: null, source: null },
    showRequired: false,
  };
  declare options: LabelOptions;
  /** The outermost element: the custom element, or one that the widget puts around a plain label. */
  declare uiLabel: JQuery<HTMLElement>;
  declare _group: HTMLElement;
  declare _requiredSpan?: HTMLElement;
  declare _helpSpan?: HTMLElement;
  declare _help?: LabelHelp;
  declare _listening?: AbortController;

  get requiredSpanId(): string {
    return this.element[0].id + LabelledByUtils.REQUIRED_ID_SUFFIX;
  }

  get helpSpanId(): string {
    return this.element[0].id + LabelledByUtils.HELP_ID_SUFFIX;
  }

  override _ComponentCreate(): void {
    super._ComponentCreate();
    this._group = document.createElement('div');
    this._group.className = 'zq-label-group';
    if (this._IsCustomElement()) {
      this.uiLabel = $(this._GetCustomElement()).addClass('zq-label zq-component');
      this.element.before(this._group);
    } else {
      this.uiLabel = $('<div>').addClass('zq-label zq-component').append(this._group);
      this.element.before(this.uiLabel);
    }
    this._group.append(this.element[0]);
    this._moveClassesToRoot();
    this._setIds();
  }

  override _AfterCreate(): void {
    super._AfterCreate();
    this._refreshRequired();
    this._refreshHelp();
  }

  override _SetupResources(): void {
    super._SetupResources();
    const [root] = this.uiLabel;
    const [text] = this.element;
    if (this._IsCustomElement()) this._link();
    this._listening = new AbortController();
    // A label inside a field lets the pointer through.
    const area = root.hasAttribute('data-zq-internal') ? root.parentElement : text;
    if (area) showCutText(text, area, this._listening.signal);
  }

  override _ReleaseResources(): void {
    super._ReleaseResources();
    this._listening?.abort();
    if (this._IsCustomElement()) this._unlink(this.options.for);
  }

  /** A label that is only moved stays linked: its field may be on the way, too. */
  override _VerifyConnectedForSetup(): boolean {
    return true;
  }

  override widget(): JQuery<HTMLElement> {
    return this.uiLabel ?? super.widget();
  }

  /** Classes of the label that are about its place or look are for all of it. */
  _moveClassesToRoot(): void {
    const { classList } = this.element[0];
    for (const name of [...classList].filter((candidate) => candidate.includes('-label'))) {
      classList.remove(name);
      this.uiLabel.addClass(name);
    }
  }

  _setIds(): void {
    const [label] = this.element;
    if (this._IsCustomElement()) {
      const [root] = this.uiLabel;
      root.id = ElementUtils.getUniqueId(root.id);
      label.id = this.options.labelId || root.id + LabelledByUtils.CUSTOM_LABEL_ELEMENT_ID;
    } else {
      label.id = ElementUtils.getUniqueId(label.id);
    }
  }

  /** The field knows the label and its marks by these ids. */
  _renewIds(): void {
    const target = this._findTarget();
    if (target) setDescription(target, this.element[0].id, false);
    this._unlink(this.options.for);
    this._setIds();
    if (this._requiredSpan) this._requiredSpan.id = this.requiredSpanId;
    if (this._helpSpan) this._helpSpan.id = this.helpSpanId;
    this._link();
  }

  _findTarget(): HTMLElement | null {
    if (!this._IsCustomElement()) return null;
    const [root] = this.uiLabel;
    return findTarget(root, this.element[0].id, this.options.for || root.getAttribute(SET_ID));
  }

  /** Lets a press on the text focus the input. Plain fields are inputs themselves. */
  _setInput(inputId: string | null): void {
    const target = this._findTarget();
    const isPlain = target && !target.localName.includes('-');
    this.element.attr('for', inputId ?? (isPlain ? target.id : null));
    this._describeTarget();
  }

  /** Tells the field of the marks, for those who don't see them. */
  _describeTarget(): void {
    const target = this._findTarget();
    if (!target) return;
    setDescription(target, this.helpSpanId, this._help !== undefined);
    if (cannotSayRequired(target)) {
      setDescription(target, this.requiredSpanId, Boolean(this.options.showRequired));
    }
  }

  _refreshRequired(): void {
    const text = this.getTranslatedString('tooltipRequired');
    if (!this.options.showRequired) {
      this._requiredSpan?.remove();
      this._requiredSpan = undefined;
      return;
    }
    this._requiredSpan ??= this._makeRequiredSpan();
    const icon = this._requiredSpan.firstElementChild as HTMLElement;
    icon.title = text;
    icon.setAttribute('aria-label', text);
  }

  _makeRequiredSpan(): HTMLElement {
    const icon = document.createElement('span');
    icon.className = 'zq-label-required-icon zq-component-icon';
    icon.setAttribute('role', 'img');
    const span = document.createElement('span');
    span.id = this.requiredSpanId;
    span.append(icon);
    this.element.before(span);
    return span;
  }

  _refreshHelp(): void {
    const { help } = this.options;
    this._help?.destroy();
    this._helpSpan?.remove();
    this._help = undefined;
    if (!help?.source && !help?.definition) return;
    this._help = new LabelHelp(this.uiLabel[0], help, this.getTranslatedString('tooltipHelp'));
    this._helpSpan = document.createElement('span');
    this._helpSpan.id = this.helpSpanId;
    this._helpSpan.append(this._help.icon);
    this._group.prepend(this._helpSpan);
  }

  override _setOption(name: string, value: unknown, flags?: OptionFlags): this {
    const { for: previousField, help: previousHelp } = this.options;
    super._setOption(name, value, flags);
    if (name === 'for' && this._IsCustomElement()) this._moveLink(previousField);
    else if (name === 'labelId' && this._IsCustomElement()) this._renewIds();
    else if (name === 'showRequired') this._refreshRequired();
    else if (name === 'help' && !ZqObject.compareValues(previousHelp, value)) this._refreshHelp();
    this._describeTarget();
    return this;
  }

  _moveLink(previousField?: string | null): void {
    if (previousField === this.options.for) return;
    this._unlink(previousField);
    if (previousField) this.uiLabel[0].removeAttribute(INPUT_ID);
    this._link();
  }

  _link(): void {
    const [root] = this.uiLabel;
    const field = this.options.for;
    if (field) {
      registerLabel(root, field);
      // Fields answer with the id of their input.
      setLabel(root, field, true);
    }
    this._setInput(root.getAttribute(INPUT_ID));
  }

  _unlink(field?: string | null): void {
    if (!field) return;
    const [root] = this.uiLabel;
    const target = document.getElementById(field);
    if (target) setDescription(target, this.element[0].id, false);
    unregisterLabel(root, field);
    setLabel(root, field, false);
  }

  override __handleWatchedAttribute(name: string, _oldValue: string | null, newValue: string | null): void {
    if (name === INPUT_ID) this._setInput(newValue);
    else this._describeTarget();
  }

  override refresh(): void {
    super.refresh();
    this._refreshRequired();
    this._refreshHelp();
  }

  /** "zq-label-help-icon" is the help icon. */
  override getNodeBySubId(locator?: SubIdLocator | null): Element | null {
    const isIcon = locator?.subId === 'zq-label-help-icon';
    return super.getNodeBySubId(locator) ?? (isIcon ? (this._help?.icon ?? null) : null);
  }

  /** Names the part that a node belongs to. */
  override getSubIdByNode(node: Node): SubIdLocator | null {
    return this._help?.icon.contains(node) ? { subId: 'zq-label-help-icon' } : super.getSubIdByNode(node);
  }

  override _destroy(): void {
    this._help?.destroy();
    DomUtils.unwrap(this.element, this.uiLabel);
    super._destroy();
  }
}

__registerWidget('zq.zqLabel', BaseComponent, LabelWidget);
