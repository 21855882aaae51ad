import { cdp } from 'vitest/browser';

/** Writes a word as phones do, whose keyboards keep it open for changes. */
export async function writeWord(text: string): Promise<void> {
  const { length } = text;
  await cdp().send('Input.imeSetComposition', { text, selectionStart: length, selectionEnd: length });
}

/** Presses Enter, which leaves the word open. */
export async function pressEnter(): Promise<void> {
  const key = { key: 'Enter', windowsVirtualKeyCode: 13 };
  await cdp().send('Input.dispatchKeyEvent', { type: 'keyDown', text: '\r', ...key });
  await cdp().send('Input.dispatchKeyEvent', { type: 'keyUp', ...key });
}
