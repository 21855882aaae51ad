/*
 * Mounts small lists on the two selection hooks and checks which keys clicks and keys select. In
 * the first test the hook's callbacks write to component state, the state is printed into the
 * list's aria-label, and the test reads it back from there. The second test needs no state, since
 * it only counts calls of two mocks. Both look up items inside a container made anew for each
 * test.
 */
import { render } from 'preact';
import { useState } from 'preact/hooks';
import { beforeEach, expect, it, vi } from 'vitest';
import { userEvent } from 'vitest/browser';
import { type SelectedKeys, selectKeys } from '../selection/keys';
import { useSelection } from '../selection/use-selection';
import { useSingleSelection } from '../selection/use-single-selection';

const KEYS = [0, 1, 2, 3];
/**
 * Maps whatever was hit inside an item to that item's key. The check is on the element, since key
 * 0 is falsy but valid.
 */
const getKey = (target: Element) => {
  const item = target.closest<HTMLElement>('[data-item]');
  return item ? Number(item.dataset.item) : undefined;
};
let shown: HTMLElement;

beforeEach(() => {
  shown = document.createElement('div');
  document.body.append(shown);
});

function Machines(props: { mode: 'single' | 'multiple' }) {
  const [selectedKeys, setSelectedKeys] = useState<SelectedKeys<number>>(selectKeys());
  const { selectionProps } = useSelection({
    selectionMode: props.mode,
    selectedKeys,
    getKey,
    isSelector: (target) => target.matches('[type="checkbox"]'),
    onSelectionChange: ({ value }) => setSelectedKeys(value),
    onSelectionRange: ({ value: { start, end } }) => {
      // A range made upwards has its start after its end, so the two are put in order. The default
      // sort compares as text, which suits one-digit keys: 2 and 0 become 0 and 2, and the slice
      // up to 3 gives 0,1,2.
      const [first, last] = [start, end].sort();
      setSelectedKeys(selectKeys(KEYS.slice(first, last + 1)));
    },
  });
  const selected = selectedKeys.all ? 'all' : [...selectedKeys.keys].join();
  return (
    <div role="listbox" {...selectionProps} aria-label={selected}>
      {KEYS.map((key) => (
        <div key={key} role="option" data-item={key} tabIndex={0}>
          <span>machine {key}</span>
          <input type="checkbox" />
          <input type="text" />
        </div>
      ))}
    </div>
  );
}

const find = (key: number, part = '') => shown.querySelector(`[data-item="${key}"] ${part}`) as HTMLElement;
const getSelected = () => shown.firstElementChild?.ariaLabel;

async function press(key: number, keys: string, part = '') {
  find(key, part).focus();
  await userEvent.keyboard(keys);
}

it('selects as people expect of lists', async () => {
  render(<Machines mode="multiple" />, shown);
  const click = (key: number, part = 'span', modifiers = {}) =>
    find(key, part).dispatchEvent(new MouseEvent('click', { bubbles: true, ...modifiers }));
  // Each step builds on the selection that the previous one left. The second range, for example,
  // still starts from item 0, which gives 0,1 and not 1,2.
  const steps: [() => unknown, string][] = [
    [() => click(0), '0'],
    [() => click(2, 'span', { shiftKey: true }), '0,1,2'],
    [() => click(1, 'span', { shiftKey: true }), '0,1'],
    [() => click(3, '[type="checkbox"]'), '0,1,3'],
    [() => click(1, 'span', { ctrlKey: true }), '0,3'],
    // What the range started from is no longer selected.
    [() => click(2, 'span', { shiftKey: true }), '2'],
    [() => press(1, ' '), '1'],
    [() => press(3, '{Shift>} {/Shift}'), '1,2,3'],
    [() => press(0, '{Enter}'), '0'],
    [() => press(2, 'a b{Enter}', '[type="text"]'), '0'],
  ];
  for (const [act, selected] of steps) {
    await act();
    await expect.poll(getSelected).toBe(selected);
  }
  expect((find(2, '[type="text"]') as HTMLInputElement).value).toBe('a b');
});

it('chooses one item, but not with a key that was pressed elsewhere', async () => {
  const [onChange, onOuterClick] = [vi.fn(), vi.fn()];
  function Choices() {
    const { selectionProps } = useSingleSelection(getKey, 1, onChange);
    return (
      // biome-ignore lint/a11y: the list stands in for any ancestor
      <div onClick={onOuterClick}>
        <button type="button" onKeyDown={() => find(0).focus()} />
        <div role="listbox" {...selectionProps}>
          {KEYS.map((key) => (
            <div key={key} role="option" data-item={key} tabIndex={0} />
          ))}
        </div>
      </div>
    );
  }
  render(<Choices />, shown);
  shown.querySelector('button')!.focus();
  // The button's keydown handler moves the focus to item 0, so the rest of this key press lands
  // there and must not choose it. The single outer click comes from item 1, which is already
  // chosen.
  await userEvent.keyboard('{Enter}');
  find(1).click();
  expect(onChange).not.toHaveBeenCalled();
  expect(onOuterClick).toHaveBeenCalledOnce();
  await press(0, '{Enter}');
  expect(onChange).toHaveBeenCalledExactlyOnceWith({ value: 0 });
});
