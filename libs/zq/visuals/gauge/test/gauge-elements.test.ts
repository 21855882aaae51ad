/*
 * Checks the gauge elements as a page uses them: bound to observables, laid out in a browser, and
 * worked with mouse, fingers and keyboard. Most tests of the status meter go through showMeter,
 * whose size makes pixels easy to turn into values, and compare the value that counts with the
 * transient one that follows the pointer. Others look at the attributes that screen readers use,
 * at tips, and at rating gauges, where it also matters which record a rating is written to.
 */
import ko from 'knockout';
import { afterEach, describe, expect, it, test, vi } from 'vitest';
import { userEvent } from 'vitest/browser';
import 'zqs/zqbindings';
import 'zqs/zqgauge';
import 'zqs/zqmenu';
import { liftFingers, touch } from '../../../test/fingers';
import { bind, whenReady } from '../../../test/page';

/**
 * Of the 202 pixels, 200 are left for the bar, so two pixels stand for one unit between 0 and 100.
 * The number is off because it would take room from the bar. Braces bind both ways, square
 * brackets just towards the element.
 */
const METER = `<zq-status-meter-gauge value="{{value}}" transient-value="{{transient}}" disabled="[[disabled]]"
  metric-label.rendered="off" style="width: 202px; height: 30px"></zq-status-meter-gauge>`;

const makeViewModel = (value?: number) => ({
  value: ko.observable(value),
  transient: ko.observable<number>(),
  disabled: ko.observable(false),
});

async function showMeter(value?: number) {
  const viewModel = makeViewModel(value);
  const main = await bind(METER, viewModel);
  const element = main.querySelector('zq-status-meter-gauge')!;
  const { left, top } = element.getBoundingClientRect();
  // Takes pixels from the beginning of the bar. The 1 skips the gap around it, so at(40) is the
  // value 20.
  const at = (x: number) => ({ x: left + 1 + x, y: top + 10 });
  // The value that counts comes first, then the transient one.
  const getValues = () => [viewModel.value(), viewModel.transient()];
  return { ...viewModel, element, at, getValues };
}

function sendMouse(type: string, { x, y }: { x: number; y: number }) {
  // A press goes to whatever lies on top at that point, as a real one would. Moves and releases go
  // to the document, so that a drag can go on outside the gauge.
  const target = type === 'mousedown' ? document.elementFromPoint(x, y) : document;
  target?.dispatchEvent(new MouseEvent(type, { clientX: x, clientY: y, bubbles: true }));
}

// Keeps a test that ends in the middle of a touch from leaving a finger down for the next one.
afterEach(liftFingers);

