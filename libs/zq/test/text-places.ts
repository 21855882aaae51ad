import type { Bundle } from 'zqs/zqloader';

/** For each text of a bundle, under its dotted key, the places that it has for values. */
export function findPlaces(bundle: Bundle, section = ''): Record<string, string[]> {
  const entries = Object.entries(bundle).map(([name, value]) =>
    typeof value === 'string'
      ? { [section + name]: value.match(/\{.*?\}/g)?.sort() ?? [] }
      : findPlaces(value as Bundle, `${section}${name}.`),
  );
  return Object.assign({}, ...entries);
}
