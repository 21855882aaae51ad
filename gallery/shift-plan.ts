/*
 * Computes a grid of machines by hours on demand, so no cell is stored however many days there
 * are. A fetch clamps the block to the grid, asks for the item at each position in it and builds
 * headers for days, shifts and hours. Items are a pure function of row and hour, so blocks fetched
 * apart agree on cells that reach across their borders.
 */
import type {
  DataGridBlock,
  DataGridBodyItem,
  DataGridFetchResult,
  DataGridHeaderItem,
  DataGridProvider,
} from 'zqs/zqdatagridprovider';
import { GenericEventTarget } from 'zqs/zqeventtarget';

const HOURS = 24;
const SHIFTS = ['Early', 'Late', 'Night'];
const HOURS_OF_SHIFT = HOURS / SHIFTS.length;
/** A cleaning takes up neighbouring machines for some hours. */
const CLEANING = { rows: 3, hours: 4 };

/**
 * The outer data is the grid's own wrapper and the inner one the value to show.
 */
const makeItem = (
  index: number,
  extent: number,
  level: number,
  depth: number,
  data: unknown,
): DataGridHeaderItem => ({
  ...{ index, extent, level, depth },
  metadata: {},
  data: { data },
});

/** What the machines of a hall do in each hour of some days. One cell stands for as long as that lasts. */
export class ShiftPlan extends GenericEventTarget implements DataGridProvider {
  constructor(
    private readonly machines: number,
    private readonly days: number,
  ) {
    super();
  }

  async fetchByOffset({
    rowOffset,
    rowCount,
    columnOffset,
    columnCount,
  }: DataGridBlock): Promise<DataGridFetchResult> {
    // The ends are exclusive and never go past the grid: rows 90 to 120 of 100 machines become 90
    // to 100. A block that lies wholly outside gets an end before its offset, which the loops and
    // the lists below treat as empty.
    const [rowEnd, columnEnd] = [
      Math.min(rowOffset + rowCount, this.machines),
      Math.min(columnOffset + columnCount, this.days * HOURS),
    ];
    const items = new Map<string, DataGridBodyItem>();
    for (let row = rowOffset; row < rowEnd; row++) {
      for (let column = columnOffset; column < columnEnd; column++) {
        const item = this.#getItem(row, column);
        // Many positions fall into the same wide cell. The key is the cell's own first row and
        // column, so it gets into the result once.
        items.set(`${item.rowIndex} ${item.columnIndex}`, item);
      }
    }
    const getSpans = (size: number) => {
      // Finds the days or shifts that touch the block, even if they begin before it. Hours 20 to
      // 29 with a size of 8 give the shifts 2 and 3, whose headers start at 16 and 24.
      const [first, last] = [Math.floor(columnOffset / size), Math.floor((columnEnd - 1) / size)];
      return Array.from({ length: Math.max(last - first + 1, 0) }, (_, i) => first + i);
    };
    const hours = Array.from({ length: Math.max(columnEnd - columnOffset, 0) }, (_, i) => columnOffset + i);
    const rows = Array.from({ length: Math.max(rowEnd - rowOffset, 0) }, (_, i) => rowOffset + i);
    return {
      ...{ rowOffset, columnOffset, version: 0 },
      rowCount: rows.length,
      columnCount: hours.length,
      rowDone: rowEnd === this.machines,
      columnDone: columnEnd === this.days * HOURS,
      results: {
        databody: [...items.values()],
        rowHeader: rows.map((row) => makeItem(row, 1, 0, 1, `Machine ${row + 1}`)),
        rowEndHeader: rows.map((row) => makeItem(row, 1, 0, 1, `${60 + ((row * 7) % 40)} %`)),
        columnHeader: [
          ...getSpans(HOURS).map((day) => makeItem(day * HOURS, HOURS, 0, 1, `Day ${day + 1}`)),
          ...getSpans(HOURS_OF_SHIFT).map((shift) =>
            makeItem(shift * HOURS_OF_SHIFT, HOURS_OF_SHIFT, 1, 1, SHIFTS[shift % SHIFTS.length]),
          ),
          ...hours.map((hour) => makeItem(hour, 1, 2, 1, `${hour % HOURS}:00`)),
        ],
        columnEndHeader: hours.map((hour) => makeItem(hour, 1, 0, 1, this.machines - (hour % 5))),
        columnHeaderLabel: ['Hour', 'Shift', 'Day'].map((data) => ({ metadata: {}, data: { data } })),
        columnEndHeaderLabel: [{ metadata: {}, data: { data: 'Running' } }],
        rowEndHeaderLabel: [{ metadata: {}, data: { data: 'Load' } }],
      },
    };
  }

  getCapability(): null {
    return null;
  }

  isEmpty(): 'no' {
    return 'no';
  }

  #getItem(row: number, hour: number): DataGridBodyItem {
    const shift = Math.floor(hour / HOURS_OF_SHIFT);
    const group = Math.floor(row / CLEANING.rows);
    const start = shift * HOURS_OF_SHIFT;
    // Shifts and groups of three machines are added up, so the cleaning wanders diagonally through
    // the plan. Row 4 is in group 1 and is cleaned in shift 3, as 3 + 1 = 4.
    const isCleaned = (shift + group) % 4 === 0;
    const isNow = isCleaned && hour - start < CLEANING.hours;
    // In a shift with cleaning the order gets the rest of it. For row 4, hour 26 falls into the
    // cleaning from 24 to 28 over rows 3 to 5, while hour 29 gives an order that starts at 28 and
    // lasts 4 hours. Without cleaning the order takes all 8.
    const firstHour = isNow || !isCleaned ? start : start + CLEANING.hours;
    // The last group may be short: with 10 machines, group 3 has 10 - 9 = 1 row.
    const rows = isNow ? Math.min(CLEANING.rows, this.machines - group * CLEANING.rows) : 1;
    return {
      rowIndex: isNow ? group * CLEANING.rows : row,
      rowExtent: rows,
      columnIndex: firstHour,
      columnExtent: isNow ? CLEANING.hours : start + HOURS_OF_SHIFT - firstHour,
      metadata: {},
      data: { data: isNow ? 'Cleaning' : `Order ${100 + ((row * 5 + shift) % 60)}` },
    };
  }
}
