/*
 * Checks how animation styles are converted and how a component moves between named animation
 * states. The conversions are called directly. For the states, a helper mounts a panel and hands
 * back a function that changes its state, along with the panel and a spy for the end callback. The
 * tests then take the running animation from the element and finish or cancel it by hand, and wait
 * for the callback or the final style.
 */
import { render } from 'preact';
import { expect, it, vi } from 'vitest';
import {
  type AnimationStates,
  convertUseAnimationCssPropertiesToRegularCSS,
  convertUseAnimationCssPropertiesToWAAPIKeyframe,
  useAnimation,
} from '../motion/use-animation';

it('appends the parts of a transform to the whole one', () => {
  const styles = { transform: 'rotate(5deg)', translateX: 10, scaleY: 2, opacity: 1 };
  expect(convertUseAnimationCssPropertiesToRegularCSS(styles)).toEqual({
    transform: 'rotate(5deg) translateX(10px) scaleY(2)',
    opacity: 1,
  });
  // In a keyframe `offset` means the position in time, so the CSS property of that name has to be
  // called cssOffset.
  expect(convertUseAnimationCssPropertiesToWAAPIKeyframe({ offset: '3px' })).toEqual({ cssOffset: '3px' });
});

function showPanel(animationStates: AnimationStates) {
  const host = document.createElement('div');
  // The panel inherits this. An animation that takes its duration from it cannot end by itself
  // during a test.
  host.style.setProperty('--zq-motion-normal', '1000s');
  document.body.append(host);
  const onAnimationEnd = vi.fn();
  function Panel({ state }: { state: string }) {
    const { nodeRef } = useAnimation<HTMLDivElement>(state, { animationStates, onAnimationEnd });
    return <div ref={nodeRef}>panel</div>;
  }
  const show = (state: string) => render(<Panel state={state} />, host);
  // No test describes "closed", so it serves as a neutral start; whatever this first render
  // reports is cleared.
  show('closed');
  onAnimationEnd.mockClear();
  return { show, onAnimationEnd, panel: host.firstElementChild as HTMLElement };
}
const HALF = { opacity: '0.5' };

it('leaves the end styles on the element and then reports the state', async () => {
  const { show, onAnimationEnd, panel } = showPanel({
    opening: { to: HALF, end: { maxHeight: 'none' } },
    'opening => closing': { to: { opacity: 0 } },
    closing: { to: { opacity: 1 } },
  });
  show('opening');
  expect(onAnimationEnd).not.toHaveBeenCalled();
  panel.getAnimations()[0].finish();
  await vi.waitFor(() =>
    expect(onAnimationEnd).toHaveBeenCalledExactlyOnceWith({ animationState: 'opening' }),
  );
  expect(panel.style).toMatchObject({ opacity: '0.5', maxHeight: 'none' });
  // Two entries fit this change. An opacity of 0 shows that the one naming both states is
  // preferred, as plain "closing" would end at 1.
  show('closing');
  panel.getAnimations()[0].finish();
  await vi.waitFor(() => expect(panel.style.opacity).toBe('0'));
});

it('reports states that show nothing, and animations that somebody cancels, but none that is overtaken', async () => {
  const { show, onAnimationEnd, panel } = showPanel({
    opening: { to: HALF },
    closing: { to: HALF },
    gone: {},
  });
  show('opening');
  // Overtakes "opening" before it can end; the single call expected below shows that it goes
  // unreported.
  show('closing');
  panel.getAnimations()[0].cancel();
  await vi.waitFor(() =>
    expect(onAnimationEnd).toHaveBeenCalledExactlyOnceWith({ animationState: 'closing' }),
  );
  show('gone');
  // There is no waiting here: a state without styles is reported by the time the render returns.
  expect(onAnimationEnd).toHaveBeenLastCalledWith({ animationState: 'gone' });
});
