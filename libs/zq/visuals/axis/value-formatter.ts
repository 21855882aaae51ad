import { IntlNumberConverter } from 'zqs/zqconverter-number';

/** Writes the numbers of an application as it likes them. */
interface NumberFormat {
  format(value: number): string;
}

interface Scale {
  /** The power of ten that a value is divided by. */
  scaleFactor: number;
  /** The key of the text behind the number. */
  suffixKey?: string;
}

/** Smaller ones count as nothing. */
const SMALLEST_VALUE = 1e-15;
/** Digits behind the point, where no step says how many make sense. */
const MAX_DECIMALS = 10;
/** Numbers with more digits behind the point are written with an exponent, beside which 0 has none. */
const MAX_NOUGHTS = 6;
/** How many digits a step may have, so that steps such as a third of something stay readable. */
const MAX_STEP_DIGITS = 3;

/** Writes the values of an axis or a gauge short and alike: "12.5K", "13.0K". */
export class LinearScaleAxisValueFormatter {
  readonly SCALE_NONE = 'none';
  readonly SCALE_AUTO = 'auto';
  readonly SCALE_THOUSAND = 'thousand';
  readonly SCALE_MILLION = 'million';
  readonly SCALE_BILLION = 'billion';
  readonly SCALE_TRILLION = 'trillion';
  readonly SCALE_QUADRILLION = 'quadrillion';
  readonly SCALING_FACTOR_DIFFERENCE = 3;

  _scales: Record<string, Scale> = {};
  /** From the smallest factor to the largest. */
  _scalesOrder: Scale[] = [];
  /** How many digits stand behind the point. Nothing when each value has its own. */
  _decimalPlaces?: number;
  #scale!: Scale;

  /**
   * @param tickStep between two neighbouring values
   * @param scale one of the names above; "auto" takes what suits the values
   * @param autoPrecision "on" gives all values as many digits as the step needs
   * @param translations hold the suffixes of the scales
   */
  constructor(
    minValue: number,
    maxValue: number,
    tickStep: number,
    scale: string | null | undefined,
    autoPrecision: string | null | undefined,
    private readonly _translations: Readonly<Record<string, unknown>>,
  ) {
    this.InitScales();
    this.InitFormatter(minValue, maxValue, tickStep, scale, autoPrecision);
  }

  InitScales(): void {
    const names = [this.SCALE_THOUSAND, this.SCALE_MILLION, this.SCALE_BILLION, this.SCALE_TRILLION];
    this._scalesOrder = [{ scaleFactor: 0 }];
    this._scales[this.SCALE_NONE] = this._scalesOrder[0];
    for (const name of [...names, this.SCALE_QUADRILLION]) {
      const scale = {
        scaleFactor: this._scalesOrder.length * this.SCALING_FACTOR_DIFFERENCE,
        suffixKey: `labelScalingSuffix${name[0].toUpperCase()}${name.slice(1)}`,
      };
      this._scalesOrder.push(scale);
      this._scales[name] = scale;
    }
  }

  InitFormatter(
    minValue: number,
    maxValue: number,
    tickStep: number,
    scale?: string | null,
    autoPrecision?: string | null,
  ): void {
    const power = this._getPowerOfTen(Math.max(Math.abs(minValue), Math.abs(maxValue)));
    const factor = this._findNearestLEScaleFactor(power);
    const named = scale && Object.hasOwn(this._scales, scale) ? this._scales[scale] : undefined;
    this.#scale = named ?? this._scalesOrder[factor / this.SCALING_FACTOR_DIFFERENCE];
    if (autoPrecision !== 'off')
      this._decimalPlaces = this.#countDecimals(tickStep / 10 ** this.#scale.scaleFactor);
  }

  /** @param converter writes the number, which then isn't rounded before. It gives nothing where no label is to be. */
  format(value: number, converter?: { format(value: number): string | null | undefined } | null): string {
    const { scaleFactor, suffixKey = '' } = this.#scale;
    // Nothing is nothing, whatever the other values are counted in.
    const isOdd = scaleFactor > 0 || (this._decimalPlaces ?? 0) > MAX_NOUGHTS;
    if (value === 0 && isOdd && !converter) return getConverter().format(0);
    const scaled = value / 10 ** scaleFactor;
    const text = converter ? converter.format(scaled) : this.#write(scaled);
    return text == null ? '' : text + String(this._translations[suffixKey] ?? '');
  }

  /** Whether rounding changes a value that is smaller than what the scale counts in, such as 7 among thousands. */
  losesDigits(value: number): boolean {
    const { scaleFactor } = this.#scale;
    const scaled = Math.abs(value) / 10 ** scaleFactor;
    if (scaleFactor === 0 || scaled >= 1 || this._decimalPlaces === undefined) return false;
    return Number(scaled.toFixed(this._decimalPlaces)) !== scaled;
  }

  /** The power of ten that a value begins with: 3 for 2500, -2 for 0.05. */
  _getPowerOfTen(value: number): number {
    let rest = Math.abs(value);
    if (rest < SMALLEST_VALUE) return 0;
    if (rest === Number.POSITIVE_INFINITY) return Number.MAX_VALUE;
    let power = 0;
    for (; rest >= 10; rest /= 10) power += 1;
    for (; rest < 1; rest *= 10) power -= 1;
    return power;
  }

  _findNearestLEScaleFactor(powerOfTen: number): number {
    return this._scalesOrder.findLast(({ scaleFactor }) => scaleFactor <= powerOfTen)?.scaleFactor ?? 0;
  }

  /** The value with all its digits, and noughts up to the number of decimals. */
  _formatFraction(value: number): string {
    const text = String(value);
    if (text.includes('e') || !this._decimalPlaces) return text;
    const [whole, fraction = ''] = text.split('.');
    return `${whole}.${fraction.padEnd(this._decimalPlaces, '0')}`;
  }

  #write(value: number): string {
    // A fixed number of decimals would leave nothing of a value as small as that.
    if (String(value).includes('e')) return this._formatFraction(Number(value.toPrecision(MAX_DECIMALS)));
    return getConverter(this._decimalPlaces).format(value);
  }

  #countDecimals(step: number): number {
    const first = -this._getPowerOfTen(step);
    const isWhole = (decimals: number) => {
      const shifted = Math.abs(step) * 10 ** decimals;
      return Math.abs(shifted - Math.round(shifted)) < 1e-6;
    };
    let decimals = Math.max(first, 0);
    while (!isWhole(decimals) && decimals < first + MAX_STEP_DIGITS - 1) decimals += 1;
    return decimals;
  }
}

/** By their decimals. They follow the locale, and making one takes far longer than writing a number. */
const converters = new Map<number | undefined, NumberFormat>();

function getConverter(decimalPlaces?: number): NumberFormat {
  let converter = converters.get(decimalPlaces);
  if (!converter) {
    converter = new IntlNumberConverter({
      minimumFractionDigits: decimalPlaces ?? 0,
      maximumFractionDigits: decimalPlaces ?? MAX_DECIMALS,
    });
    converters.set(decimalPlaces, converter);
  }
  return converter;
}
