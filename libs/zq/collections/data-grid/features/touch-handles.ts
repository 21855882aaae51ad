import { passTapsOn } from 'zqs/zqpointerdrag';
import type { LumoDataGrid } from '../engine/data-grid-engine';
import type { GridFeature } from '../engine/grid-feature';
import { toRectangle } from './selection-ranges';

const HANDLE_CLASS = 'zq-datagrid-touch-handle';

/** Two handles at the corners of the last range, by which a finger makes it larger or smaller. */
export class TouchHandles implements GridFeature {
  readonly #first = makeHandle('start');
  readonly #last = makeHandle('end');
  /** What the user has pressed with last. A laptop may have both. */
  #pointerType = '';

  constructor(private readonly grid: LumoDataGrid) {
    const notePointer = ({ pointerType }: PointerEvent) => {
      this.#pointerType = pointerType;
    };
    grid.root.addEventListener('pointerdown', notePointer, { capture: true });
    grid.drags.add((press) => {
      const isFirst = press.target === this.#first;
      const range = grid.selection.ranges.at(-1);
      if ((!isFirst && press.target !== this.#last) || !range) return undefined;
      return {
        scrolls: true,
        start: () => grid.selection.holdCorner(toRectangle(range), isFirst),
        move: ({ event }) => grid.selection.extendTo(grid.scrolling.getIndexesAt(event), event),
        end: () => {},
      };
    });
  }

  areWanted(): boolean {
    return this.#pointerType === 'touch';
  }

  followSelection(): void {
    const { selection } = this.grid;
    const range = selection.ranges.at(-1);
    const outline = selection.marks.outlines.at(-1);
    // All has no corners.
    const isAll = range?.endIndex?.row === -1 && (range.endIndex.column ?? -1) === -1;
    if (!this.areWanted() || !selection.isMultiple() || !outline || isAll) this.hide();
    else {
      if (this.#first.parentElement !== outline.element) outline.element.append(this.#first, this.#last);
      this.place();
    }
  }

  hide(): void {
    this.#first.remove();
    this.#last.remove();
  }

  /** Whole rows and columns have their handles in the middle of what can be seen. */
  place(): void {
    const range = this.grid.selection.ranges.at(-1);
    if (!this.#first.isConnected || !range) return;
    const { frame, scrolling } = this.grid;
    // The outline begins with the rows that are in the page.
    const outline = this.#first.parentElement as HTMLElement;
    const top = scrolling.place.y - this.grid.getShift() - Number.parseFloat(outline.style.top);
    const { rows, columns } = toRectangle(range);
    const [isRow, isColumn] = [!Number.isFinite(columns[1]), !Number.isFinite(rows[1])];
    for (const { style } of [this.#first, this.#last]) {
      style.insetInlineStart = isRow ? `${scrolling.place.x + frame.viewport.width / 2}px` : '';
      style.top = isColumn ? `${top + frame.viewport.height / 2}px` : '';
    }
  }
}

function makeHandle(side: 'start' | 'end'): HTMLElement {
  const handle = document.createElement('div');
  handle.className = `${HANDLE_CLASS} ${HANDLE_CLASS}-${side}`;
  passTapsOn(handle);
  return handle;
}
