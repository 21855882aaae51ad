import { type PathCommands, type PathStep, readSteps, writeStep } from './path-reader';
import { Point } from './point';

/** The same step with absolute coordinates, a line along an axis as any other line. */
function makeAbsolute({ letter, numbers }: PathStep, { x, y }: Point): PathStep {
  const upper = letter.toUpperCase();
  const isRelative = letter !== upper;
  const [number] = numbers;
  if (upper === 'H') return { letter: 'L', numbers: [isRelative ? x + number : number, y] };
  if (upper === 'V') return { letter: 'L', numbers: [x, isRelative ? y + number : number] };
  if (!isRelative) return { letter, numbers };
  const first = upper === 'A' ? 5 : 0;
  return {
    letter: upper,
    numbers: numbers.map((value, i) => (i < first ? value : value + ((i - first) % 2 === 0 ? x : y))),
  };
}

/** Whether the step may go, since nothing of it is as far as `scale` from a point. */
function isShort({ letter, numbers }: PathStep, { x, y }: Point, scale: number): boolean {
  if (letter === 'M' || letter === 'Z') return false;
  const isArc = letter === 'A';
  // The long way round may be long however near its end is.
  if (isArc && numbers[3] === 1) return false;
  for (let i = isArc ? 5 : 0; i < numbers.length; i += 2) {
    if (Math.hypot(numbers[i] - x, numbers[i + 1] - y) >= scale) return false;
  }
  return true;
}

/** A smooth curve takes its first control from the step before, so they stay together. */
function isSmooth(step?: PathStep): boolean {
  return step !== undefined && 'SsTt'.includes(step.letter);
}

/**
 * The path data without the steps that stay nearer than `scale` to where the outline was last, for an outline that is
 * drawn much smaller than it was made.
 */
export function simplifyPath(commands: PathCommands, scale: number): string {
  let path = '';
  let pen = new Point();
  let start = pen;
  /** Where the last step that was kept ends. */
  let drawn = pen;
  const steps = [...readSteps(commands)];
  steps.forEach((relativeStep, i) => {
    const step = makeAbsolute(relativeStep, pen);
    const [x, y] = step.numbers.slice(-2);
    pen = step.letter === 'Z' ? start : new Point(x, y);
    if (step.letter === 'M') start = pen;
    if (isShort(step, drawn, scale) && !isSmooth(step) && !isSmooth(steps[i + 1])) return;
    path += writeStep(step);
    drawn = pen;
  });
  return path;
}
