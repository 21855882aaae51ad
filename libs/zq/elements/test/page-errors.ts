import { vi } from 'vitest';

/** Runs the action and gives the next error that nobody catches, which the test expects. */
export async function catchPageError(
  type: 'error' | 'unhandledrejection',
  action: () => unknown,
): Promise<unknown> {
  // The test runner reports such errors there.
  const log = vi.spyOn(console, 'error').mockImplementation(() => {});
  const caught = new Promise<Event>((resolve) => window.addEventListener(type, resolve, { once: true }));
  await action();
  const event = await caught;
  event.preventDefault();
  log.mockRestore();
  return (event as ErrorEvent).error ?? (event as PromiseRejectionEvent).reason;
}
