/*
 * Plays touches on a draggable element and checks the drag events, data, cursors and drag image
 * that the polyfill makes of them. `touch` sends a touch event, and listeners on the page write
 * each drag event that reaches them into `events`, which the tests compare. The fields stand at
 * fixed places, so the x coordinate chooses the target: 50 is the source, 150 `first`, 250
 * `second` and 350 the text area. This needs a browser with real layout, since the target is
 * looked up by its position.
 */
import { beforeEach, describe, expect, it } from 'vitest';
import 'zqdnd';

const TYPES = ['dragstart', 'drag', 'dragenter', 'dragover', 'dragleave', 'drop', 'dragend'] as const;

let source: HTMLElement;
let events: string[];

/** Four fields of 100 pixels in a row; the first can be dragged. */
beforeEach(() => {
  // With `touch-action: none` on the source, a drag starts at the first move without a rest; the
  // test of rest times sets it to `auto`.
  document.body.innerHTML = `<main>
    <style>
      .field { position: absolute; top: 0; width: 100px; height: 100px }
      #source { touch-action: none }
    </style>
    <div id="source" class="field" draggable="true" style="left: 0"><b>item</b></div>
    <div id="first" class="field" style="left: 100px"></div>
    <div id="second" class="field" style="left: 200px"></div>
    <textarea id="text" class="field" style="left: 300px">ab</textarea>
  </main>`;
  source = get('source');
  const page = document.querySelector('main') as HTMLElement;
  events = [];
  for (const type of TYPES) {
    // Drag events bubble, so these listeners run after those on the fields and record the
    // `dropEffect` that a field has set. They go away with `main` when the next test replaces the
    // page.
    page.addEventListener(type, ({ target, relatedTarget, dataTransfer }) => {
      const related = relatedTarget ? ` from/to ${(relatedTarget as Element).id}` : '';
      events.push(`${type} ${(target as Element).id}${related}: ${dataTransfer?.dropEffect}`);
    });
  }
});

function get(id: string): HTMLElement {
  return document.getElementById(id) as HTMLElement;
}

/** All events of a touch go to the element where it began. */
function touch(type: string, x: number, y = 50, milliseconds = 0): boolean {
  // The touch begins on a child, so the draggable element has to be found among its ancestors. A
  // test that replaces the content of the source thereby changes where the touch begins.
  const target = source.firstElementChild as Element;
  const point = new Touch({ identifier: 3, target, clientX: x, clientY: y });
  // `touches` holds the fingers still on the screen, so it is empty once the finger lifts; the
  // point is then found in `changedTouches` only.
  const touches = type === 'touchend' ? [] : [point];
  const event = new TouchEvent(type, { bubbles: true, cancelable: true, touches, changedTouches: [point] });
  // An event's own time can't be set, so a property hides it. This lets a test claim a rest
  // without waiting.
  Object.defineProperty(event, 'timeStamp', { value: milliseconds });
  // The result is false when a listener has called `preventDefault`, that is, when the touch was
  // taken for a drag.
  return target.dispatchEvent(event);
}

function listen(
  id: string,
  type: (typeof TYPES)[number],
  listener: (event: DragEvent, data: DataTransfer) => void,
) {
  // The object is the polyfill's `EmulatedDataTransfer`; the cast only gives listeners the type
  // that they would see in a browser drag.
  get(id).addEventListener(type, (event) => listener(event, event.dataTransfer as DataTransfer));
}

function accept(id: string, effect: DataTransfer['dropEffect']) {
  listen(id, 'dragover', (event, data) => {
    // Cancelling "dragover" is what takes the data; otherwise the operation stays "none" on
    // anything but a text field.
    event.preventDefault();
    data.dropEffect = effect;
  });
  // A drop that no listener cancels also ends as "none" outside text fields.
  listen(id, 'drop', (event) => event.preventDefault());
}

