/** What Firefox takes for several words. */
const JOINED_DIGITS = /\p{Nd}\p{P}\p{Nd}/u;

/**
 * A double click marks a whole number, which people then replace by another one. In Firefox, words end at points and
 * commas: of "0.35" only "35" would go.
 */
function markWholeNumber(event: MouseEvent): void {
  const [field] = event.composedPath();
  const isField = field instanceof HTMLInputElement || field instanceof HTMLTextAreaElement;
  // With Shift, people mark from where they were.
  if (event.detail !== 2 || event.shiftKey || !isField) return;
  const { value, selectionStart, selectionEnd } = field;
  // Some kinds of fields don't tell.
  const [start, end] = [selectionStart ?? 0, selectionEnd ?? 0];
  // On Windows, Firefox takes in the space behind a word.
  const { length } = value.slice(start, end).trimEnd();
  const word = new Intl.Segmenter(undefined, { granularity: 'word' }).segment(value).containing(start);
  if (length === 0 || !word || !JOINED_DIGITS.test(word.segment)) return;
  const last = word.index + word.segment.length;
  const isPart = length < word.segment.length && start + length <= last;
  if (isPart) field.setSelectionRange(word.index, last);
}

// The browser has marked something by then, and the page has yet to hear of the click.
document.addEventListener('mouseup', markWholeNumber, { capture: true, passive: true });
