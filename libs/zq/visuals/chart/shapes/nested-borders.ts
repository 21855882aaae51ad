import type { Fill, Shape, Stroke } from 'zqs/zqlumo-toolkit';

/** The rings around selected and hovered items, from the outside in. In pixels. */
export const OUTER_BORDER_WIDTH = 2;
export const OUTER_BORDER_WIDTH_HOVER = 1;
export const INNER_BORDER_WIDTH = 1;

/** How an item looks by itself. */
export interface ItemLook {
  fill: Fill | null;
  stroke: Stroke | null;
  className?: string | null;
  style?: object | null;
}

/** The same outline three times, each within the one before: the item itself and two children. */
export type NestedShapes = readonly [outer: Shape, middle: Shape, inner: Shape];

/**
 * Paints an item with rings of the colours given, from the outside in. A ring is what can be seen of a shape around the
 * one within it, and the item's own look is on the first shape that is left.
 */
export function paintNestedBorders(shapes: NestedShapes, look: ItemLook, colors: readonly string[]): void {
  shapes.forEach((shape, i) => {
    if (i < colors.length) shape.setSolidFill(colors[i]);
    else if (i === colors.length) shape.setFill(look.fill);
    else shape.setInvisibleFill();
    const hasLook = i === colors.length;
    shape.setClassName(hasLook ? look.className : null).setStyle(hasLook ? look.style : null);
  });
  shapes[0].setStroke(colors.length > 0 ? null : look.stroke);
}

/** Adds a shape to an item that shows as a ring. The pointer stays at the item itself when rings appear. */
export function addRing<S extends Shape>(item: Shape, ring: S): S {
  ring.setInvisibleFill();
  ring.setMouseEnabled(false);
  item.addChild(ring);
  return ring;
}
