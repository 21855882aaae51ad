/** `zq-color-spectrum`: any colour, by its hue, saturation, lightness and opacity. */
import { Color } from 'zqs/zqcolor';
import {
  __registerWidget,
  CustomElementBridge,
  type OptionChange,
  type PropertyChanged,
  type ReadOnlyPropertyChanged,
  type SubIdLocator,
} from 'zqs/zqcomponentcore';
import { Config } from 'zqs/zqconfig';
import {
  ALIASED_PROPS,
  EDITABLE_VALUE_METHODS,
  EDITABLE_VALUE_PROPERTIES,
  type EditableValueMethods,
  type EditableValueProps,
  EditableValueWidget,
  InputlessWidget,
} from 'zqs/zqeditablevalue';
import $ from 'zqs/zqjquery';
import { Logger } from 'zqs/zqlogger';
import { getRoundedHsl, type HslColor, toHslColor } from './spectrum/hsl-color';
import { SpectrumArea } from './spectrum/spectrum-area';
import type { SliderWidget } from './zqslider';
import './zqslider';

export interface ColorSpectrumProps extends EditableValueProps {
  /** Default: black. */
  value?: Color | null;
  onValueChanged?: PropertyChanged<Color>;
  /** Where the user is on the way to a colour. */
  onTransientValueChanged?: ReadOnlyPropertyChanged<Color | null>;
}

const AREA_ID = 'zq-spectrum';
const THUMB_ID = 'zq-spectrum-thumb';
/** The parts of the two sliders: their names here, and what the sliders call them. */
const SLIDER_PARTS: Record<string, string> = {
  bar: 'zq-slider-bar',
  'bar-value': 'zq-slider-bar-value',
  thumb: 'zq-slider-thumb-0',
};

/**
 * The colour that shows lives in _color, as hue, saturation, lightness and opacity. The area and
 * the two sliders report to _pick, which merges their part into _color, draws it, and then sets
 * the raw value and, at the end of a move, the value. Colours from outside come through
 * _SetDisplayValue, which replaces _color and moves the sliders along.
 */
export class ColorSpectrumWidget extends InputlessWidget {
  static override options: object = { value: Color.BLACK };
  /** What shows. It keeps its hue where the colour is a grey, which has none. */
  declare _color: HslColor;
  declare _area: SpectrumArea;
  declare _hue: SliderWidget;
  declare _opacity: SliderWidget;

  override _ComponentCreate(): void {
    const { options } = this;
    // Null, a text or anything else that isn't a Color starts as black, so the conversion below
    // can rely on a Color.
    if (!(options.value instanceof Color)) options.value = Color.BLACK;
    options.rawValue = options.value;
    this._color = toHslColor(options.value as Color);
    // The overrides for display, focus and disabled state read _area, _hue and _opacity, so the
    // parts have to exist before any of these methods runs.
    this._build();
    super._ComponentCreate();
    this.element.addClass('zq-colorspectrum zq-form-control zq-component');
    this._focusable({ element: $(this._area.thumb), applyHighlight: true });
  }

  _build(): void {
    const container = document.createElement('div');
    container.className = 'zq-colorspectrum-container zq-form-control-container';
    this._area = new SpectrumArea({
      // Asked as a function, so that a later change of disabled or readOnly counts without
      // building the area again.
      canPick: () => !this.options.disabled && !this.options.readOnly,
      pick: (shade, event, isFinal) => this._pick(shade, event, isFinal),
    });
    container.append(this._area.element, this._area.description);
    this.element.append(container);
    const { h, a } = this._color;
    this._hue = this._makeSlider(container, 'h', { max: 360, orientation: 'vertical', value: h });
    // Opacity runs from 0 to 1 and needs this fine step; whole steps would leave just the two ends
    // to choose.
    this._opacity = this._makeSlider(container, 'a', { max: 1, step: 0.01, value: a });
    this._showColor();
    this._writeTexts();
  }

  /**
   * Used while building and again after each reset of the component, since all of these texts, the
   * spoken colour included, depend on the translations.
   */
  _writeTexts(): void {
    this._area.description.textContent = this.getTranslatedString('labelThumbDesc');
    this._hue.element.attr('aria-label', this.getTranslatedString('labelHue'));
    this._opacity.element.attr('aria-label', this.getTranslatedString('labelOpacity'));
    for (const slider of [this._hue, this._opacity]) slider._nameThumbs();
    this._describeColor();
  }

