import { getColorFromName } from './color-channels';

/** Stores a property as it is; nothing unsets it. */
type Store = (name: string, value: string | null) => void;
type Shorthand = (name: string, value: string, store: Store) => void;

const SIDES = ['top', 'right', 'bottom', 'left'];
const BORDER_WIDTHS = new Map([
  ['thin', '1px'],
  ['medium', '3px'],
  ['thick', '5px'],
]);

/** The words of a value. A colour in parentheses is one, and is written without blanks after its commas. */
function splitValue(value: string): string[] {
  return (value.match(/[^\s(]+(?:\([^)]*\))?/g) ?? []).map((word) => word.replace(/,\s+/g, ','));
}

function isColorValue(word: string): boolean {
  return word.startsWith('#') || word.endsWith(')') || getColorFromName(word) !== null;
}

/** Stores one to four values for the sides of a box: one for all in the shorthand itself, more a side each. */
function setSides(name: string, value: string, store: Store): void {
  const values = splitValue(value);
  if (values.length === 0 || values.length > 4) return;
  const [top, right = top, bottom = top, left = right] = values;
  const isSingle = values.length === 1;
  store(name, isSingle ? top : null);
  const sideValues = [top, right, bottom, left];
  const [family, part] = name.split('-');
  SIDES.forEach((side, i) => {
    store([family, side, part].filter(Boolean).join('-'), isSingle ? null : sideValues[i]);
  });
}

/** Stores the width and the colour of a border. Its style is not kept, since drawings have only one. */
function setBorder(name: string, value: string, store: Store): void {
  for (const word of splitValue(value)) {
    if (isColorValue(word)) setProperty(`${name}-color`, word, store);
    else if (/^[\d.]/.test(word)) setProperty(`${name}-width`, word, store);
    else if (BORDER_WIDTHS.has(word)) setProperty(`${name}-width`, BORDER_WIDTHS.get(word)!, store);
  }
  if (value.trim() === 'none') setProperty(`${name}-width`, '0', store);
}

function setBackgroundRepeat(name: string, value: string, store: Store): void {
  const [across, down = across] = value.trim().split(/\s+/);
  if (across === down) store(name, across);
  else if (across === 'repeat' && down === 'no-repeat') store(name, 'repeat-x');
  else if (across === 'no-repeat' && down === 'repeat') store(name, 'repeat-y');
  else store(name, value);
}

/** The properties that are stored as others, or in another form. */
const SHORTHANDS = new Map<string, Shorthand>([
  ['border', setBorder],
  ...SIDES.map((side): [string, Shorthand] => [`border-${side}`, setBorder]),
  ['border-color', setSides],
  ['border-width', setSides],
  ['padding', setSides],
  ['margin', setSides],
  ['background-repeat', setBackgroundRepeat],
]);

/** Stores a property, or those that it is short for. */
export function setProperty(name: string, value: string, store: Store): void {
  const shorthand = SHORTHANDS.get(name);
  if (shorthand) shorthand(name, value, store);
  else store(name, value);
}
