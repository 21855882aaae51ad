import { ThemeUtils } from 'zqs/zqthemeutils';

/** What the theme says about lists. An animation is one effect or several that run together. */
export interface ListTheme {
  animation: Partial<Record<ListAction, unknown>>;
  gridlines: { item?: string; top?: string; bottom?: string };
  loadIndicator?: string;
  /** A CSS time. */
  showIndicatorDelay?: string;
  cardAnimationDelay?: string;
}

export type ListAction =
  | 'add'
  | 'remove'
  | 'update'
  | 'expand'
  | 'collapse'
  | 'pointerUp'
  | 'cardEntrance'
  | 'cardExit'
  // Of navigation lists that show one level at a time.
  | 'sliderExpand'
  | 'sliderCollapse';

const PREFIX = '--zq-private-list-view-global-';

export const LIST_THEME_NAMES = {
  animation: {
    add: `${PREFIX}add-animation-default`,
    remove: `${PREFIX}remove-animation-default`,
    update: `${PREFIX}update-animation-default`,
    expand: `${PREFIX}expand-animation-default`,
    collapse: `${PREFIX}collapse-animation-default`,
    pointerUp: `${PREFIX}pointerUp-animation-default`,
    cardEntrance: `${PREFIX}card-entrance-animation-default`,
    cardExit: `${PREFIX}card-exit-animation-default`,
  },
  gridlines: {
    item: `${PREFIX}gridlines-item-default`,
    top: `${PREFIX}gridlines-top-default`,
    bottom: `${PREFIX}gridlines-bottom-default`,
  },
  loadIndicator: `${PREFIX}load-indicator-default`,
  showIndicatorDelay: '--zq-private-core-global-loading-indicator-delay-duration',
  cardAnimationDelay: '--zq-private-animation-global-card-entrance-delay-increment',
};

/** Reads properties of the theme under other names. Those that hold JSON, quoted or not, are parsed. */
export function readThemeRecord<K extends string>(names: Record<K, string>): Record<K, unknown> {
  const keys = Object.keys(names) as K[];
  const values = ThemeUtils.getCachedCSSVarValues(keys.map((key) => names[key]));
  const parse = (value: string) => {
    // Safari gives every quoted text in double quotes, with those in it escaped.
    const unquote = (_: string, quoted: string) => quoted.replace(/\\(.)/gs, '$1');
    const text = value.replace(/^'(.*)'$/s, '$1').replace(/^"(.*)"$/s, unquote);
    return /^[[{]/.test(text) ? JSON.parse(text) : value;
  };
  return Object.fromEntries(keys.map((key, i) => [key, parse(values[i])])) as Record<K, unknown>;
}

export function readListTheme(names: typeof LIST_THEME_NAMES): ListTheme {
  const { animation, gridlines, ...others } = names;
  return {
    animation: readThemeRecord(animation),
    gridlines: readThemeRecord(gridlines) as ListTheme['gridlines'],
    ...(readThemeRecord(others) as Record<keyof typeof others, string>),
  };
}
