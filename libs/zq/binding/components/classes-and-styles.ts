/**
 * Classes and styles that bindings give elements, as the records that the library takes. It only takes back what a
 * record says, so each record also names what the earlier ones gave.
 */
import type { PlainRecord } from 'zqs/zqcore-base';

/** What an element has been given so far, each name with the value that takes it back. */
type GivenNames = WeakMap<Element, Record<string, false>>;

const givenClasses: GivenNames = new WeakMap();
const givenStyles: GivenNames = new WeakMap();

function addRemovals(given: GivenNames, element: Element, record: PlainRecord): PlainRecord {
  const removals = given.get(element);
  given.set(element, Object.fromEntries(Object.keys(record).map((name) => [name, false])));
  return { ...removals, ...record };
}

function isRecord(value: unknown): value is PlainRecord {
  return typeof value === 'object' && value !== null && !Array.isArray(value);
}

/** @param classes a text or list of names, or a record that tells of each name whether it applies */
export function toClassRecord(element: Element, classes: unknown): PlainRecord {
  if (isRecord(classes)) return addRemovals(givenClasses, element, classes);
  const names = [classes].flat().filter(Boolean).join(' ').split(/\s+/).filter(Boolean);
  return addRemovals(givenClasses, element, Object.fromEntries(names.map((name) => [name, true])));
}

/** The values of styles by property, from such a record or from CSS text. */
export function parseStyles(styles: unknown): PlainRecord {
  if (isRecord(styles)) return styles;
  const { style } = document.createElement('span');
  style.cssText = String(styles ?? '');
  return Object.fromEntries(Array.from(style, (name) => [name, style.getPropertyValue(name)]));
}

export function toStyleRecord(element: Element, styles: unknown): PlainRecord {
  return addRemovals(givenStyles, element, parseStyles(styles));
}
