import type { LumoContext } from '../scene/rendering-context';

export type PlayableCallback = () => void;

/** A callback with what it is called on. */
export type CallbackPair = [callback: PlayableCallback | null, receiver: unknown];

function call([callback, receiver]: CallbackPair): void {
  callback?.call(receiver);
}

function callInOrder(first: CallbackPair, second: CallbackPair): PlayableCallback {
  return () => {
    try {
      call(first);
    } finally {
      // Whoever waits for the end must hear of it, whatever happens to others.
      call(second);
    }
  };
}

/** What can tell of its start. */
interface InitSource {
  getOnInit(): CallbackPair;
  setOnInit(callback: PlayableCallback | null, receiver?: unknown): void;
}

/**
 * Anything that plays for a while. It tells of its end once for each time that it is played, also when it is stopped.
 * Durations and delays are in seconds.
 */
export abstract class Playable {
  #onEnd: CallbackPair = [null, null];

  constructor(protected readonly context: LumoContext) {}

  /** @param immediate starts at once; otherwise the rest of the page is drawn first */
  abstract play(immediate?: boolean): void;

  /** @param jumpToEnd brings everything to its end state first */
  abstract stop(jumpToEnd?: boolean): void;

  /** Without delays. */
  abstract getDuration(): number;

  /** Puts everything into its start state. */
  initialize(): void {}

  getOnEnd(): CallbackPair {
    return this.#onEnd;
  }

  /** Replaces what is called at the end. */
  setOnEnd(callback: PlayableCallback | null, receiver?: unknown): void {
    this.#onEnd = [callback, receiver];
  }

  CallOnEnd(): void {
    call(this.#onEnd);
  }

  /** Adds what is called at the end, after all that is called already. */
  static appendOnEnd(playable: Playable, callback: PlayableCallback, receiver?: unknown): void {
    const earlier = playable.getOnEnd();
    if (earlier[0]) playable.setOnEnd(callInOrder(earlier, [callback, receiver]));
    else playable.setOnEnd(callback, receiver);
  }

  /** Adds what is called at the start, before all that is called already. */
  static prependOnInit(
    playable: (Playable & Partial<InitSource>) | null | undefined,
    callback: PlayableCallback | null | undefined,
    receiver?: unknown,
  ): void {
    if (!callback || !playable?.getOnInit || !playable.setOnInit) return;
    const later = playable.getOnInit();
    if (later[0]) playable.setOnInit(callInOrder([callback, receiver], later));
    else playable.setOnInit(callback, receiver);
  }
}
