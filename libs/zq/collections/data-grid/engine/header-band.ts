import { clamp, KeyUtils } from 'zqs/zqcore-base';
import type { HeaderSet } from 'zqs/zqgriddatasource';
import type { HeaderAxis } from '../element/grid-options';
import { type GridHeader, getWholeSpan, readExtent } from './grid-items';
import { EMPTY_SPAN, overlap, type Span } from './spans';

/** Puts into the page what a band holds. */
export interface HeaderPainter {
  makeHeader(set: HeaderSet, header: HeaderPlace): GridHeader;
  /** Takes in what a set says of a header that may have changed. True when it was painted anew. */
  updateHeader(header: GridHeader, set: HeaderSet): boolean;
  /** Brings a header to where its index says, with the size of all that it stands for. */
  placeHeader(header: GridHeader): void;
  removeHeader(header: GridHeader): void;
}

export type HeaderPlace = Pick<
  GridHeader,
  'axis' | 'index' | 'extent' | 'before' | 'after' | 'level' | 'depth'
>;

/** The headers on one side of a grid that are in the page. */
export class HeaderBand {
  /** For each row or column the headers that stand for it, by level. A header on two levels stands there twice. */
  #slots: GridHeader[][] = [];
  #start = 0;
  /** Those that have left their place, and stay in sight until others come. */
  #aside: GridHeader[] = [];
  levelCount = 0;

  constructor(
    readonly axis: HeaderAxis,
    private readonly painter: HeaderPainter,
  ) {}

