import type { ReadRow } from './row-reader';

/** Rows that are rendered together, and only when one of them has changed. */
export interface RowChunk {
  id: number;
  rows: readonly ReadRow[];
}

/** Few enough to be rendered at once, and many enough that thousands of rows make few chunks. */
const CHUNK_SIZE = 100;

/**
 * Divides rows into chunks. Those of the last division stay the same objects where their rows do, and a row stays in its
 * chunk while others come and go before it, so that its elements live on.
 */
export function divideRows(rows: readonly ReadRow[], previous: readonly RowChunk[]): RowChunk[] {
  const homes = new Map<unknown, RowChunk>();
  for (const chunk of previous) for (const { key } of chunk.rows) homes.set(key, chunk);
  let nextId = previous.reduce((id, chunk) => Math.max(id, chunk.id), 0) + 1;

  const rowHomes = rows.map(({ key }) => homes.get(key));
  // For a new row, that of the next old one: a chunk isn't torn apart by what comes into its middle.
  const nextHomes = [...rowHomes];
  for (let i = rows.length - 2; i >= 0; i--) nextHomes[i] ??= nextHomes[i + 1];

  const chunks: { home?: RowChunk; id: number; rows: ReadRow[] }[] = [];
  const usedIds = new Set<number>();
  for (const [i, row] of rows.entries()) {
    const next = nextHomes[i];
    // Rows that come one by one before all others would each make a chunk.
    const home = rowHomes[i] ?? (next && next.rows.length < CHUNK_SIZE ? next : undefined);
    const last = chunks.at(-1);
    const isWithin = last?.home !== undefined && last.home === next;
    if (last && (isWithin || (!rowHomes[i] && last.rows.length < CHUNK_SIZE))) {
      last.rows.push(row);
      continue;
    }
    // The rest of a chunk that others have come between begins another one.
    const isFree = home !== undefined && !usedIds.has(home.id);
    const id = isFree ? home.id : nextId++;
    usedIds.add(id);
    chunks.push({ home, id, rows: [row] });
  }
  return chunks.map(({ home, id, rows: chunkRows }) => {
    const isSame = home?.id === id && isEqual(home.rows, chunkRows);
    return isSame ? home : { id, rows: chunkRows };
  });
}

function isEqual(rows1: readonly ReadRow[], rows2: readonly ReadRow[]): boolean {
  return rows1.length === rows2.length && rows1.every((row, i) => row === rows2[i]);
}
