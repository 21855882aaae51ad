import { moveBox } from '../layout/geometry';
import type { LumoDiagramLayoutContext } from '../layout/layout-context';
import type { LumoDiagramLayoutContextLink, LumoDiagramLayoutContextNode } from '../layout/layout-records';

interface Box {
  x: number;
  y: number;
  w: number;
  h: number;
}

/** From the middle of one node to that of another. Ways along it count as parts of the whole. */
interface Way {
  x: number;
  y: number;
  dx: number;
  dy: number;
}

/** Pixels that stay free between a node and what leads to it. */
const GAP = 2;

/** Pixels between a node and a label that is crossed together with it. */
const LABEL_REACH = 8;

function getBox(context: LumoDiagramLayoutContext, record: LumoDiagramLayoutContextNode): Box {
  const { x, y } = context.GetGlobalOffset(record);
  const { x: left, y: top, w, h } = record.getContentBounds();
  const padding = record.getContainerPadding();
  const [across, down] = padding ? [padding.left + padding.right, padding.top + padding.bottom] : [0, 0];
  return { x: x + left, y: y + top, w: w + across, h: h + down };
}

function getLabelBox(context: LumoDiagramLayoutContext, record: LumoDiagramLayoutContextNode): Box | null {
  const box = record._getLabelBox();
  return box && moveBox(box, context.getInnerOffset(record.getContainerId()));
}

/** Where a way comes into a box and out of it. It leads past the box unless the first is smaller. */
function getCrossing({ x, y, w, h }: Box, way: Way): [enter: number, leave: number] {
  const across = [(x - way.x) / way.dx, (x + w - way.x) / way.dx];
  const down = [(y - way.y) / way.dy, (y + h - way.y) / way.dy];
  return [Math.max(Math.min(...across), Math.min(...down)), Math.min(Math.max(...across), Math.max(...down))];
}

/** How far a way leads through a node, and then through the label beside that, which it would strike out. */
function getWayOut(box: Box, label: Box | null, way: Way): number {
  const [, leave] = getCrossing(box, way);
  if (!label) return leave;
  const [enterLabel, leaveLabel] = getCrossing(label, way);
  const isBeside = enterLabel - leave < LABEL_REACH / Math.hypot(way.dx, way.dy);
  return enterLabel < leaveLabel && isBeside ? Math.max(leave, leaveLabel) : leave;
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
  const labels = [start, end].map((record) => getLabelBox(context, record));
  // Nodes may be too near to each other to spare their labels, or even touch.
  for (const [startLabel, endLabel] of [labels, [null, null]]) {
    const wayOut = getWayOut(from, startLabel, { x: x1, y: y1, dx, dy });
    const wayIn = getWayOut(to, endLabel, { x: x2, y: y2, dx: -dx, dy: -dy });
    const leave = wayOut + (GAP + link.getStartConnectorOffset()) / length;
    const arrive = 1 - wayIn - (GAP + link.getEndConnectorOffset()) / length;
    if (leave < arrive) return [x1 + dx * leave, y1 + dy * leave, x1 + dx * arrive, y1 + dy * arrive];
  }
  return [x1, y1, x2, y2];
}
