import { LumoKeyboardEvent, type Point } from 'zqs/zqlumo-toolkit';
import type { LumoDiagramLink } from '../links/diagram-link';
import type { LumoDiagramNode } from '../nodes/diagram-node';

/** Directions that differ by less count as one, in radians. */
const TOLERANCE = 0.001;

type KeyEvent = Pick<LumoKeyboardEvent, 'keyCode'>;

function getCenter(object: LumoDiagramNode | LumoDiagramLink): Point {
  return object.getKeyboardBoundingBox().getCenter();
}

/** Where a link leads from a node: clockwise from the right, how far, and whether it comes in. */
interface Bearing {
  link: LumoDiagramLink;
  angle: number;
  distance: number;
  isIncoming: boolean;
}

function getBearing(node: LumoDiagramNode, link: LumoDiagramLink): Bearing {
  const isOutgoing = link.getStartNode() === node;
  const opposite = isOutgoing ? link.getEndNode() : link.getStartNode();
  const [from, to] = [getCenter(node), getCenter(opposite ?? node)];
  const angle = Math.atan2(to.y - from.y, to.x - from.x);
  const distance = Math.hypot(to.x - from.x, to.y - from.y);
  return { link, angle: angle < 0 ? angle + 2 * Math.PI : angle, distance, isIncoming: !isOutgoing };
}

function compareBearings(a: Bearing, b: Bearing): number {
  if (Math.abs(a.angle - b.angle) > TOLERANCE) return a.angle - b.angle;
  return a.distance - b.distance || Number(a.isIncoming) - Number(b.isIncoming);
}

/** The link to which Alt with "<" or ">" leads: the first one on that side. */
export function getFirstNavigableLink(
  node: LumoDiagramNode,
  { keyCode }: KeyEvent,
  links: readonly LumoDiagramLink[],
): LumoDiagramLink | null {
  const { x } = getCenter(node);
  const isOnSide = (link: LumoDiagramLink) =>
    (keyCode === LumoKeyboardEvent.OPEN_ANGLED_BRACKET && getCenter(link).x <= x) ||
    (keyCode === LumoKeyboardEvent.CLOSE_ANGLED_BRACKET && getCenter(link).x >= x);
  return links.find(isOnSide) ?? links[0] ?? null;
}

/** The next link around a node: clockwise for the key that leads down, and back for all others. */
export function getNextNavigableLink(
  node: LumoDiagramNode,
  current: LumoDiagramLink,
  { keyCode }: KeyEvent,
  links: readonly LumoDiagramLink[],
): LumoDiagramLink | null {
  const ordered = links.map((link) => getBearing(node, link)).sort(compareBearings);
  const index = ordered.findIndex(({ link }) => link === current);
  const step = keyCode === LumoKeyboardEvent.DOWN_ARROW ? 1 : -1;
  const next = index < 0 ? 0 : (index + step + ordered.length) % ordered.length;
  return ordered[next]?.link ?? null;
}
