import type { PlainRecord } from 'zqs/zqcore-base';
import {
  Agent,
  ColorUtils,
  type Context,
  CSSStyle,
  GradientParser,
  type HorizontalAlignment,
  LinearGradientFill,
  OutputText,
  type Rect,
  Shadow,
  Stroke,
} from 'zqs/zqlumo-toolkit';
import type { NBoxData } from './n-box-data';
import { findCommonValue, type NodeGroup } from './n-box-groups';
import type { CellState, NBoxCellItem, NBoxNode, NBoxNodeContext, NBoxStyle } from './n-box-options';

/** Where a cell in some state has its looks. The first name that has a value counts. */
const STATE_KEYS = {
  normal: { styles: ['svgStyle', 'style'], classes: ['svgClassName', 'className'], background: '_style' },
  minimized: {
    styles: ['minimizedSvgStyle', 'minimizedStyle'],
    classes: ['minimizedSvgClassName', 'minimizedClassName'],
    background: '_minimizedStyle',
  },
  maximized: {
    styles: ['maximizedSvgStyle', 'maximizedStyle'],
    classes: ['maximizedSvgClassName', 'maximizedClassName'],
    background: '_maximizedStyle',
  },
} as const satisfies Record<CellState, object>;

/** What the ground of a cell is drawn by. All else in its style goes to the page as it is. */
const CELL_STYLE_PROPERTIES = [
  'background',
  'background-color',
  'border',
  'border-style',
  'border-color',
  'border-width',
  'box-shadow',
].map(CSSStyle.cssStringToObjectProperty);

function toRecord(style?: NBoxStyle | null): PlainRecord | null {
  if (!style) return null;
  return typeof style === 'string' ? CSSStyle.cssStringToObject(style) : (style as PlainRecord);
}

/** A style of an item over the one of all. */
function mergeStyle(defaults: CSSStyle, own?: NBoxStyle | null): CSSStyle {
  return own ? defaults.clone().merge(new CSSStyle(own)) : defaults;
}

export function getColLabelStyle({ grid, options }: NBoxData, column: number): CSSStyle {
  return mergeStyle(options.styleDefaults.columnLabelStyle, grid.columns[column].labelStyle);
}

export function getRowLabelStyle({ grid, options }: NBoxData, row: number): CSSStyle {
  return mergeStyle(options.styleDefaults.rowLabelStyle, grid.rows[row].labelStyle);
}

/** What the application says of a cell in its state, over what it says of all cells. */
function getCellStyleOption({ grid, options }: NBoxData, cellIndex: number): PlainRecord {
  const [first, second] = STATE_KEYS[grid.getCellState(cellIndex)].styles;
  const [own, defaults] = [grid.cells[cellIndex], options.styleDefaults.cellDefaults];
  return { ...toRecord(defaults[first] ?? defaults[second]), ...toRecord(own[first] ?? own[second]) };
}

/** Of the cell's ground. */
export function getCellStyle(data: NBoxData, cellIndex: number): CSSStyle {
  const { background } = STATE_KEYS[data.grid.getCellState(cellIndex)];
  const option = getCellStyleOption(data, cellIndex);
  const own = CELL_STYLE_PROPERTIES.filter((name) => option[name] != null).map((name) => [
    name,
    option[name],
  ]);
  return mergeStyle(data.options.styleDefaults.cellDefaults[background], Object.fromEntries(own));
}

/** All that the ground doesn't take. */
export function getCellStyleObject(data: NBoxData, cellIndex: number): PlainRecord {
  const option = Object.entries(getCellStyleOption(data, cellIndex));
  return Object.fromEntries(option.filter(([name]) => !CELL_STYLE_PROPERTIES.includes(name)));
}

export function getCellClassName({ grid }: NBoxData, cellIndex: number): string | null {
  const [first, second] = STATE_KEYS[grid.getCellState(cellIndex)].classes;
  const cell = grid.cells[cellIndex];
  return (cell[first] || cell[second]) ?? null;
}

export function getCellLabelStyle({ grid, options }: NBoxData, cellIndex: number): CSSStyle {
  const { labelStyle, _labelMinimizedStyle } = options.styleDefaults.cellDefaults;
  const defaults = grid.isCellMinimized(cellIndex) ? _labelMinimizedStyle : labelStyle;
  return mergeStyle(defaults, grid.cells[cellIndex].labelStyle);
}

export function getLabelHalign(
  { options }: NBoxData,
  { labelHalign }: Pick<NBoxCellItem, 'labelHalign'>,
  context: Context,
): HorizontalAlignment {
  const alignment = labelHalign ?? options.styleDefaults.cellDefaults.labelHalign;
  if (alignment === 'center') return OutputText.H_ALIGN_CENTER;
  const isAtRight = (alignment === 'end') !== Agent.isRightToLeft(context);
  return isAtRight ? OutputText.H_ALIGN_RIGHT : OutputText.H_ALIGN_LEFT;
}