describe('the value', () => {
  it('follows the mouse, also outside, and counts when that lets go', async () => {
    const { at, getValues } = await showMeter(10);
    sendMouse('mousedown', at(40));
    expect(getValues()).toEqual([10, 20]);
    // Far below the gauge, where x alone still decides: 150 pixels are 75.
    sendMouse('mousemove', { ...at(150), y: 500 });
    expect(getValues()).toEqual([10, 75]);
    // 900 pixels would be 450, which is held at the upper end of the range. Letting go makes the
    // transient value the one that counts.
    sendMouse('mouseup', at(900));
    expect(getValues()).toEqual([100, 100]);
  });

  it.each(['zoom: 1.25', 'transform: scale(0.5)'])('is that under the pointer, with %s', async (style) => {
    const { element, value } = await showMeter(10);
    // Set once the gauge is there, so it has to cope with a scale that changes later. The
    // rectangle below is measured anew for the same reason.
    element.parentElement!.style.cssText = style;
    await whenReady();
    const { left, top, width, height } = element.getBoundingClientRect();
    const middle = { x: left + width / 2, y: top + height / 2 };
    sendMouse('mousedown', middle);
    sendMouse('mouseup', middle);
    // Scaled pixels need not fall on whole values, so the middle may be slightly off 50.
    expect(Math.abs(value()! - 50)).toBeLessThan(1);
  });

  it('can be dragged away from 0', async () => {
    // 0 is a value like others and must not be taken for a missing one.
    const { at, getValues } = await showMeter(0);
    sendMouse('mousedown', at(40));
    sendMouse('mouseup', at(40));
    expect(getValues()).toEqual([20, 20]);
  });

  it('follows a finger, unless that scrolls the page', async () => {
    const { at, getValues } = await showMeter(10);
    await touch('Start', at(40));
    // A finger that has just come down may be about to scroll, so nothing changes yet.
    expect(getValues()).toEqual([10, 10]);
    await touch('Move', at(120));
    await vi.waitFor(() => expect(getValues()).toEqual([10, 60]));
    await touch('Cancel');
    // The browser cancels a touch when it takes that over for scrolling. The transient value then
    // goes back to 10.
    await vi.waitFor(() => expect(getValues()).toEqual([10, 10]));
    await touch('Start', at(40));
    // Down and up without a move is a tap, which does choose the value below it: 40 pixels are 20.
    await touch('End');
    await vi.waitFor(() => expect(getValues()).toEqual([20, 20]));
  });

  // In both cases the number stands outside the part that reacts to the pointer, although it
  // belongs to the element.
  test.each([
    ['beside a bar', '', 'width: 200px; height: 30px'],
    ['inside a ring', 'orientation="circular"', 'width: 100px; height: 100px'],
  ])('stays as it is when its number %s is pressed or swiped', async (_, attributes, style) => {
    const main = await bind(`<zq-status-meter-gauge value="40" ${attributes} style="${style}">
      </zq-status-meter-gauge>`);
    const element = main.querySelector('zq-status-meter-gauge')!;
    const { x, y, width, height } = element.querySelector('text')!.getBoundingClientRect();
    const middle = { x: x + width / 2, y: y + height / 2 };
    sendMouse('mousedown', middle);
    sendMouse('mouseup', middle);
    expect(element.value).toBe(40);
    await touch('Start', middle);
    // In the ring, 40 pixels down from the middle is about where the track runs, as 0.7 of a
    // radius of nearly 50 is 35. What counts is where the touch began.
    await touch('Move', { x: middle.x, y: middle.y + 40 });
    await touch('End');
    expect(element.value).toBe(40);
  });

  it('stays as it is when a finger rests to get the menu, also while that is open', async () => {
    const main = await bind(
      `<zq-status-meter-gauge value="10"><zq-menu slot="contextMenu"><zq-option>Reset</zq-option></zq-menu>
        </zq-status-meter-gauge>`,
    );
    const element = main.querySelector('zq-status-meter-gauge')!;
    const { left, top } = element.getBoundingClientRect();
    const menu = element.querySelector('zq-menu')!;
    // Asks for the visibility as well, because a hidden tip may still be in the document.
    const isTipShown = () =>
      document.querySelector('[role="tooltip"]')?.checkVisibility({ visibilityProperty: true });
    // The second round begins with the menu still open from the first.
    for (const _time of ['first', 'second']) {
      // The tip of the round before has to be gone, or the wait for the new one would end at once.
      await vi.waitFor(() => expect(isTipShown()).not.toBe(true));
      await touch('Start', { x: left + 100, y: top + 10 });
      await vi.waitFor(() => expect(isTipShown()).toBe(true));
      await touch('End');
      await vi.waitFor(() => expect(menu.checkVisibility()).toBe(true));
      expect(element.value).toBe(10);
    }
  });

  it('counts also when the user leaves the keyboard for something else', async () => {
    const { element, getValues } = await showMeter(10);
    element.focus();
    await userEvent.keyboard('{ArrowUp}');
    // A key moves the transient value by one step, and the value itself waits until the focus
    // leaves.
    expect(getValues()).toEqual([10, 11]);
    element.blur();
    expect(getValues()).toEqual([11, 11]);
  });

  it('stays as it is while the gauge is disabled', async () => {
    const { at, disabled, element, getValues } = await showMeter(10);
    expect(element.getAttribute('role')).toBe('application');
    disabled(true);
    await whenReady();
    sendMouse('mousedown', at(40));
    sendMouse('mouseup', at(40));
    expect(getValues()).toEqual([10, 10]);
    expect(element.getAttribute('role')).toBe('img');
    // Without a tabindex the keyboard cannot reach the gauge either.
    expect(element.hasAttribute('tabindex')).toBe(false);
  });

  it('stays as it is when the gauge leaves the page or is locked under the pointer', async () => {
    const { at, disabled, element, getValues } = await showMeter(10);
    sendMouse('mousedown', at(40));
    const place = element.parentElement!;
    element.remove();
    // The release reaches the document, though the gauge has left it. It must not complete the
    // drag, and the transient value has to be back at 10.
    sendMouse('mouseup', at(90));
    expect(getValues()).toEqual([10, 10]);
    place.append(element);
    await whenReady();
    sendMouse('mousedown', at(40));
    expect(getValues()).toEqual([10, 20]);
    // Locking the gauge ends the drag at once, before the button is released. The release that
    // follows must change nothing.
    disabled(true);
    await whenReady();
    expect(getValues()).toEqual([10, 10]);
    sendMouse('mouseup', at(40));
    expect(getValues()).toEqual([10, 10]);
  });

  it('is told of by the page too', async () => {
    const { value, getValues } = await showMeter(10);
    value(30);
    await whenReady();
    // A value from outside carries the transient one along, so the two do not drift apart.
    expect(getValues()).toEqual([30, 30]);
  });
});

