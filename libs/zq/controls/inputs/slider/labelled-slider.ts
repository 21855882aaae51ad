import { EditableValueWidget } from 'zqs/zqeditablevalue';
import { LabelledByUtils } from 'zqs/zqlabelledbyutils';
import { Translations } from 'zqs/zqtranslation';
import type { SliderParts, SliderType } from './slider-parts';

export type SliderOptions = EditableValueWidget['options'] & {
  min: number | null;
  max: number | null;
  step: number;
  type: SliderType;
  orientation: 'horizontal' | 'vertical';
};

const SIDES = ['lowerValueThumb', 'higherValueThumb'];

/** Names the thumbs of a slider, which are what takes the focus. Of two each also tells which one it is. */
export abstract class LabelledSlider extends EditableValueWidget {
  static override options: Partial<SliderOptions> = {
    min: 0,
    max: 100,
    step: 1,
    type: 'fromMin',
    orientation: 'horizontal',
  };
  declare options: SliderOptions;
  declare _parts: SliderParts;
  /** The name of a slider that shows no label. */
  declare _hiddenName?: string | null;

  /** Whether this is the element for ranges. */
  _isCustomRangeSlider(): boolean {
    return this._getRootElement().localName === 'zq-range-slider';
  }

  _isVertical(): boolean {
    return this.options.orientation === 'vertical';
  }

  override _AfterCreate(): void {
    super._AfterCreate();
    this._nameThumbs();
  }

  _nameThumbs(): void {
    const labelIds = this._findLabelIds();
    const owner = this._IsCustomElement() ? this._getRootElement() : this.element[0];
    const name = this._hiddenName ?? owner.getAttribute('aria-label');
    if (labelIds) this._copyLabelledbyToThumb(labelIds);
    else if (name) this._setAriaLabelToThumb(name);
  }

  _findLabelIds(): string | null | undefined {
    if (!this._IsCustomElement()) return this._GetLabelElementLocal()?.id;
    const { labelledBy } = this.options;
    // The text is there before the label element in it is.
    return this._parts.thumbs.length > 1 ? labelledBy : LabelledByUtils.getLabelElementIds(labelledBy);
  }

  /** The label that the page wrote for the element of a widget. */
  _GetLabelElementLocal(): HTMLElement | null {
    const [element] = this.element;
    const labelId = element.getAttribute('aria-labelledby');
    if (labelId) return document.getElementById(labelId);
    const { id } = element;
    return id ? document.querySelector<HTMLElement>(`:is(label, span)[for="${CSS.escape(id)}"]`) : null;
  }

  /** @param labelId also several ids, separated by blanks */
  _copyLabelledbyToThumb(labelId: string): void {
    const { thumbs } = this._parts;
    if (thumbs.length === 1) {
      thumbs[0].setAttribute('aria-labelledby', labelId);
      return;
    }
    const texts = labelId
      .trim()
      .split(/\s+/)
      .map((id) => document.getElementById(id)?.textContent?.trim() ?? '');
    this._setAriaLabelToThumb(texts.join(' '));
  }

  _setAriaLabelToThumb(ariaLabel: string): void {
    const { thumbs } = this._parts;
    thumbs.forEach((thumb, index) => {
      const side =
        thumbs.length > 1 ? ` ${Translations.getTranslatedString(`zq-zqSlider.${SIDES[index]}`)}` : '';
      thumb.setAttribute('aria-label', ariaLabel + side);
    });
  }

  override _SetAriaLabel(name: string | null): void {
    this._hiddenName = name;
    this._nameThumbs();
  }

  override __handleWatchedAttribute(): void {
    this._nameThumbs();
  }

  override _AfterSetOption(...change: Parameters<EditableValueWidget['_AfterSetOption']>): void {
    super._AfterSetOption(...change);
    if (['labelledBy', 'labelHint', 'labelEdge'].includes(change[0])) this._nameThumbs();
  }
}
