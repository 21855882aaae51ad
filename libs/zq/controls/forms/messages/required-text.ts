import type { ComponentMessaging, MessagingArtifact, MessagingContent } from 'zqs/zqcomponentcore';
import { ZqObject } from 'zqs/zqcore-base';
import { FocusUtils } from 'zqs/zqfocusutils';
import { Translations } from 'zqs/zqtranslation';
import { changeDescriptions } from '../labels/field-labels';
import { InlinePart } from './inline-part';

/** Says below an empty field that it needs a value. The text stays while the user is still at work there. */
export class InlineRequiredStrategy extends InlinePart {
  #listening?: AbortController;

  constructor(artifacts: readonly MessagingArtifact[], host: HTMLElement) {
    super(artifacts, host, 'required');
  }

  override activate(componentMessaging: ComponentMessaging): void {
    super.activate(componentMessaging);
    this.#listening = new AbortController();
    const { signal } = this.#listening;
    this.GetRoot().addEventListener('focusout', () => this.#isDue() || this.FadeOut(), { signal });
    this.update();
  }

  override reactivate(artifacts: readonly MessagingArtifact[], host?: HTMLElement): void {
    super.reactivate(artifacts, host);
    this.update();
  }

  override shouldUpdate(content: MessagingContent): boolean {
    return 'hasNoValueToggled' in content;
  }

  override update(): void {
    // The page may fill or empty many fields in one go.
    const isInUse = FocusUtils.containsFocus(this.GetRoot());
    if (!this.GetComponent()._IsRequired()) this.Hide();
    else if (this.#isDue()) {
      const text = Translations.getTranslatedString('zq-zqEditableValue.requiredText');
      this.Show([document.createTextNode(text)], { fadesIn: isInUse });
    } else if (!isInUse) this.Hide();
  }

  override deactivate(): void {
    this.#listening?.abort();
    super.deactivate();
  }

  /** Where the field itself can say that it is required, the text would only repeat it. */
  override Link(container: HTMLElement): void {
    this.#describe(this.GenerateIdIfNeeded(container), true);
  }

  override Unlink(container: HTMLElement): void {
    this.#describe(container.id, false);
  }

  #describe(id: string, isPresent: boolean): void {
    const component = this.GetComponent();
    if (!component._AriaRequiredUnsupported()) return;
    const { describedBy } = component.options;
    component.option('describedBy', changeDescriptions(this.GetRoot(), describedBy, id, isPresent));
  }

  #isDue(): boolean {
    return this.GetComponent()._IsRequired() && this.GetRoot().classList.contains('zq-has-no-value');
  }
}
ZqObject.createSubclass(InlineRequiredStrategy, InlinePart, 'zq.InlineRequiredStrategy');