describe('screen readers', () => {
  it('hear what a gauge shows, after its label', async () => {
    const main = await bind(`<b id="name">Press</b>
      <zq-led-gauge value="30" label.text="Heat" labelled-by="name"></zq-led-gauge>`);
    const led = main.querySelector('zq-led-gauge')!;
    expect(led.getAttribute('role')).toBe('img');
    expect(led.getAttribute('aria-label')).toBe('Data visualization: LED gauge, Heat: 30');
    // The gauge names itself after the element of the page, so a reader says "Press" and then the
    // gauge's own aria-label.
    expect(led.getAttribute('aria-labelledby')).toBe(`name ${led.id}`);
  });

  it.each(['aria-label="Tank"', 'aria-labelledby="name"'])(
    'hear the value beside a name that the page gives: %s',
    async (name) => {
      const level = ko.observable(40);
      const main = await bind(
        `<b id="name">Tank</b><zq-status-meter-gauge value="[[level]]" readonly ${name}></zq-status-meter-gauge>`,
        { level },
      );
      const gauge = main.querySelector('zq-status-meter-gauge')!;
      // The attribute of the page stays as it was written, and so the value has to go into the
      // description.
      expect(gauge.outerHTML).toContain(name);
      expect(gauge.getAttribute('aria-description')).toMatch(/40$/);
      level(50);
      await whenReady();
      expect(gauge.getAttribute('aria-description')).toMatch(/50$/);
    },
  );

  it('hear what stands in place of a value', async () => {
    // The first gauge has no value at all. The second has a range that ends before it begins.
    const main = await bind(`<zq-status-meter-gauge></zq-status-meter-gauge>
      <zq-status-meter-gauge value="3" min="10" max="5"></zq-status-meter-gauge>`);
    const [empty, invalid] = main.querySelectorAll('zq-status-meter-gauge');
    const slider = document.getElementById(empty.getAttribute('aria-activedescendant') ?? '')!;
    expect(slider.getAttribute('aria-valuetext')).toBe('No data to display');
    // A number here would claim a value that does not exist, so there is just the text.
    expect(slider.hasAttribute('aria-valuenow')).toBe(false);
    expect(invalid.getAttribute('aria-label')).toBe('Data visualization: Status meter, Invalid data');
  });

  it('hear each value that is chosen', async () => {
    const { element } = await showMeter(10);
    const getSlider = () => document.getElementById(element.getAttribute('aria-activedescendant') ?? '');
    const slider = getSlider();
    expect(slider?.getAttribute('role')).toBe('slider');
    element.focus();
    await userEvent.keyboard('{ArrowUp}');
    // It has to be the same node with new attributes, as the focused gauge points to it by its id.
    expect(getSlider()).toBe(slider);
    expect(slider?.getAttribute('aria-valuetext')).toBe('11');
  });
});

it('shows what an application makes of the tip', async () => {
  const renderer = vi.fn(({ label }) => ({ insert: `<b>${label}</b>` }));
  const main = await bind(
    '<zq-led-gauge value="7" color="#ff0000" tooltip.renderer="[[renderer]]"></zq-led-gauge>',
    {
      renderer,
    },
  );
  await userEvent.hover(main.querySelector('zq-led-gauge')!);
  // The tags show up in the text content, so a string from the renderer is inserted as text and
  // not as markup.
  await vi.waitFor(() => expect(document.querySelector('[role="tooltip"]')?.textContent).toBe('<b>7</b>'));
  expect(renderer.mock.calls[0][0]).toMatchObject({ label: '7', color: '#ff0000' });
});

it('has a tip that tells of the value as it changes', async () => {
  const { element, value } = await showMeter(10);
  const getTip = () => document.querySelector('[role="tooltip"]')?.textContent;
  await userEvent.hover(element);
  await vi.waitFor(() => expect(getTip()).toBe('10'));
  value(30);
  // The pointer has not moved, so the open tip itself has to follow the value.
  await whenReady();
  expect(getTip()).toBe('30');
});

