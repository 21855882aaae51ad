import { type Context, Path, Stroke } from 'zqs/zqlumo-toolkit';

/** Pixels by which a line is wider while it is hovered or selected. */
const HOVER_GROWTH = 2;
const SELECTED_GROWTH = 3;
/** In pixels. Thin lines are hard to hit, above all with a finger. */
const HIT_WIDTH = 16;

/** A line between two places. */
export class LumoMapLink extends Path {
  readonly #ground: Path;

  constructor(
    context: Context,
    private readonly color: string,
    private readonly width: number,
  ) {
    super(context);
    this.#ground = new Path(context);
    // Nobody sees it, but the pointer meets it.
    this.#ground.setStroke(new Stroke('#000000', 0, Math.max(width, HIT_WIDTH)));
    this.addChild(this.#ground);
    this.#draw();
  }

  override setCmds(commands?: string | null): this {
    // The constructor of the class above draws first.
    if (commands) this.#ground.setCmds(commands);
    return super.setCmds(commands);
  }

  override setSelected(selected: boolean): void {
    this.IsSelected = selected;
    this.#draw();
  }

  override showHoverEffect(): void {
    this.IsShowingHoverEffect = true;
    this.#draw();
  }

  override hideHoverEffect(): void {
    this.IsShowingHoverEffect = false;
    this.#draw();
  }

  /** The width shows the state, so there is no copy with a ring. */
  override UpdateSelectionEffect(): void {}

  #draw(): void {
    const growth = (this.IsSelected ? SELECTED_GROWTH : 0) + (this.IsShowingHoverEffect ? HOVER_GROWTH : 0);
    this.setStroke(new Stroke(this.color, 1, this.width + growth));
  }
}
