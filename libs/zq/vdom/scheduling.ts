/** Makes what the virtual-DOM library puts off, renders and effects, count as busy until it has run. */
import { options } from 'preact';
import { Context } from 'zqs/zqcontext';
import { onNextTask } from 'zqs/zqtimerutils';

type Schedule = (task: () => void) => void;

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

/** Runs tasks one after the other. One that fails doesn't keep the others from running. */
function runAll(tasks: Iterable<() => void>): void {
  for (const task of tasks) {
    try {
      task();
    } catch (error) {
      reportError(error);
    }
  }
}

/** Gathers what is asked for within a task, since a page may hold thousands of elements that all ask at once. */
export function createBatch(schedule: Schedule): Schedule {
  let waiting: (() => void)[] | undefined;
  return (task) => {
    if (waiting) {
      waiting.push(task);
      return;
    }
    const tasks = [task];
    waiting = tasks;
    schedule(() => {
      waiting = undefined;
      runAll(tasks);
    });
  };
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

/** Whether nothing was put off when the mouse button was released; undefined at all other times. */
let wasRendered: boolean | undefined;

function forgetRelease(): void {
  wasRendered = undefined;
}

function noteRelease(): void {
  wasRendered ??= waitingRenders.size === 0;
  // The click comes in the same task, if any does.
  onNextTask(forgetRelease);
}

// For a tap, the finger leaves before all that.
addEventListener('mousedown', forgetRelease, true);
addEventListener('pointerup', noteRelease, true);
addEventListener('mouseup', noteRelease, true);

/** The innermost of these is what a click is meant for. */
const CLICKED = 'a, button, input, label';
const BUTTONS = 'a, button, [type="button"], [type="submit"]';

// A tap on a button brings the end of an entry, the release and the click in one go. Elsewhere, a render would take back the
// tick that the click has just put into a check box, or take away the row that it is meant for. What only the release has
// changed waits for the click, too: by that, pages tell the one that ends a drag.
addEventListener(
  'click',
  (event) => {
    if (wasRendered) return;
    const path = event.composedPath().filter((node) => node instanceof Element);
    if (path.find((element) => element.matches(CLICKED))?.matches(BUTTONS)) renderWaiting();
  },
  true,
);

options.debounceRendering = _debounce;
options.requestAnimationFrame = _requestAnimationFrame;
