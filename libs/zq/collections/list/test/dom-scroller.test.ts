/*
 * Checks that a scroller asked to look for room while its element is hidden still fetches once the
 * element shows again.
 */
import { expect, it, vi } from 'vitest';
import { DomScroller } from 'zqs/zqdomscroller';

it('fetches for a collection that was hidden for less than a frame when somebody looked for room', async () => {
  const element = document.createElement('div');
  element.style.height = '100px';
  document.body.append(element);
  const success = vi.fn();
  const next = async () => ({ value: { fetchParameters: {}, data: [], metadata: [] }, done: true });
  const scroller = new DomScroller(element, null, { asyncIterator: { next }, success, error: vi.fn() });
  element.hidden = true;
  // This look finds the element hidden and yields null, so the later success has to come without
  // another call from here.
  const block = scroller.checkViewport();
  element.hidden = false;
  expect(await block).toBeNull();
  await vi.waitFor(() => expect(success).toHaveBeenCalledOnce());
  scroller.destroy();
});
