/*
 * Checks how getPressedKey names a key from new and old event fields, and when it answers
 * "Process" because the key belongs to a word still being composed. A release is judged by the
 * press before it, so those events are really dispatched. The last test checks that pressKept
 * repeats a Tab with its old key name.
 */
import { expect, it, onTestFinished, vi } from 'vitest';
import { pressKept } from 'zqs/zqpressagain';
import { getPressedKey } from 'zqs/zqpressedkey';

// A usable key name wins, and "Esc" becomes "Escape". Where it is missing or "Unidentified",
// keyCode or which decides: 112 is F1, so 121 is F10. With Ctrl, code 67 gives the Latin c for a
// Cyrillic letter, while 192 is no letter's code and leaves ö. Code 229 says that an input method
// has the key, so it names none by itself.
it.each([
  [new KeyboardEvent('keydown', { key: 'Enter' }), 'Enter'],
  ['Esc', 'Escape'],
  [{ key: 'Unidentified', keyCode: 40 }, 'ArrowDown'],
  [new KeyboardEvent('keydown', { keyCode: 27 } as KeyboardEventInit), 'Escape'],
  [{ which: 65 }, 'a'],
  [{ keyCode: 121 }, 'F10'],
  // Ctrl+C on a Russian keyboard, and Ctrl+Ö on a German one.
  [{ key: 'с', keyCode: 67, ctrlKey: true }, 'c'],
  [{ key: 'ö', keyCode: 192, ctrlKey: true }, 'ö'],
  [{ keyCode: 229 }, ''],
  [{ key: 'a', keyCode: 229 }, 'a'],
  // Phones send it while a word is open, other keyboards to end the word. Safari has ended that before.
  [{ key: 'Enter', keyCode: 13, isComposing: true }, 'Enter'],
  [{ key: 'Enter', keyCode: 229, isComposing: true }, 'Process'],
  [{ key: 'Enter', keyCode: 229, isComposing: false }, 'Process'],
  [{ key: 'Escape', keyCode: 229, isComposing: false }, 'Process'],
  [{ key: 'Escape', isComposing: true }, 'Process'],
])('reads the key of press %#', (pressed, key) => {
  expect(getPressedKey(pressed)).toBe(key);
});

it('knows by the press that a released key belongs to a word', () => {
  const getKey = (type: string, init: KeyboardEventInit) => {
    const event = new KeyboardEvent(type, { key: 'Escape', ...init });
    // Dispatched before it is read, so that listeners in the page have seen the press when its
    // release is judged.
    document.body.dispatchEvent(event);
    return getPressedKey(event);
  };
  // It gives up the word, and is released as any other.
  expect(getKey('keydown', { isComposing: true, keyCode: 229, bubbles: true })).toBe('Process');
  // This release shows no sign of composing itself, so the answer must come from the press before
  // it. The next plain press ends that.
  expect(getKey('keyup', { keyCode: 27, bubbles: true })).toBe('Process');
  expect(getKey('keydown', { keyCode: 27, bubbles: true })).toBe('Escape');
  expect(getKey('keyup', { keyCode: 27, bubbles: true })).toBe('Escape');
});

it('leads one step on by a Tab that was kept, also where browsers act on the oldest name of a made-up key', () => {
  document.body.innerHTML = '<input><input><input>';
  const [first, second] = document.querySelectorAll('input');
  // Acts as a browser that goes by keyIdentifier: the focus moves on when an event built with the
  // Tab's old name is dispatched at the first field.
  class SafariKey extends KeyboardEvent {
    constructor(type: string, init: KeyboardEventInit & { keyIdentifier?: string }) {
      super(type, init);
      if (init.keyIdentifier === 'U+0009') first.addEventListener('keydown', () => second.focus());
    }
  }
  const tab = Object.assign(new KeyboardEvent('keydown', { key: 'Tab' }), { keyIdentifier: 'U+0009' });
  onTestFinished(() => void vi.unstubAllGlobals());
  // Replaced only after tab was made, so just the event that pressKept builds goes through this
  // class.
  vi.stubGlobal('KeyboardEvent', SafariKey);
  first.focus();
  pressKept(tab);
  // The third field would show a step too many.
  expect(document.activeElement).toBe(second);
});
