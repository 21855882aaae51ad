/*
 * Turns a time axis into shapes: a framed background, a separator and a label for its intervals,
 * and reference lines across it. The painter reads times, positions and styles from the axis it
 * belongs to, and keeps the span it drew last along with the labels it made. A host can ask
 * whether that span still covers a new view; if so, moving the labels is enough, otherwise
 * everything is drawn anew. Positions along time are mirrored for right-to-left text only when a
 * shape is placed.
 */
import { Container, CSSStyle, Line, OutputText, Rect, Stroke } from 'zqs/zqlumo-toolkit';
import type { AxisReferenceObjects } from './axis-options';
import type { Interval } from './calendar';
import { placeLabel } from './interval-labels';
import type { TimeAxis } from './time-axis';
import type { LabelPosition } from './time-scales';

/** How an axis is drawn. */
export const LumoTimeAxisStyleUtils = {
  /** Pixels. */
  DEFAULT_BORDER_WIDTH: 1,

  getAxisStyle({
    backgroundColor,
    borderColor,
    separatorColor,
    labelStyle,
  }: Record<string, unknown>): CSSStyle {
    // The colours go into a new style built from the label style, not into the object that the
    // options hold.
    const style = new CSSStyle(labelStyle as CSSStyle);
    style.parseInlineStyle({
      'background-color': backgroundColor,
      'border-color': borderColor,
      'separator-color': separatorColor,
      'border-width': LumoTimeAxisStyleUtils.DEFAULT_BORDER_WIDTH,
    });
    return style;
  },
};

/** A drawn label. Those of long intervals move along with the view, so that people always see one. */
interface DrawnLabel {
  text: OutputText;
  /** Pixels along the axis, as is the length. */
  interval: Interval;
  length: number;
  position: LabelPosition;
}

/** Draws the part of an axis that people see, and a little beyond it. */
export class AxisPainter {
  readonly #background: Rect;
  readonly #content: Container;
  #labels: DrawnLabel[] = [];
  /** What was drawn last, in milliseconds. */
  #drawn: Interval | null = null;

  constructor(private readonly axis: TimeAxis) {
    const context = axis.getCtx();
    this.#background = new Rect(context, 0, 0, 0, 0);
    this.#background.setClassName('zq-timeaxis-background');
    this.#content = new Container(context);
    // The background goes in first, so that it lies beneath the content. It stays for the
    // painter's lifetime, while the content is emptied at each drawing.
    axis.addChild(this.#background);
    axis.addChild(this.#content);
  }

  /** Whether a view can be moved over what is drawn. */
  covers({ start, end }: Interval): boolean {
    // Both ends count as covered: with 1000 to 5000 drawn, a view of 1000 to 5000 passes and one
    // of 4500 to 5500 doesn't. After clearing, no view passes.
    return this.#drawn !== null && this.#drawn.start <= start && this.#drawn.end >= end;
  }

  clear(): void {
    this.#drawn = null;
    this.#labels = [];
    while (this.#content.getNumChildren() > 0) {
      // Taking the first child each time works because the others move up. Without the removal the
      // loop wouldn't end.
      const child = this.#content.getChildAt(0);
      child?.removeFromParent();
      child?.destroy();
    }
  }

  /** @param range what to draw @param view what people see of it */
  draw(range: Interval, view: Interval, referenceObjects?: AxisReferenceObjects | null): void {
    this.clear();
    this.#drawFrame();
    const { axis } = this;
    for (const interval of axis.listIntervals(range.start, range.end)) this.#drawInterval(interval);
    for (const record of referenceObjects?.referenceObjects ?? []) {
      const time = axis.toTime(record.value);
      // Times at either end of the range are still drawn.
      if ((record.type ?? 'line') !== 'line' || time === null || time < range.start || time > range.end)
        continue;
      const line = this.#drawLine(time);
      line.setClassName(String(record.svgClassName ?? referenceObjects?.defaultStyleClass ?? ''));
      if (referenceObjects?.defaultStroke) line.setSolidStroke(referenceObjects.defaultStroke);
      if (record.svgStyle) line.setStyle(record.svgStyle as object);
    }
    // Set only once all shapes exist, since clearing has reset it. The object is kept, not copied,
    // so callers mustn't change it afterwards.
    this.#drawn = range;
    this.follow(view);
  }

  /** Brings the labels to where they can be seen. */
  follow(view: Interval): void {
    const { axis } = this;
    const seen = { start: axis.getPosition(view.start), end: axis.getPosition(view.end) };
    for (const { text, interval, length, position } of this.#labels) {
      const middle = placeLabel(interval, seen, length, position);
      if (middle === null) continue;
      if (axis.isVertical()) text.setY(middle);
      else text.setX(axis.toPlace(middle));
    }
  }

  #drawFrame(): void {
    const { axis } = this;
    const style = axis.getAxisStyle();
    const [length, size] = [axis.getAxisLength(), axis.getSize()];
    const [width, height] = axis.isVertical() ? [size, length] : [length, size];
    this.#background.setWidth(width).setHeight(height);
    this.#background.setSolidFill(style.getStyle(CSSStyle.BACKGROUND_COLOR) ?? 'none');
    const isFramed = ['top', 'right', 'bottom', 'left'].some((side) => axis.getBorderWidth(side) > 0);
    const color = style.getStyle(CSSStyle.BORDER_COLOR) ?? 'none';
    // Dashes and gaps alternate from the top side onwards. With 200 by 30 pixels and only the
    // bottom shown, they are "0,230,200,30".
    const dashes = { dashArray: axis.calcStrokeDashArray() };
    this.#background.setStroke(isFramed ? new Stroke(color, 1, style.getBorderWidth(), false, dashes) : null);
  }

  #drawInterval({ start, end }: Interval): void {
    const { axis } = this;
    const range = axis.getRange();
    // An interval that begins at or before the start of the axis gets no separator.
    if (start > range.start) {
      const line = this.#drawLine(start);
      line.setSolidStroke(axis.getAxisStyle().getStyle('separator-color') ?? 'none');
      line.setPixelHinting(true);
    }
    // Cut to the axis, so that a label is placed within the part that exists. The text still comes
    // from the uncut start.
    const interval = {
      start: axis.getPosition(Math.max(start, range.start)),
      end: axis.getPosition(Math.min(end, range.end)),
    };
    const label = axis.formatDate(new Date(start));
    const length = axis.getLabelLength(label);
    const position = axis.getLabelPosition();
    // The interval also stands in for the view here, which asks whether the label has a place when
    // all of the interval is seen.
    if (!label || placeLabel(interval, interval, length, position) === null) return;
    const text = new OutputText(axis.getCtx(), label);
    text.setCSSStyle(axis.getLabelStyle());
    text.setMouseEnabled(false);
    text.alignCenter();
    text.alignMiddle();
    // Only the place across the axis is set here; the one along it comes from `follow`.
    if (axis.isVertical()) text.setX(axis.getSize() / 2);
    else text.setY(axis.getSize() / 2);
    this.#content.addChild(text);
    this.#labels.push({ text, interval, length, position });
  }

  #drawLine(time: number): Line {
    const { axis } = this;
    const place = axis.toPlace(axis.getPosition(time));
    const size = axis.getSize();
    const [x1, y1, x2, y2] = axis.isVertical() ? [0, place, size, place] : [place, 0, place, size];
    const line = new Line(axis.getCtx(), x1, y1, x2, y2);
    line.setMouseEnabled(false);
    this.#content.addChild(line);
    return line;
  }
}
