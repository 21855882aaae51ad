/*
 * Draws a symbol as a circle, ellipse, polygon or path, from a type, a centre and a box size. The
 * constructor picks the SVG element once, by the type. From then on each change of position or
 * size goes through place(), which stores the box, passes it to the shown copy and redraws. The
 * drawing methods ask fit() for the part of the box that the symbol takes, and fit() also records
 * it in the bounds from which getDimensionsSelf() answers.
 */
import { createPathArray } from '../geometry/path-reader';
import { transformPath } from '../geometry/path-transform';
import { Rectangle } from '../geometry/rectangle';
import { rectangleWithBorderRadius } from '../geometry/rounded-rectangle';
import { Stroke } from '../paint/stroke';
import type { Displayable } from '../scene/displayable';
import type { LumoContext } from '../scene/rendering-context';
import { getOutlineBounds, HUMAN_CMDS, MARKER_POLYGONS } from './marker-outlines';
import { SelectionEffectUtils } from './selection-effect-utils';
import { Shape } from './shape';

const UNIT_SQUARE = new Rectangle(0, 0, 1, 1);

const THIN_WHITE = new Stroke('#FFFFFF', 1, 1, true);
const WHITE = new Stroke('#FFFFFF', 1, 1.5, true);
const GREY = new Stroke('#5A5A5A', 1, 4.5, true);

function isBox(type: string): boolean {
  return type === SimpleMarker.SQUARE || type === SimpleMarker.RECTANGLE;
}

/** Whether a type has no ratio of its own to keep. */
function fillsAnyBox(type: string): boolean {
  return type === SimpleMarker.ELLIPSE || type === SimpleMarker.RECTANGLE;
}

/**
 * A type that is neither round nor in MARKER_POLYGONS becomes a path, path data of one's own
 * included. draw() has to make the same distinctions, since a polygon ignores "d" and a path
 * ignores "points".
 */
function getElementType(type: string): string {
  if (type === SimpleMarker.CIRCLE || type === SimpleMarker.ELLIPSE) return type;
  return MARKER_POLYGONS.has(type) ? 'polygon' : 'path';
}

/** The symbol of a data item, centred in a box. */
export class SimpleMarker extends Shape {
  static readonly CIRCLE = 'circle';
  static readonly DIAMOND = 'diamond';
  static readonly ELLIPSE = 'ellipse';
  static readonly HUMAN = 'human';
  static readonly PLUS = 'plus';
  static readonly RECTANGLE = 'rectangle';
  static readonly SQUARE = 'square';
  static readonly STAR = 'star';
  static readonly TRIANGLE_DOWN = 'triangleDown';
  static readonly TRIANGLE_UP = 'triangleUp';
  static readonly _HUMAN_CMDS = HUMAN_CMDS;

  declare private type: string;
  declare private cx: number;
  declare private cy: number;
  declare private width: number;
  declare private height: number;
  declare private borderRadius?: string | null;
  declare private keepsRatio: boolean;
  declare private dataColor: string;
  /** What is drawn of the box, which a symbol that keeps its ratio may not fill. */
  declare private bounds: Rectangle;

  /**
   * @param type one of the constants, or the path data of a symbol of one's own. Default: a rectangle.
   * @param borderRadius of squares and rectangles, as in a style
   * @param keepsRatio whether the symbol is never distorted. Default: true.
   * @param isWhole puts the corners of the box on whole pixels
   */
  constructor(
    context: LumoContext,
    type: string | null | undefined,
    cx: number,
    cy: number,
    width: number,
    height: number,
    borderRadius?: string | null,
    keepsRatio?: boolean | null,
    isWhole = false,
    id?: unknown,
  ) {
    // An SVG circle has a single radius, so a circle that may be distorted is made an ellipse, and
    // getType() reports it as such. Null or undefined for keepsRatio doesn't count as false.
    const distorted = type === SimpleMarker.CIRCLE && keepsRatio === false;
    const actualType = distorted ? SimpleMarker.ELLIPSE : (type ?? SimpleMarker.RECTANGLE);
    super(context, getElementType(actualType), id);
    // The type, the radius and keepsRatio must be set before place(), which draws at once and
    // reads them.
    this.type = actualType;
    this.borderRadius = borderRadius;
    this.keepsRatio = keepsRatio !== false;
    this.dataColor = '#000000';
    // An even size around a whole centre has whole edges: 7.4 rounds to 7 and becomes 8, which
    // around 10 spans 6 to 14. The setters don't round later values.
    const toEven = (size: number) => 2 * Math.ceil(Math.round(size) / 2);
    if (isWhole) this.place(Math.round(cx), Math.round(cy), toEven(width), toEven(height));
    else this.place(cx, cy, width, height);
  }

  getType(): string {
    return this.type;
  }

  getMaintainAspectRatio(): boolean {
    return this.keepsRatio;
  }

  getCx(): number {
    return this.cx;
  }

  setCx(cx: number): this {
    return this.place(cx, this.cy, this.width, this.height);
  }

  getCy(): number {
    return this.cy;
  }

  setCy(cy: number): this {
    return this.place(this.cx, cy, this.width, this.height);
  }

  getWidth(): number {
    return this.width;
  }

