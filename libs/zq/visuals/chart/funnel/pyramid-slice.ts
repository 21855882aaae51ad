import { Agent, type Context, Matrix, type OutputText, Path, PathUtils, Rectangle } from 'zqs/zqlumo-toolkit';
import { isTamsel } from '../shapes/theme-behavior';

/** How far the side of a pyramid reaches back, as parts of the pyramid's width. */
const SIDE_WIDTH = 0.2;
const SIDE_HEIGHT = 0.08;

/** What is taken off the drawing of a selected slice, so that its rings have room. In pixels. */
const SELECTION_MARGIN = { left: 2, right: 1, top: 3, bottom: 2 };

export interface PyramidPaths {
  slice: string;
  threeDPathTop?: string;
  threeDPathSide?: string;
  sliceBounds: Rectangle;
}

/** A slice of a pyramid, of which the first one is the foundation. */
export class LumoChartPyramidSlice extends Path {
  _mainFace: Path | null = null;
  _threeDPathSide: Path | null = null;
  _label: OutputText | null = null;

  /**
   * @param _startPercent from 0 at the bottom to 1 at the top, as are the others
   * @param _gap to the next slice, in pixels
   */
  constructor(
    context: Context,
    readonly _pyramidWidth: number,
    readonly _pyramidHeight: number,
    public _startPercent: number,
    public _valuePercent: number,
    public _3dRatio: number,
    private readonly _gap = 0,
  ) {
    super(context);
    this.setCmds(this._getPath().slice);
  }

  /** Makes the slice a solid one, whose own outline is its top. */
  addFaces(mainFace: Path, sideFace: Path): void {
    this._mainFace = mainFace;
    this._threeDPathSide = sideFace;
    this.addChild(sideFace);
    this.addChild(mainFace);
    this.#drawFaces();
  }

  addLabel(label: OutputText): void {
    this._label = label;
    label.setMatrix(this._getLabelPos(this._getPath().sliceBounds));
    this.addChild(label);
  }

  /** The outlines for the present numbers. */
  _getPath(): PyramidPaths {
    const { _pyramidHeight: height, _startPercent: start, _valuePercent: value } = this;
    const bottom = height * (1 - start);
    const top = Math.min(height * (1 - start - value) + this._gap, bottom);
    const [low, high] = [this.#getFrontEdges(bottom), this.#getFrontEdges(top)];
    const slice = drawOutline([low[0], bottom, high[0], top, high[1], top, low[1], bottom]);
    const isRtl = Agent.isRightToLeft(this.getCtx());
    const width = Math.abs(low[1] - low[0]);
    // Labels of the other direction count from the right edge.
    const sliceBounds = new Rectangle(isRtl ? Math.max(...low) : Math.min(...low), top, width, bottom - top);
    if (this._3dRatio <= 0) return { slice, sliceBounds };
    const [lowBack, highBack] = [this.#getBackCorner(bottom), this.#getBackCorner(top)];
    const [backX, backY] = highBack;
    const hiddenX = high[0] + backX - high[1];
    return {
      slice,
      sliceBounds,
      threeDPathSide: drawOutline([low[1], bottom, high[1], top, ...highBack, ...lowBack]),
      threeDPathTop: drawOutline([high[0], top, high[1], top, backX, backY, hiddenX, backY]),
    };
  }

  /** The x of both edges of the front at some height: first the one where people begin to read. */
  #getFrontEdges(y: number): [start: number, end: number] {
    const width = this._pyramidWidth * (1 - SIDE_WIDTH * this._3dRatio);
    const half = ((width / 2) * y) / this._pyramidHeight;
    return Agent.isRightToLeft(this.getCtx())
      ? [this._pyramidWidth - width / 2 + half, this._pyramidWidth - width / 2 - half]
      : [width / 2 - half, width / 2 + half];
  }

  /** The edge behind the side at the height of a point of the front. */
  #getBackCorner(y: number): [x: number, y: number] {
    const [, edge] = this.#getFrontEdges(y);
    const share = (this._3dRatio * this._pyramidWidth * y) / this._pyramidHeight;
    const direction = Agent.isRightToLeft(this.getCtx()) ? -1 : 1;
    return [edge + direction * SIDE_WIDTH * share, y - SIDE_HEIGHT * share];
  }

  #drawFaces(): void {
    const { slice, threeDPathTop, threeDPathSide } = this._getPath();
    if (this._mainFace && this._threeDPathSide) {
      this.setCmds(threeDPathTop);
      this._threeDPathSide.setCmds(threeDPathSide);
      this._mainFace.setCmds(slice);
    } else {
      this.setCmds(slice);
    }
  }

  _getLabelPos({ x, y, w, h }: Rectangle): Matrix {
    const middleX = Agent.isRightToLeft(this.getCtx()) ? x - w / 2 : x + w / 2;
    return new Matrix().translate(middleX, y + h / 2);
  }

  getAnimParams(): number[] {
    return [this._startPercent, this._valuePercent, this.getAlpha(), this._3dRatio];
  }

  setAnimParams([start, value, alpha, ratio]: readonly number[]): void {
    this._startPercent = start;
    this._valuePercent = value;
    this.setAlpha(alpha);
    this._3dRatio = ratio;
    this.#drawFaces();
    this._label?.setMatrix(this._getLabelPos(this._getPath().sliceBounds));
  }

  override setSelected(selected: boolean): void {
    if (selected === this.IsSelected) return;
    if (!this._mainFace || this._3dRatio <= 0) {
      super.setSelected(selected);
      return;
    }
    this.IsSelected = selected;
    this._mainFace.setSelected(selected);
    if (isTamsel(this.getCtx())) this._threeDPathSide?.setSelected(selected);
    this.#narrow(this._mainFace, selected);
  }

  override showHoverEffect(): void {
    if (this._mainFace) this._mainFace.showHoverEffect();
    else super.showHoverEffect();
  }

  override hideHoverEffect(): void {
    if (this._mainFace) this._mainFace.hideHoverEffect();
    else super.hideHoverEffect();
  }

  #narrow(face: Path, selected: boolean): void {
    const { x, y, w, h } = face.getDimensions();
    const { left, right, top, bottom } = SELECTION_MARGIN;
    const isNarrowed = selected && w > left + right && h > top + bottom;
    face.setScale(isNarrowed ? (w - left - right) / w : 1, isNarrowed ? (h - top - bottom) / h : 1);
    if (isNarrowed) face.setTranslate(left + ((left + right) * x) / w, top + ((top + bottom) * y) / h);
    else face.setTranslate(0, 0);
  }
}

function drawOutline(points: readonly number[]): string {
  return `${PathUtils.polyline(points)}Z`;
}
