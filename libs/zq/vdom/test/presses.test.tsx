/*
 * Checks that a press finds the page already rendered with what was typed into a field just before
 * it. The tests show a field beside something to press, type "Lathe" and leave the focus in the
 * field, so the press itself is what ends the entry. Whatever is pressed pushes what it knows into
 * one shared list, which is emptied before each test. Further cases make sure that this early
 * render does not cost a check box its tick, a list its press or a page the state it needs at the
 * end of a drag.
 */
import { type ComponentChildren, render } from 'preact';
import { useState } from 'preact/hooks';
import { beforeEach, expect, it } from 'vitest';
import { userEvent } from 'vitest/browser';
import { ArrayDataProvider } from 'zqs/zqarraydataprovider';
import 'zqs/zqbutton';
import 'zqs/zqinputtext';
import 'zqs/zqlistview';
import 'zqs/zqswitch';
import 'zqs/zqtable';
import 'zqs/zqvcomponent';
import { tap } from '../../test/fingers';
import { whenReady } from '../../test/page';

/** What the page has heard of, with the text that it knew then. */
const told: string[] = [];

interface OrderProps {
  /** Gives what is pressed for what the page knows of the field. */
  children: (machine: string) => ComponentChildren;
}

/**
 * Calls its children with the state on each render, so the listeners made there close over the
 * machine of that render. One left from the first render would push ''.
 */
function Order({ children }: OrderProps) {
  const [machine, setMachine] = useState('');
  return (
    <>
      <zq-input-text value={machine} onvalueChanged={({ detail }) => setMachine(String(detail.value))} />
      {children(machine)}
    </>
  );
}

/** Shows the field and what is pressed, types into the field, and gives the other. */
async function type(children: OrderProps['children']): Promise<HTMLElement> {
  const main = document.createElement('main');
  document.body.append(main);
  render(<Order>{children}</Order>, main);
  await whenReady();
  const input = main.querySelector('input')!;
  await userEvent.click(input);
  await userEvent.fill(input, 'Lathe');
  // The field comes first in the fragment, so the last child is what the test gave to be pressed.
  return main.lastElementChild as HTMLElement;
}

function tapOn(element: Element): Promise<void> {
  // Taps near the left edge at half the height: a box at x 10, y 20 with height 30 is tapped at
  // 15, 35. That also hits an element that is wider than its visible content.
  const { x, y, height } = element.getBoundingClientRect();
  return tap({ x: x + 5, y: y + height / 2 });
}

beforeEach(() => {
  // Emptied in place, since the listeners hold this very array.
  told.length = 0;
});

it.each<[string, OrderProps['children']]>([
  ['a button', (machine) => <zq-button label="Save" onzqAction={() => told.push(machine)} />],
  [
    'a button whose text changes with that',
    (machine) => (
      <button type="button" onClick={() => told.push(machine)}>
        {machine ? <b>Save</b> : <i>Close</i>}
      </button>
    ),
  ],
  [
    'a link',
    (machine) => (
      <a href={`#${machine}`} onClick={(event) => told.push(event.currentTarget.hash)}>
        Open
      </a>
    ),
  ],
  [
    'a check box',
    (machine) => (
      <label>
        <input type="checkbox" onChange={() => told.push(machine)} />
      </label>
    ),
  ],
  ['a switch', (machine) => <zq-switch onvalueChanged={() => told.push(machine)} />],
])('has the page know what was typed when %s is tapped', async (_, children) => {
  const target = await type(children);
  // The button with a changing text swaps its i for a b once the machine is known, so the node
  // under the finger may be gone before the click; the button has to hear of it all the same.
  await tapOn(target);
  await whenReady();
  // The link reads its own address at the click: with the new render that is "#Lathe", while a
  // href of "#" alone would give an empty hash.
  expect(told).toEqual([target.localName === 'a' ? '#Lathe' : 'Lathe']);
});

it('has the page know what a script has entered when it clicks', async () => {
  const button = await type((machine) => <button type="button" onClick={() => told.push(machine)} />);
  (document.activeElement as HTMLElement).blur();
  // A click by script moves no focus, hence the blur before it. Nothing is awaited in between, so
  // the page must have been rendered by the time the listener runs.
  button.click();
  expect(told).toEqual(['Lathe']);
});

it('leaves a check box the tick that a tap has put there', async () => {
  function Agree() {
    const [isOn, setOn] = useState(false);
    // The box is controlled by the state. A render in the midst of the tap, with isOn still false,
    // would take the tick away before onChange has read it.
    return <input type="checkbox" checked={isOn} onChange={(event) => setOn(event.currentTarget.checked)} />;
  }
  const box = (await type(() => <Agree />)) as HTMLInputElement;
  await tapOn(box);
  await whenReady();
  expect(box.checked).toBe(true);
});

const MACHINES = new ArrayDataProvider([{ name: 'Press' }], { keyAttributes: 'name' });

/** New with each render of the page. */
function makeRenderer() {
  const open = () => told.push('open');
  // Renders the button into the cell that the list or table hands over. As the function is another
  // one after the page has taken in "Lathe", the rows are drawn again while the press is under
  // way, and the action must still come.
  return ({ parentElement }: Record<string, unknown>) =>
    render(<zq-button label="Open" onzqAction={open} />, parentElement as Element);
}

it.each<[string, () => ComponentChildren]>([
  ['list', () => <zq-list-view data={MACHINES} item={{ renderer: makeRenderer() }} />],
  ['table', () => <zq-table data={MACHINES} columns={[{ renderer: makeRenderer() }]} />],
])('tells of a press on a button in a %s that is then rendered anew', async (_, children) => {
  const rows = await type(children);
  await tapOn(rows.querySelector('button')!);
  await whenReady();
  expect(told).toEqual(['open']);
});

it('lets a page tell by its state a click from the end of a drag', async () => {
  function Card() {
    const [isDragging, setDragging] = useState(false);
    return (
      <button
        type="button"
        onPointerMove={() => setDragging(true)}
        onPointerUp={() => setDragging(false)}
        onClick={() => told.push(isDragging ? 'dragged' : 'pressed')}
      />
    );
  }
  const card = await type(() => <Card />);
  const send = (event: Event) => card.dispatchEvent(event);
  send(new MouseEvent('mousedown', { bubbles: true }));
  send(new PointerEvent('pointermove', { bubbles: true }));
  await whenReady();
  // No wait separates these three events. If the state set by pointerup were rendered before the
  // click, the card would push "pressed".
  send(new PointerEvent('pointerup', { bubbles: true }));
  send(new MouseEvent('mouseup', { bubbles: true }));
  send(new MouseEvent('click', { bubbles: true, detail: 1 }));
  expect(told).toEqual(['dragged']);
  // Lets the render that pointerup asked for finish within this test.
  await whenReady();
});
