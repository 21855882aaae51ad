let lastTime = 0;

/**
 * Gives the time in milliseconds, but never one twice and never an earlier one: what happened first sorts first, also
 * when somebody sets the clock back.
 * @param floor a time that the result comes after
 */
export function takeTime(floor = 0): number {
  lastTime = Math.max(Date.now(), lastTime + 1, floor + 1);
  return lastTime;
}
