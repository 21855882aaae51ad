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
import { ElementUtils } from 'zqs/zqcustomelement-utils';
import {
  ALIASED_PROPS,
  EDITABLE_VALUE_METHODS,
  EDITABLE_VALUE_PROPERTIES,
  type EditableValueMethods,
  type EditableValueProps,
  EditableValueWidget,
} from 'zqs/zqeditablevalue';
import $ from 'zqs/zqjquery';
import { getPressedKey } from 'zqs/zqpressedkey';
import { getRoundedHsl, type HslColor, toHslColor } from './color-parts';
import type { SliderWidget } from './slider/slider-widget';
import './zqslider';

export interface ColorSpectrumProps extends EditableValueProps {
  /** Default: black. */
  value?: Color | null;
  onValueChanged?: PropertyChanged<Color | null>;
  /** Where the user is on the way to a colour. */
  onTransientValueChanged?: ReadOnlyPropertyChanged<Color | null>;
}

/** Percents that an arrow key moves at first, and once it has been held for a while. */
const STEPS = { few: 0.5, many: 1.5 };
/** The presses of a held key after which it goes faster. */
const MANY_PRESSES = 25;

type SliderSource = { zqSlider(...args: unknown[]): unknown };

export class ColorSpectrumWidget extends EditableValueWidget {
  static override options: object = { value: Color.BLACK };
  declare _color: HslColor;
  declare _area: HTMLElement;
  declare _thumb: HTMLElement;
  declare _hue: SliderWidget;
  declare _opacity: SliderWidget;
  declare _presses: number;

  override _ComponentCreate(): void {
    const [root] = this.element;
    const { options } = this;
    if (!(options.value instanceof Color)) options.value = Color.BLACK;
    options.rawValue = options.value;
    this._presses = 0;
    this._color = toHslColor(options.value as Color);
    this._build(root);
    super._ComponentCreate();
    this.element.addClass('zq-colorspectrum zq-form-control zq-component');
  }

  _build(root: HTMLElement): void {
    const container = document.createElement('div');
    container.className = 'zq-colorspectrum-container zq-form-control-container';
    this._area = document.createElement('div');
    this._area.className = 'zq-colorspectrum-spectrum';
    this._area.tabIndex = -1;
    this._thumb = document.createElement('div');
    this._thumb.className = 'zq-colorspectrum-thumb';
    this._thumb.setAttribute('role', 'slider');
    this._thumb.tabIndex = 0;
    const description = document.createElement('div');
    description.className = 'zq-colorspectrum-thumb-description zq-helper-hidden-accessible';
    description.id = ElementUtils.getUniqueId();
    description.textContent = this.getTranslatedString('labelThumbDesc');
    this._thumb.setAttribute('aria-describedby', description.id);
    this._area.append(this._thumb);
    container.append(this._area, description);
    root.append(container);
    this._hue = this._makeSlider(container, 'hue', {
      max: 360,
      orientation: 'vertical',
      value: this._color.h,
    });
    this._opacity = this._makeSlider(container, 'alpha', { max: 1, step: 0.01, value: this._color.a });
    this._area.addEventListener('pointerdown', (event) => this._handlePress(event));
    this._thumb.addEventListener('keydown', (event) => this._keyDown(event));
    this._thumb.addEventListener('keyup', (event) => this._keyUp(event));
    this._showColor();
  }

  _makeSlider(container: HTMLElement, name: 'hue' | 'alpha', options: object): SliderWidget {
    const input = document.createElement('input');
    input.className = `zq-colorspectrum-${name}`;
    container.append(input);
    const label = this.getTranslatedString(name === 'hue' ? 'labelHue' : 'labelOpacity');
    const source = $(input) as unknown as SliderSource;
    const part = name === 'hue' ? 'h' : 'a';
    const optionChange = ({ originalEvent }: JQuery.TriggeredEvent, { option, value }: OptionChange) => {
      if (!originalEvent || typeof value !== 'number') return;
      if (option === 'rawValue' || option === 'value') {
        this._pick({ [part]: value }, originalEvent, option === 'value');
      }
    };
    source.zqSlider({ type: 'single', labelHint: label, labelEdge: 'none', optionChange, ...options });
    const slider = source.zqSlider('instance') as SliderWidget;
    for (const thumb of slider._parts.thumbs) thumb.setAttribute('aria-label', label);
    return slider;
  }

  /** Shows the colour of the field everywhere. */
  _showColor(): void {
    const { h, s, l, a } = this._color;
    const { style } = this.element[0];
    style.setProperty('--zq-spectrum-hue', String(h));
    style.setProperty('--zq-spectrum-color', `hsl(${h}, ${s}%, ${l}%)`);
    this._thumb.style.left = `${s}%`;
    this._thumb.style.top = `${100 - l}%`;
    this._thumb.setAttribute('aria-valuenow', String(Math.round(s)));
    this._thumb.setAttribute('aria-valuetext', getRoundedHsl({ h, s, l, a }));
  }

