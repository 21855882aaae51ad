/** In milliseconds. Phones have databases that never open, and say nothing of it. Busy ones may only be slow. */
const LONGEST_WAIT = 15_000;

/** Gives what the work gives, or rejects when the disk seems to be broken. The work may still end later. */
export function inTime<T>(work: Promise<T>, description: string): Promise<T> {
  return new Promise((resolve, reject) => {
    const timer = setTimeout(() => reject(new Error(`${description} takes too long.`)), LONGEST_WAIT);
    work.then(resolve, reject).finally(() => clearTimeout(timer));
  });
}
