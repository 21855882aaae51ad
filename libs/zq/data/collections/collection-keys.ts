/*
 * Names the keys that collections react to and builds a test for each of several of them. All
 * tests come from isKey(), which leaves it to getPressedKey() to read the key from what it is
 * given.
 */
import { getPressedKey } from 'zqs/zqpressedkey';

/** Names of keys, with the values that keyboard events give. */
export const KEYBOARD_KEYS = {
  _SPACE: ' ',
  _ENTER: 'Enter',
  _ESCAPE: 'Escape',
  _TAB: 'Tab',
  _F2: 'F2',
  _META: 'Meta',
  _LETTER_A: 'a',
  _NUM5: '5',
  _UP: 'ArrowUp',
  _DOWN: 'ArrowDown',
  _LEFT: 'ArrowLeft',
  _RIGHT: 'ArrowRight',
  _HOME: 'Home',
  _END: 'End',
  _PAGEUP: 'PageUp',
  _PAGEDOWN: 'PageDown',
} as const;

/**
 * Both sides are put in lower case, so "A", typed with Shift or Caps Lock, still matches the
 * letter "a". Modifier keys are not checked here; a caller that wants Ctrl+A must look at them
 * itself.
 */
function isKey(wanted: string): (pressed: Parameters<typeof getPressedKey>[0]) => boolean {
  return (pressed) => getPressedKey(pressed).toLowerCase() === wanted.toLowerCase();
}

export const keyPredicates = {
  isSpaceBarKeyEvent: isKey(KEYBOARD_KEYS._SPACE),
  isEnterKeyEvent: isKey(KEYBOARD_KEYS._ENTER),
  isTabKeyEvent: isKey(KEYBOARD_KEYS._TAB),
  isMetaKeyEvent: isKey(KEYBOARD_KEYS._META),
  isLetterAKeyEvent: isKey(KEYBOARD_KEYS._LETTER_A),
  isNumberFiveKeyEvent: isKey(KEYBOARD_KEYS._NUM5),
  isArrowUpKeyEvent: isKey(KEYBOARD_KEYS._UP),
  isArrowDownKeyEvent: isKey(KEYBOARD_KEYS._DOWN),
  isArrowLeftKeyEvent: isKey(KEYBOARD_KEYS._LEFT),
  isArrowRightKeyEvent: isKey(KEYBOARD_KEYS._RIGHT),
};
