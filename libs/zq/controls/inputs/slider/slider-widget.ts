import type { SubIdLocator } from 'zqs/zqcomponentcore';
import { DomUtils } from 'zqs/zqdomutils';
import { EditableValueWidget } from 'zqs/zqeditablevalue';
import $ from 'zqs/zqjquery';
import { LabelledByUtils } from 'zqs/zqlabelledbyutils';
import { getPressedKey } from 'zqs/zqpressedkey';
import { Translations } from 'zqs/zqtranslation';
import { makeSliderParts, type SliderParts, type SliderType } from './slider-parts';
import { SliderScale } from './slider-scale';

export type SliderOptions = EditableValueWidget['options'] & {
  min: number | null;
  max: number | null;
  step: number | null;
  type: SliderType;
  orientation: 'horizontal' | 'vertical';
};

/** The values of the thumbs. A single thumb has the first. */
type Values = (number | null)[];

const PART_IDS = ['zq-slider-bar', 'zq-slider-bar-value'];
/** How many steps the page keys go. */
const PAGE = 10;

/** Lets the user choose a number, or two, by moving thumbs along a bar. */
export class SliderWidget extends EditableValueWidget {
  static override options: Partial<SliderOptions> = {
    min: 0,
    max: 100,
    step: 1,
    type: 'fromMin',
    orientation: 'horizontal',
  };
  declare options: SliderOptions;
  declare _parts: SliderParts;
  declare _scale: SliderScale;
  /** What was set or entered last. */
  declare _values: Values;
  /** What the thumbs show, also while the user is moving them. */
  declare _shownValues: Values;
  /** The thumb that the user holds, or moves by a key. */
  declare _activeIndex?: number;
  /** Of two thumbs in one place, the one that was moved last moves again. */
  declare _lastIndex: number;
  /** Around an input that an application made a slider. */
  declare _wrapper?: HTMLElement;

  override _ComponentCreate(): void {
    const [element] = this.element;
    this._lastIndex = 0;
    if (element instanceof HTMLInputElement) {
      element.style.display = 'none';
      if (!this._IsCustomElement()) {
        this._wrapper = document.createElement('div');
        element.before(this._wrapper);
        this._wrapper.append(element);
      }
    }
    this._build();
    super._ComponentCreate();
    this.widget().addClass('zq-slider zq-form-control zq-component');
  }

  override widget(): JQuery<HTMLElement> {
    return this._wrapper ? $(this._wrapper) : super.widget();
  }

  _build(): void {
    const { type, orientation } = this.options;
    this._parts?.container.remove();
    this._scale = this._makeScale();
    const [element] = this.element;
    const id = this._getRootElement().id || element.id || `zq-slider-${this.uuid}`;
    this._parts = makeSliderParts(type, id);
    const { container, thumbs } = this._parts;
    if (element instanceof HTMLInputElement) element.after(container);
    else element.append(container);
    this.widget().removeClass('zq-slider-horizontal zq-slider-vertical').addClass(`zq-slider-${orientation}`);
    container.addEventListener('pointerdown', (event) => this._handlePress(event));
    for (const thumb of thumbs) {
      thumb.addEventListener('keydown', (event) => this._handleKey(event, thumbs.indexOf(thumb)));
      thumb.addEventListener('keyup', (event) => this._commit(event));
      this._focusable({ element: $(thumb), applyHighlight: true });
    }
    this._values = this._toValues(this.options.value);
    this._shownValues = this._values;
    this._showValues();
    this._showStates();
  }

  _makeScale(): SliderScale {
    const step = this._parse('step', this.options.step) ?? 1;
    if (step <= 0) throw new Error(this.getTranslatedString('invalidStep'));
    return new SliderScale(
      this._parse('min', this.options.min) ?? 0,
      this._parse('max', this.options.max) ?? 100,
      step,
    );
  }

  _parse(option: string, value: unknown): number | null {
    if (value === null) return null;
    const number = Number(value);
    if (Number.isNaN(number)) throw new Error(this.getTranslatedString('optionNum', { option }));
    return number;
  }

  _isVertical(): boolean {
    return this.options.orientation === 'vertical';
  }

  // The value in the form that the application sees

  _hasTwoThumbs(): boolean {
    return this.options.type === 'range';
  }

  _toValues(value: unknown): Values {
    if (!this._hasTwoThumbs()) return [typeof value === 'number' ? value : null];
    return Array.isArray(value) ? [value[0] ?? null, value[1] ?? null] : [null, null];
  }