export function getNodeColor({ options }: NBoxData, node: NBoxNode): string {
  return node.color || options.styleDefaults.nodeDefaults.color;
}

export function getNodeIndicatorColor({ options }: NBoxData, node: NBoxNode): string {
  return node.indicatorColor || options.styleDefaults.nodeDefaults.indicatorColor;
}

export function hasIndicator(data: NBoxData, node: NBoxNode): boolean {
  const color = getNodeIndicatorColor(data, node);
  return Boolean(color) && ColorUtils.getAlpha(color) > 0;
}

/** In place of the colour that a text has by its style; nothing where that can be read. */
export function getNodeTextColor({ options }: NBoxData, node: NBoxNode, style: CSSStyle): string | null {
  if (node.color) return ColorUtils.getContrastingTextColor(node.color);
  const { color } = options.styleDefaults.nodeDefaults;
  // Through others the cell is seen.
  const isOpaque = Boolean(color) && ColorUtils.getAlpha(color) >= 0.5;
  const isDark = (each: string) => ColorUtils.getContrastingTextColor(each) === '#FFFFFF';
  return isOpaque && isDark(color) && isDark(style.getStyle(CSSStyle.COLOR) ?? '') ? '#FFFFFF' : null;
}

/** What functions of the application are told of a node. */
export function getNodeContext(data: NBoxData, node: NBoxNode, id: unknown): NBoxNodeContext {
  const { label, secondaryLabel, row, column } = node;
  const colors = { color: getNodeColor(data, node), indicatorColor: getNodeIndicatorColor(data, node) };
  return { id, label, secondaryLabel, row, column, ...colors };
}

function isGroupedBy({ options }: NBoxData, attribute: string): boolean {
  return options.groupBehavior !== 'none' && options.groupAttributes?.includes(attribute) !== false;
}

export function getCategoryNodeColor(data: NBoxData, group: NodeGroup): string {
  const { otherColor, styleDefaults } = data.options;
  const { color } = styleDefaults.nodeDefaults;
  if (!isGroupedBy(data, 'color')) return color;
  return group.otherNode ? otherColor : (findCommonValue(data.getMembers(group), 'color') ?? color);
}

/** Nothing for a group without an indicator. */
export function getCategoryNodeIndicatorColor(data: NBoxData, group: NodeGroup): string | null {
  if (!isGroupedBy(data, 'indicatorColor')) return null;
  const { indicatorColor } = data.options.styleDefaults.nodeDefaults;
  return findCommonValue(data.getMembers(group), 'indicatorColor') ?? indicatorColor;
}

/** Has a rectangle take the ground and a solid border of a style. */
export function applyStyleToRect(rect: Rect, style: CSSStyle): void {
  const background = style.getStyle(CSSStyle.BACKGROUND) ?? style.getStyle(CSSStyle.BACKGROUND_COLOR);
  const gradient = GradientParser.parseCSSGradient(background);
  if (gradient) {
    const { angle, colors, ratios } = gradient;
    // Styles turn clockwise from straight up, fills the other way from the right. The colours have their alpha in them.
    rect.setFill(new LinearGradientFill(90 - angle, colors, null, spreadStops(ratios)));
  } else if (background) {
    rect.setSolidFill(background);
  }
  if (style.getStyle(CSSStyle.BORDER_STYLE) !== 'solid') return;
  const width = Number.parseFloat(style.getStyle(CSSStyle.BORDER_WIDTH) ?? '');
  const color = style.getStyle(CSSStyle.BORDER_COLOR) ?? '#000000';
  if (width !== 0) rect.setStroke(new Stroke(color, 1, Number.isNaN(width) ? 1 : width));
}

/** Puts stops without a place half way between their neighbours. */
function spreadStops(ratios: readonly (number | undefined)[]): number[] {
  const stops: number[] = [];
  ratios.forEach((ratio, i) => {
    const last = stops[i - 1] ?? 0;
    const next = ratios.slice(i).find((other) => other !== undefined) ?? 1;
    stops.push(ratio ?? (i === 0 ? 0 : (last + next) / 2));
  });
  return stops;
}

/** What begins like a number is a length, the rest is the colour. */
const LENGTH = /^[+-]?\.?\d/;

/** The shadow of a style such as "1px 2px 4px rgba(0, 0, 0, 0.3)". */
export function _createShadow(shadowStyle?: string | null): Shadow | null {
  if (!shadowStyle || shadowStyle === 'none') return null;
  const words = shadowStyle.match(/[^\s(]+(?:\([^)]*\))?/g) ?? [];
  const [dx = 0, dy = 0, blur = 0] = words
    .filter((word) => LENGTH.test(word))
    .map((word) => Number.parseInt(word, 10));
  const color = words.find((word) => !LENGTH.test(word)) ?? '#000000';
  return new Shadow(dx, dy, blur / 2, color);
}
