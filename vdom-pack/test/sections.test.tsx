/*
 * Checks collapsible sections, a file picker and an alphabetical indexer through what their owners
 * get to hear. Collapsible and Indexer are controlled: they report a wish by callback, and the
 * page changes once showAgain passes new props. Keys and clicks are real input, while drag and
 * pointer events are dispatched by hand.
 */
import { expect, it, vi } from 'vitest';
import { userEvent } from 'vitest/browser';
import 'zqs/theme/brevin.css';
import { Collapsible } from '../collapsible/collapsible';
import { FilePicker } from '../file-picker/file-picker';
import { Indexer } from '../indexer/indexer';
import { updateSectionsPerTruncation } from '../indexer/truncation';
import { show, showAgain } from './fixtures';

it('leaves it to its owner to expand a section, and tells when it has come to rest', async () => {
  const [onToggle, onTransitionEnd] = [vi.fn(), vi.fn()];
  const make = (isExpanded: boolean) => (
    <Collapsible header="Tanks" {...{ isExpanded, onToggle, onTransitionEnd }}>
      <p>full</p>
    </Collapsible>
  );
  const host = show(make(false));
  const header = host.querySelector<HTMLElement>('[role="button"]')!;
  const content = document.getElementById(header.getAttribute('aria-controls')!)!;
  header.focus();
  await userEvent.keyboard('{Enter}');
  expect(onToggle).toHaveBeenCalledExactlyOnceWith({ value: true, target: header });
  // The section has only asked to be expanded. Its content isn't rendered until the owner agrees.
  expect(content.childElementCount).toBe(0);

  showAgain(host, make(true));
  await vi.waitFor(() => expect(onTransitionEnd).toHaveBeenCalledExactlyOnceWith({ value: true }));
  // Adds text after the transition. A height left over from the animation would cut it off, so the
  // two heights would differ.
  content.firstElementChild!.append('a text that came later'.repeat(200));
  expect(content.clientHeight).toBe(content.scrollHeight);

  showAgain(host, make(false));
  await vi.waitFor(() => expect(onTransitionEnd).toHaveBeenLastCalledWith({ value: false }));
  // The content may go only after the section has closed, or it would vanish while still in view.
  await expect.poll(() => content.childElementCount).toBe(0);
  expect(onTransitionEnd).toHaveBeenCalledTimes(2);
  expect(content.clientHeight).toBe(0);
});

it('leaves a button, check box or link in the header of a section to itself', async () => {
  const [onToggle, onClick] = [vi.fn(), vi.fn()];
  const header = (
    <>
      <button {...{ onClick }}>Drain</button>
      <label>
        <b>Locked</b>
        <input type="checkbox" />
      </label>
      <a href="#tanks">
        <b>More</b>
      </a>
      <button type="button" name="close" onClick={({ currentTarget }) => currentTarget.remove()}>
        Close
      </button>
      <em>Tanks</em>
    </>
  );
  const host = show(<Collapsible {...{ header, onToggle }} />);
  const find = (selector: string) => host.querySelector<HTMLElement>(selector)!;
  // The last button removes itself in its own handler, so its click arrives at the header from a
  // node that is no longer in the page.
  for (const control of ['button', 'label b', 'input', 'a b', '[name=close]'])
    await userEvent.click(find(control));
  find('button').focus();
  await userEvent.keyboard('{Enter} ');
  // The three clicks are one by mouse, one by Enter and one by the space bar; none of them may
  // toggle the section.
  expect([onToggle, onClick].map(({ mock }) => mock.calls.length)).toEqual([0, 3]);
  await userEvent.click(find('em'));
  expect(onToggle).toHaveBeenCalledExactlyOnceWith({ value: true, target: find('em') });
});

it('tests every file that is dropped, and names the types that it refuses', async () => {
  const [onCommit, onReject] = [vi.fn(), vi.fn()];
  const host = show(<FilePicker accept={['.jpg', '.pdf']} {...{ onCommit, onReject }} />);
  const picker = host.querySelector('[role="button"]')!;
  expect(picker.ariaLabel).toMatch(/^Add files\. .+\. .+/);
  const zone = picker.firstElementChild!;
  const drop = async (...files: File[]) => {
    const dataTransfer = new DataTransfer();
    for (const file of files) dataTransfer.items.add(file);
    const drag = (type: string) =>
      zone.dispatchEvent(new DragEvent(type, { dataTransfer, bubbles: true, cancelable: true }));
    // The files are judged while they hover, so the drop has to wait until the zone has marked
    // them as valid.
    drag('dragover');
    await expect.poll(() => zone.classList.contains('zq-c-valid-drop')).toBe(true);
    drag('drop');
    await expect.poll(() => zone.classList.contains('zq-c-valid-drop')).toBe(false);
  };
  const type = 'image/jpeg';
  await drop(new File([], 'a.jpg', { type }));
  expect(onCommit.mock.lastCall![0].files.item(0).name).toBe('a.jpg');
  await drop(new File([], 'a.jpg', { type }), new File([], 'b.jpeg', { type }));
  // One refused file refuses the whole drop: 'b.jpeg' has an extension that isn't listed, although
  // its type is the same as that of 'a.jpg'.
  expect(onCommit).toHaveBeenCalledOnce();
  expect(onReject.mock.lastCall![0]).toMatchObject({ until: null, messages: [{ severity: 'error' }] });
  expect(onReject.mock.lastCall![0].messages[0].summary).toContain(type);
});

