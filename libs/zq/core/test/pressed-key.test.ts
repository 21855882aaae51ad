import { expect, it } from 'vitest';
import { getPressedKey } from 'zqs/zqpressedkey';

it.each([
  [new KeyboardEvent('keydown', { key: 'Enter' }), 'Enter'],
  ['Esc', 'Escape'],
  [{ key: 'Unidentified', keyCode: 40 }, 'ArrowDown'],
  [new KeyboardEvent('keydown', { keyCode: 27 } as KeyboardEventInit), 'Escape'],
  [{ which: 65 }, 'a'],
  [{ keyCode: 121 }, 'F10'],
  [{ keyCode: 229 }, ''],
])('reads the key of press %#', (pressed, key) => {
  expect(getPressedKey(pressed)).toBe(key);
});
