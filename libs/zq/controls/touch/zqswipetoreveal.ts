/** Lets a finger uncover the actions behind an item, or run one of them by going all the way. */
import $ from 'zqs/zqjquery';
import { raise } from './offcanvas-events';
import { OffcanvasUtils } from './zqoffcanvas';

const CLASS = 'zq-swipetoreveal';
const LISTENERS = '.zqswipetoreveal';
/**
 * A page puts this class on the action that a swipe all the way runs. Without one that can run, such a swipe uncovers
 * them all.
 */
export const DEFAULT_ACTION = '.zq-swipetoreveal-default:not(:disabled, [aria-disabled="true"])';
/** On the drawer while the finger has gone far enough for that. */
const WHOLE_CLASS = 'zq-swipetoreveal-whole';

/** The part of the actions' width from which they stay uncovered. */
const STAYS_FROM = 0.4;
/** The part of the item's width from which the default action runs. */
const ACTS_FROM = 0.6;

interface Pan {
  /** Pixels from the drawer's edge. */
  distance: number;
}

/**
 * Raises "zqdefaultaction" on the drawer after a swipe all the way, once the drawer has closed.
 * @param drawer holds the actions
 */
export function setupSwipeActions(drawer: HTMLElement): void {
  const isWhole = ({ distance }: Pan) => {
    const [item = drawer] = OffcanvasUtils._getOuterWrapper(drawer);
    return distance > ACTS_FROM * item.offsetWidth && drawer.querySelector(DEFAULT_ACTION) !== null;
  };
  drawer.classList.add(CLASS);
  OffcanvasUtils.setupPanToReveal({ selector: drawer });
  $(drawer)
    .on(`zqpanmove${LISTENERS}`, (_event, pan: Pan) => {
      drawer.classList.toggle(WHOLE_CLASS, isWhole(pan));
    })
    .on(`zqpanend${LISTENERS}`, (event, pan: Pan) => {
      if (isWhole(pan)) $(drawer).one(`zqclose${LISTENERS}`, () => raise(drawer, 'zqdefaultaction'));
      else if (pan.distance >= STAYS_FROM * measureActions(drawer)) return;
      event.preventDefault();
    })
    .on(`zqclose${LISTENERS}`, () => drawer.classList.remove(WHOLE_CLASS));
}

export function tearDownSwipeActions(drawer: HTMLElement): void {
  drawer.classList.remove(CLASS, WHOLE_CLASS);
  $(drawer).off(LISTENERS);
  OffcanvasUtils.tearDownPanToReveal({ selector: drawer });
}

/** The width that the actions would take, in pixels. The finger has given the drawer another. */
function measureActions(drawer: HTMLElement): number {
  const { width } = drawer.style;
  drawer.style.width = 'max-content';
  const { offsetWidth } = drawer;
  drawer.style.width = width;
  return offsetWidth;
}
