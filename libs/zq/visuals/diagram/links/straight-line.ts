import type { LumoDiagramLayoutContext } from '../layout/layout-context';
import type { LumoDiagramLayoutContextLink, LumoDiagramLayoutContextNode } from '../layout/layout-records';

interface Box {
  x: number;
  y: number;
  w: number;
  h: number;
}

/** Pixels that stay free between a node and what leads to it. */
const GAP = 2;

function getBox(context: LumoDiagramLayoutContext, record: LumoDiagramLayoutContextNode): Box {
  const { x, y } = context.GetGlobalOffset(record);
  const { x: left, y: top, w, h } = record.getContentBounds();
  const padding = record.getContainerPadding();
  const [across, down] = padding ? [padding.left + padding.right, padding.top + padding.bottom] : [0, 0];
  return { x: x + left, y: y + top, w: w + across, h: h + down };
}

/** How far the way from the middle of a box to its edge is, as a part of a step in the direction. */
function getWayOut({ w, h }: Box, dx: number, dy: number): number {
  return Math.min(dx === 0 ? Infinity : w / 2 / Math.abs(dx), dy === 0 ? Infinity : h / 2 / Math.abs(dy));
}

/**
 * The straight line between two nodes, from edge to edge, in the space of the top level. The marks at its ends are left
 * room. Empty for a link without two drawn ends.
 */
export function getStraightLine(
  context: LumoDiagramLayoutContext,
  link: LumoDiagramLayoutContextLink,
): number[] {
  const [start, end] = [context.getNodeById(link.getStartId()), context.getNodeById(link.getEndId())];
  if (!start || !end) return [];
  const [from, to] = [getBox(context, start), getBox(context, end)];
  const [x1, y1, x2, y2] = [from.x + from.w / 2, from.y + from.h / 2, to.x + to.w / 2, to.y + to.h / 2];
  const [dx, dy] = [x2 - x1, y2 - y1];
  const length = Math.hypot(dx, dy);
  if (length === 0) return [x1, y1, x2, y2];
  const leave = getWayOut(from, dx, dy) + (GAP + link.getStartConnectorOffset()) / length;
  const arrive = 1 - getWayOut(to, dx, dy) - (GAP + link.getEndConnectorOffset()) / length;
  // Nodes that touch leave no way between their edges.
  if (!(leave < arrive)) return [x1, y1, x2, y2];
  return [x1 + dx * leave, y1 + dy * leave, x1 + dx * arrive, y1 + dy * arrive];
}
