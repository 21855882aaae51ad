/*
 * Connects three gauge components of the toolkit with the widgets that pages use, and registers
 * these when the module is loaded. Each widget names itself, creates its toolkit component and
 * maps theme classes to option paths, from which the base classes take over. The rating gauge does
 * more: it can derive the size of its element from the theme, and it keeps the "changed" option in
 * step with who set the value last. The LED gauge extends the plain widget, while the other two
 * extend the editable one.
 */
import { __registerWidget } from 'zqs/zqcomponentcore';
import type { PlainRecord } from 'zqs/zqcore-base';
import { LumoBaseComponent, type StyleDefinitions, type VisualEvent } from 'zqs/zqlumo-base';
import type { ComponentCallback, Context } from 'zqs/zqlumo-toolkit';
import { EditableGaugeWidget, GaugeWidget } from './gauge-widget';
import { LedGauge, RatingGauge, StatusMeterGauge } from './zqgauge-toolkit';

/** Of gauges that are one shape in one colour. */
const THEME_CLASSES: StyleDefinitions = {
  'zq-gauge-indicator': { path: 'color', property: 'color' },
  'zq-gauge-metric-label': { path: 'metricLabel/style', property: 'TEXT' },
  'zq-gauge-label': { path: 'label/style', property: 'TEXT' },
};

class ZqLedGauge extends GaugeWidget {
  static override options: object = {};

  override _getGaugeName(): string {
    return 'ledgauge';
  }

  override _CreateLumoComponent(context: Context, callback: ComponentCallback, callbackObj: unknown) {
    return new LedGauge(context, callback, callbackObj);
  }

  override _GetChildStyleClasses(): StyleDefinitions {
    return { ...super._GetChildStyleClasses(), ...THEME_CLASSES };
  }
}

/**
 * Leads from the values of the size option to the keys under _shapeSize that the theme classes
 * fill.
 */
const SIZE_NAMES = new Map([
  ['small', 'sm'],
  ['medium', 'md'],
  ['large', 'lg'],
]);

interface RatingOptions {
  value: number | null;
  max: number;
  orientation: string;
  size: string;
  changed?: boolean;
}

class ZqRatingGauge extends EditableGaugeWidget {
  static override options: RatingOptions = { value: 0, max: 5, orientation: 'horizontal', size: 'medium' };
  declare options: EditableGaugeWidget['options'] & RatingOptions;
  /** Whether the size of the element follows from its shapes, and not from the page. */
  declare _hasOwnSize?: boolean;
  /** Whether the page itself says which ratings are the user's own. */
  declare _isToldChanged: boolean;

  override _ComponentCreate(): void {
    // The attribute counts by its presence alone, even while the option is still null.
    this._isToldChanged = this.options.changed != null || this.element[0].hasAttribute('changed');
    super._ComponentCreate();
  }

  override _getGaugeName(): string {
    return 'ratinggauge';
  }

  override _CreateLumoComponent(context: Context, callback: ComponentCallback, callbackObj: unknown) {
    return new RatingGauge(context, callback, callbackObj);
  }

  override _GetChildStyleClasses(): StyleDefinitions {
    // The leading blank makes the key a pair of classes, "zq-rating-gauge-selected
    // zq-rating-gauge-readonly", so the theme can colour read-only ratings differently.
    const readonly = this.options.readonly ? ' zq-rating-gauge-readonly' : '';
    const getColors = (state: string) => [
      { path: `${state}State/color`, property: 'fill' },
      { path: `${state}State/borderColor`, property: 'stroke' },
    ];
    return {
      ...super._GetChildStyleClasses(),
      'zq-rating-gauge-hover': getColors('hover'),
      [`zq-rating-gauge-selected${readonly}`]: getColors('selected'),
      [`zq-rating-gauge-unselected${readonly}`]: getColors('unselected'),
      'zq-rating-gauge-changed': getColors('changed'),
      'zq-rating-gauge-shape-sm': { path: '_shapeSize/sm', property: 'width' },
      'zq-rating-gauge-shape-md': { path: '_shapeSize/md', property: 'width' },
      'zq-rating-gauge-shape-lg': { path: '_shapeSize/lg', property: 'width' },
    };
  }

