import { DomUtils } from 'zqs/zqdomutils';
import type { Gesture } from 'zqs/zqtouchgestures';
import { raise } from './offcanvas-events';
import { OPEN_SELECTOR, TRANSITION_SELECTOR } from './offcanvas-names';
import {
  getAnimateWrapper,
  getEdge,
  getOuterWrapper,
  getSide,
  type OffcanvasRecord,
} from './offcanvas-record';
import { followPans } from './pan-area';
import { moveSmoothly } from './transition-end';

const REST = 'translate3d(0px, 0px, 0px)';
/** What has others beside it, such as rows that a binding makes. */
const ONE_OF_SEVERAL = '.zq-offcanvas-inner-wrapper ~ *, :has(~ .zq-offcanvas-inner-wrapper)';

/** Moves what covers a drawer aside along with a finger. */
export class PanToReveal {
  readonly #wrapper: HTMLElement;
  /** The drawer is at this side of the screen. */
  readonly #isAtLeft: boolean;
  /** Where the finger moves to: away from the drawer's edge. */
  readonly #direction: 'start' | 'end';
  readonly #stopFollowing: () => void;
  #isRevealing = false;
  /** Pixels of the drawer that show. */
  #revealed = 0;

  /**
   * @param handleRevealed the finger has left the drawer open
   * @param close is called when a finger pushes an open drawer back
   */
  constructor(
    private readonly drawer: HTMLElement,
    private readonly record: OffcanvasRecord,
    private readonly handleRevealed: () => void,
    private readonly close: () => void,
  ) {
    const edge = getEdge(record, drawer);
    this.#isAtLeft = getSide(edge) === 'left';
    this.#direction = edge === 'end' ? 'start' : 'end';
    this.#wrapper = getAnimateWrapper(drawer, record, 'push');
    this.#stopFollowing = followPans(getOuterWrapper(drawer) ?? this.#wrapper, {
      start: (gesture) => this.#start(gesture),
      move: (gesture) => this.#move(gesture),
      end: (gesture) => this.#end(gesture),
    });
  }

  destroy(): void {
    this.#stopFollowing();
    DomUtils.removeResizeListener(this.drawer, this.#followSize);
  }

  /** Brings the content back over the drawer. */
  async cover(isAnimated: boolean): Promise<void> {
    const { style, classList } = this.#wrapper;
    DomUtils.removeResizeListener(this.drawer, this.#followSize);
    if (isAnimated && style.transform !== REST) await this.#moveSmoothlyTo(0);
    style.transform = '';
    classList.remove(TRANSITION_SELECTOR);
    this.drawer.classList.remove(OPEN_SELECTOR);
    this.drawer.style.width = '';
  }

  /** Pixels that the finger has uncovered. */
  #getDistance({ deltaX }: Gesture): number {
    return Math.max(0, this.#isAtLeft ? deltaX : -deltaX);
  }

  #start(gesture: Gesture): void {
    const { parentElement: item } = this.drawer;
    // The element around them has the finger for all of them.
    if (item?.matches(ONE_OF_SEVERAL) && !item.contains(gesture.srcEvent.target as Node)) return;
    const distance = this.#getDistance(gesture);
    const open = item?.querySelector(`:scope > .${OPEN_SELECTOR}`);
    if (open === this.drawer && distance === 0) this.close();
    // The drawer at the other end waits until this one has gone.
    if (open || distance === 0) return;
    this.#isRevealing = raise(this.drawer, 'zqpanstart', { direction: this.#direction, distance });
    if (this.#isRevealing) this.drawer.classList.add(OPEN_SELECTOR);
  }

  #move(gesture: Gesture): void {
    if (!this.#isRevealing) return;
    const distance = this.#getDistance(gesture);
    this.#moveTo(distance);
    // A list around it must not take the finger for a pull.
    gesture.srcEvent.stopPropagation();
    if (distance === 0) return;
    this.drawer.style.width = `${distance}px`;
    raise(this.drawer, 'zqpanmove', { direction: this.#direction, distance });
  }

  async #end(gesture: Gesture): Promise<void> {
    if (!this.#isRevealing) return;
    this.#isRevealing = false;
    // A touch that is broken off chooses nothing.
    const isLifted = gesture.type !== 'pancancel';
    if (isLifted && raise(this.drawer, 'zqpanend', { distance: this.#getDistance(gesture) })) {
      this.handleRevealed();
      this.drawer.style.width = this.record.size ?? 'max-content';
      DomUtils.addResizeListener(this.drawer, this.#followSize, 0, true);
      await this.#moveSmoothlyTo(this.drawer.offsetWidth);
    } else {
      await this.cover(true);
      raise(this.drawer, 'zqclose', this.record);
    }
  }

  /** What the drawer holds may come later than the finger leaves. */
  readonly #followSize = () => {
    const { offsetWidth } = this.drawer;
    if (offsetWidth !== this.#revealed) this.#moveSmoothlyTo(offsetWidth);
  };

  #moveTo(distance: number): void {
    this.#revealed = distance;
    this.#wrapper.style.transform = `translate3d(${this.#isAtLeft ? distance : -distance}px, 0px, 0px)`;
  }

  #moveSmoothlyTo(distance: number): Promise<void> {
    return moveSmoothly(this.#wrapper, [TRANSITION_SELECTOR], () => this.#moveTo(distance));
  }
}
