/*
 * Browser tests for where an opened menu stands. Each test binds markup with a `zq-menu-button`,
 * clicks its button and takes the opened menu or an option from the document. The tests then
 * compare on-screen rectangles, scroll, or hit-test a point. Checks of a place or of closing that
 * may come true late are wrapped in `vi.waitFor`.
 */
import { expect, it, vi } from 'vitest';
import { userEvent } from 'vitest/browser';
import 'zqs/zqbindings';
import 'zqs/zqbutton';
import 'zqs/zqmenu';
import { bind } from '../../../test/page';

it('stands below its button by its margin, and goes along with it', async () => {
  const main = await bind(`<div id="area" style="height: 200px; overflow: auto"><p style="height: 100px"></p>
    <zq-menu-button label="Machine"><zq-menu slot="menu"><zq-option>Open</zq-option></zq-menu></zq-menu-button>
    <p style="height: 400px"></p></div>`);
  const button = main.querySelector('button')!;
  await userEvent.click(button);
  const menu = document.querySelector<HTMLElement>('.zq-menu-open')!;
  // The gap from the button's bottom edge to the menu's top edge must equal the menu's computed
  // top margin. Precision 0 lets them differ by less than half a pixel.
  const expectBelowButton = () =>
    vi.waitFor(() => {
      const distance = menu.getBoundingClientRect().top - button.getBoundingClientRect().bottom;
      expect(distance).toBeCloseTo(Number.parseFloat(getComputedStyle(menu).marginTop), 0);
    });
  await expectBelowButton();
  // The button starts 100px down in an area 200px high, so after scrolling by 60 it is still in
  // sight and the menu has to follow it instead of closing.
  main.querySelector('#area')!.scrollTop = 60;
  await expectBelowButton();
});

it.each(['page', 'area'])(
  'closes once its button has been scrolled out of sight with the %s',
  async (scroller) => {
    const main = await bind(`<div id="area" style="height: 200px; overflow: auto">
    <zq-menu-button label="Machine"><zq-menu slot="menu"><zq-option>Open</zq-option></zq-menu></zq-menu-button>
    <p style="height: 5000px"></p></div><p style="height: 5000px"></p>`);
    await userEvent.click(main.querySelector('button')!);
    const menu = document.querySelector('.zq-menu-open')!;
    // The 5000px paragraphs inside and after the area give both scrollers room to move by 1000,
    // far past the button.
    (scroller === 'page' ? window : main.querySelector('#area')!).scrollTo(0, 1000);
    await vi.waitFor(() => expect(menu.classList).not.toContain('zq-menu-open'));
  },
);

it('stands where attributes of the page put it', async () => {
  // The margin leaves room above the button, so a menu aligned with its top edge isn't pushed
  // elsewhere for lack of space.
  const main = await bind(`<zq-menu-button label="Machine" style="margin: 100px">
    <zq-menu slot="menu" open-options.position.at.vertical="top"><zq-option>Open</zq-option></zq-menu></zq-menu-button>`);
  const button = main.querySelector('button')!;
  await userEvent.click(button);
  const menu = document.querySelector('.zq-menu-open')!;
  await vi.waitFor(() =>
    expect(Math.abs(menu.getBoundingClientRect().top - button.getBoundingClientRect().top)).toBeLessThan(10),
  );
});

it('still stands there when the page later says something else of how it opens', async () => {
  const main = await bind(`<zq-menu-button label="Machine" style="margin: 100px">
    <zq-menu slot="menu"><zq-option>Open</zq-option></zq-menu></zq-menu-button>`);
  // The new object has no position in it, so the menu's usual place has to survive the assignment.
  main.querySelector('zq-menu')!.openOptions = { initialFocus: 'firstItem' };
  const button = main.querySelector('button')!;
  await userEvent.click(button);
  const menu = document.querySelector('.zq-menu-open')!;
  await vi.waitFor(() => {
    const [{ left, top }, place] = [menu, button].map((element) => element.getBoundingClientRect());
    // Left edges may differ by less than a pixel, and the menu may not begin above the button's
    // bottom edge.
    expect([Math.abs(left - place.left) < 1, top >= place.bottom]).toEqual([true, true]);
  });
});

it('shows a submenu before its menu where there is no room beside that', async () => {
  const main = await bind(`<zq-menu-button label="Machine"><zq-menu slot="menu">
    <zq-option>More<zq-menu open-options.position.at.horizontal="start"><zq-option id="stop">Stop</zq-option></zq-menu>
    </zq-option></zq-menu></zq-menu-button>`);
  await userEvent.click(main.querySelector('button')!);
  await userEvent.keyboard('{ArrowRight}');
  const option = document.querySelector('#stop')!;
  // Hit-testing the option's centre shows what is painted on top there: if the outer menu covered
  // the submenu, `elementFromPoint` would return something outside the option.
  const { left, top, width, height } = option.getBoundingClientRect();
  expect(option.contains(document.elementFromPoint(left + width / 2, top + height / 2))).toBe(true);
});
