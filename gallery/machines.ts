/** Rows for the sections that show collections. */
export interface Machine {
  id: number;
  name: string;
  place: string;
}

const KINDS = ['Press', 'Lathe', 'Robot', 'Oven', 'Conveyor', 'Mixer'];
const PLACES = ['Hall 1, north', 'Hall 1, south', 'Hall 2', 'Yard'];

/**
 * Ids start at 1 and match the number in the name: index 7 gives id 8, "Lathe 8", in the "Yard".
 */
export function makeMachines(count: number): Machine[] {
  return Array.from({ length: count }, (_, i) => ({
    id: i + 1,
    name: `${KINDS[i % KINDS.length]} ${i + 1}`,
    place: PLACES[i % PLACES.length],
  }));
}
