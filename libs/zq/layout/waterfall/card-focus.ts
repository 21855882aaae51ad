/*
 * Moves the focus between cards by where they lie, since their order in the page says little about
 * their neighbours on screen. Up and down look among the cards with the same left edge, left and
 * right in the nearest column on that side. The card found, or undefined, goes to `show`, whose
 * answer `handleKey` passes on.
 */
import { ItemFocus } from 'zqs/zqvcollection';
import { CARD_CLASS } from './cards';

/** Leads the keyboard along the columns, and from one column to the card beside. */
export class CardFocus extends ItemFocus {
  constructor(row: HTMLElement) {
    super(row, `.${CARD_CLASS}`);
  }

  protected override handleKey(key: string, card: HTMLElement): boolean {
    switch (key) {
      case 'ArrowDown':
      case 'ArrowUp':
        return this.show(this.#findInColumn(card, key === 'ArrowDown'));
      case 'ArrowLeft':
      case 'ArrowRight':
        return this.show(this.#findBeside(card, key === 'ArrowRight'));
      default:
        return false;
    }
  }

  /** The cards of a column follow each other in the order of the rows. */
  #findInColumn(card: HTMLElement, isDown: boolean): HTMLElement | undefined {
    const column = this.getItems().filter(({ offsetLeft }) => offsetLeft === card.offsetLeft);
    // Past either end the index is -1 or the length, which gives undefined.
    return column[column.indexOf(card) + (isDown ? 1 : -1)];
  }

  #findBeside(card: HTMLElement, isRight: boolean): HTMLElement | undefined {
    const cards = this.getItems();
    const sides = cards
      .map(({ offsetLeft }) => offsetLeft)
      .filter((left) => (isRight ? left > card.offsetLeft : left < card.offsetLeft));
    // At the outermost column `sides` is empty, so this is Infinity or -Infinity and no card
    // matches.
    const side = isRight ? Math.min(...sides) : Math.max(...sides);
    const getMiddle = ({ offsetTop, offsetHeight }: HTMLElement) => offsetTop + offsetHeight / 2;
    const getDistance = (other: HTMLElement) => Math.abs(getMiddle(other) - getMiddle(card));
    return cards
      .filter(({ offsetLeft }) => offsetLeft === side)
      .reduce<HTMLElement | undefined>(
        (nearest, other) => (nearest && getDistance(nearest) <= getDistance(other) ? nearest : other),
        undefined,
      );
  }
}
