/*
 * Draws a picture in a box given by its upper left corner and its size. The constructor resolves
 * the source to an address once, and from then on address and box are read back from the written
 * properties.
 */
import { Rectangle } from '../geometry/rectangle';
import { getImageUrl } from '../page/image-urls';
import type { Displayable } from '../scene/displayable';
import type { LumoContext } from '../scene/rendering-context';
import { PlacedShape } from './placed-shape';

/** A picture, stretched to its box. */
export class LumoImage extends PlacedShape {
  /** @param src the picture's address, or a style class whose background it is */
  constructor(
    context: LumoContext,
    src: string | null | undefined,
    x: number,
    y: number,
    width: number,
    height: number,
    id?: unknown,
  ) {
    super(context, 'image', id);
    this.setSrc(getImageUrl(context, src)).setX(x).setY(y).setWidth(width).setHeight(height);
    // The picture gives up its own proportions: one of 100 by 100 fills a box of 200 by 50
    // completely.
    this.SetSvgProperty('preserveAspectRatio', 'none');
    // Of what the picture tells, its item speaks.
    this.setAriaProperty('hidden', 'true', true);
  }

  getSrc(): string | undefined {
    return this.GetProperty('href') as string | undefined;
  }

  setSrc(src?: string | null): this {
    // Takes the address as it is; only the constructor looks up a style class. Without a value the
    // attribute goes.
    return this.SetSvgProperty('href', src);
  }

  getWidth(): number {
    return this.GetProperty('width') as number;
  }

  setWidth(width: number): this {
    return this._setGeometry('width', width);
  }

  getHeight(): number {
    return this.GetProperty('height') as number;
  }

  setHeight(height: number): this {
    return this._setGeometry('height', height);
  }

  override copyShape(): LumoImage {
    return new LumoImage(
      this.context,
      this.getSrc(),
      this.getX(),
      this.getY(),
      this.getWidth(),
      this.getHeight(),
    );
  }

  override getDimensionsSelf(target?: Displayable | null): Rectangle {
    const box = new Rectangle(this.getX(), this.getY(), this.getWidth(), this.getHeight());
    return this.ConvertCoordSpaceRect(box, target);
  }
}
