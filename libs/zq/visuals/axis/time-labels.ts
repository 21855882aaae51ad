import { OutputText, Rectangle, TextUtils } from 'zqs/zqlumo-toolkit';
import { isHorizontal } from './axis-ends';
import type { AxisLabel } from './axis-info';
import type { LumoTimeAxisInfo } from './time-axis';
import { chooseTimes } from './time-choice';

/** One row of labels. What has no room is null; its tick may still be drawn. */
export interface TimeRow {
  labels: (AxisLabel | null)[];
  coords: (number | null)[];
}

/** The second row is missing where there are no periods to name. */
export type TimeRows = [moments: TimeRow, periods: TimeRow | null];

interface MeasuredLabel {
  text: string;
  /** Of the tick. */
  coord: number;
  /** Along the axis, with what was needed to keep the label in its bounds. */
  box: Rectangle;
}

/** Writes the labels of a time axis: times or days in the first row, and in the second the periods that they lie in. */
export class TimeLabelWriter {
  readonly #isHorizontal: boolean;

  constructor(private readonly axis: LumoTimeAxisInfo) {
    this.#isHorizontal = isHorizontal(axis.Options);
  }

  /**
   * @param unit of the calendar by which labels may be left out. Without it, they are left out at equal distances.
   * @returns null if the labels have no room
   */
  writeRows(times: readonly number[], unit: number | null): TimeRows | null {
    const texts = times.map((time, i) => {
      const previous = i > 0 ? new Date(times[i - 1]) : null;
      return this.axis._formatAxisLabel(new Date(time), previous, false);
    });
    const coords = times.map((time) => this.axis.getUnboundedCoordAt(time)!);
    const first = this.#writeMoments(
      texts.map(([text], i) => this.#measure(text, coords[i], false)),
      times,
      unit,
    );
    if (!first) return null;
    const periods = texts.flatMap(([, text], i) => {
      // The first period has begun before the axis.
      return text === null ? [] : this.#measure(text, i === 0 ? this.axis.getStartCoord() : coords[i], true);
    });
    return [first, periods.length > 0 ? this.#writePeriods(periods) : null];
  }

  #writeMoments(labels: MeasuredLabel[], times: readonly number[], unit: number | null): TimeRow | null {
    const getBoxes = (indexes: readonly number[]) => indexes.map((i) => labels[i].box);
    const all = [...labels.keys()];
    const chosen =
      unit === null
        ? this.axis.SkipLabels(all, getBoxes(all))
        : chooseTimes(times, unit, (indexes) => !this.axis.IsOverlapping(getBoxes(indexes), 0));
    return (
      chosen && {
        labels: labels.map((label, i) => (chosen.includes(i) ? this.#create(label, false) : null)),
        coords: labels.map(({ coord }) => coord),
      }
    );
  }

  /** A period that hardly begins in sight gives way to the others, and one that has no room to the next. */
  #writePeriods(periods: MeasuredLabel[]): TimeRow {
    const row: TimeRow = { labels: [], coords: periods.map(({ coord }) => coord) };
    let next: Rectangle | null = null;
    for (let i = periods.length - 1; i >= 0; i--) {
      const { coord, box } = periods[i];
      const isCut = this.#getOverflow(coord, this.#getLength(box), true) !== 0;
      const hasRoom = !(isCut && i > 0) && !this.axis.IsOverlapping([box, next], 0);
      row.labels[i] = hasRoom ? this.#create(periods[i], true) : null;
      if (hasRoom) next = box;
    }
    return row;
  }

  #measure(text: string, coord: number, isPeriod: boolean): MeasuredLabel {
    const { x, y, w, h } = this.#getBox(text, coord, isPeriod);
    if (isPeriod) return { text, coord, box: new Rectangle(x, y, w, h) };
    const overflow = this.#getOverflow(coord, this.#isHorizontal ? w : h, false);
    const box = this.#isHorizontal
      ? new Rectangle(x - overflow, y, w, h)
      : new Rectangle(x, y - overflow, w, h);
    return { text, coord, box };
  }

  #getBox(text: string, coord: number, isPeriod: boolean): Rectangle {
    const width = TextUtils.getTextStringWidth(this.axis.getCtx(), text, this.axis.Options.tickLabel.style);
    const height = this.axis.getTickLabelHeight();
    if (!this.#isHorizontal) return new Rectangle(0, coord - height / 2, width, height);
    const start = isPeriod ? (this.axis.Options.isRTL ? width : 0) : width / 2;
    return new Rectangle(coord - start, 0, width, height);
  }

  #getLength({ w, h }: Rectangle): number {
    return this.#isHorizontal ? w : h;
  }

  /** Beside the plot area, all labels have their middle at the tick. */
  #getOverflow(coord: number, length: number, isPeriod: boolean): number {
    const isStartAligned = isPeriod && this.#isHorizontal;
    return this.axis._getLabelOverflow(coord, length, isStartAligned, this.axis.Options.isRTL === true);
  }

  #create({ text, box }: MeasuredLabel, isPeriod: boolean): AxisLabel {
    const label = new OutputText(this.axis.getCtx(), text);
    label.setCSSStyle(this.axis.Options.tickLabel.style);
    if (!this.#isHorizontal) {
      label.alignMiddle();
      label.setY(box.y + box.h / 2);
    } else if (!isPeriod) {
      label.alignCenter();
      label.setX(box.x + box.w / 2);
    } else if (this.axis.Options.isRTL) {
      label.alignRight();
      label.setX(box.x + box.w);
    } else {
      label.setX(box.x);
    }
    return label;
  }
}
