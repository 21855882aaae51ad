/** `zq-text-area`, and the widget `zqTextArea`. */
import {
  __registerWidget,
  CustomElementBridge,
  type PropertyChanged,
  type ReadOnlyPropertyChanged,
} from 'zqs/zqcomponentcore';
import { clamp } from 'zqs/zqcore-base';
import { DomUtils } from 'zqs/zqdomutils';
import { getPressedKey } from 'zqs/zqpressedkey';
import { InputBaseWidget, type InputOptions } from './input-base';
import {
  TEXT_FIELD_EXTENSION,
  TEXT_FIELD_METADATA,
  type TextFieldMethods,
  type TextFieldProps,
} from './text-field-element';

export interface TextAreaProps extends TextFieldProps {
  /** The number of lines that show at least. Default: 2. */
  rows?: number;
  /** The number of lines up to which the field grows with its text; -1 grows without limit. Default: 0. */
  maxRows?: number;
  /** The directions in which the user can resize the field. Default: "none". */
  resizeBehavior?: 'none' | 'both' | 'horizontal' | 'vertical';
  /** The value. */
  value?: unknown;
  onValueChanged?: PropertyChanged<unknown>;
  onRawValueChanged?: ReadOnlyPropertyChanged<string>;
}

type AreaOptions = InputOptions & Pick<TextAreaProps, 'rows' | 'maxRows' | 'resizeBehavior'>;
type StylingKind = 'padding' | 'border' | 'paddingAndBorder';

/** Milliseconds after which the height follows the width. Browsers complain of one that does so at once. */
const RESIZE_TIME = 10;
const ENDLESS_CLASS = 'zq-maxrows-neg1';

export class TextAreaWidget extends InputBaseWidget {
  static override options: Partial<AreaOptions> = { rows: 2, maxRows: 0, resizeBehavior: 'none' };
  declare options: AreaOptions;
  /** In pixels. */
  declare _lineHeight?: number;
  /** In pixels; 0 while the page hides the field. */
  declare _width: number;
  declare _sizeListener: (width: number) => void;
  declare _windowListener: () => void;

  get _area(): HTMLTextAreaElement {
    return this.element[0] as HTMLTextAreaElement;
  }

  override get _GET_INIT_OPTIONS_PROPS_FOR_WIDGET(): InputBaseWidget['_GET_INIT_OPTIONS_PROPS_FOR_WIDGET'] {
    return [...super._GET_INIT_OPTIONS_PROPS_FOR_WIDGET, { attribute: 'rows' }];
  }

  override _ComponentCreate(): void {
    super._ComponentCreate();
    this._area.rows = this.options.rows ?? 2;
    this._windowListener = () => this._growWithText();
    this._sizeListener = (width) => {
      if (width !== this._width) this._growWithText();
      this._width = width;
    };
  }

  override _AfterCreate(): void {
    super._AfterCreate();
    if (this.options.value == null) this._SetDisplayValue('');
    this._applyResizeBehavior();
    this.widget()
      .addClass('zq-text-field-multiline')
      .toggleClass(ENDLESS_CLASS, this.options.maxRows === -1);
  }

  override _AfterCreateConverterCached(): void {
    super._AfterCreateConverterCached();
    this._calculateLineHeight();
    this._growWithText();
  }

  /** In another width the text takes another number of lines, and in another window it may be larger. */
  override _SetupResources(): void {
    super._SetupResources();
    window.addEventListener('resize', this._windowListener);
    DomUtils.addResizeListener(this.widget()[0], this._sizeListener, RESIZE_TIME, true);
  }

  override _ReleaseResources(): void {
    super._ReleaseResources();
    window.removeEventListener('resize', this._windowListener);
    DomUtils.removeResizeListener(this.widget()[0], this._sizeListener);
  }

  _applyResizeBehavior(): void {
    this._GetFormControlContainer()?.style.setProperty('resize', this.options.resizeBehavior ?? 'none');
  }

  /** Whether the field itself shows, and not the text of a read-only one in its place. */
  _isDisplayed(): boolean {
    return !(this.options.readOnly && this._getReadonlyDiv());
  }

  _canGrow(): boolean {
    const { maxRows = 0 } = this.options;
    return maxRows === -1 || maxRows > this._area.rows;
  }

