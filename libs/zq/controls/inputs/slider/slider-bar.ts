/*
 * Turns the options of a slider into a scale, thumbs and stored values, and keeps the three in
 * step. Options are made into numbers before they are stored; the value is read into one entry per
 * thumb and then drawn on the scale. Another type or orientation builds the bar anew, while other
 * bounds or steps replace the scale and leave the thumbs in place. Values go back out through the
 * same form that read them.
 */
import type { SubIdLocator } from 'zqs/zqcomponentcore';
import type { PlainRecord } from 'zqs/zqcore-base';
import { DomUtils } from 'zqs/zqdomutils';
import { EditableValueUtils } from 'zqs/zqeditablevalue';
import $ from 'zqs/zqjquery';
import { LabelledSlider } from './labelled-slider';
import { SliderParts } from './slider-parts';
import { SliderScale } from './slider-scale';
import { type ThumbValues, VALUE_FORMS } from './slider-values';

type Change = Parameters<LabelledSlider['_AfterSetOption']>;

/** Options that make another bar. */
const BUILDING_OPTIONS = ['type', 'orientation'];
const SCALE_OPTIONS = ['min', 'max', 'step'];
const DOM_OPTIONS = [
  ...['value', 'min', 'max', 'step'].map((attribute) => ({ attribute, coerceDomValue: Number })),
  { attribute: 'disabled', coerceDomValue: true },
];
/**
 * These sub-ids are also the class names of the parts, so one list serves the lookup in both
 * directions.
 */
const PART_IDS = ['zq-slider-bar-value', 'zq-slider-bar'];

/** Shows a number, or two, along a bar. */
export abstract class SliderBarWidget extends LabelledSlider {
  declare _scale: SliderScale;
  /** What was set or entered last. */
  declare _values: ThumbValues;
  /** Around an application's own input. */
  declare _wrapper?: HTMLElement;

  /** Lets the thumbs be moved. */
  abstract _setupEvents(): void;

  /**
   * Attributes of the page are taken in before the numbers are read, so text from either source
   * ends up as a number or throws here. The type is settled here too, since the form of the value
   * depends on it.
   */
  override _InitOptions(originalDefaults: PlainRecord, constructorOptions: PlainRecord): void {
    super._InitOptions(originalDefaults, constructorOptions);
    const { options } = this;
    if (!this._IsCustomElement()) {
      EditableValueUtils.initializeOptionsFromDom(DOM_OPTIONS, constructorOptions, this);
    }
    if (this._isCustomRangeSlider()) options.type = 'range';
    for (const name of ['min', 'max', 'step'] as const) {
      Object.assign(options, { [name]: this._readOption(name, options[name]) });
    }
  }

  override _ComponentCreate(): void {
    super._ComponentCreate();
    const [element] = this.element;
    // An input can't hold the bar as a child. The wrapper keeps both together and is what widget()
    // then returns.
    if (element instanceof HTMLInputElement && !this._IsCustomElement()) {
      this._wrapper = document.createElement('div');
      element.before(this._wrapper);
      this._wrapper.append(element);
    }
    // Has to come before _build, which already draws these values.
    this._values = this._getValueForm().read(this.options.value);
    this._build();
    this.widget().addClass('zq-slider zq-form-control zq-component');
    this._AddHoverable(this.widget());
  }

  override widget(): JQuery<HTMLElement> {
    return this._wrapper ? $(this._wrapper) : super.widget();
  }

