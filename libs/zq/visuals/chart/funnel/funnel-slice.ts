import { Agent, type Context, Matrix, type OutputText, Path, Rectangle } from 'zqs/zqlumo-toolkit';

/** How high the end of a funnel is beside its beginning. */
const END_HEIGHT = 0.25;

/** What is taken off the drawing of a selected slice on either side, so that its rings have room. In pixels. */
const SELECTION_MARGIN = { left: 2, right: 1 };

export interface FunnelPaths {
  slice: string;
  bar?: string;
  sliceBounds: Rectangle;
}

/** A slice of a funnel that lies on its side, with the wide end where people begin to read. */
export class LumoChartFunnelSlice extends Path {
  /** How far the ends of a slice bulge in three dimensions, as a part of its height. */
  static readonly _FUNNEL_3D_WIDTH_RATIO = 0.08;

  _bar: Path | null = null;
  _label: OutputText | null = null;

  /**
   * @param _startPercent from 0 to 1, as are the others
   * @param _fillPercent the part that has been reached; null for a slice without a bar
   * @param _gap to the next slice, in pixels
   */
  constructor(
    context: Context,
    readonly _funnelWidth: number,
    readonly _funnelHeight: number,
    public _startPercent: number,
    public _valuePercent: number,
    public _fillPercent: number | null,
    public _3dRatio: number,
    private readonly _gap = 0,
  ) {
    super(context);
    this.setCmds(this._getPath().slice);
  }

  /** Lets a bar show how much is reached. */
  addBar(bar: Path): void {
    this._bar = bar;
    bar.setCmds(this._getPath().bar);
    this.addChild(bar);
  }

  addLabel(label: OutputText): void {
    this._label = label;
    label.setMatrix(this._getLabelPos(this._getPath().sliceBounds));
    this.addChild(label);
  }

  /** The outlines for the present numbers. */
  _getPath(): FunnelPaths {
    const { _funnelWidth: width, _startPercent: start, _valuePercent: value, _fillPercent: fill } = this;
    const length = Math.max(value * width - this._gap, 0);
    const isRtl = Agent.isRightToLeft(this.getCtx());
    const near = start * width;
    const [x1, x2] = isRtl ? [width - near, width - near - length] : [near, near + length];
    const [h1, h2] = [this.#getHeight(near), this.#getHeight(near + length)];
    const top = (this._funnelHeight - h1) / 2;
    const sliceBounds = new Rectangle(Math.min(x1, x2), top, length, h1);
    const slice = this.#drawSection(x1, x2, h1, h2, 1);
    return fill === null
      ? { slice, sliceBounds }
      : { slice, bar: this.#drawSection(x1, x2, h1, h2, fill), sliceBounds };
  }

  /** The height in the middle, where the label stands. */
  getMiddleHeight(): number {
    return this.#getHeight((this._startPercent + this._valuePercent / 2) * this._funnelWidth);
  }

  #getHeight(distance: number): number {
    return this._funnelHeight * (1 - ((1 - END_HEIGHT) * distance) / this._funnelWidth);
  }

  /** @param part of the height, from below */
  #drawSection(x1: number, x2: number, h1: number, h2: number, part: number): string {
    const middle = this._funnelHeight / 2;
    const draw = (x: number, height: number, isUpwards: boolean) => {
      const [bottom, top] = [middle + height / 2, middle + height / 2 - part * height];
      const [from, to] = isUpwards ? [bottom, top] : [top, bottom];
      return { start: `${x},${from}`, edge: this.#drawEdge(x, height * part, to, isUpwards) };
    };
    const [first, second] = [draw(x1, h1, true), draw(x2, h2, false)];
    return `M${first.start}${first.edge}L${second.start}${second.edge}Z`;
  }

  /** In three dimensions each end is half a circle, seen from the side. */
  #drawEdge(x: number, height: number, toY: number, isUpwards: boolean): string {
    const rx = this._3dRatio * height * LumoChartFunnelSlice._FUNNEL_3D_WIDTH_RATIO;
    if (rx <= 0) return `L${x},${toY}`;
    const isRtl = Agent.isRightToLeft(this.getCtx());
    return `A${rx},${height / 2},0,0,${isUpwards === isRtl ? 1 : 0},${x},${toY}`;
  }

  /** Turns the label across the funnel and puts it into the middle of the slice. */
  _getLabelPos({ x, y, w, h }: Rectangle): Matrix {
    const ratio = (this._funnelWidth / this._funnelHeight) * LumoChartFunnelSlice._FUNNEL_3D_WIDTH_RATIO;
    const shift = (this._3dRatio * (h * ratio)) / 2;
    const [middleX, middleY] = [x + w / 2, y + h / 2];
    if (Agent.isRightToLeft(this.getCtx())) {
      return new Matrix().rotate(Math.PI / 2).translate(middleX - shift, middleY);
    }
    return new Matrix().rotate((3 * Math.PI) / 2).translate(middleX + shift, middleY);
  }

  getAnimParams(): number[] {
    const { _startPercent, _valuePercent, _fillPercent, _3dRatio } = this;
    return [_startPercent, _valuePercent, _fillPercent ?? 0, this.getAlpha(), _3dRatio];
  }

  setAnimParams([start, value, fill, alpha, ratio]: readonly number[]): void {
    this._startPercent = start;
    this._valuePercent = value;
    if (this._fillPercent !== null) this._fillPercent = fill;
    this.setAlpha(alpha);
    this._3dRatio = ratio;
    const { slice, bar, sliceBounds } = this._getPath();
    this.setCmds(slice);
    if (bar !== undefined) this._bar?.setCmds(bar);
    this._label?.setMatrix(this._getLabelPos(sliceBounds));
  }

  override setSelected(selected: boolean): void {
    if (selected === this.IsSelected) return;
    if (this._bar) {
      this.IsSelected = selected;
      this._bar.setSelected(selected);
    } else {
      super.setSelected(selected);
    }
    this.#narrow(this._bar ?? this, selected);
  }

  // The slice behind a bar shows none of its states.

  override showHoverEffect(): void {
    if (this._bar) this._bar.showHoverEffect();
    else super.showHoverEffect();
  }

  override hideHoverEffect(): void {
    if (this._bar) this._bar.hideHoverEffect();
    else super.hideHoverEffect();
  }

  #narrow(shape: Path, selected: boolean): void {
    const { x, w } = this._getPath().sliceBounds;
    const margin = SELECTION_MARGIN.left + SELECTION_MARGIN.right;
    const isNarrowed = selected && w > margin;
    shape.setScaleX(isNarrowed ? (w - margin) / w : 1);
    shape.setTranslateX(isNarrowed ? SELECTION_MARGIN.left + (margin * x) / w : 0);
  }
}
