/*
 * Makes a reader bound to one options object that converts each option to the requested type and
 * checks it against the accepted values. A rejected value raises a RangeError carrying the details
 * of the option and its caller.
 */
import { withErrorInfo } from './engine-error';

export type OptionType = 'boolean' | 'string' | 'number';

/** Reads an option as the type, or its default; fails when it is none of the accepted values. */
export type OptionReader = (
  name: string,
  type: OptionType,
  acceptedValues?: readonly unknown[],
  defaultValue?: unknown,
) => unknown;

const CONVERSIONS: Record<string, (value: unknown) => unknown> = {
  // Everything but true and 'true' becomes false, even 1 or 'yes'.
  boolean: (value) => value === true || value === 'true',
  string: String,
  number: Number,
};

/** @param caller named in the errors */
export function getGetOption(options: object | null | undefined, caller: string): OptionReader {
  if (!options) throw new Error(`Internal ${caller} error. Default options missing.`);
  return (name, type, acceptedValues, defaultValue) => {
    const value = (options as Record<string, unknown>)[name];
    // Only undefined takes the default, which is returned unconverted and unchecked. Null is
    // converted: to 0 as a number, to 'null' as a string.
    if (value === undefined) return defaultValue;
    const convert = Object.hasOwn(CONVERSIONS, type) ? CONVERSIONS[type] : undefined;
    if (!convert) throw new Error('Internal error. Wrong value type.');
    const converted = convert(value);
    // The comparison follows conversion, so '2' read as a number matches an accepted 2.
    if (!acceptedValues || acceptedValues.includes(converted)) return converted;
    const error = new RangeError(
      `The value '${value}' is out of range for '${caller}' options property '${name}'. Valid values: ${acceptedValues}`,
    );
    throw withErrorInfo(error, 'optionOutOfRange', {
      propertyName: name,
      propertyValue: value,
      propertyValueValid: [...acceptedValues],
      caller,
    });
  };
}
