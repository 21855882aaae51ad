/** Makes what the virtual-DOM library puts off, renders and effects, count as busy until it has run. */
import { options } from 'preact';
import { Context } from 'zqs/zqcontext';
import { runAll, type Schedule } from './batches';

/** Milliseconds after which an animation frame that doesn't come, as in a hidden page, is no longer awaited. */
const FRAME_LIMIT = 100;

/** How many renders in a row forms and clicks wait for. Elements inside one another take one each; some ask for ever more. */
const RENDERS_IN_A_ROW = 10;

const { debounceRendering, requestAnimationFrame: requestFrame } = options;

function scheduleTracked(schedule: Schedule, task: () => void, description: string): void {
  let settle!: () => void;
  const done = new Promise<void>((resolve) => {
    settle = resolve;
  });
  Context.__addVDomPromise(done, description);
  schedule(() => {
    settle();
    Context.__removeVDomPromise(done);
    task();
  });
}

function onNextFrame(task: () => void): void {
  const run = () => {
    cancelAnimationFrame(frame);
    clearTimeout(limit);
    setTimeout(task);
  };
  const frame = requestAnimationFrame(run);
  const limit = setTimeout(run, FRAME_LIMIT);
}

/** Renders that are put off. */
const waitingRenders = new Set<() => void>();

export function _debounce(task: () => void): void {
  const schedule: Schedule = (render) => {
    const renderOnce = () => {
      if (waitingRenders.delete(renderOnce)) render();
    };
    waitingRenders.add(renderOnce);
    (debounceRendering ?? setTimeout)(renderOnce);
  };
  scheduleTracked(schedule, task, 'VDom debounce');
}

export function _requestAnimationFrame(task: () => void): void {
  scheduleTracked(requestFrame ?? onNextFrame, task, 'VDom requestAnimationFrame');
}

/** Renders what is put off, and what that puts off in turn. */
function renderWaiting(): void {
  for (let count = 0; count < RENDERS_IN_A_ROW; count++) runAll([...waitingRenders]);
}

// The key that sends a form also ends the entry in its field, and the form's listeners want to know of that.
addEventListener('submit', renderWaiting, true);

/** Whether nothing was put off when the mouse button was last released. */
let wasRendered = false;

// At a tap, this comes after the finger has left.
addEventListener(
  'mousedown',
  () => {
    wasRendered = false;
  },
  true,
);
addEventListener(
  'pointerup',
  () => {
    wasRendered = waitingRenders.size === 0;
  },
  true,
);

const BUTTONS = 'a, button, [type="button"], [type="submit"]';
const TICKED = 'label, [type="checkbox"], [type="radio"], [role="switch"]';

/** Renders what is put off for a press that is meant for one of these. */
function renderFor(controls: string): (event: MouseEvent) => void {
  return (event) => {
    // The clicks of keys and scripts, which count no press, follow no release.
    if (event.detail > 0 && wasRendered) return;
    const path = event.composedPath().filter((node) => node instanceof Element);
    const innermost = path.find((element) => element.matches(`${BUTTONS}, ${TICKED}`));
    if (innermost?.matches(controls)) renderWaiting();
  };
}

// A tap brings the end of an entry, the release and the click in one go. A render before the click may take away the text of
// a button, and the press with it; one at the click would take back the tick that is already there. Elsewhere, it may take
// away the row that people press. What only the release has changed waits for the click: by that, pages tell the one that
// ends a drag.
addEventListener('mouseup', renderFor(TICKED), true);
addEventListener('click', renderFor(BUTTONS), true);

options.debounceRendering = _debounce;
options.requestAnimationFrame = _requestAnimationFrame;
