import type { RefObject } from 'preact';
import { useLayoutEffect, useRef } from 'preact/hooks';
import { DomUtils } from 'zqs/zqdomutils';
import {
  type AnimationConfig,
  type AnimationStates,
  getConfig,
  setEndStyle,
  convertUseAnimationCssPropertiesToWAAPIKeyframe as toKeyframe,
} from './animation-styles';

export {
  type AnimationConfig,
  type AnimationStates,
  type AnimationStyles,
  convertUseAnimationCssPropertiesToRegularCSS,
  convertUseAnimationCssPropertiesToWAAPIKeyframe,
  getConfig,
  setEndStyle,
} from './animation-styles';

export interface AnimationSettings {
  /**
   * What the changes look like: by the new state, or by both, as in "collapsing => expanding". The first state plays
   * too, so that an element can enter.
   */
  animationStates?: AnimationStates;
  /** Hears that a state is reached, at once where nothing is to be seen. Not when the next state comes before. */
  onAnimationEnd?: (detail: { animationState: string }) => void;
}

/** Whether the element has a box, without which the browser can't tell its current styles. */
function isVisible(element: HTMLElement): boolean {
  return element.getClientRects().length > 0;
}

/** Ends a running animation. The element keeps the look of that moment. */
export function stopAnimation(animation: Animation, element: HTMLElement): void {
  if (isVisible(element)) animation.commitStyles();
  animation.cancel();
}

/** Gives the function that stops it. */
function play(element: HTMLElement, config: AnimationConfig, onEnd: () => void): () => void {
  const theme = getComputedStyle(element);
  const keyframes = [config.from, config.to].filter((styles) => styles !== undefined).map(toKeyframe);
  const animation = element.animate(keyframes, {
    // Hardly any time for people who want no motion.
    duration: DomUtils.getCSSTimeUnitAsMillis(theme.getPropertyValue('--zq-motion-normal')),
    easing: config.easing ?? (theme.getPropertyValue('--zq-motion-easing') || 'ease'),
    fill: 'forwards',
  });
  let isRunning = true;
  const finish = () => {
    if (!isRunning) return;
    isRunning = false;
    setEndStyle(element, true, config);
    animation.cancel();
    onEnd();
  };
  // The browser may cancel it, and the change counts all the same.
  animation.finished.then(finish, finish);
  return () => {
    if (!isRunning) return;
    isRunning = false;
    stopAnimation(animation, element);
  };
}

/** Animates the element that gets `nodeRef` whenever its state changes. */
export function useAnimation<E extends HTMLElement = HTMLElement>(
  animationState: string,
  { animationStates = {}, onAnimationEnd }: AnimationSettings,
): { nodeRef: RefObject<E> } {
  const nodeRef = useRef<E>(null);
  const previousState = useRef<string>();
  const listener = useRef(onAnimationEnd);
  listener.current = onAnimationEnd;

  useLayoutEffect(() => {
    const element = nodeRef.current;
    const config = element && getConfig(animationStates, element, animationState, previousState.current);
    previousState.current = animationState;
    const reportEnd = () => listener.current?.({ animationState });
    if (config) return play(element, config, reportEnd);
    reportEnd();
  }, [animationState]);
  return { nodeRef };
}
