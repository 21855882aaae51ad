/*
 * Turns clicks and keys on the rows of a stream list into moves of the focus or toggles of a
 * group. It keeps no state about the tree: whether a group is open and how deep a row lies are
 * read from the ARIA attributes of the rendered rows, and opening is left to the `toggle` that the
 * constructor gets.
 */
import { getItemKey, ItemFocus } from 'zqs/zqvcollection';
import { GROUP_CLASS, ITEM_CLASS } from './stream-items';

const ITEMS = `.${ITEM_CLASS}, .${GROUP_CLASS}`;

/** Leads the keyboard through the items of a stream list, and opens and closes its groups. */
export class StreamFocus extends ItemFocus {
  /** @param toggle opens or closes a group */
  constructor(
    list: HTMLElement,
    private readonly toggle: (key: string | number) => void,
  ) {
    super(list, ITEMS);
  }

  protected override handleClick(item: HTMLElement): void {
    if (item.classList.contains(GROUP_CLASS)) this.toggle(getItemKey(item));
  }

  protected override handleKey(key: string, item: HTMLElement): boolean {
    switch (key) {
      case 'ArrowDown':
      case 'ArrowUp':
        return this.show(this.#findNext(item, key === 'ArrowDown'));
      case 'Enter':
      case ' ':
        if (item.ariaExpanded === null) return false;
        this.toggle(getItemKey(item));
        return true;
      case 'ArrowLeft':
      case 'ArrowRight':
        return this.#goSideways(
          item,
          (key === 'ArrowRight') === (getComputedStyle(item).direction === 'ltr'),
        );
      default:
        return false;
    }
  }

  /** Into a group or out of it. */
  #goSideways(item: HTMLElement, isInwards: boolean): boolean {
    // A flat list sets no `aria-level`, so this is 0 and sideways keys do nothing there.
    const level = Number(item.ariaLevel);
    if (!level) return false;
    if (item.ariaExpanded === String(!isInwards)) {
      this.toggle(getItemKey(item));
      return true;
    }
    let other = this.#findNext(item, isInwards);
    // Outwards, siblings that are as deep or deeper are passed over: from the third row of a group
    // at level 2, past two rows to the header at level 1.
    while (!isInwards && other && Number(other.ariaLevel) >= level) other = this.#findNext(other, false);
    if (other && Number(other.ariaLevel) === level + (isInwards ? 1 : -1)) this.show(other);
    return true;
  }

  #findNext(item: HTMLElement, isForward: boolean): HTMLElement | undefined {
    let next: Element | null = item;
    do next = isForward ? next.nextElementSibling : next.previousElementSibling;
    while (next && !next.matches(ITEMS));
    return (next as HTMLElement | null) ?? undefined;
  }
}
