import { type Context, Dimension, TextUtils } from 'zqs/zqlumo-toolkit';
import { calcColumns, getItemWidth, getRowHeight } from './legend-columns';
import type { LegendItem, LegendOptions, LegendSection } from './legend-options';
import { LumoLegendUtils } from './legend-state';

/** Pixels of the icon that opens and closes a section, and of the room that it takes before the title. */
export const BUTTON_SIZE = 16;
export const BUTTON_ROOM = 22;

/** A part of a legend. Its x is counted from the side on which people begin to read. */
export interface PlacedPart {
  x: number;
  y: number;
  w: number;
  h: number;
  /** An item, or else the title of the section. */
  item?: LegendItem;
  section?: LegendSection;
}

/** What a legend consists of, and the size of all that. */
export interface LegendLayout {
  title: PlacedPart | null;
  /** Where the sections begin. The parts count their y from there. */
  top: number;
  parts: PlacedPart[];
  width: number;
  height: number;
}

/** Items of sections without titles follow each other as if they were in one. */
function joinPlainSections(sections: readonly LegendSection[]): LegendSection[] {
  const joined: LegendSection[] = [];
  let lastPlain: LegendSection | null = null;
  for (const section of sections) {
    const isPlain = !section.title && section.collapsible !== 'on' && !section.sections?.length;
    if (isPlain && lastPlain) {
      lastPlain.items?.push(...(section.items ?? []));
    } else {
      lastPlain = isPlain ? { items: [...(section.items ?? [])] } : null;
      joined.push(lastPlain ?? section);
    }
  }
  return joined;
}

/** Places titles and items from the top of a space down. What is too much for its height goes beyond it. */
class LegendFlow {
  readonly parts: PlacedPart[] = [];
  #y = 0;
  #hasItemsAbove = false;

  constructor(
    private readonly context: Context,
    private readonly options: LegendOptions,
    private readonly space: Dimension,
  ) {}

  get height(): number {
    return this.#y;
  }

  addSections(sections: readonly LegendSection[], indent = 0): void {
    const { sectionGapHeight, sectionIndent } = this.options.layout;
    for (const [i, section] of joinPlainSections(sections).entries()) {
      // The first one follows the title around it, which keeps a distance of its own.
      if (i > 0 || this.#hasItemsAbove) this.#y += sectionGapHeight;
      this.#hasItemsAbove = false;
      if (section.title || section.collapsible === 'on') this.#addTitle(section, indent);
      if (LumoLegendUtils.isSectionCollapsed(section, this.options)) continue;
      if (section.items?.length) this.#addItems(section.items, indent);
      this.#hasItemsAbove = Boolean(section.items?.length);
      if (section.sections) this.addSections(section.sections, indent + (section.title ? sectionIndent : 0));
    }
  }

  #addTitle(section: LegendSection, indent: number): void {
    const { _sectionTitleStyle: style, layout } = this.options;
    const buttonWidth = section.collapsible === 'on' ? BUTTON_ROOM : 0;
    const textWidth = TextUtils.getTextStringWidth(this.context, section.title ?? '', style);
    const textHeight = TextUtils.getTextStringHeight(this.context, style);
    const w = Math.min(Math.ceil(textWidth + buttonWidth), this.space.w - indent);
    const h = Math.ceil(Math.max(textHeight, buttonWidth && BUTTON_SIZE));
    this.parts.push({ x: indent, y: this.#y, w, h, section });
    this.#y += h;
    const isOpen = !LumoLegendUtils.isSectionCollapsed(section, this.options);
    if (isOpen && (section.items?.length || section.sections?.length)) this.#y += layout.titleGapHeight;
  }

  #addItems(items: LegendItem[], indent: number): void {
    const { context, options } = this;
    const space = new Dimension(this.space.w - indent, this.space.h - this.#y);
    if (options.orientation === 'horizontal' && this.#addSingleRow(items, indent, space.w)) return;
    const isHorizontal = options.orientation === 'horizontal';
    const { width, numCols, numRows } = calcColumns(context, options, space, items, isHorizontal);
    if (numCols === 0) return;
    const rowHeight = getRowHeight(context, options);
    const { columnGap, rowGap } = options.layout;
    items.forEach((item, i) => {
      const [col, row] = isHorizontal
        ? [i % numCols, Math.floor(i / numCols)]
        : [Math.floor(i / numRows), i % numRows];
      const [x, y] = [indent + col * (width + columnGap), this.#y + row * (rowHeight + rowGap)];
      this.parts.push({ x, y, w: width, h: rowHeight, item });
    });
    this.#y += numRows * (rowHeight + rowGap) - rowGap;
  }

  /** In one row, items may be as wide as their names are. */
  #addSingleRow(items: LegendItem[], indent: number, width: number): boolean {
    const { context, options } = this;
    const { textStyle, layout } = options;
    const h = getRowHeight(context, options);
    let x = 0;
    const row = items.map((item) => {
      const w = getItemWidth(options, TextUtils.getTextStringWidth(context, item.text ?? '', textStyle));
      const part = { x: indent + x, y: this.#y, w, h, item };
      x += w + layout.columnGap;
      return part;
    });
    if (x - layout.columnGap > width) return false;
    this.parts.push(...row);
    this.#y += h;
    return true;
  }
}

/** Places all of a legend. Its title stays where it is while the sections are scrolled. */
export function layOutLegend(context: Context, options: LegendOptions, space: Dimension): LegendLayout {
  const { title, _sectionTitleStyle: style, layout } = options;
  const titleHeight = title ? TextUtils.getTextStringHeight(context, style) : 0;
  const titleWidth = title ? Math.ceil(TextUtils.getTextStringWidth(context, title, style)) : 0;
  const top = title ? titleHeight + layout.titleGapHeight : 0;
  const flow = new LegendFlow(context, options, new Dimension(space.w, space.h - Math.floor(top)));
  flow.addSections(options.sections ?? []);
  return {
    title: title ? { x: 0, y: 0, w: Math.min(titleWidth, space.w), h: titleHeight } : null,
    top,
    parts: flow.parts,
    width: Math.max(titleWidth, ...flow.parts.map(({ x, w }) => x + w)),
    height: flow.height > 0 ? top + flow.height : titleHeight,
  };
}
