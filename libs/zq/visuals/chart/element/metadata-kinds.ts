/** The kinds of options that charts have, as their metadata tells them. */

export const oneOf = <T extends string>(...enumValues: T[]) => ({ type: 'string' as const, enumValues });

/**
 * The type parameter of oneOf keeps the literals, so enumValues is typed here as an array of 'on'
 * | 'off' and not of plain strings.
 */
export const ON_OFF = oneOf('on', 'off');
export const ON_OFF_AUTO = oneOf('on', 'off', 'auto');
/**
 * Without "as const" the type would widen to string. The assertion binds the compiler alone: the
 * object is not frozen, and whoever imports it shares it.
 */
export const TEXT = { type: 'string' } as const;
export const NUMBER = { type: 'number' } as const;
export const SIZE = { type: 'number|string' } as const;
export const RECORD = { type: 'object' } as const;
export const STYLE = { type: 'string|object' } as const;
export const CALLBACK = { type: 'function' } as const;
export const ANY = { type: 'any' } as const;
export const LINE_STYLE = oneOf('solid', 'dashed', 'dotted');
export const LINE_TYPE = oneOf(
  'auto',
  'straight',
  'curved',
  'stepped',
  'centeredStepped',
  'segmented',
  'centeredSegmented',
  'none',
);
export const ANIMATION = oneOf('auto', 'alphaFade', 'zoom', 'slideToLeft', 'slideToRight', 'none');
export const SCALING = oneOf('auto', 'none', 'thousand', 'million', 'billion', 'trillion', 'quadrillion');
