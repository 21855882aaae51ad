import type { Rectangle } from 'zqs/zqlumo-toolkit';
import { uniteBoxes } from './geometry';
import type { LumoDiagramLayoutContext } from './layout-context';
import type { LumoDiagramLayoutContextNode } from './layout-records';

/** Pixels between nodes that stand in rows. */
const GAP = 32;
/** How much wider than high a group of rows comes out. */
const PROPORTION = 1.6;

/** Brings a node to its place, after those inside. */
export function placeNode(record: LumoDiagramLayoutContextNode): void {
  for (const child of record.getChildNodes()) placeNode(child);
  record._place();
}

/** Puts nodes without a place into rows, below those that have one. */
function fillRows(records: readonly LumoDiagramLayoutContextNode[], isRtl: boolean): void {
  const rest = records.filter((record) => record._isUnplaced());
  if (rest.length === 0) return;
  let above: Rectangle | null = null;
  for (const record of records) if (!record._isUnplaced()) above = uniteBoxes(above, record.getExtent());
  for (const record of rest) record._putInRow({ x: 0, y: 0 });
  const boxes = rest.map((record) => record.getExtent());
  const area = boxes.reduce((sum, { w, h }) => sum + (w + GAP) * (h + GAP), 0);
  const widest = Math.max(...boxes.map(({ w }) => w));
  const rowWidth = Math.max(Math.sqrt(area * PROPORTION), widest);
  const start = above?.x ?? 0;
  let [x, y, rowHeight] = [0, above ? above.y + above.h + GAP : 0, 0];
  rest.forEach((record, i) => {
    const box = boxes[i];
    if (x > 0 && x + box.w > rowWidth) {
      [x, y, rowHeight] = [0, y + rowHeight + GAP, 0];
    }
    const left = isRtl ? start + rowWidth - x - box.w : start + x;
    record._putInRow({ x: left - box.x, y: y - box.y });
    x += box.w + GAP;
    rowHeight = Math.max(rowHeight, box.h);
  });
}

/** Finds places for the nodes in a container that have none, from the innermost out. */
function arrangeInside(record: LumoDiagramLayoutContextNode, isRtl: boolean): void {
  const children = record.getChildNodes();
  for (const child of children) arrangeInside(child, isRtl);
  fillRows(children, isRtl);
}

function getRoots(context: LumoDiagramLayoutContext): LumoDiagramLayoutContextNode[] {
  return Array.from({ length: context.getNodeCount() }, (_, i) => context.getNodeByIndex(i)!);
}

/** Has containers know their size before a layout asks for it. */
export function arrangeContainers(context: LumoDiagramLayoutContext): void {
  for (const record of getRoots(context)) arrangeInside(record, context.getLocaleR2L());
}

/** Finds places for all that a layout has left alone. */
export function arrangeRest(context: LumoDiagramLayoutContext): void {
  arrangeContainers(context);
  fillRows(getRoots(context), context.getLocaleR2L());
}

/** Brings all nodes and then the links between them to their places. */
export function placeAll(context: LumoDiagramLayoutContext): void {
  for (const record of getRoots(context)) placeNode(record);
  for (let i = 0; i < context.getLinkCount(); i++) context.getLinkByIndex(i)?._place();
}
