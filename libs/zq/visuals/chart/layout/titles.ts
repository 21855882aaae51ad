import {
  type Container,
  CSSStyle,
  LayoutUtils,
  OutputText,
  type Rectangle,
  SimpleObjPeer,
  TextUtils,
} from 'zqs/zqlumo-toolkit';
import type { Chart } from '../chart';
import { LumoChartDefaults } from '../model/defaults';
import type { ChartTitleOptions } from '../model/options';

type TitleName = 'title' | 'subtitle' | 'footnote';
type Alignment = 'start' | 'center' | 'end';

/** What alignments begin with that are those of the plot area. */
const PLOT_AREA = 'plotArea';

function getAlignment({ hAlign, halign }: ChartTitleOptions, fallback = 'start'): string {
  return hAlign ?? halign ?? fallback;
}

/** "start", also for "plotAreaStart". */
function toSimpleAlignment(alignment: string): Alignment {
  return alignment.replace(PLOT_AREA, '').toLowerCase() as Alignment;
}

/** Draws the title and the subtitle at the top of a space and the footnote at its bottom, and takes their room. */
export function renderTitles(chart: Chart, container: Container, space: Rectangle): void {
  const { title, layout } = chart.Options;
  const getGap = (gap: number) => LumoChartDefaults.getGapHeight(chart, gap);
  const titleText = createText(chart, container, 'title', space);
  const subtitleText = title.text ? createText(chart, container, 'subtitle', space) : null;
  if (titleText) {
    takeTop(space, titleText, subtitleText ? getGap(layout.titleSubtitleGapHeight) : 0);
    if (subtitleText) takeTop(space, subtitleText, 0);
    takeTop(space, null, getGap(layout.titlePlotAreaGap));
  }
  const footnoteText = createText(chart, container, 'footnote', space);
  if (!footnoteText) return;
  const height = getHeight(footnoteText);
  footnoteText.setY(space.y + space.h - height);
  space.h -= height + getGap(layout.footnoteGap);
}

function getHeight(text: OutputText): number {
  return TextUtils.getTextStringHeight(text.getCtx(), text.getCSSStyle());
}

function takeTop(space: Rectangle, text: OutputText | null, gap: number): void {
  text?.setY(space.y);
  const height = (text ? getHeight(text) : 0) + gap;
  space.y += height;
  space.h -= height;
}

function createText(
  chart: Chart,
  container: Container,
  name: TitleName,
  space: Rectangle,
): OutputText | null {
  const { [name]: options, title } = chart.Options;
  if (!options.text) return null;
  const text = new OutputText(chart.getCtx(), options.text, 0, 0);
  text.setCSSStyle(options.style instanceof CSSStyle ? options.style : new CSSStyle(options.style));
  if (!TextUtils.fitText(text, space.w, space.h, container)) return null;
  // A subtitle goes with its title, unless it has a place of its own.
  const alignment = getAlignment(options, name === 'subtitle' ? getAlignment(title) : undefined);
  LayoutUtils.align(space, toSimpleAlignment(alignment), text, text.getDimensions().w);
  const tooltip = text.isTruncated() ? text.getUntruncatedTextString() : null;
  chart.EventManager?.associate(text, new SimpleObjPeer(tooltip, null, null, { type: name }));
  chart.getCache().putToCache(name, text);
  return text;
}

/**
 * Aligns titles with the plot area that are to stand over or under it.
 * @param titleSpace of the titles
 * @param space of the plot area
 */
export function _updateTitles(
  chart: Chart,
  container: Container,
  titleSpace: Rectangle,
  space: Rectangle,
): void {
  const { title, footnote } = chart.Options;
  titleSpace.x = space.x;
  titleSpace.w = space.w;
  for (const [options, names] of [
    [title, ['title', 'subtitle']],
    [footnote, ['footnote']],
  ] as const) {
    const alignment = getAlignment(options);
    if (!options.text || !alignment.startsWith(PLOT_AREA)) continue;
    for (const name of names) {
      const text = chart.getCache().getFromCache(name) as OutputText | undefined;
      if (text) _alignTextToPlotArea(container, titleSpace, alignment, text);
    }
  }
}

function _alignTextToPlotArea(
  container: Container,
  space: Rectangle,
  alignment: string,
  text: OutputText,
): void {
  if (TextUtils.fitText(text, space.w, space.h, container)) {
    LayoutUtils.align(space, toSimpleAlignment(alignment), text, text.getDimensions().w);
  } else {
    // It stays where it was.
    container.addChild(text);
  }
}
