import { getPressedKey } from './zqpressedkey';

/** Whether a key writes something. */
export function isText(event: KeyboardEvent): boolean {
  return getPressedKey(event).length === 1 && !event.ctrlKey && !event.metaKey && !event.altKey;
}

/**
 * Has what has the focus by now take a key that was pressed too early for it. Only keys from the user write by
 * themselves.
 * @param pasted what the key has brought from the clipboard
 * @returns whether the key is still free for what browsers do by it
 */
export function pressAgain(event: KeyboardEvent, pasted?: string): boolean {
  const isFree = document.activeElement?.dispatchEvent(new KeyboardEvent(event.type, event)) ?? false;
  // While something else has the focus, browsers write into the last field that had it.
  if (!isFree || !document.activeElement?.matches(':read-write')) return isFree;
  const key = getPressedKey(event);
  if (isText(event)) document.execCommand('insertText', false, event.key);
  else if (pasted) document.execCommand('insertText', false, pasted);
  else if (key === 'Backspace') document.execCommand('delete');
  else if (key === 'Delete') document.execCommand('forwardDelete');
  else if (key.toLowerCase() === 'a' && !event.altKey) document.execCommand('selectAll');
  return true;
}
