import { type ElementOrCollection, toElement } from '../popup-options';
import { moveTo, placePopup } from './place-popup';
import { type Edge, getFacingEdge } from './popup-tail';
import type { AnyPosition, Place, PositionFeedback } from './position';

/** Has the last word on a place, before the distance is added. The edge is the one that faces the target. */
type Adjustment = (place: Place, feedback: PositionFeedback, edge: Edge | undefined) => Place;

/** Places a popup away from its target by the margin that the theme gives it on that side. */
export function placeApart(
  popup: ElementOrCollection,
  position: AnyPosition,
  adjust: Adjustment = (place) => place,
): boolean {
  const element = toElement(popup);
  const using = (place: Place, feedback: PositionFeedback) => {
    const edge = getFacingEdge(feedback);
    const finalPlace = keepDistance(element, adjust(place, feedback, edge), edge);
    if (position.using) position.using(finalPlace, feedback);
    else moveTo(element, finalPlace);
  };
  return placePopup(element, { ...position, using });
}

function keepDistance(element: HTMLElement, { left, top }: Place, edge?: Edge): Place {
  if (!edge) return { left, top };
  const distance = Number.parseFloat(getComputedStyle(element).getPropertyValue(`margin-${edge}`));
  return {
    left: left + (edge === 'left' ? distance : edge === 'right' ? -distance : 0),
    top: top + (edge === 'top' ? distance : edge === 'bottom' ? -distance : 0),
  };
}
