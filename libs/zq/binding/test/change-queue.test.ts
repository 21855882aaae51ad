/*
 * Checks in which order the shared change queue delivers to component trackers. The trackers only
 * log: each writes a flush and an apply entry into one array, so the order of the entries is the
 * order of delivery. Some tests wait for the queue's own promise, others call deliverChanges
 * directly and look at the log in the same turn. The queue is one object for all the tests, so
 * each test runs until its own trackers have been delivered.
 */
import { expect, it } from 'vitest';
import { GlobalChangeQueue } from 'zqs/zqbindingprovider';
import { whenReady } from '../../test/page';

function createTracker(name: string, log: string[], onApply?: () => void) {
  return {
    flushChanges: () => log.push(`flush ${name}`),
    applyChanges: () => {
      log.push(`apply ${name}`);
      onApply?.();
    },
  };
}

it('delivers the changes of all components together, and those that come meanwhile with the next delivery', async () => {
  const log: string[] = [];
  const late = createTracker('late', log);
  // Registers late while a delivery is already applying, so late is missing from the first four
  // entries and gets its flush and apply only after the second promise.
  const first = createTracker('first', log, () => GlobalChangeQueue.registerComponentChanges(late));
  const second = createTracker('second', log);
  // Registers first twice on purpose: the log shows it once, so a repeated registration does not
  // repeat the delivery.
  for (const tracker of [first, second, first]) GlobalChangeQueue.registerComponentChanges(tracker);
  await GlobalChangeQueue.getThrottlePromise();
  const firstDelivery = ['flush first', 'flush second', 'apply first', 'apply second'];
  expect(log).toEqual(firstDelivery);
  await GlobalChangeQueue.getThrottlePromise();
  expect(log).toEqual([...firstDelivery, 'flush late', 'apply late']);
});

it('raises the error of a component, and still delivers to the others', async () => {
  const log: string[] = [];
  const broken = createTracker('broken', log, () => {
    throw new Error('broken component');
  });
  GlobalChangeQueue.registerComponentChanges(broken);
  GlobalChangeQueue.registerComponentChanges(createTracker('healthy', log));
  expect(() => GlobalChangeQueue.deliverChanges()).toThrow('broken component');
  // The error leaves deliverChanges before healthy is applied; healthy stays queued, and the next
  // scheduled delivery picks it up.
  expect(log).not.toContain('apply healthy');
  await GlobalChangeQueue.getThrottlePromise();
  expect(log).toContain('apply healthy');
});

it('works through the older changes first when a component asks for a delivery inside another', () => {
  const log: string[] = [];
  const late = createTracker('late', log);
  const first = createTracker('first', log, () => {
    GlobalChangeQueue.registerComponentChanges(late);
    // At this moment second is still waiting from the outer delivery. The nested call has to apply
    // it before late, which was registered only a line earlier.
    GlobalChangeQueue.deliverChanges();
  });
  GlobalChangeQueue.registerComponentChanges(first);
  GlobalChangeQueue.registerComponentChanges(createTracker('second', log));
  GlobalChangeQueue.deliverChanges();
  expect(log.filter((entry) => entry.startsWith('apply'))).toEqual([
    'apply first',
    'apply second',
    'apply late',
  ]);
});

it('has delivered everything when the page is ready, also what a delivery has caused', async () => {
  const log: string[] = [];
  const late = createTracker('late', log);
  const first = createTracker('first', log, () => GlobalChangeQueue.registerComponentChanges(late));
  GlobalChangeQueue.registerComponentChanges(first);
  await whenReady();
  expect(log).toEqual(['flush first', 'apply first', 'flush late', 'apply late']);
});
