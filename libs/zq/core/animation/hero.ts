import { BINDING_PROVIDER_ATTR } from '../dom/zqattributes';
import { DomUtils } from '../dom/zqdomutils';
import { createAnimationHost } from './animation-host';
import { type EffectOptions, mergeOptions } from './effect-options';
import { noticeStyles } from './effect-runner';

/** The way of the clone from one element to the other, in pixels and as factors of its size. */
export interface HeroContext extends EffectOptions {
  clonedElement: HTMLElement;
  translateX: number;
  translateY: number;
  scaleX: number;
  scaleY: number;
}

export interface HeroOptions extends EffectOptions {
  /** Where the element seems to go. */
  toElement: HTMLElement;
  /** Moves the clone in place of the default animation. */
  animateClonedElement?(context: HeroContext): Promise<unknown>;
}

/** Lets an element seem to fly to another one and take its size, by way of a clone above the page. */
export async function animateHero(element: HTMLElement, options: HeroOptions): Promise<void> {
  const {
    toElement,
    animateClonedElement = _defaultHeroAnimateClonedElement,
    ...timing
  } = mergeOptions('animateHero', options);
  const from = element.getBoundingClientRect();
  const to = toElement.getBoundingClientRect();
  const host = _createHeroParent();
  const clonedElement = cloneInto(host, element, from);
  const visibilities = [element, toElement].map(({ style }) => style.visibility);

  element.style.visibility = toElement.style.visibility = 'hidden';
  try {
    await animateClonedElement({
      ...timing,
      clonedElement,
      translateX: to.left - from.left,
      translateY: to.top - from.top,
      scaleX: to.width / from.width,
      scaleY: to.height / from.height,
    });
  } finally {
    [element.style.visibility, toElement.style.visibility] = visibilities;
    host.parentElement?.remove();
  }
}

/** Makes the parent of the clone, above everything in the page. */
export function _createHeroParent(): HTMLElement {
  const host = createAnimationHost(document.body, document.body);
  // The way may lead past the end of a short page.
  Object.assign((host.parentElement as HTMLElement).style, { zIndex: '2000', overflow: 'visible' });
  return host;
}

function cloneInto(
  host: HTMLElement,
  element: HTMLElement,
  { left, top, width, height }: DOMRect,
): HTMLElement {
  const origin = host.getBoundingClientRect();
  const clone = element.cloneNode(true) as HTMLElement;
  clone.removeAttribute('id');
  // Nobody applies bindings here, so toolkit elements in the clone must not wait for them.
  clone.setAttribute(BINDING_PROVIDER_ATTR, 'none');
  Object.assign(clone.style, {
    position: 'absolute',
    left: `${left - origin.left}px`,
    top: `${top - origin.top}px`,
    width: `${width}px`,
    height: `${height}px`,
    margin: '0',
  });
  host.append(clone);
  return clone;
}

export function _defaultHeroAnimateClonedElement(context: HeroContext): Promise<void> {
  const { clonedElement, delay, duration, timingFunction, translateX, translateY, scaleX, scaleY } = context;
  const { style } = clonedElement;
  style.transformOrigin = 'left top';
  style.transform = 'translate(0, 0) scale(1, 1)';
  noticeStyles(clonedElement);
  // Not in the next frame: on a busy page the time would be over by then.
  style.transitionDelay = delay ?? '';
  style.transitionDuration = duration ?? '';
  style.transitionTimingFunction = timingFunction ?? '';
  style.transitionProperty = 'transform';
  // The scale comes second, so that it doesn't change the distance.
  const scale = `scale(${scaleX.toFixed(2)},${scaleY.toFixed(2)})`;
  style.transform = `translate(${translateX}px,${translateY}px) ${scale}`;
  const time = DomUtils.getCSSTimeUnitAsMillis(delay) + DomUtils.getCSSTimeUnitAsMillis(duration);
  return new Promise((resolve) => setTimeout(resolve, time));
}
