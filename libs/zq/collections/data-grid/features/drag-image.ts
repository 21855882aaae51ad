import type { GridAxis } from 'zqs/zqgriddatasource';
import type { LumoDataGrid } from '../engine/data-grid-engine';
import type { GridHeader } from '../engine/grid-items';

/** More than these can't be told apart below the pointer. */
const MAXIMUM = 8;

/** Lets the pointer take along copies of the headers that are dragged. */
export function showDragImage(
  grid: LumoDataGrid,
  event: DragEvent,
  axis: GridAxis,
  header: GridHeader,
): void {
  const [first, last] = grid.selection.getWholeSpan(axis, header.index) ?? [header.index, header.index];
  const image = document.createElement('div');
  image.className = `zq-datagrid-drag-image zq-datagrid-drag-image-${axis}`;
  const { start, end } = grid.getLoaded()[axis];
  for (let index = Math.max(first, start); index <= Math.min(last, end - 1); index++) {
    const element = grid.headers[header.axis].get(index)?.element;
    if (!element || image.childElementCount === MAXIMUM) continue;
    const { width, height } = element.getBoundingClientRect();
    const copy = element.cloneNode(true) as HTMLElement;
    copy.removeAttribute('id');
    copy.style.cssText = `position: static; width: ${width}px; height: ${height}px`;
    image.append(copy);
  }
  grid.root.append(image);
  event.dataTransfer?.setDragImage(image, Math.max(event.offsetX, 0), Math.max(event.offsetY, 0));
  // The browser has taken its picture by then.
  setTimeout(() => image.remove());
}
