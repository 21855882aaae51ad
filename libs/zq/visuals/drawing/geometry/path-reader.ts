/** Path data in parts: each command's letter, followed by its numbers. */
export type PathCommands = (string | number)[];

/** One step of a path, with as many numbers as its letter takes. */
export interface PathStep {
  letter: string;
  numbers: number[];
}

/** How many numbers a step takes. */
const LENGTHS = new Map([
  ['M', 2],
  ['L', 2],
  ['H', 1],
  ['V', 1],
  ['C', 6],
  ['S', 4],
  ['Q', 4],
  ['T', 2],
  ['A', 7],
  ['Z', 0],
]);

const SEPARATOR = /[\s,]*/y;
const LETTER = /[mlhvcsqtaz]/iy;
const NUMBER = /[+-]?(?:\d+\.?\d*|\.\d+)(?:e[+-]?\d+)?/iy;
/** The flags of an arc may stand without anything between them and the next number. */
const FLAG = /[01]/y;

/** Whether a number of a command, counted from 0, is one of an arc's two flags. */
export function isArcFlag(letter: string, index: number): boolean {
  return letter.toUpperCase() === 'A' && (index % 7 === 3 || index % 7 === 4);
}

/** Reads path data as SVG does: up to the first fault, if there is one. Nothing for an absent or empty text. */
export function createPathArray(path?: string | null): PathCommands | null {
  if (!path) return null;
  let position = 0;
  const take = (pattern: RegExp) => {
    pattern.lastIndex = position;
    const [found] = pattern.exec(path) ?? [];
    if (found) position += found.length;
    return found;
  };
  const commands: PathCommands = [];
  let letter = '';
  let count = 0;
  while (true) {
    take(SEPARATOR);
    const nextLetter = take(LETTER);
    if (nextLetter) {
      letter = nextLetter;
      count = 0;
      commands.push(letter);
      continue;
    }
    const number = letter && take(isArcFlag(letter, count) ? FLAG : NUMBER);
    if (!number) return commands;
    commands.push(Number(number));
    count++;
  }
}

/** The steps of a path. Each has a letter, also where the text leaves out a repeated one. */
export function* readSteps(commands: PathCommands): Generator<PathStep> {
  let i = 0;
  while (i < commands.length) {
    let letter = String(commands[i++]);
    const length = LENGTHS.get(letter.toUpperCase());
    if (length === undefined) return;
    do {
      const numbers = commands.slice(i, i + length);
      if (numbers.length < length || !numbers.every((part) => typeof part === 'number')) return;
      yield { letter, numbers };
      i += length;
      // More pairs after a move are lines.
      if (letter === 'M') letter = 'L';
      if (letter === 'm') letter = 'l';
    } while (length > 0 && typeof commands[i] === 'number');
  }
}

export function writeStep({ letter, numbers }: PathStep): string {
  return letter + numbers.join(',');
}

/** The path data that draws the commands. */
export function getPathString(commands: PathCommands): string {
  let path = '';
  let isAfterNumber = false;
  for (const part of commands) {
    const isNumber = typeof part === 'number';
    path += isNumber && isAfterNumber ? `,${part}` : part;
    isAfterNumber = isNumber;
  }
  return path;
}
