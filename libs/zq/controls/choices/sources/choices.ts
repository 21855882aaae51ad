import { type PageData, ZqObject } from 'zqs/zqcore-base';
import type { ItemMetadata } from 'zqs/zqdataprovider';
import { toCapitals } from 'zqs/zqtextmatches';

/** What a control keeps of a choice once it is chosen. */
export interface ValueOption {
  value: PageData;
  /** How the value reads. */
  label: string;
  /** The row, where the choices come from a data provider. */
  data?: PageData;
  metadata?: ItemMetadata;
}

/** What a list offers: one value, or a group of them. */
export interface Choice {
  option: ValueOption;
  /** The page's own record, row or element. Renderers get it. */
  item: unknown;
  isDisabled?: boolean;
  /** Takes the choice back. */
  isPlaceholder?: boolean;
  /** Makes it a group, which can't be chosen itself. */
  children?: Choice[];
}

export interface QueryResult {
  choices: Choice[];
  /** Gives the choices that follow these. Absent once all are there. */
  readMore?(): Promise<QueryResult>;
}

/** Where the choices of a control come from. Answers may take their time. */
export interface ChoiceSource {
  /** The choices that fit a text; all of them for the empty text. */
  query(text: string): QueryResult | Promise<QueryResult>;
  /** What the values stand for, in any order. Values that nobody offers are left out. */
  find(values: readonly unknown[]): ValueOption[] | Promise<ValueOption[]>;
  /** The choice that a text stands for. Only those can tell that have all their choices. */
  findByLabel?(text: string): Choice | undefined;
}

export function isSame(value1: unknown, value2: unknown): boolean {
  return ZqObject.compareValues(value1, value2);
}

/** The first choice for which the test holds, in the order of the list. Groups are passed through. */
export function findChoice(
  choices: readonly Choice[],
  test: (choice: Choice) => boolean,
): Choice | undefined {
  for (const choice of choices) {
    const found = choice.children ? findChoice(choice.children, test) : test(choice) && choice;
    if (found) return found;
  }
  return undefined;
}

/**
 * The choice that a text stands for, in capitals or not. One that reads exactly like it goes first. Nobody sees the
 * spaces around a name, so they only count where another choice is called the same without them.
 */
export function findByLabel(choices: readonly Choice[], text: string): Choice | undefined {
  const find = (fits: (label: string) => boolean) =>
    findChoice(choices, ({ option, isDisabled }) => !isDisabled && fits(String(option.label)));
  // An emptied field doesn't stand for a name of nothing but spaces.
  const trim = (label: string) => label.trim() || label;
  const capitals = toCapitals(text);
  return (
    find((label) => label === text) ??
    find((label) => trim(label) === text) ??
    find((label) => toCapitals(label) === capitals) ??
    find((label) => toCapitals(trim(label)) === capitals)
  );
}

/** What the values stand for among the choices. */
export function findOptions(choices: readonly Choice[], values: readonly unknown[]): ValueOption[] {
  return values.flatMap(
    (value) => findChoice(choices, ({ option }) => isSame(option.value, value))?.option ?? [],
  );
}

/** The choices that pass, in their groups. A group shows for what is in it, never for its own name. */
export function filterChoices(choices: readonly Choice[], test: (choice: Choice) => boolean): Choice[] {
  return choices.flatMap((choice) => {
    if (!choice.children) return test(choice) ? choice : [];
    const children = filterChoices(choice.children, test);
    return children.length > 0 ? { ...choice, children } : [];
  });
}
