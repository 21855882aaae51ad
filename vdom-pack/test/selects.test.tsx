/*
 * Drives the single and multiple selects as a user would, with keys, clicks and text inserted
 * without keys, and checks the field, the option list, the focus and what is committed. One and
 * Several own the chosen keys: a commit goes first to the shared onCommit mock and then into
 * state, which returns to the select as its value. Preact renders later than the event, so most
 * outcomes are polled. The tests with onFilter play an owner who searches by itself and answers by
 * rendering new data into the same host.
 */
import { render } from 'preact';
import { useMemo, useState } from 'preact/hooks';
import { afterEach, describe, expect, it, vi } from 'vitest';
import { cdp, userEvent } from 'vitest/browser';
import 'zqs/zqpopupcore';
import { Logger } from 'zqs/zqlogger';
import { setPreference } from '../../libs/zq/test/page';
import { Modal } from '../floating/modal';
import { List } from '../lists/list';
import { MessageBanner } from '../messages/message-banner';
import { SelectedValuesCount } from '../selects/dropdown-parts';
import { renderItemText } from '../selects/item-text';
import { SelectMultiple, type SelectMultipleProps } from '../selects/select-multiple';
import { SelectSingle, type SelectSingleProps } from '../selects/select-single';
import { FormContext } from '../surroundings/forms';
import { show, showAgain } from './fixtures';

let host: HTMLElement;
// The lists are looked up in the whole document, so one left mounted would show up in the next
// test.
afterEach(() => render(null, host));

type Press = { name: string; size: number };

const names = ['Press', 'Lathe', 'Oven', 'Old press'];
/**
 * Key, size and array index are the same number, which lets the wrappers find an item as
 * items[key]: 0 is Press, 1 Lathe, 2 Oven and 3 Old press.
 */
const items = names.map((name, key) => ({ data: { name, size: key }, key, metadata: { key } }));
const data = { offset: 0, data: items, totalSize: items.length };
const onCommit = vi.fn();

/**
 * Props are spread before valueItem and onCommit, so a test can replace the data or the text but
 * not the link between commit and state. The value is taken from the full items even where a test
 * passes other data.
 */
function One({ chosen, ...props }: Partial<SelectSingleProps<number, Press>> & { chosen?: number }) {
  const [key, setKey] = useState(chosen);
  return (
    <SelectSingle
      label="Machine"
      data={data}
      itemText="name"
      {...props}
      valueItem={key === undefined ? null : items[key]}
      onCommit={({ value }) => {
        onCommit(value);
        setKey(value);
      }}
    />
  );
}

function Several({
  chosen = [],
  ...props
}: Partial<SelectMultipleProps<number, Press>> & { chosen?: number[] }) {
  const [keys, setKeys] = useState<Iterable<number>>(chosen);
  // The map keeps its identity until a commit changes the keys. Its order is that of the keys,
  // which decides the order of the names in the field.
  const valueItems = useMemo(() => new Map([...keys].map((key) => [key, items[key]])), [keys]);
  return (
    <SelectMultiple
      data={data}
      itemText="name"
      {...props}
      valueItems={valueItems}
      onCommit={({ value }) => {
        // The value is any iterable, so it is copied into an array that the call assertions can
        // compare.
        onCommit([...value]);
        setKeys(value);
      }}
    />
  );
}

const getInput = () => host.querySelector('input')!;
const getOptions = () =>
  [...document.querySelectorAll('[role="option"]')].map(({ textContent }) => textContent);
/**
 * Text of the option that the field names as active. Without the attribute the lookup is for an
 * empty id, which finds nothing and yields undefined.
 */
const getCurrent = () =>
  document.getElementById(getInput().getAttribute('aria-activedescendant') ?? '')?.textContent;
const getPart = (name: string) => host.querySelector<HTMLElement>(`[class*="_${name}_"]`)!;

afterEach(() => onCommit.mockClear());

