import { isComparison, type Query } from './where-matching';

function writeTerm(name: string, wanted: unknown, entry: unknown): string {
  if (!isComparison(entry)) return `${name}=${wanted}`;
  const { comparator, value } = entry;
  const operator = typeof comparator === 'string' ? comparator : comparator(null, name, value);
  return `${name}${operator}${value}`;
}

/** Writes queries for the server: "age>20+age<30,name=Ann" asks for what meets the first two terms or the third. */
export function writeQuery(query: Query | Query[]): string {
  const groups = [query].flat().map((record) =>
    Object.entries(record)
      .flatMap(([name, wanted]) => [wanted].flat().map((entry) => writeTerm(name, wanted, entry)))
      .join('+'),
  );
  return groups.filter(Boolean).join(',');
}
