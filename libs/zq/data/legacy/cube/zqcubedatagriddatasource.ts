/*
 * Answers what a data grid asks for, such as counts, headers, cells and keys, from the chosen page
 * of a cube in memory. The axes are fetched from the cube at each call, so after setPin the same
 * methods speak of the new page. Fetching calls back before it returns, as there is nothing to
 * wait for. Positions become keys through getPositionKey, and indexes finds them again by
 * comparing such keys.
 */
import { registerLegacyNamespaceProp, ZqObject } from 'zqs/zqcore-base';
import type { CallbackObjects, Callbacks } from '../../grid/callbacks';
import {
  type AxisRange,
  DataGridDataSource,
  findRange,
  type GridAxis,
  type GridIndexes,
  type GridKeys,
} from '../../grid/grid-data-source';
import type { Cube } from './cube';
import type { CubeAxis } from './cube-axis';
import { AXIS_NUMBERS, CubeCellSet, CubeHeaderSet, getPositionKey } from './cube-sets';

/** Shows a page of a cube in a data grid. */
export class CubeDataGridDataSource extends DataGridDataSource {
  /**
   * Only declared, because a real field would be set to undefined after super() and wipe out a
   * cube that Init had stored by then.
   */
  declare cube: Cube;

  constructor(cube: Cube) {
    super(cube);
  }

  override Init(cube: Cube): void {
    super.Init();
    this.cube = cube;
  }

  /** Chooses a position of a page axis. */
  setPin(axis: number, index: number): void {
    this.cube.setPin(axis, index);
    // Comes after the pin has changed, so that a grid which fetches at once gets the new page.
    this._announce({ operation: 'refresh' });
  }

  override getCount(axis: GridAxis): number {
    return this._getAxis(axis).getExtent();
  }

  override getCountPrecision(): 'exact' {
    return 'exact';
  }

  /** An axis without levels has no headers. */
  override fetchHeaders(
    range: AxisRange,
    callbacks?: Callbacks | null,
    callbackObjects?: CallbackObjects | null,
  ): void {
    const axis = this._getAxis(range.axis);
    const headers = axis.levels.length > 0 ? new CubeHeaderSet(axis, range) : null;
    callbacks?.success?.call(callbackObjects?.success, headers, range, null);
  }

  override fetchCells(
    ranges: AxisRange[],
    callbacks?: Callbacks | null,
    callbackObjects?: CallbackObjects | null,
  ): void {
    const block = { row: findRange(ranges, 'row'), column: findRange(ranges, 'column') };
    // The set reads its values when it is made, so a later setPin doesn't change the data it
    // gives.
    callbacks?.success?.call(callbackObjects?.success, new CubeCellSet(this.cube, block), ranges);
  }

  override keys({ row, column }: GridIndexes): GridKeys {
    return {
      row: getPositionKey(this._getAxis('row'), row),
      column: getPositionKey(this._getAxis('column'), column),
    };
  }

  override indexes({ row, column }: GridKeys): GridIndexes {
    return { row: this._findPosition('row', row), column: this._findPosition('column', column) };
  }

  /** The layout decides the order. */
  override sort(
    _criteria: unknown,
    callbacks?: Callbacks | null,
    callbackObjects?: CallbackObjects | null,
  ): void {
    this._refuse(callbacks, callbackObjects);
  }

  override move(
    _key: unknown,
    _referenceKey: unknown,
    _position?: unknown,
    callbacks?: Callbacks | null,
    callbackObjects?: CallbackObjects | null,
  ): void {
    this._refuse(callbacks, callbackObjects);
  }

  override getCapability(): null {
    return null;
  }

  _getAxis(axis: GridAxis): CubeAxis {
    // The cube lists the column and row axes of the page before those that select it, so 0 and 1
    // fit however many page axes there are.
    return this.cube.getAxes()[AXIS_NUMBERS[axis]];
  }

  _findPosition(name: GridAxis, key: unknown): number {
    const axis = this._getAxis(name);
    // Writes the key of each position until one matches, so the cost grows with the axis. A null
    // key matches none and gives -1.
    for (let position = 0; position < axis.getExtent(); position++) {
      if (getPositionKey(axis, position) === key) return position;
    }
    return -1;
  }

  /**
   * Reports through the error callback and doesn't throw; without that callback the request ends
   * silently.
   */
  _refuse(callbacks?: Callbacks | null, callbackObjects?: CallbackObjects | null): void {
    const error = new Error('The layout of a cube decides the order of its rows and columns');
    callbacks?.error?.call(callbackObjects?.error, error);
  }
}
ZqObject.createSubclass(CubeDataGridDataSource, DataGridDataSource, 'zq.CubeDataGridDataSource');

registerLegacyNamespaceProp('CubeDataGridDataSource', CubeDataGridDataSource);

export default CubeDataGridDataSource;
