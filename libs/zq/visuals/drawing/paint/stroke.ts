export interface DashProps {
  dashArray?: string | number;
  dashOffset?: number;
}

/** The shortest pieces of a broken line, in pixels. */
const SHORTEST_PIECES = new Map([
  ['dashed', 6],
  ['dotted', 2],
]);

/** How an outline or a line is drawn. */
export class Stroke {
  private readonly alpha: number;
  private readonly width: number;

  /**
   * @param color "none" draws nothing
   * @param alpha from 0, transparent, to 1, opaque. Default: 1.
   * @param width in units of the shape. Default: 1.
   * @param isFixed whether the width stays the same on the screen when the shape is scaled
   * @param lineProps goes on unread to strokes made from this one
   */
  constructor(
    private readonly color: string,
    alpha?: number | null,
    width?: number | null,
    private readonly isFixed = false,
    private readonly dashProps?: DashProps | null,
    private readonly lineProps?: object | null,
  ) {
    this.alpha = alpha ?? 1;
    this.width = width ?? 1;
  }

  getColor(): string {
    return this.color;
  }

  getAlpha(): number {
    return this.alpha;
  }

  getWidth(): number {
    return this.width;
  }

  isFixedWidth(): boolean {
    return this.isFixed;
  }

  getDashProps(): DashProps | null {
    return this.dashProps ?? null;
  }

  getLineProps(): object | null {
    return this.lineProps ?? null;
  }

  /** @param type "dashed" or "dotted"; any other is a line without gaps */
  static getDefaultDashProps(type: string, width: number): DashProps | null {
    const shortest = SHORTEST_PIECES.get(type);
    if (!shortest) return null;
    const length = type === 'dashed' ? 2 * Math.ceil(width) : Math.ceil(width);
    return { dashArray: String(Math.max(shortest, length)) };
  }
}