it('sends the page the events of a drag from one element to another', () => {
  accept('second', 'copy');
  touch('touchstart', 50);
  expect(touch('touchmove', 150)).toBe(false);
  touch('touchmove', 250);
  expect(touch('touchend', 250)).toBe(false);
  // The new element hears "dragenter" before the old one hears "dragleave". The finger lifts where
  // the last step was, so no further "dragover" comes before the drop.
  expect(events).toEqual([
    'dragstart source: none',
    'drag source: none',
    'dragenter first: copy',
    'dragover first: copy',
    'drag source: none',
    'dragenter second from/to first: copy',
    'dragleave first from/to second: none',
    'dragover second: copy',
    'drop second: copy',
    'dragend source: copy',
  ]);
});

it.each([
  ['copyMove', 'move', 'move', 'default'],
  ['copy', 'move', 'none', 'not-allowed'],
  ['all', 'link', 'link', 'alias'],
  ['linkMove', 'copy', 'none', 'not-allowed'],
] as const)('with the effect %s allowed, turns %s into %s', (allowed, wanted, result, cursor) => {
  // An effect passes if its name occurs in the allowed one: "copyMove" contains "move", but
  // "linkMove" has no "copy", so the result is "none" and the field gets "dragleave" instead of
  // "drop".
  listen('source', 'dragstart', (_, data) => {
    data.effectAllowed = allowed;
  });
  accept('first', wanted);
  touch('touchstart', 50);
  touch('touchmove', 150);
  expect(document.body.style.cursor).toBe(cursor);
  touch('touchend', 150);
  expect(events.at(-1)).toBe(`dragend source: ${result}`);
  // The cursor was set on the body and on the field under the finger, and both must get back their
  // former, empty value.
  expect([document.body.style.cursor, get('first').style.cursor]).toEqual(['', '']);
});

describe('a drag that ends without a drop moves nothing', () => {
  it.each([
    [
      'with Escape',
      () => source.dispatchEvent(new KeyboardEvent('keydown', { key: 'Escape', bubbles: true })),
    ],
    ['with a cancelled touch', () => touch('touchcancel', 150)],
    ['outside the page', () => touch('touchend', -10)],
    [
      'by a listener',
      () => {
        // The listener is added only now, so that the drag is already running when its next "drag"
        // event is cancelled.
        listen('source', 'drag', (event) => event.preventDefault());
        touch('touchmove', 160);
      },
    ],
  ])('%s', (_, end) => {
    // Makes "move" the pending operation, so "none" in the "dragend" event shows that ending the
    // drag has reset it.
    accept('first', 'move');
    touch('touchstart', 50);
    touch('touchmove', 150);
    end();
    expect(events.slice(-2)).toEqual(['dragleave first: none', 'dragend source: none']);
    // A finger that still moves after the end must not start another drag.
    touch('touchmove', 170);
    expect(events.at(-1)).toBe('dragend source: none');
  });
});

it('lets listeners write the data at the start and read it at the drop', () => {
  const seen: unknown[] = [];
  listen('source', 'dragstart', (_, data) => data.setData('application/json', '[1]'));
  accept('first', 'copy');
  listen('first', 'dragover', (_, data) => {
    // Must have no effect: during "dragover" the data can't be written, and reading gives an empty
    // string, though the types can be seen. The drop therefore still reads "[1]".
    data.setData('application/json', 'changed');
    seen.push([...data.types], data.getData('application/json'));
  });
  listen('first', 'drop', (_, data) => seen.push(data.getData('application/json')));
  touch('touchstart', 50);
  touch('touchmove', 150);
  touch('touchend', 150);
  expect(seen).toEqual([['application/json'], '', '[1]']);
});

