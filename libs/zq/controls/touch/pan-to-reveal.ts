import type { Gesture } from 'zqs/zqtouchgestures';
import { raise } from './drawer-events';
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

/** Moves what covers a drawer aside along with a finger. */
export class PanToReveal {
  readonly #wrapper: HTMLElement;
  /** The drawer is at this side of the screen. */
  readonly #isAtLeft: boolean;
  /** Where the finger moves to: away from the drawer's edge. */
  readonly #direction: 'start' | 'end';
  readonly #stopFollowing: () => void;
  #isRevealing = false;

  /** @param handleRevealed the finger has left the drawer open */
  constructor(
    private readonly drawer: HTMLElement,
    private readonly record: OffcanvasRecord,
    private readonly handleRevealed: () => void,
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
  }

  /** Brings the content back over the drawer. */
  async cover(isAnimated: boolean): Promise<void> {
    const { style, classList } = this.#wrapper;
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
    const distance = this.#getDistance(gesture);
    // A drawer that is open already, or about to close, is no matter of fingers.
    if (distance === 0 || this.drawer.classList.contains(OPEN_SELECTOR)) return;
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
    const stays = raise(this.drawer, 'zqpanend', { distance: this.#getDistance(gesture) });
    if (stays && gesture.type !== 'pancancel') {
      this.handleRevealed();
      this.drawer.style.width = this.record.size ?? 'max-content';
      await this.#moveSmoothlyTo(this.drawer.offsetWidth);
    } else {
      await this.cover(true);
      raise(this.drawer, 'zqclose', this.record);
    }
  }

  #moveTo(distance: number): void {
    this.#wrapper.style.transform = `translate3d(${this.#isAtLeft ? distance : -distance}px, 0px, 0px)`;
  }

  #moveSmoothlyTo(distance: number): Promise<void> {
    return moveSmoothly(this.#wrapper, [TRANSITION_SELECTOR], () => this.#moveTo(distance));
  }
}