describe('one of many', () => {
  it('is found by keys and by typing, and chosen by Enter', async () => {
    host = show(<One />);
    getInput().focus();
    // The first press opens the list and the next two step to Press and Lathe.
    await userEvent.keyboard('{ArrowDown}{ArrowDown}{ArrowDown}');
    await expect.poll(getCurrent).toBe('Lathe');
    await userEvent.keyboard('pre');
    await expect.poll(getOptions).toEqual(['Press', 'Old press']);
    expect(document.querySelector('mark')?.textContent).toBe('Pre');
    // With nothing highlighted after typing, ArrowUp goes to the last match, Old press, whose key
    // is 3.
    await userEvent.keyboard('{ArrowUp}{Enter}');
    expect(onCommit.mock.calls).toEqual([[3]]);
    await expect.poll(() => [getInput().value, getOptions()]).toEqual(['Old press', []]);
    // What is typed now replaces the text.
    await userEvent.keyboard('o');
    await expect.poll(getOptions).toEqual(['Oven', 'Old press']);
    await userEvent.keyboard('{Escape}');
    await expect.poll(() => getInput().value).toBe('Old press');
  });

  it('has a ring around the current choice in high contrast, which leaves grounds out', async () => {
    await setPreference('forced-colors', 'active');
    host = show(<One />);
    getInput().focus();
    await userEvent.keyboard('{ArrowDown}{ArrowDown}{ArrowDown}');
    const getRings = () =>
      [...document.querySelectorAll('[role="option"]')].map(
        (option) => getComputedStyle(option).outlineStyle,
      );
    await expect.poll(getRings).toEqual(['none', 'solid', 'none', 'none']);
  });

  it('is found by a plain “i” in Turkish names', async () => {
    // Lowercasing “İ” in JavaScript gives an “i” followed by a combining dot, so a plain
    // comparison of lowercased texts would not find “izm” in it.
    const [name, key] = ['İzmir', 0];
    const rows = [{ data: { name, size: 1 }, metadata: { key } }];
    host = show(<One data={{ offset: 0, data: rows, totalSize: 1 }} />);
    getInput().focus();
    await userEvent.keyboard('izm');
    await expect.poll(getOptions).toEqual([name]);
  });

  it('is looked for anew by what comes without keys, as from phones', async () => {
    host = show(<One chosen={2} />);
    // Input.insertText changes the field without any keydown, so the select has only the input
    // event to go by. The value must equal the text exactly, which fails if the old text was not
    // selected and the new one was merely added.
    const write = async (text: string) => {
      await cdp().send('Input.insertText', { text });
      await expect.poll(() => [getInput().value, getOptions()]).toEqual([text, [text]]);
    };
    // The end at 4 is the length of “Oven”, so this means that the whole text is selected.
    const isSelected = () => getInput().selectionStart === 0 && getInput().selectionEnd === 4;
    getInput().focus();
    await expect.poll(isSelected).toBe(true);
    await write('Lathe');
    await userEvent.keyboard('{Escape}');
    await expect.poll(isSelected).toBe(true);
    // A press on selected text.
    await userEvent.click(getInput(), { position: { x: 25, y: 10 } });
    await write('Old press');
    await userEvent.keyboard('{Enter}');
    // The chosen text is now “Old press” with its 9 characters, and all of them must be selected
    // for the next insertion to replace them.
    await expect.poll(() => getInput().selectionEnd! - getInput().selectionStart!).toBe(9);
    await write('Lathe');
  });

  it('is looked for anew by who comes back with a press, or has chosen before anything could show', async () => {
    host = show(<One chosen={2} />);
    const isSelected = () => getInput().selectionStart === 0 && getInput().selectionEnd === 4;
    getInput().focus();
    await expect.poll(isSelected).toBe(true);
    await userEvent.tab();
    await userEvent.click(getInput(), { position: { x: 25, y: 10 } });
    await expect.poll(isSelected).toBe(true);
    // Value, input event and Enter follow one another without a pause, so no render can come
    // between them. The select has to find Oven from “ov” at the moment of the key.
    getInput().value = 'ov';
    getInput().dispatchEvent(new InputEvent('input', { bubbles: true }));
    getInput().dispatchEvent(new KeyboardEvent('keydown', { key: 'Enter', bubbles: true }));
    await expect.poll(() => [getInput().value, isSelected()]).toEqual(['Oven', true]);
  });

  it('keeps the caret where the user has put it, whatever the choices do', async () => {
    host = show(<One chosen={2} />);
    await userEvent.click(getInput());
    // End and ArrowLeft put the caret at 3 in “Oven”. Neither the move to the next option nor the
    // closing may shift it or select the text again.
    await userEvent.keyboard('{End}{ArrowLeft}{ArrowDown}');
    await expect.poll(getCurrent).toBe('Old press');
    await userEvent.keyboard('{Escape}');
    await expect.poll(getOptions).toEqual([]);
    expect([getInput().selectionStart, getInput().selectionEnd]).toEqual([3, 3]);
  });

  it('isn’t changed by who only looks', async () => {
    host = show(
      <>
        <One />
        <button type="button">next</button>
      </>,
    );
    await userEvent.click(getInput());
    await expect.poll(getOptions).toHaveLength(4);
    expect(getCurrent()).toBeUndefined();
    // A list that could take the focus would be the next stop of Tab, and the button after the
    // select would not be reached by one press.
    expect(document.querySelector<HTMLElement>('[role="listbox"]')?.tabIndex).toBe(-1);
    await userEvent.keyboard('{Tab}');
    expect(document.activeElement?.textContent).toBe('next');
    await expect.poll(getOptions).toEqual([]);
    expect(onCommit).not.toHaveBeenCalled();
  });

  it('is chosen by Tab once the user has gone there, and by a click', async () => {
    host = show(<One chosen={2} />);
    await userEvent.click(getInput());
    await expect.poll(getCurrent).toBe('Oven');
    // Opening highlights the chosen Oven without making Tab commit it. ArrowUp moves to Lathe, and
    // only after such a move does Tab commit, here key 1.
    await userEvent.keyboard('{ArrowUp}{Tab}');
    expect(onCommit.mock.calls).toEqual([[1]]);
    await userEvent.click(getPart('arrow'));
    await expect.poll(getOptions).toHaveLength(4);
    expect(document.activeElement).toBe(getInput());
    await userEvent.click(document.querySelector('[role="option"]')!);
    expect(onCommit.mock.calls).toEqual([[1], [0]]);
    expect(document.activeElement).toBe(getInput());
  });

  // The ways are functions because the table is built before any test has set the host.
  it.each([
    ['Enter', () => userEvent.keyboard('{Enter}')],
    ['Tab', () => userEvent.keyboard('{Tab}')],
    ['a press elsewhere', () => userEvent.click(document.body)],
    ['who leads the focus elsewhere', () => host.querySelector('button')!.focus()],
  ])('is taken back in an emptied field by %s, unless it is required', async (_way, goOn) => {
    // The required field comes first because the mock is not cleared between the two rounds. It
    // must leave no call, so that the second round can expect exactly one.
    for (const isRequired of [true, false]) {
      host = show(
        <>
          <One chosen={2} isRequired={isRequired} />
          <button type="button">next</button>
        </>,
      );
      await userEvent.click(getInput());
      // The click has selected the whole text, so a single Delete empties the field.
      await userEvent.keyboard('{Delete}');
      await goOn();
      expect(onCommit.mock.calls).toEqual(isRequired ? [] : [[undefined]]);
      await userEvent.keyboard('{Escape}');
      await expect.poll(() => [getInput().value, getOptions()]).toEqual([isRequired ? 'Oven' : '', []]);
      // The field of this round has to go before the next is mounted, or the lookups could find
      // two.
      render(null, host);
    }
  });

  it('opens again at once', async () => {
    host = show(<One />);
    for (let time = 0; time < 3; time++) {
      // Three clicks in one go mean open, close and open, before any render has answered the
      // first. The list must end up open, and a close that is still under way must not take it
      // along.
      getPart('arrow').click();
      getPart('arrow').click();
      getPart('arrow').click();
      await expect.poll(getOptions).toHaveLength(4);
      // Options can be in the document and still be hidden, which counting them would not reveal.
      expect(document.querySelector('[role="option"]')!.checkVisibility()).toBe(true);
      await userEvent.keyboard('{Escape}');
      await expect.poll(getOptions).toHaveLength(0);
    }
  });

  it('closes alone with Escape, and when the user presses elsewhere', async () => {
    const handleKey = vi.fn();
    host = show(
      <>
        <p>Text</p>
        <button type="submit" disabled>
          Save
        </button>
        <One />
      </>,
    );
    // Listens around the select, where an Escape that merely closes the list must not arrive.
    host.addEventListener('keydown', handleKey);
    await userEvent.click(getInput());
    await expect.poll(getOptions).toHaveLength(4);
    await userEvent.keyboard('{Escape}');
    expect(handleKey).not.toHaveBeenCalled();
    // Browsers send no click from a disabled button, so a list that waited for one would stay open
    // there. The forced click skips Playwright's own check that the button is enabled.
    for (const place of ['p', ':disabled']) {
      await userEvent.click(getPart('arrow'));
      await expect.poll(getOptions).toHaveLength(4);
      // The list only listens once it has been painted.
      const press = async () => {
        await userEvent.click(host.querySelector(place)!, { force: true });
        return getOptions();
      };
      await expect.poll(press).toEqual([]);
    }
  });

  it('is the only match on Enter, and the form around it stays', async () => {
    // Preventing the default keeps a submission from leaving the test page, should one happen.
    const onSubmit = vi.fn((event: Event) => event.preventDefault());
    host = show(
      <form onSubmit={onSubmit}>
        <One />
      </form>,
    );
    getInput().focus();
    // “press” fits two items, so Enter has no single match to commit. After Escape has emptied the
    // field, “lat” fits only Lathe.
    await userEvent.keyboard('press{Enter}');
    expect(onCommit).not.toHaveBeenCalled();
    await userEvent.keyboard('{Escape}lat{Enter}');
    expect(onCommit.mock.calls).toEqual([[1]]);
    expect(onSubmit).not.toHaveBeenCalled();
  });

  it('closes when its form is disabled', async () => {
    const Form = ({ isDisabled = false }) => (
      <FormContext.Provider value={{ isDisabled }}>
        <One />
      </FormContext.Provider>
    );
    host = show(<Form />);
    await userEvent.click(getInput());
    await expect.poll(getOptions).toHaveLength(4);
    // Rendering into the same host updates the mounted select instead of making a new one, so its
    // list is open at the moment when the form becomes disabled.
    showAgain(host, <Form isDisabled />);
    await expect.poll(getOptions).toEqual([]);
  });

  it('keeps its Escape from the message that it is in', async () => {
    const data = [{ key: 1, data: {} }];
    host = show(
      <>
        <button type="button">Work</button>
        <MessageBanner data={data} renderers={{ field: () => <One /> }} detailRendererKey="field" />
      </>,
    );
    host.querySelector('button')!.focus();
    // F6 leads into the message, Tab to the field and ArrowDown opens the list. The first Escape
    // then belongs to the list, and only the second one reaches the message and returns the focus
    // to where it was.
    await userEvent.keyboard('{F6}{Tab}{ArrowDown}');
    await expect.poll(getOptions).toHaveLength(4);
    await userEvent.keyboard('{Escape}');
    expect(document.activeElement).toBe(getInput());
    await userEvent.keyboard('{Escape}');
    expect(document.activeElement?.textContent).toBe('Work');
  });

  it('has its text replaced also in a row that moves by the choice', async () => {
    const Rows = () => {
      const [keys, setKeys] = useState([3, 2, 1, 0]);
      // Runs inside the commit, before One stores its key, so the row goes from first to last
      // together with the change of the text. Moving an element in the document can cost it focus
      // and selection.
      onCommit.mockImplementationOnce(() => setKeys(keys.toReversed()));
      const rows = { offset: 0, data: keys.map((key) => ({ data: key, metadata: { key } })), totalSize: 4 };
      return <List data={rows}>{({ data: key }) => (key === 3 ? <One /> : <p>{key}</p>)}</List>;
    };
    host = show(<Rows />);
    getInput().focus();
    await userEvent.keyboard('lat{Enter}');
    await expect.poll(() => getInput().value).toBe('Lathe');
    // The text goes to whatever has the focus, and it stands alone only if “Lathe” was still
    // selected after the move.
    await cdp().send('Input.insertText', { text: 'Oven' });
    await expect.poll(() => getInput().value).toBe('Oven');
  });

  it('keeps its Escape from the row that it is in', async () => {
    const rows = { offset: 0, data: [{ data: {}, metadata: { key: 1 } }], totalSize: 1 };
    host = show(<List data={rows}>{() => <One />}</List>);
    await userEvent.click(getInput());
    await expect.poll(getOptions).toHaveLength(4);
    await userEvent.keyboard('{Escape}');
    expect(document.activeElement).toBe(getInput());
    await userEvent.keyboard('{Escape}');
    expect(document.activeElement?.role).toBe('grid');
  });

  it('keeps its Escape from a row that an earlier one was to lead out of', async () => {
    const rows = { offset: 0, data: [{ data: {}, metadata: { key: 1 } }], totalSize: 1 };
    host = show(
      <>
        <List data={rows}>{() => <One />}</List>
        <button type="button">elsewhere</button>
      </>,
    );
    getInput().focus();
    // The key goes down in the row but comes up on the button, so the row never sees the release.
    // What it remembers of that press must not make the later Escape leave the field while its
    // list is open.
    await userEvent.keyboard('{Escape>}');
    host.querySelector('button')!.focus();
    await userEvent.keyboard('{/Escape}');
    await userEvent.click(getInput());
    await expect.poll(getOptions).toHaveLength(4);
    await userEvent.keyboard('{Escape}');
    expect(document.activeElement).toBe(getInput());
  });

  it('drops down above the modal that it is in', async () => {
    host = show(
      <Modal isOpen>
        <One />
      </Modal>,
    );
    // Searches the document and not the host, so that the field is found wherever the modal puts
    // its content.
    const getField = () => document.querySelector('input')!;
    await expect.poll(() => document.activeElement === getField()).toBe(true);
    await userEvent.keyboard('{ArrowDown}');
    await expect.poll(getOptions).toHaveLength(4);
    await userEvent.click(document.querySelectorAll('[role="option"]')[1]);
    await expect.poll(() => getField().value).toBe('Lathe');
  });

  it('leaves the search to an owner who wants it', async () => {
    const onFilter = vi.fn();
    host = show(<One onFilter={onFilter} />);
    getInput().focus();
    await userEvent.keyboard('x');
    // The text “x” fits none of the names, yet all four stay, since with onFilter the select no
    // longer filters by itself. Escape reports the empty search, so that the owner can drop its
    // filter.
    await expect.poll(getOptions).toHaveLength(4);
    await userEvent.keyboard('{Escape}');
    expect(onFilter.mock.calls).toEqual([[{ searchText: 'x' }], [{ searchText: '' }]]);
  });

  // Each row holds a name, the key to be committed and the steps. Strings are typed and numbers
  // are items that the owner finds. In the fourth row the second 3 answers “press” with Old press,
  // which is not the text sought, and Enter waits until 0 brings Press.
  it.each<[string, number, (string | number)[]]>([
    ['whatever that searches', 1, ['turn', 1, '{Enter}']],
    ['only after Enter', 1, ['turn{Enter}', 1]],
    ['for the beginning of the text', 1, ['la', 1, 't{Enter}']],
    [
      'now, not for another text',
      0,
      ['old press', 3, '{ControlOrMeta>}a{/ControlOrMeta}press', 3, '{Enter}', 0],
    ],
    ['now, not before any search', 0, [3, 'press{Enter}', 0]],
    ['by its whole name, also before any search', 3, [3, 'old press{Enter}']],
    ['for the whole text, where another has fitted its beginning', 2, ['o', 3, 'ven{Enter}', 3, 2]],
    ['unless the user has given up', 2, ['lat{Enter}{Escape}', 1, 'oven{Enter}', 2]],
  ])('is the only one that its owner finds, %s', async (_, chosen, steps) => {
    const answer = (key: number) => {
      // Owners may make what they have found anew with each render.
      const found = { offset: 0, data: [structuredClone(items[key])], totalSize: 1 };
      // From here on the owner also answers every later search with this same item, at once.
      showAgain(host, <One data={found} onFilter={() => answer(key)} />);
    };
    host = show(<One onFilter={() => {}} />);
    getInput().focus();
    for (const step of steps) {
      if (typeof step === 'string') await userEvent.keyboard(step);
      else answer(step);
    }
    // Exactly one commit is allowed, so an Enter that waited for an answer must not be served
    // twice.
    expect(onCommit.mock.calls).toEqual([[chosen]]);
  });

  it('isn’t what later remains of several that its owner has found', async () => {
    const find = (...found: typeof items) =>
      showAgain(host, <One data={{ offset: 0, data: found, totalSize: found.length }} onFilter={() => {}} />);
    host = show(<One onFilter={() => {}} />);
    getInput().focus();
    await userEvent.keyboard('press{Enter}');
    // Enter was pressed before the answer came, and the answer has two items. That settles the
    // matter: neither another Enter nor the shrinking to one item may commit afterwards.
    find(items[0], items[3]);
    await userEvent.keyboard('{Enter}');
    find(items[3]);
    expect(onCommit).not.toHaveBeenCalled();
  });

  it('says when nothing matches', async () => {
    host = show(<One />);
    getInput().focus();
    await userEvent.keyboard('zz');
    await expect.poll(() => document.body.textContent).toContain('No matches found');
  });
});