  /**
   * Also runs for a rebuild, so it must cope with an element that an earlier bar has changed.
   * Scale and parts have to exist before the events, values and states that use them.
   */
  _build(): void {
    const { type, orientation } = this.options;
    const [element] = this.element;
    const id = this._getRootElement().id || element.id || `zq-slider-${this.uuid}`;
    this._scale = this._makeScale();
    this._parts = new SliderParts(type, id);
    const { container, thumbs } = this._parts;
    if (element instanceof HTMLInputElement) {
      container.style.cssText = element.style.cssText;
      // The copied style may carry display: none, which the first build sets on the input below.
      // Without this line a rebuilt bar would be hidden.
      container.style.display = '';
      element.style.display = 'none';
      element.after(container);
    } else {
      element.append(container);
    }
    // Both classes go first, because a rebuild may follow a change of orientation.
    this.widget().removeClass('zq-slider-horizontal zq-slider-vertical').addClass(`zq-slider-${orientation}`);
    for (const thumb of thumbs) this._focusable({ element: $(thumb), applyHighlight: true });
    this._setupEvents();
    this._showValues();
    this._showStates();
  }

  _makeScale(): SliderScale {
    const { min, max, step } = this.options;
    // Open bounds become 0 and 100 for drawing, while the options themselves stay null.
    return new SliderScale(min ?? 0, max ?? 100, step);
  }

  _destroySliderDom(): void {
    // Undoes the registration from _build; a rebuild makes new thumbs and registers those.
    for (const thumb of this._parts.thumbs) this._UnregisterChildNode(thumb);
    this._parts.container.remove();
  }

  /** Makes another bar for other options. */
  _reCreate(): void {
    // The old bar goes first, since _build overwrites _parts and with it the way to the old
    // thumbs. The new ones start without a name, hence the call to _nameThumbs.
    this._destroySliderDom();
    this._build();
    this._refreshMessaging();
    this._nameThumbs();
    this._followScale();
  }

  /** Shows the value on the present scale. The thumbs stay, since the user may be moving one. */
  _followScale(): void {
    // What the old bounds said of the value is over.
    this._field.messages.clearOwn();
    this._field.checkPresence();
    // The value is passed on as it is, not clipped to the new bounds here.
    this._Refresh('value', this.options.value, true);
  }

  // What shows

  _showValues(): void {
    const values = this._parts.thumbs.map((_, index) => this._getShownValue(index));
    this._parts.showValues(values, this._scale, (value) => this._describe(value));
  }

  /** An end that isn't set shows at its end of the bar. */
  _getShownValue(index: number): number {
    // With [null, 30] the first thumb stands at the least value and the second at 30, aligned to
    // the scale. A single thumb without a value stands at the least one too. The alignment is for
    // show and leaves _values alone.
    const value = this._values[index] ?? null;
    if (value !== null) return this._scale.align(value);
    return index === 0 ? this._scale.min : this._scale.max;
  }

  /** What the converter makes of a number, for those who hear it. */
  _describe(value: number): string | null {
    const text = this._field.format(value);
    return typeof text === 'string' ? text : null;
  }

  _showStates(): void {
    const { disabled, readOnly } = this.options;
    this._parts.showStates({
      disabled: Boolean(disabled),
      readOnlyText: readOnly ? this.getTranslatedString('readOnly') : null,
      isVertical: this._isVertical(),
    });
  }

  // The value

  _getValueForm() {
    // The same range is a record for the range element and an array for a widget. Reading and
    // writing both ask here, so they agree on the form.
    if (this.options.type !== 'range') return VALUE_FORMS.number;
    return this._isCustomRangeSlider() ? VALUE_FORMS.record : VALUE_FORMS.array;
  }

  override _GetDisplayValue(): unknown {
    return this._getValueForm().write(this._values);
  }

  override _SetDisplayValue(value: unknown): void {
    this._values = this._getValueForm().read(value);
    this._showValues();
  }

  /**
   * Entries already have the form of the value, so there is no text to parse.
   */
  override _parseValue(entry: unknown): unknown {
    return entry;
  }

  /**
   * Checks rather than formats: it throws for a number out of bounds and otherwise returns the
   * value untouched. Ends that aren't set are skipped, so with a min of 10, [null, 5] fails
   * because of the 5 alone.
   */
  override _formatValue(value: unknown): unknown {
    const { min } = this.options;
    for (const number of this._getValueForm().read(value)) {
      // A null min leaves the lower side open. The upper bound comes from the scale, which has a
      // number even where the max option is null.
      if (number !== null) this._checkValueBounds(number, min, this._scale.max);
    }
    return value;
  }

