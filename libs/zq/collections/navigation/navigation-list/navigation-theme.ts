import { _zqListView } from 'zqs/zqlistview';

const PREFIX = '--zq-private-navigation-list-global-';

const EFFECTS = {
  sliderExpand: `${PREFIX}slider-expand-animation-default`,
  sliderCollapse: `${PREFIX}slider-collapse-animation-default`,
};
const LEVEL = { threshold: `${PREFIX}hierarchy-menu-display-threshold-level-default` };

/** How the theme moves from one level of a tree to another. */
export function readSlideEffects(): Record<keyof typeof EFFECTS, unknown> {
  return _zqListView.getComplexCSSVariable(EFFECTS);
}

/** How many levels make a menu of them worth its place. Without a theme it never shows. */
export function readMenuThreshold(): number {
  return Number(_zqListView.getComplexCSSVariable(LEVEL).threshold || -1);
}
