import { DomUtils } from 'zqs/zqdomutils';
import {
  OPEN_SELECTOR,
  REFLOW_TRANSITION_SELECTOR,
  REFLOW_WRAPPER_SELECTOR,
  TRANSITION_SELECTOR,
} from './offcanvas-names';
import {
  getAnimateWrapper,
  getDisplay,
  getEdge,
  getOuterWrapper,
  type OffcanvasDisplay,
  type OffcanvasRecord,
} from './offcanvas-record';
import { moveSmoothly } from './transition-end';

const SIZE = '--zq-offcanvas-size';

/** Brings one drawer into view and away again. The style sheet knows the way by the classes of what takes part. */
export class OffcanvasSlide {
  readonly #drawer: HTMLElement;
  readonly #display: OffcanvasDisplay;
  readonly #outerWrapper: HTMLElement | null;
  readonly #moving: HTMLElement;
  readonly #isUpright: boolean;
  readonly #shiftClass: string;

  constructor(drawer: HTMLElement, record: OffcanvasRecord) {
    const edge = getEdge(record, drawer);
    this.#drawer = drawer;
    const display = getDisplay(record);
    this.#outerWrapper = getOuterWrapper(drawer);
    this.#moving = getAnimateWrapper(drawer, record, display);
    // A drawer that moves alone has no content to push aside.
    this.#display = this.#moving === drawer ? 'overlay' : display;
    this.#isUpright = edge === 'top' || edge === 'bottom';
    this.#shiftClass = `zq-offcanvas-shift-${edge}`;
  }

  enter(isAnimated: boolean): Promise<void> {
    this.#measure();
    DomUtils.addResizeListener(this.#drawer, this.#measure, 0, true);
    this.#drawer.classList.add(OPEN_SELECTOR);
    if (this.#display === 'reflow') this.#outerWrapper?.classList.add(REFLOW_WRAPPER_SELECTOR);
    if (this.#display !== 'overlay') this.#moving.classList.add(`zq-offcanvas-${this.#display}`);
    return this.#move(isAnimated, () => this.#outerWrapper?.classList.add(this.#shiftClass));
  }

  leave(isAnimated: boolean): Promise<void> {
    return this.#move(isAnimated, () => this.#outerWrapper?.classList.remove(this.#shiftClass));
  }

  /** Takes away what a drawer that has gone doesn't need. */
  end(): void {
    DomUtils.removeResizeListener(this.#drawer, this.#measure);
    this.#drawer.classList.remove(OPEN_SELECTOR);
    this.#moving.classList.remove('zq-offcanvas-push', 'zq-offcanvas-reflow');
    this.#outerWrapper?.classList.remove(REFLOW_WRAPPER_SELECTOR);
    this.#outerWrapper?.style.removeProperty(SIZE);
  }

  /** The content gives way by the size of the drawer, which may grow when its own content comes. */
  readonly #measure = () => {
    const size = this.#isUpright ? this.#drawer.offsetHeight : this.#drawer.offsetWidth;
    this.#outerWrapper?.style.setProperty(SIZE, `${size}px`);
  };

  async #move(isAnimated: boolean, change: () => void): Promise<void> {
    if (!isAnimated) {
      change();
      return;
    }
    const isOverlay = this.#display === 'overlay';
    const classes = isOverlay ? [TRANSITION_SELECTOR, 'zq-offcanvas-overlay'] : [TRANSITION_SELECTOR];
    // Where the content makes room, the drawer moves beside it.
    const drawerMove =
      this.#display === 'reflow' && moveSmoothly(this.#drawer, [REFLOW_TRANSITION_SELECTOR], () => {});
    await Promise.all([drawerMove, moveSmoothly(this.#moving, classes, change)]);
  }
}
