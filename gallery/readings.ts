/*
 * Builds sample readings, describes the columns under which a grid shows them, and keeps a list of
 * them changing on a timer. The numbers come from a running id shared by the whole module, so
 * readings made by different callers never repeat an id. Stream uses the same factory for the rows
 * it inserts.
 */
import ko from 'knockout';
import type { RowDataGridProviderOptions } from 'zqs/zqrowdatagridprovider';

/** Values that machines have measured, for the sections that show many of them. */
export interface Reading {
  id: number;
  time: string;
  [sensor: string]: string | number;
}

const SENSORS = ['Speed', 'Load', 'Heat', 'Noise', 'Strain'];
const LINES = 8;

const names = Array.from({ length: LINES }, (_, line) => SENSORS.map((name) => `${name} ${line + 1}`)).flat();
const times = new Intl.DateTimeFormat('en-GB', { hour: '2-digit', minute: '2-digit', second: '2-digit' });
let lastId = 0;

export function makeReading(): Reading {
  // Time and values follow from the id alone: times lie seven seconds apart, and id 1 gets 3.7 in
  // the first column and 24.8 in the second.
  const id = ++lastId;
  const reading: Reading = { id, time: times.format(new Date(id * 7000)) };
  for (const [i, name] of names.entries()) reading[name] = ((id * 37 + i * 211) % 1000) / 10;
  return reading;
}

/** 40 columns under the names of their lines. */
export const READING_OPTIONS: RowDataGridProviderOptions<unknown, Reading> = {
  columns: { rowHeader: ['time', 'id'], databody: names },
  columnHeaders: {
    column: Array.from({ length: LINES }, (_, line) => ({
      data: `Line ${line + 1}`,
      children: SENSORS.map((data) => ({ data })),
    })),
  },
  headerLabels: { row: ['Time', 'No.'] },
};

/** Lets rows come, go and change as long as somebody looks. */
export class Stream {
  readonly isRunning = ko.observable(false);
  #timer?: ReturnType<typeof setInterval>;

  constructor(
    private readonly rows: ko.ObservableArray<Reading>,
    readonly pause: number,
  ) {}

  readonly toggle = ({ target }: Event): void => {
    this.isRunning((target as HTMLInputElement).checked);
    // Clearing first keeps a single timer at most, whether the box was ticked or not.
    clearInterval(this.#timer);
    if (this.isRunning()) this.#timer = setInterval(() => this.#step(), this.pause);
  };

  #step(): void {
    const { rows } = this;
    const place = Math.floor(Math.random() * 12);
    // A fifth of the steps insert, a fifth remove, and the rest replace a row with a changed copy.
    // The place picks the column too, so row 3 changes in "Noise 1".
    const kind = Math.random();
    if (kind < 0.2) rows.splice(place, 0, makeReading());
    else if (kind < 0.4) rows.splice(place, 1);
    else rows.splice(place, 1, { ...rows()[place], [names[place]]: Math.round(Math.random() * 1000) / 10 });
  }
}
