/*
 * Mounts basic components in a browser page and checks the elements that result. Each test passes
 * its markup to `show`, and most then search the host that it returns. Layout is checked through
 * attributes, inline styles and computed styles, because classes take effect only in the latter.
 * The button test sends real key presses, so the browser's own handling of buttons and forms takes
 * part.
 */
import { createRef } from 'preact';
import { expect, it, vi } from 'vitest';
import { userEvent } from 'vitest/browser';
import { Link } from '../basics/link';
import { HighlightText } from '../basics/text';
import { Button } from '../buttons/button';
import { TabbableModeContext } from '../focus/tabbable-mode';
import { Center, Flex, Grid } from '../layout/primitives';
import { getColumnsTemplate, ListItemLayout, ListItemTextLayout } from '../lists/item-layout';
import { show } from './fixtures';

it('lays boxes out by their properties, and passes no others on', () => {
  // The cast to a plain object gets the unknown property past the type check. Only `class` and
  // `style` may arrive on the element.
  const other = { id: 'box' } as object;
  const host = show(
    <>
      <Grid gridTemplateColumns="1fr auto" gap="5px" {...other} />
      <Center justify="start">content</Center>
      <Flex width="50%" direction="column" />
    </>,
  );
  const [grid, center, flex] = host.children as unknown as HTMLElement[];
  expect(grid.getAttributeNames()).toEqual(['class', 'style']);
  expect(grid.style).toMatchObject({ gridTemplateColumns: '1fr auto', gap: '5px' });
  // The `justify` given above has no effect, since Center keeps its content in the middle.
  expect(getComputedStyle(center)).toMatchObject({ justifyContent: 'center', alignItems: 'center' });
  expect(center.style).toMatchObject({ width: '100%', height: '100%' });
  expect(getComputedStyle(flex)).toMatchObject({ display: 'flex', flexDirection: 'column' });
});

it('shows the text of a link that leads nowhere safe without the link', () => {
  // The error is expected, so it is kept out of the output and only counted.
  const log = vi.spyOn(console, 'error').mockImplementation(() => {});
  const href = 'javascript:alert(1)';
  const host = show(<Link href={href}>Tank</Link>);
  // The anchor itself stays; without an address it is no longer a link to follow.
  expect(host.querySelector('a')!.hasAttribute('href')).toBe(false);
  expect(host.textContent).toBe('Tank');
  expect(log).toHaveBeenCalledOnce();
  log.mockRestore();
});

it('marks what matches, whatever it has for characters', () => {
  // An opening parenthesis alone is no valid regular expression, so this fails if the text is used
  // as a pattern unescaped. The marks keep the case of the source, though the match ignores it.
  const host = show(<HighlightText matchText="(a">f(A) and f(a)</HighlightText>);
  expect(host.textContent).toBe('f(A) and f(a)');
  expect([...host.querySelectorAll('mark')].map((mark) => mark.textContent)).toEqual(['(A', '(a']);
});

it('is pressed once by each click and key, and neither sends a form nor stops the tab key in a row', async () => {
  // Should the form be sent after all, preventDefault keeps the page from being left in the middle
  // of the test.
  const [onAction, onSubmit] = [vi.fn(), vi.fn((event: Event) => event.preventDefault())];
  const ref = createRef<HTMLButtonElement>();
  show(
    <form onSubmit={onSubmit}>
      <TabbableModeContext.Provider value={{ isTabbable: false }}>
        <Button ref={ref} onAction={onAction}>
          Go
        </Button>
      </TabbableModeContext.Provider>
    </form>,
  );
  // A tabindex of -1 takes the button out of the tab order but still lets the script focus it
  // below.
  expect(ref.current!.tabIndex).toBe(-1);
  ref.current!.click();
  ref.current!.focus();
  await userEvent.keyboard(' {Enter}');
  // One call each for the click, the space and Enter. A key handled both by the component and by
  // the browser's own click would raise the count.
  expect(onAction).toHaveBeenCalledTimes(3);
  expect(onSubmit).not.toHaveBeenCalled();
});

// The last number counts cells, not columns: navigation alone gives two columns but four cells.
it.each([
  ['only texts', {}, '1fr', 1],
  [
    'a selector, a picture and something at the end',
    { selector: 1, leading: 1, trailing: 1 },
    'auto auto 1fr auto',
    4,
  ],
  ['only a way on', { navigation: 1 }, '1fr auto', 4],
  ['a last line behind a picture', { leading: 1, quaternary: 1 }, 'auto 1fr', 4],
])('gives an item with %s its columns', (_, parts, columns, cells) => {
  const { selector, leading, metadata, trailing, action, quaternary, navigation } = parts as Record<
    string,
    number
  >;
  // The parts go by position, and those that a row leaves out are undefined.
  const template = getColumnsTemplate(selector, leading, metadata, trailing, action, quaternary, navigation);
  expect(template.columnsTemplate).toBe(columns);
  const host = show(<ListItemLayout {...parts} primary="Press" />);
  expect(host.firstElementChild!.childElementCount).toBe(cells);
});

it('has a tab stop on each line that says something', () => {
  const host = show(<ListItemTextLayout primary="Press" tertiary="Hall 2" />);
  expect([...host.querySelectorAll('[tabindex="0"]')].map((line) => line.textContent)).toEqual([
    'Press',
    'Hall 2',
  ]);
  // Four children for two texts: the other two have no tab stop, as the list above shows.
  expect(host.firstElementChild!.childElementCount).toBe(4);
});
