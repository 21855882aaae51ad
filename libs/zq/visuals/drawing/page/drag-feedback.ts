import { Rectangle } from '../geometry/rectangle';
import type { Displayable } from '../scene/displayable';
import { createElement, createSvgDocument } from './svg-elements';

/** Pixels around the picture that follows the pointer. */
export const DRAG_FEEDBACK_MARGIN = 2;

/** The picture that follows the pointer while something is dragged. */
export interface DragFeedback {
  width: number;
  height: number;
  svg: SVGSVGElement;
}

type Displayables = Displayable | readonly Displayable[] | null | undefined;

function toList(displayables: Displayables): readonly Displayable[] {
  return [displayables ?? []].flat();
}

/** The box around both, where a line counts although it has no area. */
function extend(box: Rectangle, { x, y, w, h }: Rectangle): Rectangle {
  const [left, top] = [Math.min(box.x, x), Math.min(box.y, y)];
  const [right, bottom] = [Math.max(box.x + box.w, x + w), Math.max(box.y + box.h, y + h)];
  return new Rectangle(left, top, right - left, bottom - top);
}

/**
 * The box around what is dragged, or nothing for no displayables.
 * @param target whose coordinates to measure in; without it, each displayable counts in its own parent's
 */
export function getDragFeedbackBounds(
  displayables: Displayables,
  target?: Displayable | null,
): Rectangle | null {
  const boxes = toList(displayables).map((displayable) =>
    displayable.getDimensions(target ?? displayable.getParent()),
  );
  return boxes.length > 0 ? boxes.reduce(extend) : null;
}

/** A copy that draws the same picture from elsewhere, at the place that the original has in the target. */
function copyElement(displayable: Displayable, target: Displayable | null | undefined): SVGElement {
  const element = displayable.getOuterElem() as SVGGraphicsElement;
  const place = createElement('g');
  const parent = element.parentElement as unknown as SVGGraphicsElement;
  const toScreen = parent.getScreenCTM();
  const toTarget = (target?.getElem() as SVGGraphicsElement | undefined)?.getScreenCTM()?.inverse();
  if (toScreen && toTarget) {
    const { a, b, c, d, e, f } = toTarget.multiply(toScreen);
    place.setAttribute('transform', `matrix(${a},${b},${c},${d},${e},${f})`);
  }
  const copy = element.cloneNode(true) as SVGElement;
  // The page may look for the original by its id.
  for (const owner of [copy, ...copy.querySelectorAll('[id]')]) owner.removeAttribute('id');
  place.append(copy);
  return place;
}

function _getDragFeedbackSVG(
  displayables: readonly Displayable[],
  { x, y }: Rectangle,
  target?: Displayable | null,
): SVGSVGElement {
  const svg = createSvgDocument('dnd');
  const picture = createElement('g');
  picture.setAttribute('transform', `translate(${DRAG_FEEDBACK_MARGIN - x},${DRAG_FEEDBACK_MARGIN - y})`);
  picture.append(...displayables.map((displayable) => copyElement(displayable, target)));
  svg.append(picture);
  return svg;
}

/** Without displayables the picture is empty: it stands in for the one that a browser would make. */
export function getDragFeedback(displayables: Displayables, target?: Displayable | null): DragFeedback {
  const list = toList(displayables);
  const bounds = getDragFeedbackBounds(list, target);
  if (!bounds) return { width: 1, height: 1, svg: createSvgDocument('dnd') };
  return {
    width: bounds.w + 2 * DRAG_FEEDBACK_MARGIN,
    height: bounds.h + 2 * DRAG_FEEDBACK_MARGIN,
    svg: _getDragFeedbackSVG(list, bounds, target),
  };
}
