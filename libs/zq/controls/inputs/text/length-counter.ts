import { Translations } from 'zqs/zqtranslation';
import type { LengthFilter } from '../zqfilter-length';

export interface LengthOptions {
  /** The number of characters that people can enter. A longer text of the page stays whole until they shorten it. */
  max?: number | null;
  /** "remaining", the default, shows how many more fit; "none" only tells screen readers. */
  counter?: 'remaining' | 'none';
}

interface CountedField {
  options: { length?: LengthOptions | null };
  _GetFormControlContainer(): HTMLElement | null;
  _AppendInputHelperParent(): HTMLElement;
}

/** How many characters must be left before screen readers say so with each change. */
const SPOKEN_FROM = 20;

function makeRegion(live: 'polite' | 'assertive'): HTMLElement {
  const region = document.createElement('div');
  region.setAttribute('aria-live', live);
  region.append('');
  return region;
}

/** Keeps the text node: with a new one, browsers begin a new step for those who undo what they type meanwhile. */
function write(element: HTMLElement, text: string): void {
  const { firstChild } = element;
  if (firstChild instanceof Text) firstChild.data = text;
  // The browser may have translated the page.
  else element.textContent = text;
}

/** Tells how many more characters fit into a field. */
export class LengthCounter {
  readonly #shown?: HTMLElement;
  readonly #regions = document.createElement('div');
  readonly #polite = makeRegion('polite');
  readonly #assertive = makeRegion('assertive');
  readonly #filter: LengthFilter;
  #remaining?: number;

  constructor(field: CountedField, filter: LengthFilter) {
    this.#filter = filter;
    this.#regions.className = 'zq-helper-hidden-accessible zq-text-field-hidden-aria-live';
    this.#regions.append(this.#polite, this.#assertive);
    field._AppendInputHelperParent().append(this.#regions);
    if (field.options.length?.counter === 'none') return;
    this.#shown = document.createElement('span');
    this.#shown.className = 'zq-text-field-counter';
    this.#shown.setAttribute('aria-hidden', 'true');
    this.#shown.append('');
    field._GetFormControlContainer()?.append(this.#shown);
  }

  update(text: string): void {
    const remaining = this.#filter.getRemaining(text);
    if (remaining === this.#remaining) return;
    if (this.#shown) write(this.#shown, String(remaining));
    // What a field says first belongs to its label and its hints.
    if (this.#remaining !== undefined) this.#announce(remaining);
    this.#remaining = remaining;
  }

  remove(): void {
    this.#shown?.remove();
    this.#regions.remove();
  }

  #announce(remaining: number): void {
    const key = remaining === 0 ? 'accessibleMaxLengthReached' : 'accessibleMaxLengthRemaining';
    const text = Translations.getTranslatedString(`zq-zqTextField.${key}`, {
      chars: remaining,
      max: this.#filter.max,
    });
    write(this.#assertive, remaining === 0 ? text : '');
    write(this.#polite, remaining > 0 && remaining <= SPOKEN_FROM ? text : '');
  }
}
