import { DataCollectionUtils } from 'zqs/zqdatacollection-common';
import type { GridAxis } from 'zqs/zqgriddatasource';
import ZqMap from 'zqs/zqmap';
import type { HeaderAxis } from '../element/grid-options';
import { AXIS_CLASSES, CLASSES } from '../style-classes';

export interface Size {
  width: number;
  height: number;
}

/** How large headers are, and with them the rows and columns that they stand for. */
export class SizeCache {
  /** What users have chosen, by the keys of the rows and columns. */
  readonly #chosen = { row: new ZqMap<unknown, number>(), column: new ZqMap<unknown, number>() };
  /** The same for the levels of headers on each side. */
  readonly chosenLevels: Record<HeaderAxis, number[]> = { row: [], column: [], rowEnd: [], columnEnd: [] };
  /** By classes and styles: headers that look the same are measured once. */
  readonly #measured = new Map<string, Size>();

  constructor(private readonly root: HTMLElement) {}

  getChosen(axis: GridAxis, key: unknown): number | undefined {
    return key == null ? undefined : this.#chosen[axis].get(key);
  }

  choose(axis: GridAxis, key: unknown, size: number): void {
    if (key != null) this.#chosen[axis].set(key, size);
  }

  /** Measures a header without content. */
  measure(axis: HeaderAxis, { className, style }: { className: string; style: string }): Size {
    const name = `${axis} ${className} ${style}`;
    let size = this.#measured.get(name);
    if (!size) {
      const probe = document.createElement('div');
      probe.className = `${CLASSES.headercell} ${AXIS_CLASSES[axis]} ${className} zq-datagrid-probe`;
      DataCollectionUtils.applyMergedInlineStyles(probe, style, '');
      this.root.append(probe);
      const { width, height } = probe.getBoundingClientRect();
      probe.remove();
      size = { width: Math.round(width), height: Math.round(height) };
      this.#measured.set(name, size);
    }
    return size;
  }

  /** Forgets what was measured, as after a change of the fonts. */
  clear(): void {
    this.#measured.clear();
  }
}