  /** Makes the element as large as its shapes are by the theme. */
  override _ProcessStyles(options: PlainRecord & { _shapeSize?: Record<string, string> }): void {
    super._ProcessStyles(options);
    const { size, max, orientation } = this.options;
    if (size === 'fit') {
      // Clears the inline size only if it was set here before. A size that the page itself wrote
      // on the element stays untouched.
      if (this._hasOwnSize) this._setElementSize('', '');
      this._hasOwnSize = false;
      return;
    }
    // parseInt drops the unit: "24px" becomes 24, and with max 5 a horizontal gauge is 120 wide
    // and 24 high, a vertical one 24 wide and 120 high. A size that isn't in the map is looked up
    // under its own name.
    const shapeSize = Number.parseInt(options._shapeSize?.[SIZE_NAMES.get(size) ?? size] ?? '', 10);
    const length = shapeSize * max;
    const [width, height] = orientation === 'horizontal' ? [length, shapeSize] : [shapeSize, length];
    // The same numbers go to the options, the widget's fields and the element, so all three have
    // to change together.
    Object.assign(options, { _width: width, _height: height });
    this._width = width;
    this._height = height;
    this._hasOwnSize = true;
    this._setElementSize(`${width}px`, `${height}px`);
  }

  _setElementSize(width: string, height: string): void {
    // Empty strings remove the inline width and height, and the style sheets decide again.
    Object.assign(this.element[0].style, { width, height });
  }

  /** What the page shows next isn't the user's own rating, unless the page says so. */
  override _OptionChangeHandler(options: PlainRecord, isByUser: boolean): void {
    super._OptionChangeHandler(options, isByUser);
    if (isByUser) return;
    // Once the page has passed "changed", this stays true for good, and the widget no longer
    // resets the option by itself.
    this._isToldChanged ||= 'changed' in options;
    const isNext = 'value' in options && this.options.changed;
    // If the user rated 4, "changed" is true; when the page then sets the value to 2, it goes back
    // to false. Without a new value among the options it stays as it is.
    if (isNext && !this._isToldChanged) this._UserOptionChange('changed', false);
  }

  override _HandleEvent(event: VisualEvent): void {
    const { changed } = (this._component as RatingGauge).getOptions();
    // First, since the page may go on to the next record once it hears of the value.
    if (event.type === 'valueChange' && event.complete && changed) this._UserOptionChange('changed', true);
    super._HandleEvent(event);
  }
}

class ZqStatusMeterGauge extends EditableGaugeWidget {
  static override options: object = {};
  declare options: EditableGaugeWidget['options'] & { orientation?: string };

  override _getGaugeName(): string {
    return 'statusmetergauge';
  }

  override _CreateLumoComponent(context: Context, callback: ComponentCallback, callbackObj: unknown) {
    return new StatusMeterGauge(context, callback, callbackObj);
  }

  /** By these classes the theme chooses the size where the page gives none. */
  override _ProcessOptions(): void {
    super._ProcessOptions();
    const { orientation, readonly, disabled } = this.options;
    const { classList } = this.element[0];
    // The second argument forces each class on or off, so one left from an earlier orientation
    // goes away: "circular" adds zq-gauge-circular and removes zq-gauge-vertical, and "horizontal"
    // leaves neither.
    for (const name of ['vertical', 'circular']) classList.toggle(`zq-gauge-${name}`, name === orientation);
    classList.toggle('zq-gauge-editable', !readonly && !disabled);
  }

  override _GetChildStyleClasses(): StyleDefinitions {
    return {
      ...super._GetChildStyleClasses(),
      ...THEME_CLASSES,
      'zq-lumobase zq-statusmetergauge': { path: 'animationDuration', property: 'ANIM_DUR' },
      'zq-statusmeter-gauge-plotarea': [
        { path: 'plotArea/borderColor', property: 'border-color' },
        { path: 'plotArea/color', property: 'color' },
      ],
    };
  }
}

__registerWidget('zq.zqLedGauge', LumoBaseComponent, ZqLedGauge);
__registerWidget('zq.zqRatingGauge', LumoBaseComponent, ZqRatingGauge);
__registerWidget('zq.zqStatusMeterGauge', LumoBaseComponent, ZqStatusMeterGauge);
