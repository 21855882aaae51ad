/** Numbers on the platform's own formatter: exact decimal texts, and what the formatter knows of a locale. */
export { BigDecimalStringConverter } from './big-decimal-string-converter';
export { multiplyCoefficient, parse, round } from './decimal-strings';
export { _getDefaultFractionDigits, _getNativeOptions, getNativeRoundingMode } from './native-number-options';
export { _scale, _scaleNumber, scalePercent } from './number-scaling';
export { _getDefaultGroupingSeparator, _getNumberCharacterMap, _loadData } from './number-symbols';