  override _ResetComponentState(): void {
    super._ResetComponentState();
    this._writeTexts();
  }

  /**
   * The part is also the key in _color that the slider changes: a hue of 200 reaches _pick as { h:
   * 200 }.
   */
  _makeSlider(container: HTMLElement, part: 'h' | 'a', options: object): SliderWidget {
    const input = document.createElement('input');
    input.className = part === 'h' ? 'zq-colorspectrum-hue' : 'zq-colorspectrum-alpha';
    container.append(input);
    // The jQuery method comes from the plain import of the slider module, which registers the
    // widget; the type has to be spelled out here.
    const source = $(input) as unknown as { zqSlider(...args: unknown[]): unknown };
    source.zqSlider({ type: 'single', ...options });
    $(input).on('zqoptionchange', (event, { option, value }: OptionChange) => {
      // It is nothing that the page should know.
      event.stopPropagation();
      const isPicked = option === 'rawValue' || option === 'value';
      // Changes without a browser event come from code, such as _SetDisplayValue moving the
      // slider. Taking them for picks would send the colour round in a circle and announce it as
      // the user's.
      if (!isPicked || !event.originalEvent || typeof value !== 'number') return;
      // A change of rawValue is a step on the way; a change of value ends the move.
      this._pick({ [part]: value }, event.originalEvent, option === 'value');
    });
    return source.zqSlider('instance') as SliderWidget;
  }

  _showColor(): void {
    this._area.show(this._color);
    // The custom property leaves the opacity out: at an opacity of 0.3 it still holds the full
    // colour.
    this.element[0].style.setProperty('--zq-spectrum-color', getRoundedHsl({ ...this._color, a: 1 }));
  }

  _describeColor(): void {
    const { h, s, l, a } = this._color;
    // The percent style multiplies by 100, so a saturation of 50 is divided to 0.5 first, while
    // the opacity is a fraction already. Latin digits match those of the hue, which is written
    // without a formatter.
    const percent = new Intl.NumberFormat(Config.getLocale(), { style: 'percent', numberingSystem: 'latn' });
    const text = this.getTranslatedString('thumbValue', {
      hue: `${Math.round(h)}°`,
      saturation: percent.format(s / 100),
      lightness: percent.format(l / 100),
      opacity: percent.format(a),
    });
    this._area.describe(text);
  }

  /** Takes what the user chose of a colour. */
  _pick(change: Partial<HslColor>, event: Event, isFinal: boolean): void {
    // Held before it is announced: what comes back of a grey has lost the hue.
    this._color = { ...this._color, ...change };
    this._showColor();
    const color = new Color(this._color);
    this._SetRawValue(color, event);
    // On the way, only the display and the raw value follow. The value and the spoken text wait
    // for the end of the move.
    if (!isFinal) return;
    this._SetValue(color, event, { doValueChangeCheck: false });
    this._describeColor();
  }

  // What the field asks of its display

  override _GetDisplayValue(): unknown {
    return new Color(this._color);
  }

  /** Only another colour than the one that shows brings its own hue. */
  override _SetDisplayValue(value: unknown): void {
    // Null, undefined and an empty text show as black; other texts are parsed.
    const color = typeof value === 'string' && value ? new Color(value) : value || Color.BLACK;
    // After a pick of hue 200 with saturation 0, the same grey comes back without its hue. It
    // equals what shows, so _color and the hue slider stay at 200.
    if (!(color instanceof Color) || color.isEqual(new Color(this._color))) return;
    this._color = toHslColor(color);
    // _color is replaced before the sliders move, and they are set without a user's event, so
    // their handler ignores it.
    this._hue.option('value', this._color.h);
    this._opacity.option('value', this._color.a);
    this._showColor();
    this._describeColor();
  }

  /** Colours that differ by less than can be seen are the same. */
  override _SetRawValue(value: unknown, event?: unknown): void {
    const color = this._toColor(value);
    const { rawValue } = this.options;
    // Both colours are compared as rounded HSL texts. When these match, the old raw value stays
    // and the base class isn't called; a raw value that isn't a Color counts as different.
    const isSame =
      rawValue instanceof Color && getRoundedHsl(toHslColor(rawValue)) === getRoundedHsl(toHslColor(color));
    if (!isSame) super._SetRawValue(color, event);
  }

