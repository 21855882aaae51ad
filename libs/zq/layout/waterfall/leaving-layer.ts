import { fadeOut, slideOut } from 'zqs/zqanimation';

const DURATION = '300ms';

/** Shows cards and skeletons while they go. Those that stay needn't wait: they have their new places already. */
export class LeavingLayer {
  /**
   * @param element lies under the cards, out of reach for hands and screen readers
   * @param root shows it
   */
  constructor(
    private readonly element: HTMLElement,
    private readonly root: HTMLElement,
  ) {}

  /**
   * @param cards are no longer in the page, and keep the places that their styles give them
   * @param areReplaced whether others come at the same time
   */
  async leaveCards(cards: HTMLElement[], areReplaced: boolean): Promise<void> {
    // In a steady stream of changes everything would float.
    const isCalm = !areReplaced && this.element.childElementCount === 0;
    for (const card of cards) {
      card.removeAttribute('role');
      card.removeAttribute('data-zq-key');
    }
    await this.#leave(cards, (card) => [
      fadeOut(card, { duration: DURATION, persist: 'all' }),
      isCalm && slideOut(card, { duration: DURATION, persist: 'all', offsetX: '0px', offsetY: '300px' }),
    ]);
  }

  async leaveSkeletons(skeletons: HTMLElement[]): Promise<void> {
    // They show already, and would wait for that again.
    for (const { style } of skeletons) style.animation = 'none';
    await this.#leave(skeletons, (skeleton) => [fadeOut(skeleton, { persist: 'all' })]);
  }

  clear(): void {
    this.element.replaceChildren();
  }

  async #leave(elements: HTMLElement[], animate: (element: HTMLElement) => unknown[]): Promise<void> {
    if (matchMedia('(prefers-reduced-motion: reduce)').matches) {
      for (const element of elements) element.remove();
      return;
    }
    const { style } = this.element;
    // It is as long as all cards, of which there may be none now. More would make the layout scroll.
    style.minHeight = `${this.root.clientHeight - this.element.parentElement!.offsetTop}px`;
    this.element.append(...elements);
    await Promise.all(elements.flatMap(animate));
    for (const element of elements) element.remove();
    if (this.element.childElementCount === 0) style.removeProperty('min-height');
  }
}