describe('several of many', () => {
  it('are added and taken out one by one', async () => {
    host = show(<Several chosen={[1]} />);
    await userEvent.click(getInput());
    await expect.poll(getOptions).toHaveLength(4);
    await userEvent.click(document.querySelectorAll('[role="option"]')[2]);
    // This hits the checkbox itself and must count once. Item 1 is taken out, which leaves 2, and
    // ArrowUp from there leads to 0, which is added at the end.
    await userEvent.click(document.querySelectorAll('[role="option"] input')[1], { force: true });
    // The keys go on from the last click.
    await userEvent.keyboard('{ArrowUp}{Enter}');
    expect(onCommit.mock.calls).toEqual([[[1, 2]], [[2]], [[2, 0]]]);
    await expect.poll(() => getInput().value).toBe('Oven, Press');
  });

  it('can be seen alone, while some are taken out', async () => {
    host = show(<Several chosen={[1, 2, 3]} />);
    getInput().focus();
    await userEvent.keyboard('{Tab}{Enter}');
    await expect.poll(getOptions).toEqual(['Lathe', 'Oven', 'Old press']);
    expect(document.activeElement).toBe(getInput());
    await userEvent.click(document.querySelector('[role="option"]')!);
    expect(onCommit.mock.calls).toEqual([[[2, 3]]]);
    // Lathe is no longer chosen but stays listed, so that the options don't jump and it can be put
    // back. Opening the list again shows all four.
    expect(getOptions()).toHaveLength(3);
    await userEvent.keyboard('{Escape}{ArrowDown}');
    await expect.poll(getOptions).toHaveLength(4);
  });

  it('stay chosen when somebody enters their names before they are found', async () => {
    const find = (key: number) => {
      const found = { offset: 0, data: [items[key]], totalSize: 1 };
      showAgain(host, <Several chosen={[1, 2]} data={found} onFilter={() => {}} />);
    };
    host = show(<Several chosen={[1, 2]} onFilter={() => {}} />);
    getInput().focus();
    // Oven is already chosen, so taking Enter as a click would remove it when the answer arrives.
    // The names are put back instead, and only the second Enter, with Oven at hand, takes it out.
    await userEvent.keyboard('oven{Enter}');
    find(2);
    await expect.poll(() => getInput().value).toBe('Lathe, Oven');
    expect(onCommit).not.toHaveBeenCalled();
    await userEvent.keyboard('oven{Enter}');
    expect(onCommit.mock.calls).toEqual([[[1]]]);
  });

  it('are searched at once where only they show, whatever their owner finds', async () => {
    const found = { offset: 0, data: [items[0]], totalSize: 1 };
    host = show(<Several chosen={[1, 2, 3]} onFilter={() => {}} />);
    getInput().focus();
    // Tab and Enter on the count restrict the list to what is chosen. From then on the search runs
    // over those items, so “lat” finds Lathe although the owner has delivered only Press.
    await userEvent.keyboard('{Tab}{Enter}pr');
    showAgain(host, <Several chosen={[1, 2, 3]} data={found} onFilter={() => {}} />);
    await userEvent.keyboard('{ControlOrMeta>}a{/ControlOrMeta}lat{Enter}');
    expect(onCommit.mock.calls).toEqual([[[2, 3]]]);
  });

  it('leave none highlighted that Enter wouldn’t take, once somebody types after a click', async () => {
    host = show(<Several />);
    getInput().focus();
    await userEvent.keyboard('{ArrowDown}');
    await userEvent.click(document.querySelector('[role="option"]')!);
    await userEvent.keyboard('pre');
    await expect.poll(getOptions).toEqual(['Press', 'Old press']);
    // Two items match, so Enter would take neither, and the highlight left by the click on Press
    // has to go.
    expect(document.querySelector('[role="option"][class*="_highlight_"]')).toBeNull();
  });

  it('show each text once', () => {
    // Items 0 and 2 have the same text and item 1 has none, so neither a repetition nor an empty
    // place may appear between commas.
    host = show(<Several chosen={[0, 1, 2]} itemText={({ key }) => (key === 1 ? undefined : 'same')} />);
    expect(getInput().value).toBe('same');
  });

  // The chip shows up to 99 and then “99+”, while its label gives the exact number in each case.
  it.each([
    [3, '3', 'Selected: 3. Show what is selected'],
    [99, '99', 'Selected: 99. Show what is selected'],
    [100, '99+', 'Machines. Selected: 100. Show what is selected'],
  ])('are counted: %d', (count, text, label) => {
    host = show(<SelectedValuesCount count={count} accessibleLabel={count > 99 ? 'Machines' : undefined} />);
    const chip = host.querySelector('button')!;
    expect([chip.textContent, chip.ariaLabel]).toEqual([text, label]);
  });
});

it('writes an item as its select says', () => {
  const log = vi.spyOn(Logger, 'error').mockReturnValue();
  expect(renderItemText(items[2], 'size')).toBe('2');
  expect(renderItemText({ ...items[2], data: { name: null } }, 'name')).toBe('');
  expect(renderItemText(items[2], ({ key }) => `#${key}`)).toBe('#2');
  // Each object inherits toString, so the field has to be looked for among the item's own
  // properties. A field that exists but holds null gives an empty text and no log entry.
  expect(renderItemText(items[2], 'toString')).toBeUndefined();
  expect(log.mock.calls).toEqual([
    ['SelectMultiple: itemText specifies field that does not exist: toString'],
  ]);
});
