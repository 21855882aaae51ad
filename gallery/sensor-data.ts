/** A machine's readings, as a plant would send them: each sensor at its own times, with a gap where it was silent. */
const MINUTE = 60_000;
export const START = Date.parse('2026-03-02T06:00:00Z');

/** Numbers that look random and are the same every time. */
export function makeRandom(seed: number): () => number {
  let state = seed;
  return () => {
    state = (state * 16_807) % 2_147_483_647;
    return state / 2_147_483_647;
  };
}

export interface Reading {
  id?: string;
  x: string;
  y: number;
}

/** @param interval minutes between two readings */
export function makeReadings(seed: number, count: number, interval: number, mean: number, spread: number) {
  const random = makeRandom(seed);
  let value = mean;
  return Array.from({ length: count }, (_, i): Reading => {
    value += (mean - value) * 0.05 + (random() - 0.5) * spread;
    const time = START + (i + random() * 0.4) * interval * MINUTE;
    return { x: new Date(time).toISOString(), y: Math.round(value * 100) / 100 };
  });
}
