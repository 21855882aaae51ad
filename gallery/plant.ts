/** The plant as a tree: halls, their lines, the machines in those, and the sensors of each. */
export interface PlantPart {
  id: string;
  name: string;
  kind: string;
  children?: PlantPart[];
}

const KINDS = ['hall', 'line', 'machine', 'sensor'];

function makeLevel([count, ...deeper]: number[], parentId: string): PlantPart[] {
  const kind = KINDS[KINDS.length - 1 - deeper.length];
  return Array.from({ length: count }, (_, i) => {
    const id = `${parentId}${i + 1}`;
    const part = { id, name: `${kind[0].toUpperCase()}${kind.slice(1)} ${id}`, kind };
    return deeper.length > 0 ? { ...part, children: makeLevel(deeper, `${id}.`) } : part;
  });
}

/** @param counts how many halls there are, lines in each, machines in each of those, and sensors */
export function makePlant(counts: [number, number, number, number]): PlantPart[] {
  return makeLevel(counts, '');
}
