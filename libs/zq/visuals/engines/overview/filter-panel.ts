import { Container, type Context, Rect } from 'zqs/zqlumo-toolkit';

export interface FilterPanelLook {
  color: string;
  alpha: number;
  /** Pixels beside the window by which a finger can resize it; 0 for none. */
  handleSize: number;
}

/** Veils what lies beside the window. */
export class FilterPanel extends Container {
  readonly #background: Rect;
  readonly #handle: Rect | null = null;

  /** @param id of the panel, which is "lbg" or "rbg" */
  constructor(
    context: Context,
    id: string,
    { color, alpha, handleSize }: FilterPanelLook,
    private readonly height: number,
  ) {
    super(context);
    this.#background = new Rect(context, 0, 0, 0, height, id);
    this.#background.setSolidFill(color, alpha);
    this.addChild(this.#background);
    if (handleSize === 0) return;
    this.#handle = new Rect(context, 0, 0, handleSize, height, `${id}rh`);
    this.#handle.setInvisibleFill();
    this.addChild(this.#handle);
  }

  getBackground(): Rect {
    return this.#background;
  }

  getHandle(): Rect | null {
    return this.#handle;
  }

  /** @param handleX where the handle begins, beside the window */
  place(from: number, to: number, handleX: number): void {
    this.#background
      .setX(from)
      .setWidth(Math.max(to - from, 0))
      .setHeight(this.height);
    this.#handle?.setX(handleX);
  }
}
