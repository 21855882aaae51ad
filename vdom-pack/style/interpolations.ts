/**
 * What components make of their layout properties. An interpolation turns one property into a class of the sheet or
 * into inline style, and gives an empty record when the property is absent.
 */
import type { CSSProperties } from 'preact';
import { coerceArray } from '../shared/lists';
import { classNames } from './class-names';
import css from './interpolations.module.css';
import { type Size, sizeToCSS } from './sizes';

/**
 * Style properties stand on the same level as the class and the two label members, so whoever
 * applies a fragment has to tell them apart.
 */
export interface Fragment extends CSSProperties {
  class?: string;
  ariaLabel?: string;
  ariaLabelledBy?: string;
}

export type Interpolation<P> = (props: P) => Fragment;

/** The classes of one property, by its values. */
type StyleTable<V extends string> = Readonly<Record<V, string>>;

type Props<N extends string, V> = { readonly [K in N]?: V };

/** Most properties are absent most of the time. */
const NOTHING: Fragment = Object.freeze({});

function interpolate<N extends string, V>(
  name: N,
  toFragment: (value: V) => Fragment,
): Interpolation<Props<N, V>> {
  return (props) => {
    const value = props[name];
    // Only undefined and null count as absent. Zero, false and an empty text are passed on, so an
    // `order` of 0 still reaches the style. The shared NOTHING lets mergeInterpolations recognize
    // an absent property by identity.
    return value === undefined || value === null ? NOTHING : toFragment(value);
  };
}

/** For a property with a fixed set of values. Others add no class. */
function selectClass<N extends string, V extends string>(name: N, table: StyleTable<V>) {
  // The check for own keys keeps a value such as "toString" from finding a member that the table
  // inherits. An unknown value gives a fragment whose class is undefined, which classNames later
  // drops.
  return interpolate(name, (value: V) => ({ class: Object.hasOwn(table, value) ? table[value] : undefined }));
}

/**
 * Hands the value over unchanged, so spacing multiples such as "2x" are not resolved here; that
 * takes convertSize.
 */
function copy<N extends keyof CSSProperties & string>(name: N) {
  return interpolate(name, (value: CSSProperties[N]) => ({ [name]: value }));
}

/**
 * Numbers become pixels and multiples refer to the theme: 8 gives "8px", "2x" gives the variable
 * for two steps, and "50%" stays.
 */
function convertSize<N extends keyof CSSProperties & string>(name: N) {
  return interpolate(name, (value: Size) => ({ [name]: sizeToCSS(value) }));
}

/**
 * The values come in the order in which the table has them. The cast restores the key type, which
 * Object.keys widens to string.
 */
function listValues<V extends string>(table: StyleTable<V>): V[] {
  return Object.keys(table) as V[];
}

export const ariaInterpolations = {
  accessibleLabel: interpolate('accessibleLabel', (ariaLabel: string) => ({ ariaLabel })),
  ariaLabelledBy: interpolate('ariaLabelledBy', (ariaLabelledBy: string) => ({ ariaLabelledBy })),
};

export const borderInterpolations = {
  border: copy('border'),
  borderBlockStart: copy('borderBlockStart'),
  borderBlockEnd: copy('borderBlockEnd'),
  borderInlineStart: copy('borderInlineStart'),
  borderInlineEnd: copy('borderInlineEnd'),
  borderRadius: copy('borderRadius'),
};

/**
 * The keys serve twice, as the values that selectClass accepts and, through listValues, as the
 * exported lists. A key added here extends both.
 */
const boxAlignmentStyles = {
  align: {
    baseline: css.alignBaseline,
    center: css.alignCenter,
    end: css.alignEnd,
    start: css.alignStart,
    inherit: css.alignInherit,
    initial: css.alignInitial,
    stretch: css.alignStretch,
  },
  justify: {
    center: css.justifyCenter,
    end: css.justifyEnd,
    start: css.justifyStart,
    inherit: css.justifyInherit,
    initial: css.justifyInitial,
    around: css.justifyAround,
    between: css.justifyBetween,
    evenly: css.justifyEvenly,
  },
};
export const aligns = listValues(boxAlignmentStyles.align);
export const justifies = listValues(boxAlignmentStyles.justify);

export const boxAlignmentInterpolations = {
  align: selectClass('align', boxAlignmentStyles.align),
  justify: selectClass('justify', boxAlignmentStyles.justify),
  gap: interpolate('gap', (gap: Size | readonly [row: Size, column: Size]) => {
    // A single size serves for rows and columns alike, so 8 gives "8px 8px", while [8, 0] gives
    // "8px 0".
    const [row, column = row] = coerceArray(gap);
    return { gap: `${sizeToCSS(row)} ${sizeToCSS(column)}` };
  }),
};

