/** All are pixels. */
export interface ColumnArea {
  width: number;
  cardWidth: number;
  /** Between columns, and between the cards of one. */
  gutter: number;
}

/** Where a card lies: from the top, and from the edge where reading begins. */
export interface CardPlace {
  top: number;
  start: number;
}

export interface Column {
  start: number;
  /** Where its next card would begin. */
  bottom: number;
}

function makeColumns({ width, cardWidth, gutter }: ColumnArea): Column[] {
  const distance = cardWidth + gutter;
  const count = Math.max(1, Math.floor(width / distance));
  const margin = Math.max((width - count * distance + gutter) / 2, 0);
  return Array.from({ length: count }, (_, i) => ({ start: margin + i * distance, bottom: gutter }));
}

/** Puts each card into the column that is the shortest by then, or the first one of them. */
export function layOutCards(heights: number[], area: ColumnArea): { places: CardPlace[]; columns: Column[] } {
  const columns = makeColumns(area);
  const places = heights.map((height) => {
    let shortest = columns[0];
    for (const column of columns) if (column.bottom < shortest.bottom) shortest = column;
    const { start, bottom: top } = shortest;
    shortest.bottom += height + area.gutter;
    return { top, start };
  });
  return { places, columns };
}

/** The card at the top of what can be seen, or the first one: the lowest of those that begin above that line. */
export function findTopCard(places: CardPlace[], top: number): number {
  let found = 0;
  for (const [i, place] of places.entries()) {
    if (place.top <= top && place.top > places[found].top) found = i;
  }
  return found;
}
