/**
 * Measures for benchmarks. Machines differ, so a benchmark never asserts a time, only how it relates to another
 * one taken in the same run:
 *
 *     expect(await measureRatio('sorting 1000 rows', () => sortRows(rows), () => [...rows].sort())).toBeLessThan(2);
 *     expect(await measureGrowth('sorting', [1000, 10_000], (n) => () => sortRows(makeRows(n)))).toBeLessThan(2);
 */
import { cdp } from 'vitest/browser';

/** What is timed. Work that gives a promise takes until that is fulfilled. */
export type Work = () => unknown;

// Milliseconds. A sample must be long beside the browser's clock, which ticks in tenths.
const WARM_UP_TIME = 150;
const SAMPLE_TIME = 10;
const SAMPLES = 15;

async function run(work: Work, times: number): Promise<number> {
  const start = performance.now();
  for (let i = 0; i < times; i++) {
    const result = work();
    if (result instanceof Promise) await result;
  }
  return (performance.now() - start) / times;
}

/** Lets the engine optimise the work and gives how many runs of it fill a sample. */
async function warmUp(work: Work): Promise<number> {
  let runs = 0;
  let time = 0;
  while (time < WARM_UP_TIME) {
    time += await run(work, 1);
    runs++;
  }
  return Math.ceil((runs * SAMPLE_TIME) / time);
}

/** The median time of each work in milliseconds. They take turns, so that what slows the machine slows both. */
async function timeInTurns(works: [Work, Work]): Promise<[number, number]> {
  const entrants: { work: Work; runs: number; times: number[] }[] = [];
  for (const work of works) entrants.push({ work, runs: await warmUp(work), times: [] });
  for (let i = 0; i < SAMPLES; i++) {
    for (const { work, runs, times } of entrants) times.push(await run(work, runs));
  }
  const [first, second] = entrants.map(({ times }) => times.sort((a, b) => a - b)[SAMPLES >> 1]);
  return [first, second];
}

function format(time: number): string {
  return time < 1 ? `${(time * 1000).toPrecision(3)} µs` : `${time.toPrecision(3)} ms`;
}

/** How many times as long the work takes as the plainest code for the same job. */
export async function measureRatio(title: string, work: Work, plain: Work): Promise<number> {
  const [time, plainTime] = await timeInTurns([work, plain]);
  const ratio = time / plainTime;
  console.log(`${title}: ${format(time)}, plain code ${format(plainTime)}, ratio ${ratio.toFixed(2)}`);
  return ratio;
}

/**
 * How the time grows from a small input to a large one: 1 when in proportion to the input, 10 when the time of a
 * ten times larger input grows a hundredfold.
 * @param prepare gives the work for an input of some size; what it does itself is not timed
 */
export async function measureGrowth(
  title: string,
  [small, large]: [number, number],
  prepare: (size: number) => Work,
): Promise<number> {
  const [smallTime, largeTime] = await timeInTurns([prepare(small), prepare(large)]);
  const growth = largeTime / smallTime / (large / small);
  const times = `${format(smallTime)} for ${small}, ${format(largeTime)} for ${large}`;
  console.log(`${title}: ${times}, growth ${growth.toFixed(2)}`);
  return growth;
}

async function getHeapSize(): Promise<number> {
  // What hangs on nodes of the page goes only in a later collection.
  for (let i = 0; i < 3; i++) {
    await cdp().send('HeapProfiler.collectGarbage');
    await new Promise((resolve) => setTimeout(resolve));
  }
  return (await cdp().send('Runtime.getHeapUsage')).usedSize;
}

/** The bytes that each round of the work leaves behind, once the first ones have filled what is kept on purpose. */
export async function measureLeak(work: Work): Promise<number> {
  for (let round = 0; round < 2; round++) await work();
  const heapSize = await getHeapSize();
  for (let round = 0; round < 8; round++) await work();
  return ((await getHeapSize()) - heapSize) / 8;
}