export const colorInterpolations = {
  color: copy('color'),
  backgroundColor: copy('backgroundColor'),
};

export const dimensionInterpolations = {
  width: convertSize('width'),
  minWidth: convertSize('minWidth'),
  maxWidth: convertSize('maxWidth'),
  height: convertSize('height'),
  minHeight: convertSize('minHeight'),
  maxHeight: convertSize('maxHeight'),
};

export const flexboxStyles = {
  direction: { row: css.directionRow, column: css.directionColumn },
  wrap: {
    nowrap: css.wrapNone,
    wrap: css.wrap,
    reverse: css.wrapReverse,
    inherit: css.wrapInherit,
    initial: css.wrapInitial,
  },
};
export const directions = listValues(flexboxStyles.direction);
export const wraps = listValues(flexboxStyles.wrap);

export const flexboxInterpolations = {
  direction: selectClass('direction', flexboxStyles.direction),
  wrap: selectClass('wrap', flexboxStyles.wrap),
};

export const flexitemStyles = {
  alignSelf: {
    baseline: css.selfBaseline,
    center: css.selfCenter,
    end: css.selfEnd,
    start: css.selfStart,
    inherit: css.selfInherit,
    initial: css.selfInitial,
    stretch: css.selfStretch,
  },
};
export const alignSelfs = listValues(flexitemStyles.alignSelf);

/**
 * `flex` and `order` may be plain numbers, so they are copied. Converted as sizes, an order of 2
 * would turn into "2px".
 */
export const flexitemInterpolations = {
  alignSelf: selectClass('alignSelf', flexitemStyles.alignSelf),
  flex: copy('flex'),
  order: copy('order'),
};

export const gridInterpolations = {
  gridTemplateColumns: copy('gridTemplateColumns'),
  gridAutoRows: copy('gridAutoRows'),
};

export const gridItemInterpolations = {
  gridColumn: copy('gridColumn'),
};

export const paddingInterpolations = {
  /** One to four sizes, in the order of the style property. */
  padding: interpolate('padding', (padding: Size | readonly Size[]) => {
    // Each default refers to a name before it, so the order of the names matters. [4, 8] gives
    // "4px 8px 4px 8px"; with three sizes, the left takes over the right one.
    const [top, right = top, bottom = top, left = right] = coerceArray(padding);
    return { padding: [top, right, bottom, left].map(sizeToCSS).join(' ') };
  }),
  paddingBlockStart: convertSize('paddingBlockStart'),
  paddingBlockEnd: convertSize('paddingBlockEnd'),
  paddingInlineStart: convertSize('paddingInlineStart'),
  paddingInlineEnd: convertSize('paddingInlineEnd'),
};

export const textAlignStyles = { start: css.textStart, end: css.textEnd, right: css.textRight };
export const textStyles = { textAlign: textAlignStyles };
export const textAligns = listValues(textAlignStyles);

export const textInterpolations = {
  textAlign: selectClass('textAlign', textAlignStyles),
};

/**
 * Turns a union into an intersection: each member becomes the parameter of a function, and one
 * parameter type that suits all these functions must be all members at once. The merged function
 * thus accepts the properties of every interpolation in the list.
 */
type Intersect<U> = (U extends unknown ? (member: U) => void : never) extends (all: infer A) => void
  ? A
  : never;

/** One function for many interpolations. Components make it once, while their module loads. */
export function mergeInterpolations<I extends Interpolation<never>>(interpolations: readonly I[]) {
  return (props: Intersect<Parameters<I>[0]>): Fragment & { class: string } => {
    // A new object for each call, so the frozen NOTHING is never written to. Starting with an
    // empty class makes `class` a string even when no property is given.
    const merged = { class: '' };
    // The order of the list counts: where two fragments set the same style property, the later one
    // wins. Classes are collected instead.
    for (const interpolation of interpolations) {
      const fragment = interpolation(props as never);
      if (fragment === NOTHING) continue;
      // The arguments are evaluated before anything is assigned, so merged.class is still the old
      // list here. The joined class comes last to override the fragment's own: "a" and then "b"
      // give "a b", and an undefined class leaves "a".
      Object.assign(merged, fragment, { class: classNames([merged.class, fragment.class]) });
    }
    return merged;
  };
}