it('drops text into a text field', () => {
  const field = get('text') as HTMLTextAreaElement;
  // Selects the "a". The expected text keeps it and has the dropped text right after it, not in
  // its place.
  field.setSelectionRange(0, 1);
  const typed: string[] = [];
  field.addEventListener('input', () => typed.push(field.value));
  listen('source', 'dragstart', (_, data) => data.setData('text', '-item-'));
  touch('touchstart', 50);
  touch('touchmove', 350);
  touch('touchend', 350);
  expect(typed).toEqual(['a-item-b']);
  // No listener took the data; a text field accepts it by itself, as a copy.
  expect(events.at(-1)).toBe('dragend source: copy');
});

it.each([
  ['scrolls with a quick move', 30, '', false],
  ['drags after a rest', 300, '', true],
  ['drags after a long rest', 900, '', true],
  ['leaves a long rest to the context menu where there is one', 900, 'zq-menu-context-menu-launcher', false],
])('%s', (_, restTime, pageClass, isDrag) => {
  source.style.touchAction = 'auto';
  (source.parentElement as HTMLElement).className = pageClass;
  touch('touchstart', 50);
  // A move that is not cancelled leaves the browser free to scroll. The touch started at time 0,
  // so `restTime` is how long the finger has rested.
  expect(touch('touchmove', 150, 50, restTime)).toBe(!isDrag);
  // In the first row this move comes at 330 ms, later than the rest that suffices in the second
  // row. It must still not start a drag, since the touch has already become a scroll.
  touch('touchmove', 160, 50, restTime + 300);
  touch('touchend', 160);
  expect(events.includes('dragstart source: none')).toBe(isDrag);
});

it.each([
  ['<input>', false],
  ['<input type="number">', false],
  ['<p contenteditable>Text</p>', false],
  ['<input type="checkbox">', true],
])('leaves the finger to a text on the source: %s', (content, isDragged) => {
  // The touch now begins on this element itself. Fields that hold text keep the finger for
  // themselves, while a checkbox doesn't stop the drag.
  source.innerHTML = content;
  touch('touchstart', 50);
  touch('touchmove', 150, 50, 1000);
  touch('touchend', 150);
  expect(events.includes('dragstart source: none')).toBe(isDragged);
});

it('ends also when the source has left the page', () => {
  touch('touchstart', 50);
  touch('touchmove', 150);
  // The touched child leaves with the source, so later touch events no longer bubble up to the
  // document. The end must be noticed nevertheless.
  source.remove();
  touch('touchend', 150);
  events = [];
  touch('touchmove', 160);
  expect(events).toEqual([]);
  expect(document.querySelector('[inert]')).toBeNull();
});

describe('the drag image', () => {
  const getImage = () => document.querySelector('[inert]') as HTMLElement;

  it('is a lifeless copy of the source that follows the finger', () => {
    // Each part could disturb the page if copied as it is: a custom element would come to life, an
    // id would exist twice, and a second checked radio button in the group would uncheck the
    // first.
    source.innerHTML = '<zq-drag-test id="inner"></zq-drag-test><input type="radio" name="group" checked>';
    touch('touchstart', 50);
    touch('touchmove', 150, 70);
    const { left, top, width } = getImage().getBoundingClientRect();
    // The finger took hold at (50, 50) in the source's corner square, so at (150, 70) the image
    // starts at (100, 20), with the width of the source.
    expect([left, top, width]).toEqual([100, 20, 100]);
    expect(getImage().querySelector('zq-drag-test, [id], [name]')).toBeNull();
    expect(source.querySelector('input')?.checked).toBe(true);
    touch('touchend', 150);
    expect(getImage()).toBeNull();
  });

  it('is what a listener has set', () => {
    listen('source', 'dragstart', (_, data) => data.setDragImage(get('text'), 10, 5));
    touch('touchstart', 50);
    touch('touchmove', 150, 70);
    expect(getImage().querySelector('textarea')?.value).toBe('ab');
    const { left, top } = getImage().getBoundingClientRect();
    // The listener's offsets count from the finger: 150 − 10 is 140, and 70 − 5 is 65.
    expect([left, top]).toEqual([140, 65]);
    touch('touchend', 150);
  });
});
