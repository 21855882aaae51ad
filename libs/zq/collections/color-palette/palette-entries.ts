import { Color } from 'zqs/zqcolor';
import { Logger } from 'zqs/zqlogger';

/** One of the colours that a palette offers. */
export interface PaletteEntry {
  color: Color;
  label?: string;
  /** The palette gives its entries one where they have none. */
  id?: unknown;
}

/** The colours of a palette in their order, each with an id of its own. */
export class PaletteEntries {
  readonly list: PaletteEntry[] = [];
  #lastId = 0;

  constructor(entries: Iterable<PaletteEntry>) {
    for (const entry of entries) this.list.push(this.#makeOwn(entry));
    for (const entry of this.list) this.#identify(entry);
  }

  /** An entry that comes again, or brings an id that is taken, comes in as a copy. */
  #makeOwn(entry: PaletteEntry): PaletteEntry {
    const isTaken = this.list.includes(entry) || (entry.id && this.findById(entry.id));
    return isTaken ? { ...entry, id: undefined } : entry;
  }

  #identify(entry: PaletteEntry): void {
    if (entry.id) return;
    do this.#lastId++;
    while (this.list.some(({ id }) => id === this.#lastId));
    entry.id = this.#lastId;
  }

  find(color: unknown): PaletteEntry | undefined {
    return color instanceof Color ? this.list.find((entry) => entry.color.isEqual(color)) : undefined;
  }

  findById(id: unknown): PaletteEntry | undefined {
    return this.list.find((entry) => entry.id === id);
  }

  /** Whether other entries would look the same. */
  isEqual(others: PaletteEntry[]): boolean {
    return (
      others.length === this.list.length &&
      this.list.every(({ color, label }, i) => others[i].color.isEqual(color) && others[i].label === label)
    );
  }

  /** @returns the new entry, or nothing when a colour is missing */
  add(addition: unknown): PaletteEntry | undefined {
    const color = toColor(addition);
    if (!color) return undefined;
    const entry = this.#makeOwn(addition instanceof Color ? { color } : (addition as PaletteEntry));
    this.#identify(entry);
    this.list.push(entry);
    return entry;
  }

  /**
   * @param which its place, its colour, or an entry with the same colour
   * @returns the entry that has gone
   */
  remove(which: unknown, paletteId: string): PaletteEntry | undefined {
    const entry = typeof which === 'number' ? this.list[which] : this.find(toColor(which));
    if (typeof which === 'number' && !entry) {
      Logger.error(`Torvik Color Palette (id='${paletteId}'): Invalid index for remove (${which})`);
    }
    if (entry) this.list.splice(this.list.indexOf(entry), 1);
    return entry;
  }
}

function toColor(entry: unknown): Color | undefined {
  const color = entry instanceof Color ? entry : (entry as PaletteEntry | null | undefined)?.color;
  return color instanceof Color ? color : undefined;
}
