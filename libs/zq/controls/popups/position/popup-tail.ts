import { clamp } from 'zqs/zqcore-base';
import type { Place, PositionedBox, PositionFeedback } from './position';

/** Pixels that the tip keeps from the corners of the popup, which may be round, and from the ends of the target. */
const INSET = 20;

export type Edge = 'top' | 'bottom' | 'left' | 'right';

/** The tip with which a popup points at its target, across the distance that the two keep. */
export class PopupTail {
  readonly element = document.createElement('div');
  readonly #class: string;

  /** @param kind names the look in the theme */
  constructor(
    private readonly root: HTMLElement,
    readonly kind: string,
  ) {
    this.#class = getTailClass(kind);
    this.element.id = `${root.id}_tail`;
    this.element.className = `zq-popup-tail ${this.#class}`;
    this.element.setAttribute('role', 'presentation');
    root.classList.add(this.#class);
    // Beside the content, where the element itself would put it.
    Element.prototype.append.call(root, this.element);
  }

  remove(): void {
    this.root.classList.remove(this.#class);
    this.element.remove();
  }

  /**
   * Turns the tail to the target, which the edge faces. Gives the place with the popup moved along that edge, where the
   * tip would miss a small target. A popup that covers its target points at nothing.
   */
  pointAtTarget(place: Place, { target, element: popup }: PositionFeedback, edge: Edge | undefined): Place {
    const { style, dataset } = this.element;
    dataset.zqEdge = edge ?? 'none';
    style.left = style.top = '';
    if (!edge) return place;
    const axis = edge === 'top' || edge === 'bottom' ? HORIZONTAL : VERTICAL;
    const tip = findTip(target, popup, axis);
    style[axis.start] = `${tip}px`;
    return { ...place, [axis.start]: place[axis.start] + getMissedDistance(tip, target, popup, axis) };
  }
}

export function getTailClass(kind: string): string {
  return `zq-popup-tail-${kind}`;
}

/** The edge of a popup that faces its target; none when it covers the target. */
export function getFacingEdge({ target, element: popup }: PositionFeedback): Edge | undefined {
  // Boxes that touch may overlap by fractions of a pixel.
  if (popup.top > target.top + target.height - 1) return 'top';
  if (popup.top + popup.height < target.top + 1) return 'bottom';
  if (popup.left > target.left + target.width - 1) return 'left';
  if (popup.left + popup.width < target.left + 1) return 'right';
  return undefined;
}

const HORIZONTAL = { start: 'left', size: 'width', scroll: 'scrollX', view: 'innerWidth' } as const;
const VERTICAL = { start: 'top', size: 'height', scroll: 'scrollY', view: 'innerHeight' } as const;
type Axis = typeof HORIZONTAL | typeof VERTICAL;

/** Where the tip stands along the popup: in the middle of what popup and target have in common. */
function findTip(target: PositionedBox, popup: PositionedBox, { start, size }: Axis): number {
  const from = Math.max(target[start], popup[start]);
  const to = Math.min(target[start] + target[size], popup[start] + popup[size]);
  return clamp((from + to) / 2 - popup[start], INSET, popup[size] - INSET);
}

/** How far the popup must move for its tip to stand at the target, as far as the window has room for that. */
function getMissedDistance(tip: number, target: PositionedBox, popup: PositionedBox, axis: Axis): number {
  const { start, size, scroll, view } = axis;
  const inset = Math.min(INSET, target[size] / 2);
  const current = popup[start] + tip;
  const wanted = clamp(current, target[start] + inset, target[start] + target[size] - inset);
  const [first, last] = [window[scroll], window[scroll] + window[view] - popup[size]];
  return clamp(wanted - current, Math.min(0, first - popup[start]), Math.max(0, last - popup[start]));
}
