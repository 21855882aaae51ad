/** Draws what tells people where in time they are: ticks with labels, pieces of time that stand out, single times. */
import { Line, OutputText, Rect, type Shape, Stroke, TextUtils } from 'zqs/zqlumo-toolkit';
import type { OverviewGeometry } from './overview-geometry';
import { LumoOverviewStyleUtils } from './overview-options';
import type { ParsedOverview, ParsedTick, ParsedTimeRange } from './overview-parser';

/** Pixels between a label and the edge of the overview. */
const LABEL_MARGIN = { across: 4, down: 2 };
/**
 * Shared by the strokes of the ticks; the lines of reference objects are made without it.
 */
const TICK_DASHES = { dashArray: '3' };
/**
 * Ranges are drawn after the window and the ticks, so a solid fill would hide both.
 */
const RANGE_ALPHA = 0.4;

/**
 * Each shape goes on top of those added before, so the order of calls decides what covers what.
 */
function addCrisp(overview: OverviewGeometry, shape: Shape): void {
  shape.setPixelHinting(true);
  overview.addChild(shape);
}

/** A line across the overview at a time. */
function makeTimeLine(overview: OverviewGeometry, place: number, id: string, stroke: Stroke): Line {
  // The place is a distance in pixels along the direction of time: a y where time runs down, an x
  // where it runs sideways.
  const { Width: width, Height: height } = overview;
  const [x1, y1, x2, y2] = overview.isVertical() ? [0, place, width, place] : [place, 0, place, height];
  const line = new Line(overview.getCtx(), x1, y1, x2, y2, id);
  line.setStroke(stroke);
  return line;
}

/** Marks the side of the time axis that is turned to the data. */
function drawTimeAxisBar(overview: OverviewGeometry): void {
  const { Width: width, Height: height, Options: options } = overview;
  const [axisWidth, axisHeight] = [overview.getTimeAxisWidth(), overview.getTimeAxisHeight()];
  // Only x counts where time runs down, and only y where it runs sideways. With a height of 80 and
  // an axis of 20, the bar lies at y = 60, or at y = 20 for an overview above.
  const x = overview.isRTL() ? axisWidth : width - axisWidth;
  const y = overview.isOverviewAbove() ? axisHeight : height - axisHeight;
  const [x1, y1, x2, y2] = overview.isVertical() ? [x, 0, x, height] : [0, y, width, y];
  const bar = new Line(overview.getCtx(), x1, y1, x2, y2, 'tab');
  bar.setSolidStroke(options.style.timeAxisBarColor, options.style.timeAxisBarAlpha);
  addCrisp(overview, bar);
}

/**
 * Needs the label after it was cut to fit, since its width decides where it starts from right to
 * left: in a width of 100, a label of 30 starts at 100 - 30 - 4 = 66.
 */
function placeVerticalLabel(overview: OverviewGeometry, label: OutputText, place: number): void {
  const { across } = LABEL_MARGIN;
  const atEnd = overview.Width - label.getDimensions().w - across;
  label.setX(overview.isRTL() ? Math.max(across, atEnd) : across).setY(place);
}

/**
 * The label stands after its line in reading direction. For a line at 300 and a label 40 wide, x
 * is 305, or 300 - 40 - 5 = 255 from right to left.
 */
function placeHorizontalLabel(overview: OverviewGeometry, label: OutputText, place: number): void {
  const padding = LumoOverviewStyleUtils._DEFAULT_AXIS_LABEL_PADDING;
  const top = overview.isOverviewAbove() ? 0 : overview.Height - overview.getTimeAxisHeight();
  const x = overview.isRTL() ? place - label.getDimensions().w - padding : place + padding;
  label.setX(x).setY(top + LABEL_MARGIN.down);
}

/** Labels that are too long for their room are cut. A tip shows all of them. */
function drawTick(
  overview: OverviewGeometry,
  { labelStyle, ticks }: ParsedOverview,
  tick: ParsedTick,
  index: number,
): void {
  const place = overview.getTimePlace(tick.time);
  // Room reaches to the next tick in the list, which nothing here sorts, so ticks have to come in
  // the order of time.
  const next = ticks[index + 1];
  const end = overview.isHorizontalRTL() ? 0 : overview.getOverviewSize();
  // From right to left the next place is the smaller one, hence the absolute value. Ticks at 100
  // and 180 leave a room of 80, of which the label may take 70.
  const room = Math.abs((next ? overview.getTimePlace(next.time) : end) - place);
  const stroke = new Stroke(overview.Options.style.timeIndicatorColor, 1, 1, false, TICK_DASHES);
  addCrisp(overview, makeTimeLine(overview, place, `tick${index}`, stroke));
  const label = new OutputText(overview.getCtx(), tick.label, 0, 0, `label${index}`);
  label.setCSSStyle(labelStyle);
  const isVertical = overview.isVertical();
  const padding = 2 * LumoOverviewStyleUtils._DEFAULT_AXIS_LABEL_PADDING;
  const width = (isVertical ? overview.Width : room) - padding;
  // If the text doesn't fit, the tick keeps its line, which is already added, and only the placing
  // of the label is skipped.
  if (!TextUtils.fitText(label, width, Number.POSITIVE_INFINITY, overview)) return;
  if (isVertical) placeVerticalLabel(overview, label, place);
  else placeHorizontalLabel(overview, label, place);
}

/**
 * Without a time axis only the bar is left out; ticks are drawn all the same.
 */
export function drawTimeAxis(overview: OverviewGeometry, parsed: ParsedOverview): void {
  if (parsed.timeAxis) drawTimeAxisBar(overview);
  parsed.ticks.forEach((tick, index) => {
    drawTick(overview, parsed, tick, index);
  });
}

export function drawTimeRange(overview: OverviewGeometry, { start, end, color }: ParsedTimeRange): void {
  const places = [overview.getTimePlace(start), overview.getTimePlace(end)];
  // From right to left the start lies to the right of the end. Places 400 and 250 give a rectangle
  // from 250 with a size of 150, where a plain difference would be negative.
  const [from, size] = [Math.min(...places), Math.abs(places[1] - places[0])];
  const top = overview.isOverviewAbove() ? overview.getTimeAxisHeight() : 0;
  const [x, y, width, height] = overview.isVertical()
    ? [0, from, overview.Width - overview.getTimeAxisWidth(), size]
    : [from, top, size, overview.Height - overview.getTimeAxisHeight()];
  const range = new Rect(overview.getCtx(), x, y, width, height, 'ftr');
  // A range without a colour is still added, so it exists as a drawn thing with its id and cursor.
  if (color) range.setSolidFill(color, RANGE_ALPHA);
  else range.setInvisibleFill();
  // The range can cover the window, so it shows the same cursor.
  range.setCursor('move');
  addCrisp(overview, range);
}

/** Times that lie outside of the range have no line. */
export function drawReferenceLines(overview: OverviewGeometry): void {
  const { referenceObjects, style } = overview.Options;
  const [min, max] = overview.isVertical()
    ? [overview._yMin, overview._yMax]
    : [overview._xMin, overview._xMax];
  // The index is that of the list, so skipped entries leave gaps in the ids and a line's id still
  // leads back to its entry.
  referenceObjects?.forEach((time, index) => {
    // Both ends of the range count as inside. The negated test also drops NaN, which a test for
    // being below or above would let through.
    if (typeof time !== 'number' || !(time >= min && time <= max)) return;
    const stroke = new Stroke(style.currentTimeIndicatorColor);
    addCrisp(
      overview,
      makeTimeLine(overview, overview.getTimePlace(time), `referenceObjects${index}`, stroke),
    );
  });
}
