import { Config } from 'zqs/zqconfig';
import { CollectionUtils } from 'zqs/zqcore-base';
import { DomUtils } from 'zqs/zqdomutils';
import { afterMousePress, isMousePressed, isPressed } from 'zqs/zqmousepress';

/** What says more, or leads back to itself, always counts as changed. */
const MAX_LENGTH = 10_000;

/** Stands for a record among the values of another one. What it says follows. */
const RECORD = Symbol('record');

function isPlain(value: unknown): value is object {
  return Array.isArray(value) || CollectionUtils.isPlainObject(value);
}

/** Dates and objects of the page may say something else later. */
function isLasting(value: unknown): boolean {
  return typeof value !== 'object' || value === null || value instanceof Node;
}

/**
 * All that a record says, one after the other; nothing where that can't be told for good. In another language it says
 * something else, such as the numbers of a chart.
 */
function spellOut(record: object): unknown[] | undefined {
  const said: unknown[] = [Config.getLocale()];
  const records = [record];
  for (const current of records) {
    const members = Object.entries(current);
    said.push(Array.isArray(current), members.length);
    for (const [name, value] of members) {
      const isRecord = isPlain(value);
      if (said.length > MAX_LENGTH || !(isRecord || isLasting(value))) return undefined;
      if (isRecord) records.push(value);
      said.push(name, isRecord ? RECORD : value);
    }
  }
  return said;
}

function isSame(said: unknown[], before: unknown[]): boolean {
  return said.length === before.length && said.every((part, i) => Object.is(part, before[i]));
}

function isTypedIn(element: Element): boolean {
  const field = document.activeElement?.closest(':read-write');
  return field != null && DomUtils.isLogicalAncestorOrSelf(element, field);
}

/** Knows what the records said that a virtual-DOM tree has written to the properties of an element. */
export class WrittenRecords {
  /** Never the records themselves: pages also change one that they have given, and then give a copy. */
  readonly #said = new Map<string, unknown[] | undefined>();
  /** The records that wait until nobody types or presses there any more. */
  readonly #late = new Map<string, object>();
  /** By the next task the focus has arrived, maybe in another field there. */
  readonly #followFocus = () => setTimeout(() => afterMousePress(this.#catchUp));
  readonly #catchUp = () => {
    if (isTypedIn(this.element)) {
      this.#awaitLeaving();
      return;
    }
    const late = [...this.#late];
    this.#late.clear();
    for (const [property, record] of late) Reflect.set(this.element, property, record);
  };

  constructor(private readonly element: Element) {}

  /**
   * Whether a record says what the one before it said, as at each render of a page that writes it in place. The same
   * renderer may show something else by now, but that waits while somebody types or presses there.
   */
  isRepeated(property: string, record: object): boolean {
    const before = this.#said.get(property);
    const said = isPlain(record) ? spellOut(record) : undefined;
    this.#said.set(property, said);
    this.#late.delete(property);
    if (!said || !before || !isSame(said, before)) return false;
    if (!said.some((part) => typeof part === 'function')) return true;
    const isUnderMouse = isMousePressed() && isPressed(this.element);
    if (!isUnderMouse && !isTypedIn(this.element)) return false;
    this.#late.set(property, record);
    afterMousePress(this.#catchUp);
    return true;
  }

  /** The property has been written in another way. */
  forget(property: string): void {
    this.#said.delete(property);
    this.#late.delete(property);
  }

  #awaitLeaving(): void {
    document.addEventListener('focusout', this.#followFocus, { once: true });
  }
}
