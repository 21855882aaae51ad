import type { LumoContext } from '../scene/rendering-context';
import { Playable } from './playable';

/** Playables as a list or one by one. Absent ones are left out. */
export type Children = [
  first?: Playable | null | readonly (Playable | null | undefined)[],
  ...others: (Playable | null | undefined)[],
];

/** Plays others as one. */
abstract class CompositePlayable extends Playable {
  protected readonly children: readonly Playable[];
  /** Whether the children stand in their start states and wait to be played. */
  #isPrepared = false;
  #isRunning = false;
  /** The frame that it waits for to start, or to end when it has no children. */
  #frame: number | null = null;

  constructor(context: LumoContext, ...children: Children) {
    super(context);
    this.children = children.flat().filter((child) => child instanceof Playable);
  }

  override initialize(): void {
    this.#isPrepared = true;
    for (const child of this.children) child.initialize();
  }

  override play(immediate = false): void {
    if (this.children.length === 0) {
      this.#frame ??= requestAnimationFrame(() => this.DoEnd());
    } else if (immediate) {
      this.#start();
    } else if (this.#frame === null) {
      this.initialize();
      this.#frame = requestAnimationFrame(() => this.#start());
    }
  }

  override stop(jumpToEnd = false): void {
    if (this.#isRunning) {
      this.stopChildren(jumpToEnd);
    } else if (this.#frame !== null || (this.#isPrepared && jumpToEnd)) {
      this.#stopWaiting();
      // Else they would stay in their start states, some of them invisible.
      if (jumpToEnd) for (const child of this.children) child.stop(true);
      this.DoEnd();
    }
  }

  /** Plays the children, also when it was played before. */
  protected abstract _play(): void;

  protected abstract stopChildren(jumpToEnd: boolean): void;

  protected isRunning(): boolean {
    return this.#isRunning;
  }

  protected DoEnd(): void {
    this.#stopWaiting();
    this.#isRunning = false;
    this.CallOnEnd();
  }

  #start(): void {
    this.#stopWaiting();
    this.#isRunning = true;
    this._play();
  }

  #stopWaiting(): void {
    if (this.#frame !== null) cancelAnimationFrame(this.#frame);
    this.#frame = null;
    this.#isPrepared = false;
  }
}

/** Plays others together, and ends with the last of them. */
export class ParallelPlayable extends CompositePlayable {
  #isFollowing = false;
  #running = 0;

  override getDuration(): number {
    return Math.max(0, ...this.children.map((child) => child.getDuration()));
  }

  protected override _play(): void {
    if (!this.#isFollowing) {
      for (const child of this.children) Playable.appendOnEnd(child, this.OnPlayableEnd, this);
    }
    this.#isFollowing = true;
    this.#running = this.children.length;
    for (const child of this.children) child.play(true);
  }

  protected OnPlayableEnd(): void {
    if (!this.isRunning()) return;
    this.#running--;
    if (this.#running === 0) this.DoEnd();
  }

  protected override stopChildren(jumpToEnd: boolean): void {
    for (const child of this.children) child.stop(jumpToEnd);
  }
}

/** Plays others one after the other. */
export class SequentialPlayable extends CompositePlayable {
  #isFollowing = false;
  #current = 0;

  override getDuration(): number {
    return this.children.reduce((sum, child) => sum + child.getDuration(), 0);
  }

  protected override _play(): void {
    if (!this.#isFollowing) {
      for (const child of this.children) Playable.appendOnEnd(child, this.DoSequenceStep, this);
    }
    this.#isFollowing = true;
    this.children[this.#current].play(true);
  }

  protected DoSequenceStep(): void {
    if (!this.isRunning()) return;
    if (this.#current === this.children.length - 1) {
      this.DoEnd();
    } else {
      this.#current++;
      this.children[this.#current].play(true);
    }
  }

  /** Stopping one starts the next, so that each comes to its end. */
  protected override stopChildren(jumpToEnd: boolean): void {
    for (const child of this.children.slice(this.#current)) child.stop(jumpToEnd);
  }
}
