import { Animator, Easing, Point } from 'zqs/zqlumo-toolkit';
import type { PanZoomCanvas } from './pan-zoom-canvas';

/** Milliseconds before the release that say how fast the content was moving. A pointer that rested holds it. */
const MEASURED_TIME = 50;
/** Pixels a millisecond below which the content stops with the pointer. */
const LEAST_SPEED = 0.2;
/** In seconds. */
const DURATION = 0.8;

interface Sample {
  place: Point;
  time: number;
}

const reducedMotion = window.matchMedia('(prefers-reduced-motion: reduce)');

/** Lets content that was thrown go on for a while. */
export class Momentum {
  #samples: Sample[] = [];
  #animator: Animator | null = null;

  constructor(private readonly canvas: PanZoomCanvas) {}

  isRunning(): boolean {
    return this.#animator !== null;
  }

  /** Forgets how the content moved before. */
  reset(): void {
    this.#samples = [];
  }

  note(place: Point): void {
    const time = performance.now();
    this.#samples = [
      ...this.#samples.filter((sample) => time - sample.time <= MEASURED_TIME),
      { place, time },
    ];
  }

  /** Tells whether the content goes on. */
  start(): boolean {
    const speed = this.#getSpeed();
    this.reset();
    if (reducedMotion.matches || Math.hypot(speed.x, speed.y) < LEAST_SPEED) return false;
    const animator = new Animator(this.canvas.getCtx(), DURATION, 0, Easing.cubicOut);
    this.#animator = animator;
    // That curve begins three times as fast as its average.
    const reach = (DURATION * 1000) / 3;
    const end = () => {
      this.#animator = null;
      this.canvas._settle();
    };
    this.canvas.panBy(speed.x * reach, speed.y * reach, animator, end, true);
    animator.play(true);
    return true;
  }

  /** Leaves the content where it is now. */
  stop(): void {
    this.#animator?.stop();
  }

  /** For a canvas that goes. */
  destroy(): void {
    this.#animator?.setOnEnd(null);
    this.stop();
  }

  /** Pixels a millisecond. */
  #getSpeed(): Point {
    const now = performance.now();
    const samples = this.#samples.filter(({ time }) => now - time <= MEASURED_TIME);
    const [first, last] = [samples[0], samples.at(-1)];
    const time = first && last ? last.time - first.time : 0;
    if (!first || !last || time === 0) return new Point(0, 0);
    return new Point((last.place.x - first.place.x) / time, (last.place.y - first.place.y) / time);
  }
}
