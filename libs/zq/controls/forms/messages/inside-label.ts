import { ZqObject } from 'zqs/zqcore-base';
import { FocusPlaceholder } from './focus-placeholder';
import { InsideFormControlLabelStrategy } from './own-label';

/** Makes the label of a text field, in the place of its placeholder until the field has the focus or a text. */
export class InsideLabelStrategy extends InsideFormControlLabelStrategy {
  #placeholder?: FocusPlaceholder;

  override _GetContainer(): HTMLElement | null {
    const container = this.GetComponent()._GetFormControlContainer();
    return container?.querySelector<HTMLElement>('.zq-text-field-middle') ?? container;
  }

  override _GetFormControlLabelStyleClass(): string {
    return 'zq-form-control-label-inside';
  }

  override _follow(): boolean {
    const hasLabel = super._follow();
    const [content] = this.GetContentElement().get() as HTMLElement[];
    if (!hasLabel) {
      this.#placeholder?.stop();
      this.#placeholder = undefined;
    } else if (this.#placeholder) {
      this.#placeholder.update();
    } else if (content) {
      this.#placeholder = new FocusPlaceholder(this.GetComponent(), content, () => this.#getText());
    }
    return hasLabel;
  }

  override _removeLabel(): void {
    super._removeLabel();
    this.#placeholder?.stop();
    this.#placeholder = undefined;
  }

  /** The hint of the converter says more, where the field wants it in the placeholder. */
  #getText(): string | null | undefined {
    const component = this.GetComponent();
    const { displayOptions, placeholder } = component.options;
    const [place] = [displayOptions?.converterHint].flat();
    const isHintWanted =
      place === 'placeholder' && component._getResolvedUserAssistance() === 'displayOptions';
    return (isHintWanted && this.GetConverterHint()[0]) || placeholder;
  }
}
ZqObject.createSubclass(InsideLabelStrategy, InsideFormControlLabelStrategy, 'zq.InsideLabelStrategy');