  _growWithText(): void {
    if (!this._canGrow()) {
      // Its rows alone say how high it is.
      this._area.style.height = '';
      return;
    }
    if (!this._lineHeight) this._calculateLineHeight();
    this._resizeTextArea();
  }

  _calculateLineHeight(): void {
    if (!this._isDisplayed()) return;
    const { display, lineHeight, fontSize } = getComputedStyle(this._area);
    if (display === 'none') return;
    this._lineHeight =
      lineHeight === 'normal' ? 1.2 * Number.parseFloat(fontSize) : Number.parseFloat(lineHeight);
  }

  /** What the text area adds above and below its lines, in pixels. */
  _getStylingHeight(area: HTMLElement, kind: StylingKind): number {
    const style = getComputedStyle(area);
    const sum = (top: string, bottom: string) => Number.parseFloat(top) + Number.parseFloat(bottom);
    const padding = sum(style.paddingTop, style.paddingBottom);
    const border = sum(style.borderTopWidth, style.borderBottomWidth);
    return { padding, border, paddingAndBorder: padding + border }[kind];
  }

  _resizeTextArea(): void {
    const { _area: area, _lineHeight: lineHeight } = this;
    if (!lineHeight || !this._isDisplayed()) return;
    // The height of the text alone. A page that got shorter for this moment would scroll.
    const { marginBottom } = area.style;
    area.style.marginBottom = `${area.offsetHeight}px`;
    area.style.height = '0';
    const padding = this._getStylingHeight(area, 'padding');
    const { scrollHeight, rows } = area;
    const { maxRows = 0 } = this.options;
    const lowest = lineHeight * rows + padding;
    const highest =
      maxRows === -1 ? Number.POSITIVE_INFINITY : lineHeight * Math.max(maxRows, rows) + padding;
    area.style.height = `${clamp(scrollHeight, lowest, highest)}px`;
    area.style.marginBottom = marginBottom;
  }

  override _onInputHandler(event: JQuery.TriggeredEvent): void {
    super._onInputHandler(event);
    this._growWithText();
  }

  override _SetDisplayValue(displayValue: unknown): void {
    super._SetDisplayValue(displayValue);
    this._growWithText();
  }

  /** Enter alone makes a new line, as the browser does it. In lists and tables, Alt+Enter has to do so. */
  override _onKeyDownHandler(jQueryEvent: JQuery.TriggeredEvent): void {
    const event = jQueryEvent.originalEvent as KeyboardEvent;
    if (getPressedKey(event) !== 'Enter' || !event.altKey) return;
    const { _area: area } = this;
    area.setRangeText('\n', area.selectionStart, area.selectionEnd, 'end');
    // Only a new focus scrolls to the caret. The text isn't finished, so nothing may hear of it.
    this._off(this.element, 'change blur');
    area.blur();
    area.focus();
    this._attachDetachEventHandlers();
    this._onInputHandler(jQueryEvent);
    jQueryEvent.stopPropagation();
    jQueryEvent.preventDefault();
  }

  override _AfterSetOption(...change: Parameters<InputBaseWidget['_AfterSetOption']>): void {
    super._AfterSetOption(...change);
    const [option] = change;
    if (option === 'resizeBehavior') this._applyResizeBehavior();
    if (option === 'maxRows') this.widget().toggleClass(ENDLESS_CLASS, this.options.maxRows === -1);
    if (option === 'rows') this._area.rows = this.options.rows ?? 2;
    if (['rows', 'maxRows', 'readOnly'].includes(option)) this._growWithText();
  }
}

__registerWidget('zq.zqTextArea', InputBaseWidget, TextAreaWidget);

declare global {
  interface TorvikComponents {
    /** A field for text of several lines. */
    'zq-text-area': { props: TextAreaProps; methods: TextFieldMethods };
  }
}

CustomElementBridge.register('zq-text-area', {
  metadata: {
    ...TEXT_FIELD_METADATA,
    properties: {
      ...TEXT_FIELD_METADATA.properties,
      rows: { type: 'number' },
      maxRows: { type: 'number' },
      resizeBehavior: { type: 'string', enumValues: ['none', 'both', 'horizontal', 'vertical'] },
      value: { type: 'any', writeback: true },
      rawValue: { type: 'string', writeback: true, readOnly: true },
    },
    slots: { contextMenu: {} },
    extension: { ...TEXT_FIELD_EXTENSION, _WIDGET_NAME: 'zqTextArea', _INNER_ELEM: 'textarea' },
  },
});
