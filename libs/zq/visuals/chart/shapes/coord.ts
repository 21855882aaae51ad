/** Where a line or the edge of an area is at a group. All coordinates are pixels along the axes. */
export class LumoChartCoord {
  /**
   * @param x null where there is no value, which breaks the line; on polar charts an angle
   * @param y1 where the line arrives at this x
   * @param y2 where it goes on from. It jumps if that is somewhere else.
   * @param group the key by which the old and the new line know the same point
   * @param filtered whether the drawing leaves the point out, since its neighbours cover it
   */
  constructor(
    public x: number | null = null,
    public y1: number | null = null,
    public y2: number | null = null,
    public groupIndex = -1,
    public group: unknown = null,
    public filtered = false,
  ) {}

  /** Whether a jump leads away from the baseline. */
  isUpstep(baseline: number): boolean {
    return Math.abs((this.y2 ?? 0) - baseline) > Math.abs((this.y1 ?? 0) - baseline);
  }

  /** Of both places at this x, the one farther from the baseline, which is that of the value itself. */
  getValueCoord(baseline: number): number {
    return (this.isUpstep(baseline) ? this.y2 : this.y1) as number;
  }

  clone(): LumoChartCoord {
    return new LumoChartCoord(this.x, this.y1, this.y2, this.groupIndex, this.group, this.filtered);
  }
}
