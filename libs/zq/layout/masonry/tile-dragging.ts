import 'zqdnd';
import { DomUtils } from 'zqs/zqdomutils';
import type { MasonryLayoutCommon } from './masonry-layout-common';
import type { TileOrder } from './tile-order';
import type { TileCell } from './tile-packing';

const DATA_TYPE = 'text/zq-masonrylayout-tile';
const DRAG_CLASS = 'zq-drag';

export interface TileDraggingOwner {
  root: HTMLElement;
  layout: MasonryLayoutCommon;
  order: TileOrder;
  /** The tile that a handle belongs to, if the element is in one. */
  findTile(element: Element): HTMLElement | undefined;
  /** Whether the page lets the user move the tile. */
  ask(tile: HTMLElement): boolean;
  /** Shows the present order. */
  show(): void;
  drop(tile: HTMLElement, fromIndex: number): void;
}

/** Lets the user drag a tile by its handle. It makes room for itself where it would land. */
export class TileDragging {
  #dragged?: { tile: HTMLElement; order: readonly HTMLElement[]; cell?: TileCell };
  readonly #listening = new AbortController();

  constructor(private readonly owner: TileDraggingOwner) {
    const listen = (type: string, listener: (event: DragEvent) => void) =>
      owner.root.addEventListener(type, (event) => listener(event as DragEvent), {
        signal: this.#listening.signal,
      });
    listen('dragstart', (event) => this.#start(event));
    // Or whoever drops at once what has come over another element would drop it nowhere.
    listen('dragenter', (event) => this.#dragged && event.preventDefault());
    listen('dragover', (event) => this.#move(event));
    listen('dragleave', (event) => this.#leave(event));
    listen('drop', (event) => this.#drop(event));
  }

  release(): void {
    this.#listening.abort();
    this.#cancel();
  }

  #start(event: DragEvent): void {
    const target = event.target as HTMLElement;
    const tile = this.owner.findTile(target);
    if (!tile || !event.dataTransfer || this.#dragged) return;
    if (!this.owner.ask(tile)) {
      // Or its picture would follow the pointer.
      event.preventDefault();
      return;
    }
    const { left, top } = tile.getBoundingClientRect();
    event.dataTransfer.effectAllowed = 'move';
    event.dataTransfer.setData(DATA_TYPE, '');
    event.dataTransfer.setDragImage(tile, event.clientX - left, event.clientY - top);
    this.#dragged = { tile, order: this.owner.order.tiles };
    // The end is told to where the drag began, which may have left the page's tiles meanwhile.
    target.addEventListener('dragend', () => this.#cancel(), { once: true });
    // The browser takes the picture of the tile after this event.
    requestAnimationFrame(() => this.#dragged?.tile.classList.add(DRAG_CLASS));
  }

  #move(event: DragEvent): void {
    event.preventDefault();
    event.stopPropagation();
    const dragged = this.#dragged;
    const cell = dragged && this.#findCell(event);
    const { layout, order } = this.owner;
    // The page may have removed the tile meanwhile.
    if (!cell || !event.dataTransfer || order.indexOf(dragged.tile) < 0) return;
    event.dataTransfer.dropEffect = 'move';
    // While the pointer rests, the tiles that make room don't call for another order.
    if (cell.column === dragged.cell?.column && cell.row === dragged.cell.row) return;
    dragged.cell = cell;
    const other = layout.findTile(cell);
    if (!other || other === dragged.tile) return;
    order.move(dragged.tile, order.indexOf(other));
    this.owner.show();
  }

  #findCell({ clientX, clientY }: DragEvent): TileCell | undefined {
    const size = this.owner.layout.getCellSize();
    const { left, right, top } = this.owner.root.getBoundingClientRect();
    const x = DomUtils.getReadingDirection() === 'rtl' ? right - clientX : clientX - left;
    return size && { column: Math.trunc(x / size.w), row: Math.trunc((clientY - top) / size.h) };
  }

  #leave({ relatedTarget }: DragEvent): void {
    if (!this.#dragged || this.owner.root.contains(relatedTarget as Node | null)) return;
    this.#dragged.cell = undefined;
    this.#restore();
  }

  #drop(event: DragEvent): void {
    event.preventDefault();
    event.stopPropagation();
    const dragged = this.#dragged;
    if (!dragged) return;
    this.#dragged = undefined;
    const { tile, order } = dragged;
    tile.classList.remove(DRAG_CLASS);
    if (this.owner.order.indexOf(tile) >= 0) this.owner.drop(tile, order.indexOf(tile));
  }

  /** The drag ended elsewhere. */
  #cancel(): void {
    if (!this.#dragged) return;
    this.#dragged.tile.classList.remove(DRAG_CLASS);
    this.#restore();
    this.#dragged = undefined;
  }

  /** Other tiles may have come and gone since the drag began. */
  #restore(): void {
    const { order } = this.owner;
    const { tile, order: before } = this.#dragged!;
    if (order.indexOf(tile) < 0) return;
    const previous = before.slice(0, before.indexOf(tile)).findLast((other) => order.indexOf(other) >= 0);
    const others = order.tiles.filter((other) => other !== tile);
    order.move(tile, previous ? others.indexOf(previous) + 1 : 0);
    this.owner.show();
  }
}
