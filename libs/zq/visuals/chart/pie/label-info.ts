import { clamp } from 'zqs/zqcore-base';
import type { MultilineText, Rectangle } from 'zqs/zqlumo-toolkit';
import type { PieSliceShape } from './slice-shape';

/** A label beside the pie while its place is looked for. */
export class LumoChartPieLabelInfo {
  /**
   * @param angle the middle of the slice: degrees from the right, against the clock
   * @param position degrees from the top of the pie, by which the labels of a side are ordered
   * @param space that labels may stand in; sizes and places are in pixels
   */
  constructor(
    private readonly slice: PieSliceShape,
    private readonly sliceLabel: MultilineText,
    private readonly angle: number,
    private readonly position: number,
    private readonly width: number,
    private readonly height: number,
    private x: number,
    private y: number,
    private readonly space: Rectangle,
  ) {}

  getSlice(): PieSliceShape {
    return this.slice;
  }

  getSliceLabel(): MultilineText {
    return this.sliceLabel;
  }

  getAngle(): number {
    return this.angle;
  }

  getPosition(): number {
    return this.position;
  }

  getWidth(): number {
    return this.width;
  }

  getHeight(): number {
    return this.height;
  }

  getX(): number {
    return this.x;
  }

  setX(x: number): void {
    this.x = x;
  }

  getY(): number {
    return this.y;
  }

  setY(y: number): void {
    this.y = y;
  }

  /** The nearest y at which the whole label has room. */
  boundY(y: number): number {
    const { y: top, h } = this.space;
    return clamp(y, top, top + h - this.height);
  }
}