  _fromValues(values: Values): unknown {
    return this._hasTwoThumbs() ? [...values] : values[0];
  }

  override _GetDisplayValue(): unknown {
    return this._fromValues(this._values);
  }

  override _SetDisplayValue(value: unknown): void {
    this._values = this._toValues(value);
    // A thumb under a finger stays there.
    if (this._activeIndex !== undefined) return;
    this._shownValues = this._values;
    this._showValues();
  }

  // What shows

  _getShownValue(index: number): number {
    const value = this._shownValues[index];
    return value === null ? (index === 0 ? this._scale.min : this._scale.max) : this._scale.align(value);
  }

  _showValues(): void {
    const { container, thumbs } = this._parts;
    const fractions = thumbs.map((_, index) => this._scale.toFraction(this._getShownValue(index)));
    const [first, last] = [fractions[0], fractions[1] ?? fractions[0]];
    const { type } = this.options;
    container.style.setProperty('--zq-slider-from', String(type === 'fromMin' ? 0 : first));
    container.style.setProperty('--zq-slider-to', String(type === 'fromMax' ? 1 : last));
    thumbs.forEach((thumb, index) => {
      thumb.style.setProperty('--zq-slider-at', String(fractions[index]));
      thumb.setAttribute('aria-valuenow', String(this._getShownValue(index)));
      thumb.setAttribute('aria-valuemin', String(index === 1 ? this._getShownValue(0) : this._scale.min));
      const isLimited = this._hasTwoThumbs() && index === 0;
      thumb.setAttribute('aria-valuemax', String(isLimited ? this._getShownValue(1) : this._scale.max));
    });
  }

  _showStates(): void {
    const { disabled, readOnly } = this.options;
    for (const thumb of this._parts.thumbs) {
      const setFlag = (name: string, value: unknown) =>
        value ? thumb.setAttribute(name, 'true') : thumb.removeAttribute(name);
      setFlag('aria-disabled', disabled);
      setFlag('aria-readonly', readOnly);
      if (this._isVertical()) thumb.setAttribute('aria-orientation', 'vertical');
      if (disabled) thumb.removeAttribute('tabindex');
      else thumb.tabIndex = 0;
    }
  }

  // What the user does

  _canMove(): boolean {
    return !this.options.disabled && !this.options.readOnly;
  }

  /** From the start of the scale, whatever the direction of the bar. */
  _getFraction({ clientX, clientY }: PointerEvent): number {
    const { left, top, width, height } = this._parts.bar.getBoundingClientRect();
    if (this._isVertical()) return height === 0 ? 1 : 1 - (clientY - top) / height;
    const fraction = width === 0 ? 1 : (clientX - left) / width;
    return DomUtils.getReadingDirection() === 'rtl' ? 1 - fraction : fraction;
  }

  /** The thumb that is nearest to a number. */
  _findThumb(value: number): number {
    if (!this._hasTwoThumbs()) return 0;
    const [first, second] = [0, 1].map((index) => Math.abs(value - this._getShownValue(index)));
    if (first !== second) return first < second ? 0 : 1;
    return this._getShownValue(1) === this._scale.min ? 1 : this._lastIndex;
  }

  _handlePress(press: PointerEvent): void {
    if (!this._canMove() || press.button !== 0) return;
    const { container, thumbs } = this._parts;
    const pressed = thumbs.indexOf(press.target as HTMLElement);
    const index =
      pressed >= 0 ? pressed : this._findThumb(this._scale.fromFraction(this._getFraction(press)));
    press.preventDefault();
    this._start(index);
    if (pressed < 0) this._move(index, this._scale.fromFraction(this._getFraction(press)), press);
    container.setPointerCapture(press.pointerId);
    const listening = new AbortController();
    const { signal } = listening;
    const move = (event: PointerEvent) =>
      this._move(index, this._scale.fromFraction(this._getFraction(event)), event);
    const end = (event: PointerEvent) => {
      listening.abort();
      this._commit(event);
    };
    container.addEventListener('pointermove', move, { signal });
    for (const type of ['pointerup', 'pointercancel'] as const)
      container.addEventListener(type, end, { signal });
  }

  _handleKey(event: KeyboardEvent, index: number): void {
    if (!this._canMove()) return;
    const { min, max, step } = this._scale;
    const isRtl = DomUtils.getReadingDirection() === 'rtl' && !this._isVertical();
    const value = this._getShownValue(index);
    const targets: Record<string, number> = {
      ArrowUp: value + step,
      ArrowDown: value - step,
      ArrowRight: value + (isRtl ? -step : step),
      ArrowLeft: value - (isRtl ? -step : step),
      PageUp: value + PAGE * step,
      PageDown: value - PAGE * step,
      Home: min,
      End: max,
    };
    const key = getPressedKey(event);
    if (!Object.hasOwn(targets, key)) return;
    event.preventDefault();
    this._start(index);
    this._move(index, this._scale.align(targets[key]), event);
  }