describe('a rating', () => {
  it('has the size of its shapes, and can fill that of the page', async () => {
    const size = ko.observable('medium');
    const markup = '<zq-rating-gauge size="[[size]]" style="width: 300px; height: 40px"></zq-rating-gauge>';
    const main = await bind(markup, { size });
    const getSize = () => {
      const { offsetWidth, offsetHeight } = main.querySelector('zq-rating-gauge')!;
      return [offsetWidth, offsetHeight];
    };
    // The style asks for 300 by 40, but the shapes decide: 160 by 32 is room for five of 32
    // pixels, and 120 by 24 for five of 24.
    expect(getSize()).toEqual([160, 32]);
    size('small');
    await whenReady();
    expect(getSize()).toEqual([120, 24]);
  });

  it.each([2, null])('is given by a click, and shows that: before %s', async (value) => {
    const viewModel = { value: ko.observable(value), changed: ko.observable(false) };
    const main = await bind(
      '<zq-rating-gauge value="{{value}}" changed="{{changed}}"></zq-rating-gauge>',
      viewModel,
    );
    const element = main.querySelector('zq-rating-gauge')!;
    // With shapes 32 pixels wide, 112 lies in the fourth, which runs from 96 to 128.
    await userEvent.click(element, { position: { x: 112, y: 16 } });
    expect([viewModel.value(), viewModel.changed()]).toEqual([4, true]);
  });

  it('is the user’s own only where that has given it', async () => {
    const record = ko.observable({ rating: ko.observable(2) });
    const main = await bind('<zq-rating-gauge value="{{record().rating}}"></zq-rating-gauge>', { record });
    const element = main.querySelector('zq-rating-gauge')!;
    await userEvent.click(element, { position: { x: 112, y: 16 } });
    expect([record().rating(), element.changed]).toEqual([4, true]);
    // Another record brings a rating that the user has not given, so the mark has to go.
    record({ rating: ko.observable(3) });
    await whenReady();
    expect([element.value, element.changed]).toEqual([3, false]);
    // 24 lies in the first shape, so the rating becomes 1.
    await userEvent.click(element, { position: { x: 24, y: 16 } });
    expect([record().rating(), element.changed]).toEqual([1, true]);
  });

  const make = (rating: number, isOwn: boolean) => ({
    rating: ko.observable(rating),
    isOwn: ko.observable(isOwn),
  });

  it('counts as the user’s own for the record that it was given to, though the next one shows at once', async () => {
    const [first, second] = [make(2, false), make(3, false)];
    const record = ko.observable(first);
    // Moves on to the second record as soon as the first gets its rating, like a page that asks
    // one question after the other. The record is thus exchanged while the click is still being
    // handled.
    first.rating.subscribe(() => record(second));
    const main = await bind(
      '<zq-rating-gauge value="{{record().rating}}" changed="{{record().isOwn}}"></zq-rating-gauge>',
      { record },
    );
    await userEvent.click(main.querySelector('zq-rating-gauge')!, { position: { x: 112, y: 16 } });
    await whenReady();
    // The mark must land in the first record along with the rating, and the second must keep both
    // of its own.
    expect([first, second].map(({ rating, isOwn }) => [rating(), isOwn()])).toEqual([
      [4, true],
      [3, false],
    ]);
  });

  it('is the user’s own where the page says so with each record', async () => {
    const [first, second, third] = [make(2, false), make(3, true), make(5, false)];
    const record = ko.observable(first);
    const main = await bind(
      '<zq-rating-gauge value="{{record().rating}}" changed="{{record().isOwn}}"></zq-rating-gauge>',
      { record },
    );
    const element = main.querySelector('zq-rating-gauge')!;
    await userEvent.click(element, { position: { x: 112, y: 16 } });
    // The first record comes last again, to show that the mark from the click was kept in it. The
    // flags are compared in element and record, since a wrong one could be written back through
    // the binding.
    for (const [next, isOwn] of [
      [second, true],
      [third, false],
      [first, true],
    ] as const) {
      record(next);
      await whenReady();
      expect([element.changed, next.isOwn()]).toEqual([isOwn, isOwn]);
    }
  });

  it('has names for its shapes', async () => {
    const main = await bind('<zq-rating-gauge value="2"></zq-rating-gauge>');
    const element = main.querySelector('zq-rating-gauge')!;
    const locator = { subId: 'zq-ratinggauge-item', index: 3 };
    const node = element.getNodeBySubId(locator)!;
    expect(node.localName).toBe('use');
    // The way back from the node must give the same locator, and an index beyond the shapes gives
    // null.
    expect(element.getSubIdByNode(node)).toEqual(locator);
    expect(element.getNodeBySubId({ ...locator, index: 9 })).toBeNull();
  });
});