  /** @param isFinal the user has made up his mind */
  _pick(change: Partial<HslColor>, event: Event, isFinal: boolean): void {
    // Held first, since the colour that comes back has lost its hue where it is grey.
    this._color = { ...this._color, ...change };
    this._showColor();
    const color = new Color(this._color);
    this._SetRawValue(color, event);
    if (isFinal) this._SetValue(color, event, { doValueChangeCheck: false });
  }

  _canPick(): boolean {
    return !this.options.disabled && !this.options.readOnly;
  }

  _handlePress(press: PointerEvent): void {
    if (!this._canPick() || press.button !== 0) return;
    press.preventDefault();
    this._thumb.focus();
    this._area.setPointerCapture(press.pointerId);
    const listening = new AbortController();
    const { signal } = listening;
    const pick = (event: PointerEvent, isFinal: boolean) => {
      const { left, top, width, height } = this._area.getBoundingClientRect();
      const s = limit((100 * (event.clientX - left)) / width);
      const l = limit(100 - (100 * (event.clientY - top)) / height);
      this._pick({ s, l }, event, isFinal);
    };
    pick(press, false);
    this._area.addEventListener('pointermove', (event) => pick(event, false), { signal });
    this._area.addEventListener(
      'pointerup',
      (event) => {
        listening.abort();
        pick(event, true);
      },
      { signal },
    );
    this._area.addEventListener('pointercancel', () => listening.abort(), { signal });
  }

  _keyDown(event: KeyboardEvent): void {
    if (!this._canPick()) return;
    this._presses++;
    const step = this._presses > MANY_PRESSES ? STEPS.many : STEPS.few;
    const { s, l } = this._color;
    const targets: Record<string, Partial<HslColor>> = {
      ArrowUp: { l: limit(l + step) },
      ArrowDown: { l: limit(l - step) },
      ArrowRight: { s: limit(s + step) },
      ArrowLeft: { s: limit(s - step) },
      Home: { s: 0, l: 100 },
      End: { s: 100, l: 0 },
      PageUp: { l: 100 },
      PageDown: { l: 0 },
    };
    const key = getPressedKey(event);
    if (!Object.hasOwn(targets, key)) return;
    event.preventDefault();
    this._pick(targets[key], event, false);
  }

  _keyUp(event: KeyboardEvent): void {
    this._presses = 0;
    const { rawValue, value } = this.options;
    if (this._canPick() && rawValue !== value) this._pick({}, event, true);
  }

  // What the field asks of its display

  override _GetDisplayValue(): unknown {
    return this.options.rawValue;
  }

  /** Only another colour than the one that shows brings its own hue. */
  override _SetDisplayValue(value: unknown): void {
    const color = typeof value === 'string' && value ? new Color(value) : value || Color.BLACK;
    if (!(color instanceof Color) || color.isEqual(new Color(this._color))) return;
    this._color = toHslColor(color);
    this._hue.option('value', this._color.h);
    this._opacity.option('value', this._color.a);
    this._showColor();
  }

  override _GetContentElement(): JQuery {
    return $(this._thumb) as JQuery;
  }

  override GetFocusElement(): HTMLElement {
    return this._thumb;
  }

  override _SetDisabledDom(): void {
    const { disabled, readOnly } = this.options;
    this._hue.option({ disabled, readOnly } as object);
    this._opacity.option({ disabled, readOnly } as object);
    if (disabled) this._thumb.removeAttribute('tabindex');
    else this._thumb.tabIndex = 0;
  }

  override _AfterSetOption(...change: Parameters<EditableValueWidget['_AfterSetOption']>): void {
    super._AfterSetOption(...change);
    if (change[0] === 'disabled' || change[0] === 'readOnly') this._SetDisabledDom();
  }

  override getNodeBySubId(locator?: SubIdLocator | null): Element | null {
    if (!locator) return this.element[0];
    const { subId } = locator;
    if (subId === 'zq-spectrum') return this._area;
    if (subId === 'zq-spectrum-thumb') return this._thumb;
    const part = /^zq-(hue|opacity)-slider-(.+)$/.exec(subId);
    if (!part) return super.getNodeBySubId(locator);
    const slider = part[1] === 'hue' ? this._hue : this._opacity;
    return slider.getNodeBySubId({ subId: `zq-slider-${part[2] === 'thumb' ? 'thumb-0' : part[2]}` });
  }

  override getSubIdByNode(node: Node): SubIdLocator | null {
    if (node === this._area) return { subId: 'zq-spectrum' };
    if (node === this._thumb) return { subId: 'zq-spectrum-thumb' };
    for (const [name, slider] of [['hue', this._hue] as const, ['opacity', this._opacity] as const]) {
      const part = slider.getSubIdByNode(node)?.subId;
      if (part) return { subId: part.replace('zq-slider', `zq-${name}-slider`).replace('thumb-0', 'thumb') };
    }
    return super.getSubIdByNode(node);
  }
}

function limit(percent: number): number {
  return Math.max(0, Math.min(percent, 100));
}

__registerWidget('zq.zqColorSpectrum', EditableValueWidget, ColorSpectrumWidget);

declare global {
  interface TorvikComponents {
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
    },
  },
});