  getSpan(): Span {
    return this.#slots.length === 0
      ? EMPTY_SPAN
      : { start: this.#start, end: this.#start + this.#slots.length };
  }

  /** The header of a row or column on a level, by default the innermost. */
  get(index: number, level = this.levelCount - 1): GridHeader | undefined {
    return this.#slots[index - this.#start]?.[level];
  }

  /** Each header once, along the axis. */
  *getAll(): Generator<GridHeader> {
    const seen = new Set<GridHeader>();
    for (const header of this.#slots.flat()) {
      if (seen.has(header)) continue;
      seen.add(header);
      yield header;
    }
  }

  /** Whether a header stands for several rows or columns. */
  hasGroups(): boolean {
    return this.#slots.some((slot) => slot.some(({ extent }) => extent > 1));
  }

  /** Whether a header stands for more than what is in the page. */
  isCut(): boolean {
    return [this.#slots[0] ?? [], this.#slots.at(-1) ?? []]
      .flat()
      .some(({ before, after }) => before + after > 0);
  }

  find(key: unknown, level?: number): GridHeader | undefined {
    if (key == null) return undefined;
    for (const header of this.getAll()) {
      if ((level === undefined || header.level === level) && KeyUtils.equals(header.key, key)) return header;
    }
    return undefined;
  }

  /** Takes in headers that adjoin those that are there. Gives the new ones. */
  add(set: HeaderSet | null): GridHeader[] {
    if (!set || set.getCount() === 0) return [];
    const { start, end } = this.getSpan();
    const [first, behind] = [set.getStart(), set.getStart() + set.getCount()];
    if (this.#slots.length === 0) this.#start = first;
    this.levelCount = set.getLevelCount();
    const isBefore = first < start;
    const from = isBefore ? first : Math.max(first, end);
    const count = Math.max((isBefore ? Math.min(behind, start) : behind) - from, 0);
    const slots = Array.from({ length: count }, (): GridHeader[] => []);
    if (isBefore && end > start) {
      this.#slots.unshift(...slots);
      this.#start = from;
    } else this.#slots.push(...slots);
    return this.#fill(set, from, count);
  }

  /**
   * Puts headers in the place of all. Those that are the same stay, with the focus and whatever else they have. Gives
   * those that are new or painted anew.
   */
  replace(set: HeaderSet | null): GridHeader[] {
    const old = [...this.getAll(), ...this.#aside];
    this.#slots = [];
    this.#aside = [];
    if (!set || set.getCount() === 0) {
      for (const header of old) this.painter.removeHeader(header);
      this.levelCount = 0;
      return [];
    }
    this.#start = set.getStart();
    this.levelCount = set.getLevelCount();
    this.#slots = Array.from({ length: set.getCount() }, () => []);
    const made = this.#fill(set, this.#start, set.getCount(), old);
    for (const header of old) this.painter.removeHeader(header);
    return made;
  }

  /** Takes in what a set says of headers that are there already, or have room. Gives those that are new or painted anew. */
  update(set: HeaderSet | null): GridHeader[] {
    if (!set) return [];
    const { start, end } = overlap(this.getSpan(), {
      start: set.getStart(),
      end: set.getStart() + set.getCount(),
    });
    const painted = [...this.getAll()].filter(
      (header) => header.index >= start && header.index < end && this.painter.updateHeader(header, set),
    );
    return [...painted, ...this.#fill(set, start, end - start)];
  }

  insert(index: number, set: HeaderSet | null): GridHeader[] {
    if (this.#slots.length === 0) return [];
    const offset = index - this.#start;
    for (const header of this.getAll()) {
      if (header.index >= index) header.index++;
    }
    this.#slots.splice(offset, 0, []);
    const made = set ? this.#fill(set, index, 1) : [];
    this.placeAll();
    return made;
  }

  remove(index: number): void {
    const offset = index - this.#start;
    const [slot] = this.#slots.splice(offset, 1);
    for (const header of new Set(slot)) {
      header.extent--;
      if (header.extent === 0) this.painter.removeHeader(header);
    }
    for (const header of this.getAll()) if (header.index > index) header.index--;
    this.placeAll();
  }

  /** Follows what has come or gone before the headers in the page. */
  shift(count: number): void {
    if (this.#slots.length === 0) return;
    this.#start += count;
    for (const header of this.getAll()) header.index += count;
    this.placeAll();
  }

  /** Takes all headers from their places. @param count by how many rows or columns they are to stand elsewhere */
  setAside(count: number): void {
    this.shift(count);
    this.#aside.push(...this.getAll());
    this.#slots = [];
  }

  dropAside(): void {
    for (const header of this.#aside) this.painter.removeHeader(header);
    this.#aside = [];
  }

  trim(keep: Span): void {
    const { start, end } = this.getSpan();
    const [from, to] = [Math.max(keep.start, start), Math.min(keep.end, end)];
    if ((from === start && to === end) || this.#slots.length === 0) return;
    const all = [...this.getAll()];
    this.#slots = this.#slots.slice(from - start, Math.max(to - start, 0));
    this.#start = from;
    for (const header of all) {
      const last = Math.min(header.index + header.extent, to);
      const first = Math.max(header.index, from);
      if (first >= last) this.painter.removeHeader(header);
      else if (last - first < header.extent) {
        const { start: wholeStart, end: wholeEnd } = getWholeSpan(header);
        const [before, after] = [first - wholeStart, wholeEnd - last];
        Object.assign(header, { index: first, extent: last - first, before, after });
        this.painter.placeHeader(header);
      }
    }
  }

  placeAll(): void {
    for (const header of this.getAll()) this.painter.placeHeader(header);
  }

  clear(): void {
    for (const header of this.getAll()) this.painter.removeHeader(header);
    this.#slots = [];
    this.dropAside();
  }

  /** @param old headers that may go on. Those that do are taken out of the list. */
  #fill(set: HeaderSet, start: number, count: number, old: GridHeader[] = []): GridHeader[] {
    const made: GridHeader[] = [];
    for (let index = start; index < start + count; index++) {
      const slot = this.#slots[index - this.#start];
      for (let level = 0; level < this.levelCount; ) {
        const depth = Math.max(set.getDepth(index, level), 1);
        if (!slot[level]) {
          const { extent: given } = readExtent(set.getExtent(index, level));
          const extent = clamp(given, 1, start + count - index);
          const whole = set.getSpan?.(index, level) ?? { start: index, end: index + extent };
          const place = {
            ...{ axis: this.axis, index, extent, level, depth },
            before: index - whole.start,
            after: whole.end - index - extent,
          };
          this.#put(place, set, made, old);
        }
        level += slot[level]?.depth ?? depth;
      }
    }
    return made;
  }

  /** A header that a block cuts in two is one in the page. */
  #put(place: HeaderPlace, set: HeaderSet, made: GridHeader[], old: GridHeader[]): void {
    const { index, extent, level } = place;
    const key = set.getMetadata(index, level)?.key;
    const isSame = (header?: GridHeader) =>
      header?.level === level && key != null && KeyUtils.equals(header.key, key);
    const neighbours = [this.get(index - 1, level), this.get(index + extent, level)];
    const neighbour = neighbours.find(isSame);
    const kept = neighbour ? -1 : old.findIndex(isSame);
    let header = neighbour ?? old[kept];
    if (neighbour) {
      const [own, other] = [getWholeSpan(neighbour), getWholeSpan(place)];
      neighbour.index = Math.min(neighbour.index, index);
      neighbour.extent += extent;
      neighbour.before = neighbour.index - Math.min(own.start, other.start);
      const end = neighbour.index + neighbour.extent;
      neighbour.after = Math.max(own.end, other.end, end) - end;
    } else if (header) {
      old.splice(kept, 1);
      Object.assign(header, place);
      if (this.painter.updateHeader(header, set)) made.push(header);
    } else {
      header = this.painter.makeHeader(set, place);
      made.push(header);
    }
    for (let i = 0; i < extent; i++) {
      for (let j = 0; j < header.depth; j++) this.#slots[index + i - this.#start][level + j] = header;
    }
    this.painter.placeHeader(header);
  }
}
