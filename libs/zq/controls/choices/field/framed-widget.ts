import type { SubIdLocator } from 'zqs/zqcomponentcore';
import type { PlainRecord } from 'zqs/zqcore-base';
import { DomUtils } from 'zqs/zqdomutils';
import { EditableValueUtils } from 'zqs/zqeditablevalue';
import $ from 'zqs/zqjquery';
import type { Picker } from '../list/picker';
import type { ChoiceForm } from './choice-form';
import { ChosenWidget } from './chosen-widget';
import { describePart, findPart, type PartClasses } from './sub-ids';

/** Options that a plain element may have as attributes. */
const DOM_OPTIONS = [
  { attribute: 'disabled', validateOption: true, coerceDomValue: true },
  { attribute: 'placeholder' },
  { attribute: 'required', validateOption: true, coerceDomValue: true },
  { attribute: 'title' },
  { attribute: 'value' },
];

/** Has a root with the frame of a field in it, and tells the rest of the toolkit what is what there. */
export abstract class FramedWidget extends ChosenWidget {
  declare picker: Picker;
  declare _form: ChoiceForm;
  /** The root around an application's own element. Elements bring theirs. */
  declare _wrapper?: HTMLElement;

  override _InitOptions(originalDefaults: PlainRecord, constructorOptions: PlainRecord): void {
    if (!this._IsCustomElement()) {
      EditableValueUtils.initializeOptionsFromDom(DOM_OPTIONS, constructorOptions, this);
    }
    super._InitOptions(originalDefaults, constructorOptions);
  }

  /** All controls with choices say the same. */
  override _GetTranslationsSectionName(): string {
    return 'zq-zqCombobox';
  }

  override _ComponentCreate(): void {
    super._ComponentCreate();
    this._createRoot();
  }

  _createRoot(): void {
    const [element] = this.element;
    if (!this._IsCustomElement()) {
      this._wrapper = document.createElement('div');
      this._wrapper.style.cssText = element.style.cssText;
      element.before(this._wrapper);
      this._wrapper.append(element);
    }
    const [root] = this.widget();
    root.id ||= this._IsCustomElement()
      ? `${this._GetDefaultStyleClass()}-${this.uuid}`
      : `zqChoiceId_${element.id || this.uuid}`;
  }

  override widget(): JQuery<HTMLElement> {
    return this._wrapper ? $(this._wrapper) : super.widget();
  }

  override _destroy(): void {
    this.picker.close();
    super._destroy();
    if (this._wrapper) DomUtils.unwrap(this.element, $(this._wrapper));
    this._wrapper = undefined;
  }

  // What other parts of the toolkit ask

  override GetFocusElement(): HTMLElement {
    return (this.options.readOnly && this._GetReadonlyFocusElement()) || this._form.focusElement;
  }

  override _GetContentElement(): JQuery {
    return $(this._form.focusElement);
  }

  override _GetFormControlContainer(): HTMLElement {
    return this._form.frame;
  }

  override _IsTextFieldComponent(): boolean {
    return true;
  }

  override _AriaRequiredUnsupported(): boolean {
    return false;
  }

  override _labelledByUpdated(labelledBy?: string | null): void {
    super._labelledByUpdated(labelledBy);
    EditableValueUtils._labelledByUpdatedForInputComp.call(this, labelledBy, this._form.focusElement.id);
    this._nameList();
  }

  /** The list is called what the field is called. */
  _nameList(): void {
    const { labelledBy, labelHint } = this.options;
    const { focusElement } = this._form;
    const [root] = this.widget();
    // The page may have named the element itself.
    const ownLabel = root.getAttribute('aria-label') ? root.id : '';
    const labels = EditableValueUtils._getZqLabelAriaLabelledBy(labelledBy, `${this.uuid}_Label`) || ownLabel;
    // Labels name only inputs by themselves.
    if (ownLabel || !('labels' in focusElement)) {
      this._GetContentElement().attr('aria-labelledby', labels || null);
    }
    this.picker.setName(labels, labelHint ?? focusElement.getAttribute('aria-label'));
  }

  /** Names for tests of the parts that have a class of their own. */
  abstract _getPartClasses(): PartClasses;

  override getNodeBySubId(locator?: SubIdLocator | null): Element | null {
    return super.getNodeBySubId(locator) ?? (locator ? findPart(this, locator) : null);
  }

  override getSubIdByNode(node: Node | null): SubIdLocator | null {
    return node && (describePart(this, node) ?? super.getSubIdByNode(node));
  }
}
