import { Rectangle } from 'zqs/zqlumo-toolkit';

/** Where something lies: pixels from the start of the content, and from the axis. */
export interface Place {
  start: number;
  length: number;
  distance: number;
  size: number;
}

/** The room of a series beside the axis. */
export class Strip {
  /**
   * @param isReversed whether time runs from right to left
   * @param isAfterAxis whether the axis is above the strip, or left of it
   * @param length in the direction of time @param size across it
   */
  constructor(
    readonly isVertical: boolean,
    readonly isReversed: boolean,
    readonly isAfterAxis: boolean,
    readonly length: number,
    readonly size: number,
  ) {}

  /** The box on the drawing. */
  toBox({ start, length, distance, size }: Place): Rectangle {
    const along = this.isReversed ? this.length - start - length : start;
    const across = this.isAfterAxis ? distance : this.size - distance - size;
    return this.isVertical
      ? new Rectangle(across, along, size, length)
      : new Rectangle(along, across, length, size);
  }

  /** The commands of a line across the strip, from one distance to another. */
  toLine(position: number, from: number, to: number): string {
    const { x, y, w, h } = this.toBox({ start: position, length: 0, distance: from, size: to - from });
    return this.isVertical ? `M${x} ${y}h${w}` : `M${x} ${y}v${h}`;
  }
}
