import { Fill } from './fill';

let invisibleFill: SolidFill | undefined;

export class SolidFill extends Fill {
  private readonly alpha: number;

  /** @param alpha from 0, transparent, to 1, opaque. Default: 1. */
  constructor(
    private readonly color: string,
    alpha?: number | null,
  ) {
    super();
    this.alpha = alpha ?? 1;
  }

  getColor(): string {
    return this.color;
  }

  getAlpha(): number {
    return this.alpha;
  }

  /** Colours are compared as written: "#FFFFFF" is another fill than "white". */
  override equals(other?: Fill | null): boolean {
    return other instanceof SolidFill && other.color === this.color && other.alpha === this.alpha;
  }

  /** Paints nothing, but lets the shape take pointer events. */
  static invisibleFill(): SolidFill {
    invisibleFill ??= new SolidFill('rgba(0,0,0,0)');
    return invisibleFill;
  }
}
