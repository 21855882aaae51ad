import type { EventSource, PlainRecord } from 'zqs/zqcore-base';
import type { AxisRange, CellSet, GridAxis, GridDataSource, HeaderSet } from 'zqs/zqgriddatasource';
import type { HeaderAxis } from '../element/grid-options';
import type { Span } from './spans';

/** Who moves rows answers through callbacks. */
type Move = (
  key: unknown,
  referenceKey: unknown,
  position: null,
  callbacks: { error(error: unknown): void },
  receivers: object,
) => void;

/** What feeds a grid, with what only some sources have. */
export interface GridSource extends GridDataSource, Pick<EventSource, 'on' | 'off'> {
  move?: Move;
  getExpandedKeys?(): unknown[];
}

/** Cells with the headers beside them; null where there are none. */
export interface GridBlock {
  cells: CellSet;
  headers: Record<HeaderAxis, HeaderSet | null>;
}

type HeaderSets = [start: HeaderSet | null, end: HeaderSet | null];

/** Asks for the headers of a range. Some sources answer only together with the cells. */
function readHeaders(source: GridSource, range: AxisRange, receivers: object): Promise<HeaderSets> {
  return new Promise((resolve, error) => {
    const success = (headers: HeaderSet | null, _range: AxisRange, endHeaders: HeaderSet | null) =>
      resolve([headers ?? null, endHeaders ?? null]);
    source.fetchHeaders(range, { success, error }, receivers);
  });
}

/** Reads a block of cells with its headers, and answers when all of them are there. */
export async function readBlock(
  source: GridSource,
  spans: Record<GridAxis, Span>,
  /** The elements that the headers and cells go into, which sources may want to know. */
  holders: PlainRecord,
  /** What sources call back on. */
  receivers: object,
): Promise<GridBlock> {
  const makeRange = (axis: GridAxis): AxisRange => ({
    axis,
    start: spans[axis].start,
    count: spans[axis].end - spans[axis].start,
  });
  const headers = (['column', 'row'] as const).map((axis) =>
    readHeaders(
      source,
      { ...makeRange(axis), header: holders[axis], endHeader: holders[`${axis}End`] },
      receivers,
    ),
  );
  const cells = new Promise<CellSet>((success, error) => {
    const ranges = [makeRange('row'), { ...makeRange('column'), databody: holders.databody }];
    source.fetchCells(ranges, { success, error }, receivers);
  });
  // A source may still have to answer one of them when another has failed.
  await Promise.allSettled([cells, ...headers]);
  const [set, [column, columnEnd], [row, rowEnd]] = await Promise.all([cells, ...headers] as const);
  return { cells: set, headers: { row, column, rowEnd, columnEnd } };
}
