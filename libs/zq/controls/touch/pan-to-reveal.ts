import $ from 'zqs/zqjquery';
import { type Gesture, TouchGestures } from 'zqs/zqtouchgestures';
import { getOuterWrapper, getSide, type OffcanvasEdge } from './offcanvas-record';
import { whenTransitionEnds } from './transition-end';

const REST = 'translate3d(0px, 0px, 0px)';

/** Moves what covers a drawer along with a finger. */
export class PanToReveal {
  readonly #gestures: TouchGestures;
  readonly #wrapper: HTMLElement;
  #isRevealing = false;

  /**
   * @param size what stays revealed, as a style length
   * @param handleRevealed the finger has left the drawer open
   */
  constructor(
    private readonly drawer: HTMLElement,
    readonly edge: OffcanvasEdge,
    private readonly size: string | undefined,
    private readonly handleRevealed: () => void,
  ) {
    this.#wrapper = drawer.parentElement as HTMLElement;
    const area = getOuterWrapper(drawer) ?? this.#wrapper;
    this.#gestures = new TouchGestures(area, { pan: 'horizontal' })
      .on('panstart', (gesture) => this.#start(gesture))
      .on(['panleft', 'panright'], (gesture) => this.#move(gesture))
      .on(['panend', 'pancancel'], (gesture) => this.#end(gesture));
  }

  destroy(): void {
    this.#gestures.destroy();
  }

  /** Brings the content back over the drawer. */
  async hide(): Promise<void> {
    await this.#slideTo(0);
    this.#wrapper.style.transform = '';
    this.drawer.style.width = '';
  }

  /** Pixels from the drawer's edge; negative the other way. */
  #getDistance({ deltaX }: Gesture): number {
    return getSide(this.edge) === 'left' ? deltaX : -deltaX;
  }

  #start(gesture: Gesture): void {
    const isRevealed = this.#wrapper.style.transform !== '' && this.#wrapper.style.transform !== REST;
    if (isRevealed || this.#getDistance(gesture) <= 0) return;
    this.#isRevealing = this.#raise('zqpanstart', {
      direction: this.edge,
      distance: Math.abs(gesture.deltaX),
    });
  }

  #move(gesture: Gesture): void {
    if (!this.#isRevealing) return;
    const distance = Math.max(0, this.#getDistance(gesture));
    this.#wrapper.classList.remove('zq-offcanvas-transition');
    this.#moveTo(distance);
    if (distance === 0) return;
    this.#raise('zqpanmove', { direction: this.edge, distance });
    // A list around it must not take the finger for a pull.
    gesture.srcEvent.stopPropagation();
  }

  async #end(gesture: Gesture): Promise<void> {
    if (!this.#isRevealing) return;
    this.#isRevealing = false;
    const distance = Math.max(0, this.#getDistance(gesture));
    if (this.#raise('zqpanend', { distance })) {
      await this.#slideTo(this.#getRevealSize());
      this.handleRevealed();
    } else {
      await this.hide();
      this.#raise('zqclose');
    }
  }

  #getRevealSize(): number {
    this.drawer.style.width = this.size ?? 'max-content';
    return this.drawer.offsetWidth;
  }

  async #slideTo(distance: number): Promise<void> {
    this.#wrapper.classList.add('zq-offcanvas-transition');
    this.#moveTo(distance);
    await whenTransitionEnds(this.#wrapper);
    this.#wrapper.classList.remove('zq-offcanvas-transition');
  }

  #moveTo(distance: number): void {
    const x = getSide(this.edge) === 'left' ? distance : -distance;
    if (distance > 0) this.drawer.style.width = `${distance}px`;
    this.#wrapper.style.transform = `translate3d(${x}px, 0px, 0px)`;
  }

  #raise(type: string, detail?: object): boolean {
    const event = $.Event(type);
    $(this.drawer).trigger(event, detail && [detail]);
    return !event.isDefaultPrevented();
  }
}