  setWidth(width: number): this {
    return this.place(this.cx, this.cy, width, this.height);
  }

  getHeight(): number {
    return this.height;
  }

  setHeight(height: number): this {
    return this.place(this.cx, this.cy, this.width, height);
  }

  getDataColor(): string {
    return this.dataColor;
  }

  /** @param keepsStrokes leaves the rings of hovered and selected markers as they are */
  setDataColor(dataColor: string, keepsStrokes = false): void {
    this.dataColor = dataColor;
    if (keepsStrokes) return;
    // This only stores the strokes; rings already shown keep theirs until they are drawn again. As
    // both strokes for selected and hovered at once are given, CreateSelectedHoverStrokes() has
    // nothing to derive.
    const hoverColor = SelectionEffectUtils.getHoverBorderColor(dataColor);
    this.setHoverStroke(THIN_WHITE, new Stroke(hoverColor, 1, 3.5, true))
      .setSelectedStroke(WHITE, GREY)
      .setSelectedHoverStroke(WHITE, new Stroke(hoverColor, 1, 4.5, true));
  }

  /**
   * Takes the width of the stroke without rings, so that a selected marker doesn't get an outline
   * as wide as its ring. No stroke, or one of width 0, gives 1.
   */
  override setHollow(color?: string | null): void {
    super.setHollow(color, this.getPlainStroke()?.getWidth() || 1);
  }

  /**
   * The stored values are already rounded where that was asked for, so isWhole needn't be passed
   * on.
   */
  override copyShape(): SimpleMarker {
    const { context, type, cx, cy, width, height, borderRadius, keepsRatio } = this;
    return new SimpleMarker(context, type, cx, cy, width, height, borderRadius, keepsRatio);
  }

  override getDimensionsSelf(target?: Displayable | null): Rectangle {
    return this.ConvertCoordSpaceRect(this.bounds, target);
  }

  private place(cx: number, cy: number, width: number, height: number): this {
    Object.assign(this, { cx, cy, width, height });
    const copy = this._getShownCopy();
    if (copy instanceof SimpleMarker) copy.place(cx, cy, width, height);
    return this.draw();
  }

  private draw(): this {
    const { type, borderRadius } = this;
    const corners = MARKER_POLYGONS.get(type);
    if (type === SimpleMarker.CIRCLE || type === SimpleMarker.ELLIPSE) return this.drawRound();
    if (corners) return this.drawPolygon(corners);
    if (!isBox(type)) return this.drawPath(type === SimpleMarker.HUMAN ? HUMAN_CMDS : type);
    const { x, y, w, h } = this.fit(UNIT_SQUARE);
    return this.SetSvgProperty('d', rectangleWithBorderRadius(x, y, w, h, borderRadius, Math.min(w, h), '0'));
  }

  /**
   * One radius is enough for a circle, because its ratio is always kept here: a box of 20 by 10
   * gives w = h = 10 and r = 5.
   */
  private drawRound(): this {
    const { w, h } = this.fit(UNIT_SQUARE);
    this.SetSvgProperty('cx', this.cx, 0).SetSvgProperty('cy', this.cy, 0);
    if (this.type === SimpleMarker.CIRCLE) return this.SetSvgProperty('r', w / 2);
    return this.SetSvgProperty('rx', w / 2).SetSvgProperty('ry', h / 2);
  }

  private drawPolygon(corners: readonly number[]): this {
    const { x, y, w, h } = this.fit(UNIT_SQUARE);
    // The corners are a flat list of x and y in turn, as fractions of the fitted box. With x = 10
    // and w = 20, an x corner of 0.5 lands on 20.
    const points = corners.map((corner, i) => (i % 2 === 0 ? x + corner * w : y + corner * h));
    return this.SetSvgProperty('points', points.join(' '));
  }

  private drawPath(outline: string): this {
    const natural = getOutlineBounds(this.context, outline);
    const { x, y, w, h } = this.fit(natural);
    // The outline has coordinates of its own, so its natural left and top edges are scaled and
    // taken off the shift. If it spans 2 to 12 and is to fill 50 to 70, the scale is 2 and the
    // shift 50 - 2 * 2 = 46, which brings 2 to 50 and 12 to 70.
    const [scaleX, scaleY] = [w / natural.w, h / natural.h];
    const commands = createPathArray(outline) ?? [];
    return this.SetSvgProperty(
      'd',
      transformPath(commands, x - natural.x * scaleX, y - natural.y * scaleY, scaleX, scaleY),
    );
  }

  /** Where a symbol of some natural size stands when it fills the box as far as its ratio allows. */
  private fit({ w, h }: Rectangle): Rectangle {
    const { cx, cy, width, height } = this;
    // Ellipses and rectangles fill the box even if keepsRatio is true. For others that keep it,
    // the tighter side decides: 10 by 20 in a box of 30 by 30 has scale 1.5 and is drawn 15 by 30.
    const keepsRatio = this.keepsRatio && !fillsAnyBox(this.type);
    const scale = Math.min(width / w, height / h);
    const [drawnW, drawnH] = keepsRatio ? [w * scale, h * scale] : [width, height];
    this.bounds = new Rectangle(cx - drawnW / 2, cy - drawnH / 2, drawnW, drawnH);
    return this.bounds;
  }
}
