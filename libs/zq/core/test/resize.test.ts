/*
 * Checks that the listeners of DomUtils.addResizeListener get the new width and height, whether
 * size is tracked by scroll probes or by a size observer. One element and one mock are shared, and
 * after a change the tests wait some frames before they read the calls. Further tests cover
 * elements without a box or height, delayed calls, and removal from both ways of tracking.
 */
import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest';
import { DomUtils } from 'zqs/zqdomutils';

let element: HTMLElement;
const listener = vi.fn();

beforeEach(() => {
  document.body.innerHTML =
    '<section><div style="width: 100px; height: 50px"></div></section><aside></aside>';
  element = document.querySelector('div') as HTMLElement;
});
afterEach(() => {
  // Some tests have removed the listener already, so a second removal must do no harm.
  DomUtils.removeResizeListener(element, listener);
  listener.mockReset();
});

/** Long enough for the browser to lay out, observe and paint what changed. */
async function afterPaint(): Promise<void> {
  for (let frame = 0; frame < 3; frame++) await new Promise(requestAnimationFrame);
}

describe.each([
  ['scroll probes', false],
  ['the size observer', true],
])('a resize listener on %s', (_, useSizeObserver) => {
  beforeEach(async () => {
    // The third argument is a delay in milliseconds, and the last one chooses the size observer.
    DomUtils.addResizeListener(element, listener, 0, useSizeObserver);
    await afterPaint();
    // Forgets a call that the start of tracking may have caused, so that tests count only their
    // own changes.
    listener.mockClear();
  });

  it('hears of growth and shrinking, until it is removed', async () => {
    // A single pixel has to be enough.
    element.style.width = '101px';
    await afterPaint();
    expect(listener).toHaveBeenLastCalledWith(101, 50);
    element.style.height = '20px';
    await afterPaint();
    expect(listener).toHaveBeenLastCalledWith(101, 20);
    expect(listener).toHaveBeenCalledTimes(2);

    DomUtils.removeResizeListener(element, listener);
    element.style.width = '10px';
    await afterPaint();
    expect(listener).toHaveBeenCalledTimes(2);
    // Whatever tracking has put into the element must be gone with the listener.
    expect(element.childElementCount).toBe(0);
  });

  it('keeps hearing after its element was hidden and moved', async () => {
    element.style.display = 'none';
    await afterPaint();
    element.style.display = '';
    // Scroll offsets inside an element are lost when it is hidden or taken out of the page, and
    // probes depend on them. Several moves show that tracking recovers more than once.
    for (const home of ['aside', 'section', 'aside', 'section']) {
      document.querySelector(home)?.append(element);
      await afterPaint();
    }
    element.style.width = '80px';
    await afterPaint();
    expect(listener).toHaveBeenLastCalledWith(80, 50);
  });
});

it('tracks an element that had no box when the listener came', async () => {
  // Out of the document, the element has no size to start from. The listener must hear of 100 by
  // 50 once it is back.
  element.remove();
  DomUtils.addResizeListener(element, listener);
  document.body.append(element);
  await afterPaint();
  expect(listener).toHaveBeenLastCalledWith(100, 50);
});

it('tracks the width of an element without a height', async () => {
  element.style.height = '0';
  DomUtils.addResizeListener(element, listener);
  await afterPaint();
  element.style.width = '80px';
  await afterPaint();
  expect(listener).toHaveBeenLastCalledWith(80, 0);
});

it('gives a burst of changes as one call, unless the listener goes before', async () => {
  // requestAnimationFrame stays real, as afterPaint and the layout need it.
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] });
  const gone = vi.fn();
  const raised = vi.fn();
  element.addEventListener('zq-resize', raised);
  DomUtils.addResizeListener(element, listener, 50);
  DomUtils.addResizeListener(element, gone, 50);
  for (const width of [110, 120, 130]) {
    element.style.width = `${width}px`;
    await afterPaint();
    // The delay runs from the first change and is not restarted: three steps of 10 make 30, 19
    // more make 49 without a call, and the next millisecond brings it, with the last width of 130.
    vi.advanceTimersByTime(10);
  }
  // Its call is already pending here and has to be dropped too.
  DomUtils.removeResizeListener(element, gone);
  vi.advanceTimersByTime(19);
  expect(listener).not.toHaveBeenCalled();
  vi.advanceTimersByTime(1);
  expect(listener).toHaveBeenCalledExactlyOnceWith(130, 50);
  // The event too is raised once for the whole burst.
  expect(raised).toHaveBeenCalledOnce();
  vi.advanceTimersByTime(1000);
  expect(gone).not.toHaveBeenCalled();
});

it('takes a listener off from both ways of tracking', async () => {
  DomUtils.addResizeListener(element, listener, 0, true);
  DomUtils.addResizeListener(element, listener);
  // Removal takes no choice of tracking, so one call has to find the listener in both.
  DomUtils.removeResizeListener(element, listener);
  element.style.width = '10px';
  await afterPaint();
  expect(listener).not.toHaveBeenCalled();
});
