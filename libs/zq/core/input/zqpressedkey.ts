import { getPress } from './key-origin';

export { isPressedInside, isPressUsed } from './key-origin';

/** What a keyboard event tells of its key; older and made-up events have only a code. */
interface KeyPress {
  key?: string;
  keyCode?: number;
  which?: number;
  isComposing?: boolean;
  ctrlKey?: boolean;
  metaKey?: boolean;
  altKey?: boolean;
}

const OLD_NAMES = new Map([
  ['Spacebar', ' '],
  ['Esc', 'Escape'],
  ['Del', 'Delete'],
  ['Up', 'ArrowUp'],
  ['Down', 'ArrowDown'],
  ['Left', 'ArrowLeft'],
  ['Right', 'ArrowRight'],
  ['OS', 'Meta'],
  ['Win', 'Meta'],
]);

const CODES: Record<number, string> = {
  8: 'Backspace',
  9: 'Tab',
  13: 'Enter',
  16: 'Shift',
  17: 'Control',
  18: 'Alt',
  27: 'Escape',
  32: ' ',
  33: 'PageUp',
  34: 'PageDown',
  35: 'End',
  36: 'Home',
  37: 'ArrowLeft',
  38: 'ArrowUp',
  39: 'ArrowRight',
  40: 'ArrowDown',
  45: 'Insert',
  46: 'Delete',
  91: 'Meta',
};
const F1 = 112;
const F12 = 123;
/** The code of keys that an input method has used. */
const USED = 229;

function getNameOfCode(code: number): string {
  if (code >= F1 && code <= F12) return `F${code - F1 + 1}`;
  const character = String.fromCharCode(code);
  return CODES[code] ?? (/[0-9A-Z]/.test(character) ? character.toLowerCase() : '');
}

/**
 * Whether a key belongs to a word that an input method composes. Keyboards of phones keep each word open, and send an
 * Enter of its own code meanwhile, which is meant for the field.
 */
export function isComposingKey(event: KeyPress): boolean {
  const { key, keyCode, isComposing = false }: KeyPress = getPress(event);
  if (keyCode && keyCode !== USED) return false;
  // Safari has ended the word by the time it tells of the key that did so.
  return isComposing || (keyCode === USED && (key === 'Enter' || key === 'Escape'));
}

/**
 * The name of a pressed key as browsers give it today, such as "Enter", "ArrowUp", " " or "a"; empty when the event
 * doesn't tell, and "Process" for a key that belongs to a word. Letters come in capitals while Shift is held.
 * @param pressed a keyboard event, or the name that one gave
 */
export function getPressedKey(pressed: string | KeyPress): string {
  const event: KeyPress = typeof pressed === 'string' ? { key: pressed } : pressed;
  const { key, keyCode, which } = event;
  if (typeof pressed !== 'string' && isComposingKey(pressed)) return 'Process';
  // Of a command such as Ctrl+C, keyboards for other alphabets tell the letter only by its code.
  const isCommand = (event.ctrlKey || event.metaKey) && !event.altKey;
  if (isCommand && key && key > '~') return getNameOfCode(keyCode ?? 0) || key;
  if (key && key !== 'Unidentified') return OLD_NAMES.get(key) ?? key;
  return getNameOfCode(keyCode ?? which ?? 0);
}
