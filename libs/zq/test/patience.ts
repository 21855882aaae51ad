/** Lets tests wait for what they expect for as long as a busy machine may need. Vitest gives up after a second. */
import { vi } from 'vitest';

/** Milliseconds. */
export const LONGEST_WAIT = 30_000;

const { waitFor, waitUntil } = vi;
vi.waitFor = (test, options = LONGEST_WAIT) => waitFor(test, options);
vi.waitUntil = (test, options = LONGEST_WAIT) => waitUntil(test, options);
