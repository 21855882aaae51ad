import type { ComponentMessaging, MessagingArtifact } from 'zqs/zqcomponentcore';
import { ZqObject } from 'zqs/zqcore-base';
import { FieldStrategy } from './field-strategy';
import '../labels/label-element';

/** Makes the label of a field that has a label hint, above its content. */
export class InsideFormControlLabelStrategy extends FieldStrategy {
  #label?: HTMLElementTagNameMap['zq-label'];
  /** Kept, since the field may be outside of the page, or in a shadow root. */
  readonly #text = document.createElement('span');

  override activate(componentMessaging: ComponentMessaging): void {
    super.activate(componentMessaging);
    this._follow();
  }

  override reactivate(artifacts: readonly MessagingArtifact[]): void {
    super.reactivate(artifacts);
    this._follow();
  }

  override deactivate(): void {
    this._removeLabel();
    super.deactivate();
  }

  /** Where the label goes; nothing while the field has no place for it. */
  _GetContainer(): HTMLElement | null {
    return this.GetRoot();
  }

  /** On the root of the field while it has the label. */
  _GetFormControlLabelStyleClass(): string {
    return 'zq-form-control-label-above';
  }

  /** Makes, changes or removes the label, as the field's options and elements are now. Answers whether there is one. */
  _follow(): boolean {
    const component = this.GetComponent();
    const { labelHint, required, helpHints } = component.options;
    const container = this._GetContainer();
    if (!labelHint || !container) {
      this._removeLabel();
      return false;
    }
    if (!this.#label || !container.contains(this.#label)) {
      this._removeLabel();
      this.#label = this.#createLabel();
      container.prepend(this.#label);
      this.GetRoot().classList.add(this._GetFormControlLabelStyleClass());
    }
    const hasMarks = component._showUserAssistanceNotInline();
    this.#label.showRequired = hasMarks && required === true;
    this.#label.help = (hasMarks && helpHints) || {};
    this.#text.textContent = labelHint;
    return true;
  }

  _removeLabel(): void {
    if (!this.#label) return;
    this.GetRoot().classList.remove(this._GetFormControlLabelStyleClass());
    // The label takes its own id back from the field, and no other.
    this.#label.for = '';
    this.#label.remove();
    this.#label = undefined;
  }

  #createLabel(): HTMLElementTagNameMap['zq-label'] {
    const id = this.GenerateIdIfNeeded(this.GetRoot());
    const label = document.createElement('zq-label');
    label.id = `${id}|labelhint`;
    label.className = `${this.GetComponent()._GetDefaultStyleClass()}-label`;
    label.setAttribute('data-zq-binding-provider', 'none');
    label.setAttribute('data-zq-internal', '');
    label.setAttribute('for', id);
    this.#text.id = `${id}|hint`;
    label.append(this.#text);
    return label;
  }
}
ZqObject.createSubclass(InsideFormControlLabelStrategy, FieldStrategy, 'zq.InsideFormControlLabelStrategy');
