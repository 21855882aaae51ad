import { ClipPath, type Context, Path, SelectionEffectUtils, Stroke } from 'zqs/zqlumo-toolkit';

type MaybeStroke = Stroke | null | undefined;

/** A theme with this behaviour wants thin borders. */
const THIN_BEHAVIOR = 'tamsel';
const THIN = { inner: 1, outer: 3 };

/** Seen on every colour, one beside the other. */
const DARK = new Stroke('#14212b', 1, 1, true);
const LIGHT = new Stroke('#ffffff', 1, 1, true);

/** The same line in another width, whatever the zoom. */
function withWidth(stroke: MaybeStroke, width: number): MaybeStroke {
  return stroke && new Stroke(stroke.getColor(), stroke.getAlpha(), width, true);
}

/**
 * The outline of an area that people select. Its borders lie inside of it, so that it looks the same on all sides
 * wherever it stands among its neighbours. That is why only half of their widths is seen.
 */
export class LumoSelectablePath extends Path {
  // In pixels of the screen.
  static readonly HOVER_STROKE_WIDTH = 5;
  static readonly SELECTED_INNER_STROKE_WIDTH = 5;
  static readonly SELECTED_OUTER_STROKE_WIDTH = 9;
  static readonly SELECTED_HOVER_OUTER_STROKE_WIDTH = 11;

  declare private dataColor?: string;

  constructor(context: Context, commands?: string | null, id?: unknown) {
    super(context, commands, id);
    this.setFillRule('evenodd');
  }

  getDataColor(): string | undefined {
    return this.dataColor;
  }

  /** Chooses the borders for a colour of data. Most areas never show them. */
  setDataColor(color: string): void {
    this.dataColor = color;
    this.setHoverStroke(null).setSelectedHoverStroke(null);
  }

  override setSelected(selected: boolean): void {
    if (selected === this.IsSelected) return;
    this.#createStrokes();
    if (selected && this.IsShowingHoverEffect) {
      this.CreateSelectedHoverStrokes();
      const { HOVER_STROKE_WIDTH, SELECTED_HOVER_OUTER_STROKE_WIDTH } = LumoSelectablePath;
      this.#setSelectedHoverWidths(...this.#getWidths(HOVER_STROKE_WIDTH, SELECTED_HOVER_OUTER_STROKE_WIDTH));
    } else if (selected) {
      this.#setSelectedWidths();
    }
    super.setSelected(selected);
    this.#clip();
  }

  override showHoverEffect(): void {
    this.#createStrokes();
    const { HOVER_STROKE_WIDTH, SELECTED_HOVER_OUTER_STROKE_WIDTH } = LumoSelectablePath;
    if (this.IsSelected) {
      this.CreateSelectedHoverStrokes();
      this.#setSelectedHoverWidths(HOVER_STROKE_WIDTH, SELECTED_HOVER_OUTER_STROKE_WIDTH);
    } else {
      this.HoverInnerStroke = withWidth(this.HoverInnerStroke, HOVER_STROKE_WIDTH);
    }
    super.showHoverEffect();
    this.#clip();
  }

  override hideHoverEffect(): void {
    if (this.IsSelected) this.#setSelectedWidths();
    super.hideHoverEffect();
    this.#clip();
  }

  override CreateSelectedHoverStrokes(): void {
    const { HOVER_STROKE_WIDTH, SELECTED_HOVER_OUTER_STROKE_WIDTH } = LumoSelectablePath;
    const [inner, outer] = this.#getWidths(HOVER_STROKE_WIDTH, SELECTED_HOVER_OUTER_STROKE_WIDTH);
    const innerStroke = this.#isThin() ? this.SelectedInnerStroke : this.HoverInnerStroke;
    this.SelectedHoverInnerStroke ??= withWidth(innerStroke, inner);
    this.SelectedHoverOuterStroke ??= withWidth(this.SelectedOuterStroke, outer);
  }

  override copyShape(): LumoSelectablePath {
    return new LumoSelectablePath(this.context, this.getCmds());
  }

  #createStrokes(): void {
    const { dataColor } = this;
    if (this.HoverInnerStroke || !dataColor) return;
    this.setHoverStroke(new Stroke(SelectionEffectUtils.getHoverBorderColor(dataColor), 1, 1, true));
    this.setSelectedStroke(DARK, LIGHT);
  }

  #isThin(): boolean {
    return this.context.getThemeBehavior?.() === THIN_BEHAVIOR;
  }

  #getWidths(inner: number, outer: number): [inner: number, outer: number] {
    return this.#isThin() ? [THIN.inner, THIN.outer] : [inner, outer];
  }

  #setSelectedWidths(): void {
    const { SELECTED_INNER_STROKE_WIDTH, SELECTED_OUTER_STROKE_WIDTH } = LumoSelectablePath;
    const [inner, outer] = this.#getWidths(SELECTED_INNER_STROKE_WIDTH, SELECTED_OUTER_STROKE_WIDTH);
    this.SelectedInnerStroke = withWidth(this.SelectedInnerStroke, inner);
    this.SelectedOuterStroke = withWidth(this.SelectedOuterStroke, outer);
  }

  #setSelectedHoverWidths(inner: number, outer: number): void {
    this.SelectedHoverInnerStroke = withWidth(this.SelectedHoverInnerStroke, inner);
    this.SelectedHoverOuterStroke = withWidth(this.SelectedHoverOuterStroke, outer);
  }

  /** Cuts the borders at the outline while there are any. */
  #clip(): void {
    const isMarked = this.IsSelected || this.IsShowingHoverEffect;
    const clip = isMarked ? new ClipPath() : null;
    clip?.addPath(this.getCmds() ?? '');
    this.setClipPath(clip);
  }
}
