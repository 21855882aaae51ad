import { Agent, BaseComponent } from 'zqs/zqlumo-toolkit';
import { LumoTimeAxisStyleUtils } from './axis-drawing';
import type { TimeAxisOptions } from './axis-options';

const SIDES = ['top', 'right', 'bottom', 'left'] as const;

/** The size of an axis, and the frame around it. */
export abstract class AxisFrame extends BaseComponent<TimeAxisOptions> {
  /** Pixels along time, and across it. */
  protected canvasLength = 0;
  protected canvasSize = 0;
  #isVertical = false;
  #borderWidth = LumoTimeAxisStyleUtils.DEFAULT_BORDER_WIDTH;
  #shownBorders = [false, false, false, false];

  isVertical(): boolean {
    return this.#isVertical;
  }

  setIsVertical(isVertical: boolean): void {
    this.#isVertical = isVertical;
  }

  /** Across time. */
  getSize(): number {
    return this.canvasSize;
  }

  getAxisLength(): number {
    return this.canvasLength;
  }

  /** Where a position lies on the axis, from the left or the top. */
  toPlace(position: number): number {
    const isReversed = !this.#isVertical && Agent.isRightToLeft(this.context);
    return isReversed ? this.canvasLength - position : position;
  }

  _prepareCanvasViewport(): void {
    this.canvasLength = this.#isVertical ? this.Height : this.Width;
    this.canvasSize = this.#isVertical ? this.Width : this.Height;
  }

  setBorderVisibility(top: boolean, right: boolean, bottom: boolean, left: boolean): void {
    this.#shownBorders = [top, right, bottom, left];
  }

  setBorderWidth(width: number): void {
    this.#borderWidth = width;
  }

  /** @param side "top", "right", "bottom" or "left"; without one, the width of those that are drawn */
  getBorderWidth(side?: string): number {
    const index = SIDES.indexOf(side as (typeof SIDES)[number]);
    return index < 0 || this.#shownBorders[index] ? this.#borderWidth : 0;
  }

  /** The frame is one outline, in which the sides that aren't drawn are gaps. */
  calcStrokeDashArray(): string {
    const [along, across] = [this.canvasLength, this.canvasSize];
    const [horizontal, vertical] = this.#isVertical ? [across, along] : [along, across];
    const dashes = [0];
    for (const side of SIDES) {
      const isDrawn = this.getBorderWidth(side) > 0;
      const isDash = dashes.length % 2 === 1;
      if (isDrawn !== isDash) dashes.push(0);
      dashes[dashes.length - 1] += side === 'top' || side === 'bottom' ? horizontal : vertical;
    }
    return dashes.join(',');
  }
}
