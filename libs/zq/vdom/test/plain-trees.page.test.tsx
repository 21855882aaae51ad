/** What the toolkit does to virtual trees holds for the whole page, and so does the library's "compat" module. */
import { type ComponentChildren, render } from 'preact';
import { useState } from 'preact/hooks';
import { expect, it, vi } from 'vitest';
import { userEvent } from 'vitest/browser';
import 'zqs/zqdialog';
import 'zqs/zqinputtext';
import { whenReady } from '../../test/page';

// Until something else says when, the library renders in a microtask.
await vi.hoisted(async () => {
  // vi.hoisted runs before the imports above, so the toolkit modules load with this option already
  // cleared. The library itself has to be imported dynamically here, because the static imports
  // are not there yet.
  const { options } = await import('preact');
  options.debounceRendering = undefined;
});

/**
 * Renders into the body itself, so a second call updates the tree of the first instead of adding
 * another one, and the element it gives stays the same as long as the type does.
 */
function show(content: ComponentChildren): Element {
  render(content, document.body);
  return document.body.firstElementChild as Element;
}

it('shows a field where nothing else has been loaded', async () => {
  const field = show(<zq-input-text value="Press" class="wide" />);
  await whenReady();
  expect(field.querySelector('input')?.value).toBe('Press');
  // The classes of the component stay.
  show(<zq-input-text class="narrow" />);
  // The second tree drops "wide" and brings "narrow". The class zq-complete is in neither tree, so
  // it would be lost if the whole className were written anew.
  expect(field.matches('.zq-complete.narrow:not(.wide)')).toBe(true);
});

it('renders what a field has told before its press goes on, where no virtual-DOM component is loaded', async () => {
  const told: string[] = [];
  function Order() {
    const [machine, setMachine] = useState('');
    return (
      <main>
        <zq-input-text value={machine} onvalueChanged={({ detail }) => setMachine(String(detail.value))} />
        <p onMouseUp={() => told.push(machine)}>Open</p>
      </main>
    );
  }
  const main = show(<Order />);
  await whenReady();
  const input = main.querySelector('input')!;
  await userEvent.fill(input, 'Lathe');
  input.blur();
  // One turn of the microtask queue is all the page gets between the blur and the mouseup; a
  // longer wait would hide a render that comes too late. A paragraph still left from the first
  // render would push '' because its listener closes over the old machine.
  await Promise.resolve();
  main.querySelector('p')!.dispatchEvent(new MouseEvent('mouseup'));
  expect(told).toEqual(['Lathe']);
});

it('keeps classes and null, and tells of an entry at its end, also with the library\'s "compat" module', async () => {
  // Loading this module changes the options of the library for the whole page, so what follows
  // runs with them, the next test included.
  await import('preact/compat');
  expect(show(<zq-input-text class="high" />).matches('.high')).toBe(true);
  // The element is the one from the line above, now given className instead of class: "high" has
  // to go as "low" comes.
  expect(show(<zq-input-text className="low" />).matches('.low:not(.high)')).toBe(true);

  const told = vi.fn();
  const tell = ({ detail }: CustomEvent) => told(detail.value);
  show(<zq-input-text value="Ann" onvalueChanged={tell} />);
  await whenReady();
  show(<zq-input-text value={null} onvalueChanged={tell} />);
  // Going from "Ann" to null has to arrive as null and be told as null; undefined or an empty
  // string would not match.
  expect(told).toHaveBeenLastCalledWith(null);

  const { TextArea } = await import('@kestavo/kestavotorvik-vdom/UNSAFE_TextArea');
  const commit = vi.fn();
  function Name() {
    const [name, setName] = useState('');
    // An input event without a value counts as an empty entry.
    const take = ({ value = '' }) => setName(value);
    return <TextArea label="Name" value={name} onInput={take} onCommit={commit} />;
  }
  const field = show(<Name />);
  await userEvent.type(field.querySelector('textarea')!, 'Zoe');
  // Typing goes through onInput into the state and renders the field again with each letter, yet
  // the entry is not at its end before the focus leaves.
  expect(commit).not.toHaveBeenCalled();
  await userEvent.tab();
  // Comparing the whole list of calls also shows that there was one commit, with one argument, and
  // not one for each letter.
  expect(commit.mock.calls).toEqual([[{ value: 'Zoe' }]]);
});

it('renders what a field has told before a dialog around it asks whether it may close', async () => {
  const known: string[] = [];
  function Order() {
    const [machine, setMachine] = useState('');
    return (
      <main>
        <zq-dialog initialVisibility="show" onzqBeforeClose={() => known.push(machine)}>
          <zq-input-text value={machine} onvalueChanged={({ detail }) => setMachine(String(detail.value))} />
        </zq-dialog>
      </main>
    );
  }
  show(<Order />);
  await whenReady();
  // Escape comes while the focus is still in the field, so the entry has to be told, stored and
  // rendered before the dialog asks. Otherwise the listener of the earlier render would push ''.
  await userEvent.type(document.querySelector('zq-dialog input')!, 'Lathe{Escape}');
  await whenReady();
  expect(known).toEqual(['Lathe']);
});