  _start(index: number): void {
    const { thumbs, valueBar } = this._parts;
    this._activeIndex = index;
    thumbs[index].focus();
    thumbs[index].classList.add('zq-active');
    valueBar?.classList.add('zq-active');
  }

  /** Shows where the thumb is now. The value waits until the user lets go. */
  _move(index: number, value: number, event: Event): void {
    const other = this._shownValues[1 - index];
    const limit = index === 0 ? Math.min : Math.max;
    // An end that isn't set limits nothing.
    const isLimited = this._hasTwoThumbs() && other !== null && this._shownValues[index] !== null;
    this._shownValues = this._shownValues.with(index, isLimited ? limit(value, other) : value);
    this._showValues();
    this._SetRawValue(this._fromValues(this._shownValues), event);
  }

  _commit(event: Event): void {
    const { _activeIndex: index } = this;
    if (index === undefined) return;
    const { thumbs, valueBar } = this._parts;
    thumbs[index].classList.remove('zq-active');
    valueBar?.classList.remove('zq-active');
    this._activeIndex = undefined;
    this._lastIndex = index;
    // The application may have locked the slider meanwhile.
    if (!this._canMove()) {
      this._SetDisplayValue(this.options.value);
      return;
    }
    this._values = this._shownValues;
    this._SetValue(this._fromValues(this._values), event, { doValueChangeCheck: false });
  }

  // Labels and states

  override _GetContentElement(): JQuery {
    return $(this._parts.thumbs) as JQuery;
  }

  override GetFocusElement(): HTMLElement {
    return this._parts.thumbs[0];
  }

  override _SetDisabledDom(): void {}

  override _labelledByUpdated(labelledBy?: string | null): void {
    super._labelledByUpdated(labelledBy);
    const ids = (labelledBy ?? '').split(/\s+/).filter(Boolean).map(LabelledByUtils.getLabelElementId);
    this._nameThumbs(ids);
  }

  /** Of two thumbs each also tells which one it is. */
  _nameThumbs(labelIds: string[]): void {
    const root = this._getRootElement();
    const label =
      labelIds.map((id) => document.getElementById(id)?.textContent?.trim()).join(' ') ||
      root.getAttribute('aria-label') ||
      (this.options.labelHint ?? '');
    const sides = this._hasTwoThumbs() ? ['lowerValueThumb', 'higherValueThumb'] : [''];
    this._parts.thumbs.forEach((thumb, index) => {
      const side = sides[index] && Translations.getTranslatedString(`zq-zqSlider.${sides[index]}`);
      thumb.setAttribute('aria-label', [label, side].filter(Boolean).join(' '));
    });
  }

  override _AfterSetOption(...change: Parameters<EditableValueWidget['_AfterSetOption']>): void {
    super._AfterSetOption(...change);
    const [option] = change;
    if (option === 'disabled' || option === 'readOnly') this._showStates();
    if (['min', 'max', 'step', 'type', 'orientation'].includes(option)) {
      this._build();
      this._labelledByUpdated(this.options.labelledBy);
    }
  }

  override getNodeBySubId(locator?: SubIdLocator | null): Element | null {
    if (!locator) return this.element[0];
    const thumb = /^zq-slider-thumb-([01])$/.exec(locator.subId);
    if (thumb) return this._parts.thumbs[Number(thumb[1])] ?? null;
    return PART_IDS.includes(locator.subId) ? this._parts.container.querySelector(`.${locator.subId}`) : null;
  }

  override getSubIdByNode(node: Node): SubIdLocator | null {
    const index = this._parts.thumbs.indexOf(node as HTMLElement);
    if (index >= 0) return { subId: `zq-slider-thumb-${index}` };
    const part = [...PART_IDS].reverse().find((id) => node instanceof Element && node.classList.contains(id));
    return part ? { subId: part } : null;
  }

  override _destroy(): void {
    super._destroy();
    this._parts.container.remove();
    const [element] = this.element;
    element.style.display = '';
    if (!element.getAttribute('style')) element.removeAttribute('style');
    if (this._wrapper) DomUtils.unwrap(this.element, $(this._wrapper));
    this._wrapper = undefined;
  }
}
