import {
  Container,
  type Context,
  Line,
  type Point,
  type Rectangle,
  SimpleMarker,
  Stroke,
} from 'zqs/zqlumo-toolkit';
import type { DataCursorStyle } from '../model/options';

/** By this class the theme may draw something over the line. */
const OUTER_LINE_CLASS = 'zq-chart-data-cursor-outer-line';

/** A line across the plot area, and a marker on the item that it is at. The pointer doesn't feel it. */
export class LumoChartDataCursor extends Container {
  /** Of the tip that belongs to it, apart from that of the chart. */
  static readonly TOOLTIP_ID = '_lumoChartDataCursorTooltip';

  readonly #lines: readonly Line[];
  #marker: Container | null = null;
  /** The innermost of the marker's rings, which has the colour of the item. */
  #disc: SimpleMarker | null = null;
  #markerShape = '';
  #behavior = 'auto';

  /** @param _isHorizontal whether the groups of the chart lie above each other */
  constructor(
    context: Context,
    private readonly _style: DataCursorStyle,
    private readonly _isHorizontal: boolean,
  ) {
    super(context);
    const { lineWidth, lineColor, lineStyle } = _style;
    const dashes = Stroke.getDefaultDashProps(lineStyle, lineWidth);
    const [line, outerLine] = [0, 1].map(() => new Line(context, 0, 0, 0, 0, 'dcLine'));
    line.setStroke(new Stroke(lineColor, 1, lineWidth, false, dashes));
    outerLine.setClassName(OUTER_LINE_CLASS);
    this.#lines = [line, outerLine];
    for (const child of this.#lines) this.addChild(child);
    this.addMarker(SimpleMarker.CIRCLE, _style.markerSize);
    this.setMouseEnabled(false);
    this.setVisible(false);
  }

  isHorizontal(): boolean {
    return this._isHorizontal;
  }

  getBehavior(): string {
    return this.#behavior;
  }

  setBehavior(behavior: string): void {
    this.#behavior = behavior;
  }

  /** @param markerSize the diameter inside the rings, in pixels */
  addMarker(markerShape: string, markerSize: number): void {
    const { lineWidth, lineColor, markerDisplayed } = this._style;
    if (markerDisplayed === 'off') return;
    this.#markerShape = markerShape;
    this.#marker?.removeFromParent();
    this.#marker?.destroy();
    this.#marker = new Container(this.getCtx());
    const [outerRing, middleRing, disc] = [4, 2, 0].map((lineWidths) => {
      const size = markerSize + lineWidths * lineWidth;
      return new SimpleMarker(this.getCtx(), markerShape, 0, 0, size, size);
    });
    outerRing.setSolidFill(lineColor);
    middleRing.setSolidFill('white');
    for (const ring of [outerRing, middleRing, disc]) this.#marker.addChild(ring);
    this.#marker.setMouseEnabled(false);
    this.#disc = disc;
    this.addChild(this.#marker);
  }

  /** @param coord along the groups, on the stage */
  showLine({ x, y, w, h }: Rectangle, coord: number): void {
    for (const line of this.#lines) {
      const ends = this._isHorizontal ? [x, coord, x + w, coord] : [coord, y, coord, y + h];
      line.setX1(ends[0]).setY1(ends[1]).setX2(ends[2]).setY2(ends[3]);
    }
    this.setVisible(true);
  }

  /** Marks an item at a place on the stage. */
  showMarker({ x, y }: Point, color: string, shape: string): void {
    if (shape !== this.#markerShape) this.addMarker(shape, this._style.markerSize);
    this.#marker?.setTranslate(x, y);
    this.#marker?.setVisible(true);
    this.#disc?.setSolidFill(color);
  }

  hideMarker(): void {
    this.#marker?.setVisible(false);
  }
}
