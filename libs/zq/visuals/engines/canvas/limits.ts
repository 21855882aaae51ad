/** How far a value may go. What isn't set doesn't hold it. */
export interface Limits {
  min: number | null;
  max: number | null;
}

/** What is pulled beyond a limit follows ever less, and never as far as the room. */
function damp(overflow: number, room: number): number {
  return room > 0 ? (overflow * room) / (overflow + room) : 0;
}

/** @param room for what is pulled beyond an elastic limit; 0 for limits that hold */
export function constrain(value: number, { min, max }: Limits, room: number): number {
  if (max !== null && value > max) return max + damp(value - max, room);
  if (min !== null && value < min) return min - damp(min - value, room);
  return value;
}
