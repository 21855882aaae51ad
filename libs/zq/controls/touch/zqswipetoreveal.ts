/** Lets a finger uncover the actions behind an item, or run the first of them by going all the way. */
import $ from 'zqs/zqjquery';
import { OffcanvasUtils } from './zqoffcanvas';

const CLASS = 'zq-swipetoreveal';
const LISTENERS = '.zqswipetoreveal';
/** The part of the actions' width from which they stay uncovered. */
const STAYS_FROM = 0.4;
/** The part of the item's width from which the default action runs. */
const ACTS_FROM = 0.7;

export interface SwipeToRevealOptions {
  /** The width that stays revealed. Default: that of the actions. */
  threshold?: string;
  /** Runs when the finger has gone all the way. */
  runDefaultAction?(): void;
}

/** @param drawer holds the actions */
export function setupSwipeActions(drawer: HTMLElement, options: SwipeToRevealOptions = {}): void {
  const wrapper = OffcanvasUtils._getOuterWrapper(drawer);
  drawer.classList.add(CLASS);
  OffcanvasUtils.setupPanToReveal({ selector: drawer, size: options.threshold });
  wrapper.on(`zqpanend${LISTENERS}`, (event, { distance }: { distance: number }) => {
    if (event.target !== drawer) return;
    const actionsWidth = Array.from(drawer.children).reduce((sum, child) => sum + child.scrollWidth, 0);
    const isWhole = distance > ACTS_FROM * (wrapper[0]?.offsetWidth ?? Number.POSITIVE_INFINITY);
    if (isWhole && options.runDefaultAction) {
      event.preventDefault();
      options.runDefaultAction();
    } else if (distance < STAYS_FROM * actionsWidth) event.preventDefault();
  });
}

export function tearDownSwipeActions(drawer: HTMLElement): void {
  drawer.classList.remove(CLASS);
  $(OffcanvasUtils._getOuterWrapper(drawer)).off(LISTENERS);
  OffcanvasUtils.tearDownPanToReveal({ selector: drawer });
}
