import type { AnimationStates } from '../motion/use-animation';

const AUTO = { height: 'auto', overflow: 'visible' };

/** Makes room for a message, and closes the gap that it leaves. */
export const GROWING: AnimationStates = {
  entering: (element) => ({
    from: { height: 0, opacity: 0, overflow: 'hidden' },
    to: { height: `${element.offsetHeight}px`, opacity: 1, overflow: 'hidden' },
    // What it holds may grow later.
    end: AUTO,
  }),
  exiting: (element) => ({
    from: { height: `${element.offsetHeight}px`, overflow: 'hidden' },
    to: { height: 0, opacity: 0, overflow: 'hidden' },
  }),
};
