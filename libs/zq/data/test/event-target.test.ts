/*
 * Checks that a class that extends the event target and one that gets it mixed in dispatch events
 * alike.
 */
import { expect, it } from 'vitest';
import { EventTargetMixin, GenericEvent, GenericEventTarget } from 'zqs/zqeventtarget';

class Mixed {}
EventTargetMixin.applyMixin(Mixed);

it.each([
  ['extends the event target', new GenericEventTarget()],
  ['gets it mixed in', new Mixed() as GenericEventTarget],
])('a class that %s tells each listener once and in order', (_, target) => {
  const calls: string[] = [];
  const second = () => calls.push('second');
  // Changes the listeners during the dispatch. That round still calls those registered at its
  // start, so "second" is heard once more and "third" only from the next event on. Registering
  // "first" twice counts once.
  const first = ({ detail }: GenericEvent) => {
    calls.push(`first ${detail}`);
    target.removeEventListener('change', second);
    target.addEventListener('change', () => calls.push('third'));
  };
  for (const listener of [first, second, first]) target.addEventListener('change', listener);
  const event = new GenericEvent('change', { detail: 5 });
  target.dispatchEvent(event);
  expect(calls).toEqual(['first 5', 'second']);
  target.dispatchEvent(event);
  expect(calls.slice(2)).toEqual(['first 5', 'third']);
});