  // Options

  _parse(option: string, value: unknown): number | null {
    // Null stays null and means no bound. What can't be read as a number, undefined included,
    // throws with the name of the option.
    if (value === null) return null;
    const number = Number(value);
    if (Number.isNaN(number)) throw new Error(this.getTranslatedString('optionNum', { option }));
    return number;
  }

  _parseStep(value: unknown): number {
    // Null falls back to a step of 1; 0 and negative steps throw.
    const step = this._parse('step', value) ?? 1;
    if (step <= 0) throw new Error(this.getTranslatedString('invalidStep'));
    return step;
  }

  _checkValueBounds(value: number, min: number | null, max: number | null): void {
    // Both bounds are themselves allowed, and a null one leaves its side open.
    const isWithin = (min === null || value >= min) && (max === null || value <= max);
    if (!isWithin) throw new Error(this.getTranslatedString('valueRange', { min, max }));
  }

  _readOption(name: string, value: unknown): unknown {
    if (name === 'step') return this._parseStep(value);
    return name === 'min' || name === 'max' ? this._parse(name, value) : value;
  }

  override _ResetComponentState(): void {
    super._ResetComponentState();
    this._nameThumbs();
    this._showStates();
  }

  /**
   * Reading comes before the base class sees the value, so a bad one throws while the old option
   * still stands.
   */
  override _setOption(name: string, value: unknown, flags?: Change[2]): this {
    return super._setOption(name, this._readOption(name, value), flags);
  }

  override _AfterSetOption(...change: Change): void {
    super._AfterSetOption(...change);
    const [option] = change;
    if (['disabled', 'readOnly', 'translations'].includes(option)) this._showStates();
    // The rebuild makes its own scale, so these options need nothing from the lines below.
    if (BUILDING_OPTIONS.includes(option)) this._reCreate();
    if (!SCALE_OPTIONS.includes(option)) return;
    // The new scale has to be there before the value is shown again on it.
    this._scale = this._makeScale();
    this._followScale();
  }

  // What the field asks of its elements

  override _SetDisabledDom(): void {}

  override _GetContentElement(): JQuery {
    return $([...this._parts.thumbs]) as JQuery;
  }

  /**
   * For a range too, focus starts at the first thumb.
   */
  override GetFocusElement(): HTMLElement {
    return this._parts.thumbs[0];
  }

  override getNodeBySubId(locator?: SubIdLocator | null): Element | null {
    if (!locator) return this.element[0];
    const thumb = /^zq-slider-thumb-([01])$/.exec(locator.subId);
    // Asking for thumb 1 of a slider with a single thumb gives null.
    if (thumb) return this._parts.thumbs[Number(thumb[1])] ?? null;
    const isPart = PART_IDS.includes(locator.subId);
    return isPart ? this._parts.container.querySelector(`.${locator.subId}`) : null;
  }

  override getSubIdByNode(node: Node): SubIdLocator | null {
    // Looks at the node itself, not at what surrounds it: a node inside a thumb isn't taken for
    // the thumb.
    const index = this._parts.thumbs.indexOf(node as HTMLElement);
    if (index >= 0) return { subId: `zq-slider-thumb-${index}` };
    const subId = PART_IDS.find((name) => node instanceof Element && node.classList.contains(name));
    return subId ? { subId } : null;
  }

  override _destroy(): void {
    super._destroy();
    // The bar lies beside the input in the wrapper, so it is removed before the input is
    // unwrapped. Clearing _wrapper afterwards lets widget() fall back to the base class.
    this._destroySliderDom();
    if (this._wrapper) DomUtils.unwrap(this.element, $(this._wrapper));
    this._wrapper = undefined;
  }
}
