/*
 * Runs CommandMenu on a real zq-menu in a browser. The page is built anew before a test, with
 * items for three known commands, one of them in a sub-menu, and one item that is foreign. make()
 * gives a CommandMenu for those commands, and prepare() hands it the menu. The tests share the run
 * mock and the language, which are therefore reset as well.
 */
import { beforeEach, expect, it, vi } from 'vitest';
import { userEvent } from 'vitest/browser';
import { CommandMenu } from 'zqs/zqcommandmenu';
import 'zqs/zqmenu';
import { whenReady } from '../../../test/page';

type Command = 'sort' | 'sortAsc' | 'resize';

const run = vi.fn();
let language: string;
let menu: HTMLElementTagNameMap['zq-menu'];

beforeEach(async () => {
  document.body.innerHTML = `<main data-zq-binding-provider="none"><zq-menu>
    <zq-option data-zq-command="zq-table-sort">Order<zq-menu>
      <zq-option data-zq-command="zq-table-sortAsc"></zq-option>
    </zq-menu></zq-option>
    <zq-option data-zq-command="zq-table-resize"><b>My size</b></zq-option>
    <zq-option data-zq-command="mine">Mine</zq-option>
  </zq-menu></main>`;
  await whenReady();
  menu = document.querySelector('zq-menu')!;
  language = 'en';
  run.mockClear();
});

function make(sparesContent: boolean) {
  const commands = (['sort', 'sortAsc', 'resize'] as const).map(
    (each) => [`zq-table-${each}`, each] as const,
  );
  return new CommandMenu<Command>({
    commands: new Map(commands),
    getLabel: (command) => `${command} ${language}`,
    getIcon: (command) => (command === 'sortAsc' ? 'icon' : undefined),
    sparesContent,
    isEnabled: (command) => command !== 'resize',
    run,
  });
}

/** A menu puts what its items show into links, once it has opened. */
const readLabels = () =>
  [...menu.querySelectorAll('zq-option')].map((option) =>
    (option.querySelector(':scope > a') ?? option).textContent?.trim(),
  );

it('labels the items of a menu, also in another language while it is open, and none of their sub-menus', async () => {
  // Another collection has the same menu.
  make(false).prepare(menu);
  // Both instances share the run mock, so the single call expected at the end also shows that the
  // first one no longer answers for this menu.
  const commands = make(false);
  commands.prepare(menu);
  menu.open();
  expect(readLabels()).toEqual(['sort en', 'sortAsc en', 'resize en', 'Mine']);
  language = 'de';
  commands.refresh();
  expect(readLabels()).toEqual(['sort de', 'sortAsc de', 'resize de', 'Mine']);
  await userEvent.keyboard('{ArrowDown}{ArrowRight}{Enter}');
  expect(run).toHaveBeenCalledExactlyOnceWith('sortAsc', expect.any(Event));
});

it('spares the content of the page, and the menu that it has let go of', async () => {
  const commands = make(true);
  commands.prepare(menu);
  // Of the known items only sortAsc came without content, so it alone gets a label.
  expect(readLabels()).toEqual(['Order', 'sortAsc en', 'My size', 'Mine']);
  expect(menu.querySelectorAll('.icon')).toHaveLength(1);
  menu.open();
  const [, sortAsc, resize] = menu.querySelectorAll('zq-option');
  expect([sortAsc.disabled, resize.disabled]).toEqual([false, true]);
  // sortAsc was enabled just above, so the keys that run it in the other test do nothing here
  // because of the release, not because the item is disabled.
  commands.release();
  await userEvent.keyboard('{ArrowDown}{ArrowRight}{Enter}');
  expect(run).not.toHaveBeenCalled();
});
