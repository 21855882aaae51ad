/*
 * Shows one of up to four pictures, chosen by whether the marker is hovered and selected. Its
 * place is kept as a centre and a size, and each change of these goes through setBox, which
 * rewrites the attributes, the rounded clip path and the border together. The border is a separate
 * path added as a child, and it is also the only place where the stroke is kept.
 */
import { Rectangle } from '../geometry/rectangle';
import { rectangleWithBorderRadius } from '../geometry/rounded-rectangle';
import type { Stroke } from '../paint/stroke';
import type { Displayable } from '../scene/displayable';
import type { LumoContext } from '../scene/rendering-context';
import { Path } from './path';
import { Shape } from './shape';

interface ImageStates {
  normal: string;
  selected: string;
  hover: string;
  selectedHover: string;
}

/** A picture in place of a symbol, which may look otherwise while it is hovered or selected. */
export class ImageMarker extends Shape {
  declare private cx: number;
  declare private cy: number;
  declare private width: number;
  declare private height: number;
  declare private borderRadius?: string | null;
  declare private images: ImageStates;
  declare private border: Path | null;

  /** @param borderRadius as in a style. "0" leaves the corners as they are. */
  constructor(
    context: LumoContext,
    cx: number,
    cy: number,
    width: number,
    height: number,
    borderRadius: string | null | undefined,
    source: string,
    selectedSource?: string | null,
    hoverSource?: string | null,
    selectedHoverSource?: string | null,
    id?: unknown,
  ) {
    super(context, 'image', id);
    this.border = null;
    // Empty addresses fall back as missing ones do. With source a and selected source b alone,
    // hovering shows a, and hovering while selected shows b.
    const selected = selectedSource || source;
    this.images = {
      normal: source,
      selected,
      hover: hoverSource || source,
      selectedHover: selectedHoverSource || selected,
    };
    this.showImage('normal');
    // Must be set before setBox, which rounds the corners by it.
    this.borderRadius = borderRadius;
    this.setBox(cx, cy, width, height);
  }

  getCx(): number {
    return this.cx;
  }

  setCx(cx: number): this {
    return this.setBox(cx, this.cy, this.width, this.height);
  }

  getCy(): number {
    return this.cy;
  }

  setCy(cy: number): this {
    return this.setBox(this.cx, cy, this.width, this.height);
  }

  getWidth(): number {
    return this.width;
  }

  setWidth(width: number): this {
    return this.setBox(this.cx, this.cy, width, this.height);
  }

  getHeight(): number {
    return this.height;
  }

  setHeight(height: number): this {
    return this.setBox(this.cx, this.cy, this.width, height);
  }

  /** @param value as SVG takes it; "none" stretches the picture */
  setPreserveAspectRatio(value: string): void {
    this.SetSvgProperty('preserveAspectRatio', value);
  }

  override getStroke(): Stroke | null {
    // Without a border there is no stroke, so this gives null after a stroke of width 0 has been
    // set.
    return this.border?.getStroke() ?? null;
  }

  /** Draws a border inside the box. */
  override setStroke(stroke?: Stroke | null): void {
    if (!stroke || stroke.getWidth() <= 0) {
      this.border?.removeFromParent();
      this.border = null;
      return;
    }
    if (!this.border) {
      this.border = new Path(this.context);
      this.border.setInvisibleFill();
      this.addChild(this.border);
    }
    this.border.setStroke(stroke);
    const { x, y } = this.getBox();
    // The outline depends on the stroke's width as well as on the box, so it is made anew for each
    // stroke.
    this.border.setCmds(this.getOutline(x, y, stroke.getWidth()));
  }

  override setSelected(selected: boolean): void {
    if (selected === this.IsSelected) return;
    this.IsSelected = selected;
    if (!selected) this.showImage('normal');
    else this.showImage(this.IsShowingHoverEffect ? 'selectedHover' : 'selected');
  }

