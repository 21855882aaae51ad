/** A member of a record; nothing for one that it lacks, or that all objects have. */
function read(record: unknown, name: string): unknown {
  return record == null ? undefined : (record as Record<string, unknown>)[name];
}

/** Follows "lines[2]": the third entry of a list. */
function readEntry(record: unknown, segment: string): unknown {
  const [name, place] = segment.split('[');
  return read(read(record, name), String(Number.parseInt(place, 10)));
}

const hasPlace = (text: string) => text.includes('[') && text.includes(']');

/**
 * The value that a path leads to in a record, such as "address.city" or "lines[0].text". Names that lead nowhere are
 * passed over, and a path of which nothing fits may still be the name of a field itself.
 */
export function getValueAt(record: unknown, path: string): unknown {
  if (record == null) return null;
  if (!path.includes('.') && !hasPlace(path)) return read(record, path);
  let value: unknown = record;
  let isFound = false;
  for (const segment of path.split('.')) {
    if (value == null) break;
    if (hasPlace(segment)) {
      value = readEntry(value, segment);
      isFound = true;
    } else if (read(value, segment) != null) {
      value = read(value, segment);
      isFound = true;
    }
  }
  return isFound ? value : read(record, path);
}
