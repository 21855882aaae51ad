import type { IconStyle } from '../page/image-urls';
import { createElement, getUrlById } from '../page/svg-elements';
import { getUniqueId } from '../paint/unique-id';
import type { LumoContext } from '../scene/rendering-context';
import { Rect } from '../shapes/rect';

export interface IconOptions {
  /** From `ToolkitUtils.getIconStyle`. */
  style: IconStyle;
  /** In pixels. */
  size: number;
  /** The middle of the icon. Without it, the icon's corner stands at the origin. */
  pos?: { x: number; y: number } | null;
}

/** The ids of the masks that cut the theme's icons out, by the pictures of their shapes. */
const maskIds = new Map<string, string>();

function getMaskId(shapeUrl: string): string {
  const id = maskIds.get(shapeUrl) ?? getUniqueId('icon');
  maskIds.set(shapeUrl, id);
  return id;
}

function createIconMask(id: string, shapeUrl: string): SVGElement {
  const mask = createElement('mask', id);
  mask.setAttribute('mask-type', 'alpha');
  mask.setAttribute('maskContentUnits', 'objectBoundingBox');
  const shape = createElement('image');
  shape.setAttribute('width', '1');
  shape.setAttribute('height', '1');
  shape.setAttribute('href', shapeUrl);
  mask.append(shape);
  return mask;
}

/** An icon of the theme: a shape cut out of the colour that texts have there. */
export class Icon extends Rect {
  declare private maskedBy: string | null;

  constructor(context: LumoContext, { style: { shapeUrl }, size, pos }: IconOptions) {
    super(context, pos ? pos.x - size / 2 : 0, pos ? pos.y - size / 2 : 0, size, size);
    this.maskedBy = shapeUrl ? getMaskId(shapeUrl) : null;
    if (!this.maskedBy || !shapeUrl) return;
    if (!context.existsGlobalDefReference(this.maskedBy)) {
      context.appendDefs(createIconMask(this.maskedBy, shapeUrl));
    }
    context.increaseGlobalDefReference(this.maskedBy);
    this.element.setAttribute('mask', getUrlById(this.maskedBy));
    this.setSolidFill('currentColor');
  }

  override _release(): void {
    super._release();
    this.context.decreaseGlobalDefReference(this.maskedBy);
  }
}