it.each([
  // Height and number of sections in entries of 10 pixels; how many sections there are to one that shows.
  [0, 26, undefined],
  [15, 26, 25],
  [20, 26, undefined],
  [40, 26, undefined],
  [50, 26, 13],
  [100, 26, 7],
  [120, 26, 6],
  [140, 26, 5],
  [200, 26, 4],
  [250, 26, 3],
  [260, 26, undefined],
  [260, 27, 3],
])('an index %d pixels high with %d sections', (height, sections, expected) => {
  const [setCount, setCurrentKey] = [vi.fn(), vi.fn()];
  updateSectionsPerTruncation(height, 10, sections, 'A', 1, setCount, setCurrentKey);
  expect(setCount.mock.lastCall?.[0]).toBe(expected);
  // The key is set only along with a count. With 26 sections in 260 pixels each has its own 10 and
  // neither callback gets a value; a 27th section leaves one shown for every 3.
  expect(setCurrentKey.mock.lastCall?.[0]).toBe(expected && 'A');
});

it('leads to the sections that it has room for, by keys, clicks and a finger that slides', async () => {
  const onCommit = vi.fn();
  const sections = Array.from({ length: 26 }, (_, key) => ({ key, label: String.fromCharCode(65 + key) }));
  const makeIndexer = (held = sections, value?: number) => (
    <div style={{ height: 240 }}>
      <Indexer sections={held} {...{ value, onCommit }} />
    </div>
  );
  const host = show(makeIndexer());
  const getEntries = () => [...host.querySelectorAll<HTMLElement>('[role="option"]')];
  await expect
    .poll(() =>
      getEntries()
        .map((entry) => entry.textContent || '.')
        .join(''),
    )
    .toBe('A.H.O.V.Z#');
  expect(getEntries().map((entry) => Number(entry.dataset.zqValuenow))).toEqual([
    1, 2, 3, 4, 5, 6, 7, 8, 9, 10,
  ]);
  getEntries()[0].focus();
  // Two steps down lead past the entry without text to H, whose key is 7.
  await userEvent.keyboard('{ArrowDown}{ArrowDown}{Enter}');
  expect(onCommit).toHaveBeenLastCalledWith({ value: 7 });
  getEntries()[0].click();
  expect(onCommit).toHaveBeenLastCalledWith({ value: 0 });

  onCommit.mockClear();
  const point = (type: string, place: number) => {
    const { top } = getEntries()[place].getBoundingClientRect();
    // Each event goes to the first entry, as with a captured pointer, so only clientY tells where
    // the finger is.
    getEntries()[0].dispatchEvent(new PointerEvent(type, { clientY: top + 5, buttons: 1, bubbles: true }));
  };
  host.querySelector('[role="listbox"]')!.setPointerCapture = () => {};
  // What is dragged from elsewhere only passes by.
  point('pointermove', 4);
  point('pointerdown', 0);
  // Staying on an entry reports nothing new, so the repeated 2 counts once: H gives 7, then O
  // gives 14.
  for (const place of [0, 2, 2, 4]) point('pointermove', place);
  expect(onCommit.mock.calls).toEqual([[{ value: 7 }], [{ value: 14 }]]);

  // What stands for several sections stands for the chosen one too.
  showAgain(host, makeIndexer(sections, 10));
  // Key 10 is K, hidden between H and O, so the fourth entry is selected on its behalf.
  expect(getEntries().findIndex((entry) => entry.ariaSelected === 'true')).toBe(3);
  // The section that the keyboard was at is gone.
  showAgain(host, makeIndexer(sections.slice(15)));
  // One entry must stay in the tab order, or the keyboard could no longer get into the list.
  expect(getEntries().filter((entry) => entry.tabIndex === 0)).toHaveLength(1);
});
