/*
 * Tries the colour palette element in a real browser: choosing, adding and removing colours, the
 * disabled and read-only states, scrolling, naming, layout and destroying. Most cases go through
 * `show`, which binds one element to fresh observables and returns these with helpers that read
 * the rendered swatches. A case changes one side, the page's or the element's, and looks at the
 * other. What is changed by code reaches the list later, so `whenReady` has to be awaited before
 * the swatches are read. The last case needs no binding and drives the widget through jQuery.
 */
import ko from 'knockout';
import { expect, it } from 'vitest';
import { userEvent } from 'vitest/browser';
import 'zqs/zqbindings';
import { Color } from 'zqs/zqcolor';
import 'zqs/zqcolorpalette';
import $ from 'zqs/zqjquery';
import 'zqs/zqlabel';
import { bind, whenReady } from '../../../test/page';

const [RED, GREEN, BLUE] = ['red', 'green', 'blue'].map((name) => new Color(name));

async function show(attributes = '') {
  const viewModel = {
    value: ko.observable<Color>(GREEN),
    palette: ko.observable([{ color: RED, label: 'Red' }, { color: GREEN }, { color: BLUE }]),
    disabled: ko.observable(false),
  };
  // Value and palette are bound both ways, so that choices and added colours come back to the
  // observables; `disabled` is only read by the element.
  await bind(
    `<zq-color-palette value="{{value}}" palette="{{palette}}" disabled="[[disabled]]" ${attributes}>
     </zq-color-palette>`,
    viewModel,
  );
  const palette = document.querySelector('zq-color-palette')!;
  const getSwatches = () => [...palette.querySelectorAll<HTMLElement>('.zq-colorpalette-swatch')];
  // Gives -1 when no swatch is selected.
  const getChosen = () => getSwatches().findIndex((swatch) => swatch.closest('.zq-selected'));
  return { ...viewModel, element: palette, getSwatches, getChosen };
}

it('shows the value among the colours and takes the one that is clicked', async () => {
  const { value, getSwatches, getChosen } = await show();
  expect(getChosen()).toBe(1);

  await userEvent.click(getSwatches()[2]);
  expect(value()).toBe(BLUE);
  expect(getChosen()).toBe(2);

  // This is another object than `RED` but an equal colour, so the first swatch is found. Pink
  // isn't in the palette, which leaves nothing selected.
  value(new Color('#f00'));
  await whenReady();
  expect(getChosen()).toBe(0);
  value(new Color('pink'));
  await whenReady();
  expect(getChosen()).toBe(-1);
});

it('tells the page of colours that come and go', async () => {
  const { palette, element, getSwatches } = await show();
  element.add(new Color('pink'));
  const gold = { color: new Color('gold'), label: 'Gold' };
  element.add(gold);
  // The same object a second time comes in as a copy with an id of its own, so gold shows twice.
  element.add(gold);
  element.remove(0);
  element.remove(GREEN);
  // Six colours less two leave four, so there is no place 9: nothing goes, and blue, pink, gold
  // and gold remain.
  element.remove(9);
  await whenReady();

  const colors = ['rgb(0, 0, 255)', 'rgb(255, 192, 203)', 'rgb(255, 215, 0)', 'rgb(255, 215, 0)'];
  expect(getSwatches().map((swatch) => swatch.style.backgroundColor)).toEqual(colors);
  expect(palette().map(({ color }) => String(color))).toEqual(colors);

  palette([{ color: RED }]);
  await whenReady();
  expect(getSwatches()).toHaveLength(1);
});

it('greys its colours while it is disabled, and gives them back', async () => {
  const { element, disabled, value, getSwatches } = await show();
  disabled(true);
  await whenReady();
  expect(getSwatches()[0].style.backgroundColor).toBe('rgb(238, 238, 238)');
  await userEvent.click(getSwatches()[0], { force: true });
  element.querySelector<HTMLElement>('[role="grid"]')!.focus();
  // The arrow may move the focus, but the space must not choose: value and selection both stay
  // with green.
  await userEvent.keyboard('{ArrowRight} ');
  const chosen = element.querySelector('[aria-selected="true"]');
  expect([value(), chosen?.contains(getSwatches()[1])]).toEqual([GREEN, true]);

  disabled(false);
  await whenReady();
  expect(getSwatches()[0].style.backgroundColor).toBe('rgb(255, 0, 0)');
});

it('shows its value while it is only read, and keeps it', async () => {
  const { element, value, getSwatches, getChosen } = await show('readonly');
  await userEvent.click(getSwatches()[0]);
  await userEvent.keyboard('{ArrowRight} ');
  const grid = element.querySelector('[role="grid"]')!;
  expect([value(), getChosen(), grid.ariaReadOnly]).toEqual([GREEN, 1, 'true']);
  expect(element.querySelector('[aria-selected="true"]')!.contains(getSwatches()[1])).toBe(true);
});

it('begins where its value is, and lets the others be scrolled to', async () => {
  // The height has room for about one row, so only the chosen colour, the second, may be in sight
  // at first.
  const { element, getSwatches } = await show('layout="list" style="height: 5rem"');
  const isInSight = (swatch: Element) => {
    const [box, room] = [swatch, element].map((part) => part.getBoundingClientRect());
    return box.top >= room.top && box.bottom <= room.bottom;
  };
  expect(getSwatches().map(isInSight)).toEqual([false, true, false]);
});

it.each([
  ['its labels', 'labelled-by="marks"'],
  ['the page', 'aria-label="Marks"'],
])('has its name from %s', async (_, attributes) => {
  await bind('<zq-label id="marks">Marks</zq-label>');
  const { element } = await show(attributes);
  const list = element.querySelector('ul')!;
  // Without `aria-labelledby` the lookup with an empty id finds nothing, and the list's
  // `aria-label` is compared instead.
  const label = document.getElementById(list.getAttribute('aria-labelledby') ?? '');
  expect(label?.textContent ?? list.getAttribute('aria-label')).toBe('Marks');
});

it('makes a grid of the smallest colours, whatever the layout', async () => {
  const { element } = await show('layout="list" swatch-size="xs"');
  expect(element.querySelector('ul')!.className).toContain('zq-colorpalette-grid');
});

it('leaves a plain element as it was', async () => {
  document.body.innerHTML = '<div id="palette"></div>';
  const palette = $('#palette') as unknown as { zqColorPalette(...args: unknown[]): unknown };
  palette.zqColorPalette({ palette: [{ color: RED }] });
  await whenReady();
  palette.zqColorPalette('destroy');
  // The whole markup is compared, so a class or attribute left on the element would fail too.
  expect(document.body.innerHTML).toBe('<div id="palette"></div>');
});
