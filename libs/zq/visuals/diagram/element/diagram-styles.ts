/*
 * Says which option each style class fills, and from which style property, as a table without
 * logic. A class with a list feeds several options at once: the color of zq-diagram-hover goes to
 * the nodes' hoverOuterColor, its background-color to the links' hoverColor. The widget spreads
 * this table after the inherited one, so an entry here wins over an inherited one for the same
 * class.
 */
import type { StyleDefinitions } from 'zqs/zqlumo-base';

/**
 * Common starts of the option paths: with LINK, the path for zq-diagram-link becomes
 * styleDefaults/linkDefaults/color.
 */
const [NODE, LINK, OVERVIEW] = [
  'styleDefaults/nodeDefaults',
  'styleDefaults/linkDefaults',
  'styleDefaults/_overviewStyles',
];

/** What a diagram takes from the theme, by style class. */
export const DIAGRAM_STYLE_CLASSES: StyleDefinitions = {
  'zq-lumobase zq-diagram': { path: 'styleDefaults/animationDuration', property: 'ANIM_DUR' },
  'zq-diagram-status': { path: '_statusMessageStyle', property: 'TEXT' },
  'zq-diagram-node-label': { path: `${NODE}/labelStyle`, property: 'TEXT' },
  'zq-diagram-node': { path: `${NODE}/icon/color`, property: 'color' },
  'zq-diagram-container': { path: `${NODE}/_containerStyle`, property: 'BACKGROUND' },
  'zq-diagram-hover': [
    { path: `${NODE}/hoverOuterColor`, property: 'color' },
    { path: `${LINK}/hoverColor`, property: 'background-color' },
  ],
  'zq-diagram-selected': [
    { path: `${NODE}/selectionColor`, property: 'color' },
    { path: `${LINK}/selectionColor`, property: 'background-color' },
  ],
  'zq-diagram-ring': { path: `${NODE}/hoverInnerColor`, property: 'color' },
  'zq-diagram-link-label': [
    { path: `${LINK}/labelStyle`, property: 'TEXT' },
    { path: `${LINK}/labelStyle`, property: 'BACKGROUND' },
  ],
  'zq-diagram-link': { path: `${LINK}/color`, property: 'color' },
  'zq-diagram-overview': { path: `${OVERVIEW}/overview/backgroundColor`, property: 'background-color' },
  'zq-diagram-overview-viewport': [
    { path: `${OVERVIEW}/viewport/backgroundColor`, property: 'background-color' },
    { path: `${OVERVIEW}/viewport/borderColor`, property: 'color' },
  ],
};