  /**
   * A Color is passed on as the same object, anything else is parsed from its text. When parsing
   * throws, the error is logged and black is used, so callers get a Color in either case.
   */
  _toColor(value: unknown): Color {
    if (value instanceof Color) return value;
    try {
      return new Color(String(value));
    } catch {
      // The message names the option as the page knows it: the element calls rawValue
      // transientValue.
      const option = this._IsCustomElement() ? 'transientValue' : 'rawValue';
      Logger.error(
        `zqColorSpectrum (id='${this.element[0].id}'): invalid ${option} (${value}), defaulting to black`,
      );
      return Color.BLACK;
    }
  }

  override _GetContentElement(): JQuery {
    return $(this._area.thumb) as JQuery;
  }

  /** Hue and opacity have sliders of their own. */
  override __takesFocus(part: HTMLElement): boolean {
    return super.__takesFocus(part) || this._hue.__takesFocus(part) || this._opacity.__takesFocus(part);
  }

  override _SetDisabledDom(): void {
    const { disabled, readOnly } = this.options;
    // The sliders are widgets with options of their own, so the state has to be handed on to them.
    for (const slider of [this._hue, this._opacity]) {
      slider.option({ disabled: Boolean(disabled), readOnly: Boolean(readOnly) });
    }
    // Null removes an attribute. A disabled thumb leaves the tab order, while a read-only one
    // keeps its place there.
    this._GetContentElement().attr({
      tabindex: disabled ? null : '0',
      'aria-disabled': disabled ? 'true' : null,
      'aria-readonly': readOnly ? 'true' : null,
    });
  }

  override _AfterSetOption(...change: Parameters<InputlessWidget['_AfterSetOption']>): void {
    super._AfterSetOption(...change);
    if (change[0] === 'disabled' || change[0] === 'readOnly') this._SetDisabledDom();
  }

  // Parts for tests and automation

  override getNodeBySubId(locator?: SubIdLocator | null): Element | null {
    if (locator?.subId === AREA_ID) return this._area.element;
    if (locator?.subId === THUMB_ID) return this._area.thumb;
    // "zq-hue-slider-bar-value" gives the name "hue" and the part "bar-value", which the slider
    // knows as "zq-slider-bar-value". Without a match the part is undefined, finds no entry, and
    // the base class answers.
    const [, name, part] = /^zq-(hue|opacity)-slider-(.+)$/.exec(locator?.subId ?? '') ?? [];
    const subId = SLIDER_PARTS[part];
    if (!subId) return super.getNodeBySubId(locator);
    return (name === 'hue' ? this._hue : this._opacity).getNodeBySubId({ subId });
  }

  override getSubIdByNode(node: Node): SubIdLocator | null {
    if (node === this._area.element) return { subId: AREA_ID };
    if (node === this._area.thumb) return { subId: THUMB_ID };
    for (const name of ['hue', 'opacity']) {
      // Searches by way of getNodeBySubId, so both directions share one table. Only the exact node
      // of a part matches, not an element inside it.
      const part = Object.keys(SLIDER_PARTS).find(
        (key) => this.getNodeBySubId({ subId: `zq-${name}-slider-${key}` }) === node,
      );
      if (part) return { subId: `zq-${name}-slider-${part}` };
    }
    return super.getSubIdByNode(node);
  }

  override _destroy(): void {
    super._destroy();
    // jQuery's remove also clears the handlers and data of what is inside, the slider inputs among
    // them.
    this.element.children('.zq-colorspectrum-container').remove();
  }
}

__registerWidget('zq.zqColorSpectrum', EditableValueWidget, ColorSpectrumWidget);

declare global {
  interface TorvikComponents {
    /** Sets any colour, by its hue, its shade and its opacity. */
    'zq-color-spectrum': { props: ColorSpectrumProps; methods: EditableValueMethods };
  }
}

CustomElementBridge.register('zq-color-spectrum', {
  metadata: {
    properties: {
      ...EDITABLE_VALUE_PROPERTIES,
      value: { type: 'object', writeback: true },
      transientValue: { type: 'object', writeback: true, readOnly: true },
    },
    methods: EDITABLE_VALUE_METHODS,
    slots: { contextMenu: {} },
    extension: {
      _WIDGET_NAME: 'zqColorSpectrum',
      _ALIASED_PROPS: { ...ALIASED_PROPS, transientValue: 'rawValue' },
      _WATCHED_ATTRS: ['aria-label'],
    },
  },
});
