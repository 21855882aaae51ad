/*
 * Drags and hovers with a real pointer while chosen events are altered to read as they do in
 * Safari, and checks what the page then hears. A move with a button down has to arrive as a press,
 * dragleave has to name the place entered next, and a drag from text that can't be marked must
 * mark nothing. The helpers alter events on window and note them on body, so the notes show the
 * altered values.
 */
import { afterEach, beforeEach, expect, it } from 'vitest';
import { userEvent } from 'vitest/browser';
import 'zqs/zqdomutils';

/**
 * Renewed for each test. Aborting it takes off the listeners that were added with its signal, so
 * altered events don't leak into the next test.
 */
let listening: AbortController;
beforeEach(() => {
  listening = new AbortController();
  document.body.innerHTML = '<p draggable="true">Robot</p><p>Oven</p>';
});
afterEach(() => listening.abort());

/** Has the page be told of events what Safari says. */
function actAsSafari(type: string, details: PropertyDescriptorMap): void {
  // Own properties hide the getters of the event's prototype, which can't be assigned to.
  const change = (event: Event) => Object.defineProperties(event, details);
  addEventListener(type, change, { capture: true, signal: listening.signal });
}

/** Gives what the page hears of some events. */
function listen<T extends Event>(type: string, read: (event: T) => unknown): unknown[] {
  // The array is handed out while it still fills. Tests empty it in place, with splice or by its
  // length, so that the listener keeps writing to the same one.
  const heard: unknown[] = [];
  const note = (event: Event) => heard.push(read(event as T));
  document.body.addEventListener(type, note, { signal: listening.signal });
  return heard;
}

it('has a press begin that is told of as a move, after a drag', async () => {
  const [robot, oven] = document.body.children;
  const read = ({ target, button, buttons, pointerId, isPrimary, pageX, pageY }: PointerEvent) => {
    return { target, button, buttons, pointerId, isPrimary, pageX, pageY };
  };
  const [moves, presses] = [listen('pointermove', read), listen('pointerdown', read)];
  await userEvent.hover(oven, { position: { x: 9, y: 9 } });
  // This plain move to the same spot supplies the target and coordinates that the press is
  // expected to have.
  const [place] = moves.splice(0);
  await userEvent.hover(robot);
  moves.length = 0;
  // A move without a change of buttons has button -1, so 0 with buttons 1 tells of the main button
  // going down.
  actAsSafari('pointermove', { button: { value: 0 }, buttons: { value: 1 } });
  await userEvent.hover(oven, { position: { x: 9, y: 9 } });
  // The page hears a press in place of the move, not both.
  expect([moves, presses]).toEqual([[], [{ ...(place as object), button: 0, buttons: 1 }]]);
});

it('leaves the focus alone by such a press where the page refuses it', async () => {
  const [robot, oven] = document.body.children;
  await userEvent.hover(robot);
  actAsSafari('pointermove', { button: { value: 0 }, buttons: { value: 1 } });
  let told: Event | undefined;
  // Keeps the move itself, so that it can be asked after its dispatch whether it was cancelled.
  const note = (event: Event) => {
    told = event;
  };
  addEventListener('pointermove', note, { capture: true, signal: listening.signal });
  oven.addEventListener('pointerdown', (event) => event.preventDefault());
  await userEvent.hover(oven);
  // The page refused the pointerdown, and that refusal has to be carried over to the move from
  // which the press was made.
  expect(told?.defaultPrevented).toBe(true);
});

it('says where a drag goes on, and when it has left all', async () => {
  const [robot, oven] = document.body.children;
  listen<DragEvent>('dragstart', ({ dataTransfer }) => dataTransfer?.setData('text/machine', 'robot'));
  // With configurable the property can be defined anew on the same event. Without it, defining
  // another value would throw.
  actAsSafari('dragleave', { relatedTarget: { value: null, configurable: true } });
  const places = listen('dragenter', ({ target }) => target);
  const ways = listen<DragEvent>('dragleave', ({ relatedTarget }) => relatedTarget);
  for (const _ of ['first', 'second']) {
    await userEvent.dragAndDrop(robot, oven, { steps: 5 });
    expect(places).toContain(oven);
    // Each leave names the place entered next, and the last names none: entering robot and then
    // oven gives oven, null. Both lists are emptied, so the second round shows that nothing is
    // left over from the first.
    expect(ways.splice(0)).toEqual([...places.splice(0).slice(1), null]);
  }
});

it('marks no text by a drag that begins where none can be marked', async () => {
  const style = 'style="-webkit-user-select: none"';
  document.body.innerHTML = `<p>Oven</p><section ${style}><p contenteditable>Note</p><input></section>
    <p ${style}>Robot</p>`;
  const [oven, note, field, robot] = document.querySelectorAll('p, input');
  // Gives false if a listener cancels the selectstart, which means that no text may be marked.
  const ask = () => document.body.dispatchEvent(new Event('selectstart', { cancelable: true }));
  // Safari asks once the pointer has come to other text. What was pressed may be drawn anew by then.
  robot.addEventListener('mousedown', () => robot.replaceWith(robot.cloneNode(true)));
  // Moves without a button count as true unasked, so a false can come only from a move during the
  // press.
  const answers = listen<MouseEvent>('mousemove', ({ buttons }) => buttons === 0 || ask());
  for (const place of [oven, note, field, robot]) {
    answers.length = 0;
    await userEvent.dragAndDrop(place, oven, { sourcePosition: { x: 2, y: 2 } });
    // The note and the input can be marked though their section forbids it, because they are
    // editable. Only the drag from robot is refused.
    expect(answers.includes(false)).toBe(place === robot);
  }
  // The page may mark something by a click, and the keys may once the press is over.
  const clicks = listen('click', ask);
  // The last element is by now the copy that took robot's place at the press. Listeners aren't
  // cloned, so the copy stays.
  await userEvent.click(document.body.lastElementChild!);
  expect(clicks).toEqual([true]);
  // Polled, since marking may be allowed again only some time after the release.
  await expect.poll(ask).toBe(true);
});