  override showHoverEffect(): void {
    // Remembered so that setSelected can choose the picture for both states when the selection
    // changes under the pointer.
    this.IsShowingHoverEffect = true;
    this.showImage(this.IsSelected ? 'selectedHover' : 'hover');
  }

  override hideHoverEffect(): void {
    this.IsShowingHoverEffect = false;
    this.showImage(this.IsSelected ? 'selected' : 'normal');
  }

  /** The pictures show the state, so there is no copy with a ring. */
  override UpdateSelectionEffect(): void {}

  /** Leaves only the border, and brings the picture back the next time. */
  override setHollow(color?: string | null, strokeWidth?: number): void {
    super.setHollow(color, strokeWidth);
    // Asked after the base class has switched the state. Null takes the attribute away, which
    // shows the picture again.
    this.SetSvgProperty('display', this.isHollow() ? 'none' : null);
  }

  override setStyle(style?: string | object | null): this {
    super.setStyle(style);
    // The clip path is part of the element's style, so it is written again in case the new style
    // has replaced it.
    this.roundCorners();
    return this;
  }

  override copyShape(): ImageMarker {
    const { normal, selected, hover, selectedHover } = this.images;
    // The pictures passed on already have their fallbacks filled in. The copy starts with the
    // normal picture and without a border or an id.
    return new ImageMarker(
      this.context,
      this.cx,
      this.cy,
      this.width,
      this.height,
      this.borderRadius,
      normal,
      selected,
      hover,
      selectedHover,
    );
  }

  override getDimensions(target?: Displayable | null): Rectangle {
    // The border lies inside the box, so neither it nor its width adds anything to the size.
    return this.ConvertCoordSpaceRect(this.getBox(), target);
  }

  override GetElemDimensionsWithStroke(): Rectangle {
    return this.getBox();
  }

  private showImage(state: keyof ImageStates): void {
    // States that share a picture cause no write, since SetSvgProperty skips a value that is
    // already there.
    this.SetSvgProperty('href', this.images[state]);
  }

  private getBox(): Rectangle {
    const { cx, cy, width, height } = this;
    // A centre of 50, 40 with a size of 20 by 10 gives the box 40, 35, 20, 10.
    return new Rectangle(cx - width / 2, cy - height / 2, width, height);
  }

  private setBox(cx: number, cy: number, width: number, height: number): this {
    // The fields come first, because getBox and the two calls at the end read them.
    Object.assign(this, { cx, cy, width, height });
    const { x, y } = this.getBox();
    this.SetSvgProperty('x', x, 0).SetSvgProperty('y', y, 0);
    this.SetSvgProperty('width', width, 0).SetSvgProperty('height', height, 0);
    this.roundCorners();
    // Handing the border its own stroke redraws it around the new box; otherwise it would stay at
    // the old place and size.
    this.setStroke(this.getStroke());
    return this;
  }

  /** By a style, which moves with the picture. A clip path would stay where it is. */
  private roundCorners(): void {
    const { borderRadius } = this;
    const isRound = Boolean(borderRadius) && borderRadius !== '0';
    // The outline starts at 0, 0 because the path of this style counts from the element's own box.
    // An empty value takes the clipping away.
    this.element.style.clipPath = isRound ? `path("${this.getOutline(0, 0, 0)}")` : '';
  }

  /** The outline of the picture at a place, inset by half a border so that all of that lies inside. */
  private getOutline(x: number, y: number, borderWidth: number): string {
    const { width: w, height: h, borderRadius } = this;
    const inset = borderWidth / 2;
    // A stroke reaches half its width to either side of its line. For a box 40, 35, 20, 10 and a
    // border of 2, the line runs round 41, 36, 18, 8, so the stroke ends at the box's edge. The
    // base stays 10, from the whole box.
    const [innerW, innerH, base] = [w - borderWidth, h - borderWidth, Math.min(w, h)];
    return rectangleWithBorderRadius(x + inset, y + inset, innerW, innerH, borderRadius, base, '0');
  }
}
