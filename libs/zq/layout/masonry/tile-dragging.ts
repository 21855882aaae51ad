import 'zqdnd';
import { DomUtils } from 'zqs/zqdomutils';
import { isForText } from 'zqs/zqpointerdrag';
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

interface DraggedTile {
  tile: HTMLElement;
  /** The order before the drag. */
  order: readonly HTMLElement[];
  /** The tile that it has come to follow, if it isn't the first. */
  previous?: HTMLElement;
  /** What the pointer is over. */
  cell?: TileCell;
}

/** Lets the user drag a tile by its handle. It makes room for itself where it would land. */
export class TileDragging {
  #dragged?: DraggedTile;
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

  /** To be called when tiles have come or gone. The page may have replaced the record that is dragged. */
  follow(): void {
    const dragged = this.#dragged;
    const { order } = this.owner;
    const tile = order.findPresent(dragged?.tile);
    if (!dragged || !tile || tile === dragged.tile) return;
    // The new one stands where the drag has begun.
    dragged.order = order.tiles;
    dragged.tile = tile;
    tile.classList.add(DRAG_CLASS);
    order.moveBehind(tile, order.findPresent(dragged.previous));
  }

  #start(event: DragEvent): void {
    const target = event.target as HTMLElement;
    const tile = this.owner.findTile(target);
    if (!tile || !event.dataTransfer || this.#dragged || isForText(target)) return;
    if (!this.owner.ask(tile)) {
      // Or its picture would follow the pointer.
      event.preventDefault();
      return;
    }
    const { left, top } = tile.getBoundingClientRect();
    event.dataTransfer.effectAllowed = 'move';
    event.dataTransfer.setData(DATA_TYPE, '');
    event.dataTransfer.setDragImage(tile, event.clientX - left, event.clientY - top);
    const { order } = this.owner;
    this.#dragged = { tile, order: order.tiles, previous: order.tiles[order.indexOf(tile) - 1] };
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
    const { tile } = dragged;
    const other = layout.findTile(cell);
    if (other === tile) return;
    if (other) order.move(tile, order.indexOf(other));
    else order.moveBehind(tile, layout.findTileBefore(cell, tile));
    this.#show(dragged);
  }

  #findCell({ clientX, clientY }: DragEvent): TileCell | undefined {
    const size = this.owner.layout.getCellSize();
    const { left, right, top } = this.owner.root.getBoundingClientRect();
    const padding = this.owner.layout.getPadding();
    const x = (DomUtils.getReadingDirection() === 'rtl' ? right - clientX : clientX - left) - padding.start;
    const y = clientY - top - padding.top;
    return size && { column: Math.trunc(x / size.w), row: Math.trunc(y / size.h) };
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
    const dragged = this.#dragged!;
    const { tile, order: before } = dragged;
    if (order.indexOf(tile) < 0) return;
    const place = before.indexOf(tile);
    const isPresent = (other?: HTMLElement) => other !== undefined;
    const others = before.map((other) => order.findPresent(other));
    const previous = others.slice(0, place).findLast(isPresent);
    const next = others.slice(place + 1).find(isPresent);
    // Nothing was in front of it, but something may have come there.
    if (!previous && next) order.moveBefore(tile, next);
    else order.moveBehind(tile, previous);
    this.#show(dragged);
  }

  #show(dragged: DraggedTile): void {
    const { tiles } = this.owner.order;
    dragged.previous = tiles[tiles.indexOf(dragged.tile) - 1];
    this.owner.show();
  }
}
