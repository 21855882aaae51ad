/*
 * Turns a key press into a command, which the menu then carries out: nothing here moves the focus
 * or opens a submenu itself. Disabled items drop out before a target is picked. Undefined means
 * that the menu does nothing with the key.
 */
import { DomUtils } from 'zqs/zqdomutils';
import { getPressedKey } from 'zqs/zqpressedkey';
import { TypeAhead } from 'zqs/zqtypeahead';
import { isEnabled, type MenuItem } from './menu-items';

/** What a key asks of a menu. */
export type MenuCommand =
  { to: MenuItem } | 'choose' | 'openSubmenu' | 'closeSubmenu' | 'close' | 'leave' | undefined;

/** Reads the keys of one menu, and finds items by their first letters. */
export class MenuKeyboard {
  readonly #typeAhead = new TypeAhead<MenuItem>(({ anchor }) => anchor.textContent ?? '');

  read(event: KeyboardEvent, items: readonly MenuItem[], current: MenuItem | undefined): MenuCommand {
    const enabled = items.filter(isEnabled);
    const key = getPressedKey(event);
    switch (key) {
      case 'ArrowDown':
        // The remainder wraps around: from the last of three, (2 + 1) % 3 is 0. Without enabled
        // items the index is NaN, which finds nothing.
        return goTo(enabled[current ? (enabled.indexOf(current) + 1) % enabled.length : 0]);
      case 'ArrowUp':
        // From the first item, 0 - 1 gives -1, which `at` takes for the last.
        return goTo(enabled.at(current ? enabled.indexOf(current) - 1 : -1));
      case 'Home':
        return goTo(enabled[0]);
      case 'End':
        return goTo(enabled.at(-1));
      case 'ArrowLeft':
      case 'ArrowRight':
        // From right to left, both comparisons are false for ArrowLeft, so that key opens.
        return (key === 'ArrowRight') === (DomUtils.getReadingDirection() === 'ltr')
          ? 'openSubmenu'
          : 'closeSubmenu';
      case 'Enter':
      case ' ':
        return 'choose';
      case 'Escape':
        return 'close';
      case 'Tab':
        return 'leave';
    }
    return goTo(this.#typeAhead.find(event, enabled, current));
  }
}

function goTo(item: MenuItem | undefined): MenuCommand {
  return item && { to: item };
}
