import { DomUtils } from 'zqs/zqdomutils';
import { getPressedKey } from 'zqs/zqpressedkey';
import { isEnabled, type MenuItem } from './menu-items';

/** What a key asks of a menu. */
export type MenuCommand =
  { to: MenuItem } | 'choose' | 'openSubmenu' | 'closeSubmenu' | 'close' | 'leave' | undefined;

/** Milliseconds after which another letter begins a new word. */
const TYPING_PAUSE = 700;

/** Reads the keys of one menu, and finds items by their first letters. */
export class MenuKeyboard {
  #typed = '';
  #lastTyped = 0;

  read(event: KeyboardEvent, items: readonly MenuItem[], current: MenuItem | undefined): MenuCommand {
    const enabled = items.filter(isEnabled);
    const key = getPressedKey(event);
    switch (key) {
      case 'ArrowDown':
        return goTo(enabled[current ? (enabled.indexOf(current) + 1) % enabled.length : 0]);
      case 'ArrowUp':
        return goTo(enabled.at(current ? enabled.indexOf(current) - 1 : -1));
      case 'Home':
        return goTo(enabled[0]);
      case 'End':
        return goTo(enabled.at(-1));
      case 'ArrowLeft':
      case 'ArrowRight':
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
    const isLetter = key.length === 1 && !event.ctrlKey && !event.metaKey && !event.altKey;
    return isLetter ? this.#search(key, event.timeStamp, enabled, current) : undefined;
  }

  /** @param time when the key was pressed, which a busy page hears of late */
  #search(letter: string, time: number, enabled: MenuItem[], current?: MenuItem): MenuCommand {
    const isNewWord = time - this.#lastTyped > TYPING_PAUSE;
    this.#typed = (isNewWord ? '' : this.#typed) + letter.toLocaleLowerCase();
    this.#lastTyped = time;
    const start = current ? enabled.indexOf(current) + (isNewWord ? 1 : 0) : 0;
    const inOrder = [...enabled.slice(start), ...enabled.slice(0, start)];
    return goTo(inOrder.find((item) => getText(item).startsWith(this.#typed)));
  }
}

function goTo(item: MenuItem | undefined): MenuCommand {
  return item && { to: item };
}

function getText({ anchor }: MenuItem): string {
  return (anchor.textContent ?? '').trim().toLocaleLowerCase();
}
