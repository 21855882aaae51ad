import { registerLegacyNamespaceProp } from 'zqs/zqcore-base';
import { type Aggregation, aggregate } from './aggregation';
import { CubeAxis, type CubeAxisValue, type CubeLayout } from './cube-axis';
import { CubeKeys, type HashCode } from './cube-keys';
import { type CubeIndex, CubePage, type CubeValues } from './cube-page';

/** The first axis that selects a page. */
const FIRST_PAGE_AXIS = 2;

export interface CubePin {
  axis: number;
  index: number;
}

/**
 * Turns rows into a table of numbers. A layout says which attributes stand along which axis; the numbers of all rows
 * with the same values there make one cell.
 */
export abstract class Cube<R extends object = object> {
  /** The chosen position of each page axis. */
  readonly pin: CubePin[];
  readonly #pageAxes: CubeAxis[];
  /** By the keys of the positions on the page axes. */
  #pages?: Map<string, CubePage>;

  constructor(
    private readonly rows: R[],
    private readonly layout: CubeLayout[],
  ) {
    const pageLayout = layout.filter(({ axis }) => axis >= FIRST_PAGE_AXIS);
    this.#pageAxes = pageLayout
      .toSorted((axis1, axis2) => axis1.axis - axis2.axis)
      .map(({ axis, levels }) => new CubeAxis(axis, levels));
    this.pin = this.#pageAxes.map(({ axis }) => ({ axis, index: 0 }));
  }

  /** Those of the chosen page, then the ones that select it. */
  getAxes(): CubeAxis[] {
    return [...this.#getPage().axes, ...this.#pageAxes];
  }

  /** @param indexes one for each axis, columns first */
  getValues(indexes: CubeIndex[] = []): CubeValues {
    return this.#getPage().getValues(indexes);
  }

  /** Chooses a position of a page axis. */
  setPin(axis: number, index: number): void {
    const pin = this.pin.find((known) => known.axis === axis);
    if (pin) pin.index = index;
  }

  /** Adds the values of a row below one of an axis, level by level, and notes them in the keys. */
  protected abstract enterRow(row: R, parent: CubeAxisValue, keys: CubeKeys): void;
  protected abstract getAggregation(measure: unknown): Aggregation;

  #getPage(): CubePage {
    this.#pages ??= this.#makePages();
    const keys = new CubeKeys();
    for (const [i, axis] of this.#pageAxes.entries()) axis.GetCubeKeys(this.pin[i].index, keys);
    return this.#pages.get(keys.GetHashCodes()[0].key) ?? this.#makePage();
  }

  #makePages(): Map<string, CubePage> {
    const pages = new Map<string, CubePage>();
    for (const row of this.rows) {
      for (const code of this.#enter(row, this.#pageAxes)) {
        const page = pages.get(code.key) ?? this.#makePage();
        pages.set(code.key, page);
        this.#addRow(row, page, code);
      }
    }
    const axes = [...this.#pageAxes, ...[...pages.values()].flatMap((page) => page.axes)];
    for (const { root } of axes) root.arrange();
    return pages;
  }

  #makePage(): CubePage {
    const getLevels = (number: number) => this.layout.find(({ axis }) => axis === number)?.levels ?? [];
    return new CubePage([new CubeAxis(0, getLevels(0)), new CubeAxis(1, getLevels(1))]);
  }

  #enter(row: R, axes: CubeAxis[]): HashCode[] {
    const keys = new CubeKeys();
    for (const { root } of axes) this.enterRow(row, root, keys);
    return keys.GetHashCodes();
  }

  /** @param pageCode tells the measure where that is what selects the page */
  #addRow(row: R, page: CubePage, pageCode: HashCode): void {
    for (const { key, ...own } of this.#enter(row, page.axes)) {
      const { dataValue, value } = 'dataValue' in own ? own : pageCode;
      if (value == null) continue;
      const cell = aggregate(page.cells.get(key), Number(value), row, this.getAggregation(dataValue));
      page.cells.set(key, cell);
    }
  }
}

registerLegacyNamespaceProp('Cube', Cube);
