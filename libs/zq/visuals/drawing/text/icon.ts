import type { IconStyle } from '../page/image-urls';
import { createElement, getUrlById } from '../page/svg-elements';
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

/** Numbers the looks of icons, to name the masks that cut them out. */
const looks = new Map<string, number>();

/** Each drawing has masks of its own, since those of one that is hidden cut nothing. */
function getMaskId(context: LumoContext, { shapeUrl, isMirrored }: IconStyle): string {
  const look = `${shapeUrl} ${isMirrored}`;
  const number = looks.get(look) ?? looks.size;
  looks.set(look, number);
  return `${context.getStage().getId()}_icon${number}`;
}

function createIconMask(id: string, { shapeUrl, isMirrored }: IconStyle): SVGElement {
  const mask = createElement('mask', id);
  mask.setAttribute('mask-type', 'alpha');
  mask.setAttribute('maskContentUnits', 'objectBoundingBox');
  const shape = createElement('image');
  shape.setAttribute('width', '1');
  shape.setAttribute('height', '1');
  shape.setAttribute('href', shapeUrl ?? '');
  if (isMirrored) shape.setAttribute('transform', 'matrix(-1,0,0,1,1,0)');
  mask.append(shape);
  return mask;
}

/** An icon of the theme: a shape cut out of the colour that texts have there. */
export class Icon extends Rect {
  declare private maskedBy: string | null;

  constructor(context: LumoContext, { style, size, pos }: IconOptions) {
    super(context, pos ? pos.x - size / 2 : 0, pos ? pos.y - size / 2 : 0, size, size);
    this.maskedBy = style.shapeUrl ? getMaskId(context, style) : null;
    if (!this.maskedBy) return;
    if (!context.existsGlobalDefReference(this.maskedBy)) {
      context.appendDefs(createIconMask(this.maskedBy, style));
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
