/** Pages that are turned by a finger, or by whatever else. */
import { DomUtils } from 'zqs/zqdomutils';
import { ThemeUtils } from 'zqs/zqthemeutils';
import { TouchGestures } from 'zqs/zqtouchgestures';

/** Pixels that a finger must go to turn the page. Until then the page only gives way a little. */
const TURN_DISTANCE = 40;
const RESISTANCE = 3;
/** From where new content comes in, in pixels. */
const SLIDE_DISTANCE = 24;

/** Lets an element come back to its place from the side, and its content show up on the way where it is new. */
function slideIn(element: HTMLElement, distance: number, isNew: boolean): void {
  const [motion] = ThemeUtils.getCachedCSSVarValues(['--zq-motion-normal']);
  const duration = DomUtils.getCSSTimeUnitAsMillis(motion);
  const frames = { translate: [`${distance}px`, '0'], ...(isNew && { opacity: [0, 1] }) };
  element.animate(frames, { duration, easing: 'cubic-bezier(0.2, 0, 0, 1)' });
}

/** Shows that another page has come, from the side where it was. Nothing has to wait for that. */
export function slidePage(element: HTMLElement, direction: 1 | -1): void {
  const side = DomUtils.getReadingDirection() === 'ltr' ? direction : -direction;
  slideIn(element, side * SLIDE_DISTANCE, true);
}

/** Lets a finger turn the pages of an element. */
export function watchPageSwipes(element: HTMLElement, turnPage: (direction: 1 | -1) => void): TouchGestures {
  return new TouchGestures(element, { pan: 'horizontal' })
    .on(['panstart', 'panmove'], (gesture) => {
      // A browser that took the movement for scrolling would swallow the next tap.
      gesture.preventDefault();
      element.style.translate = `${gesture.deltaX / RESISTANCE}px`;
    })
    .on(['panend', 'pancancel'], ({ type, deltaX }) => {
      element.style.translate = '';
      const isTurned = type === 'panend' && Math.abs(deltaX) >= TURN_DISTANCE;
      if (isTurned) turnPage(deltaX < 0 === (DomUtils.getReadingDirection() === 'ltr') ? 1 : -1);
      else slideIn(element, deltaX / RESISTANCE, false);
    });
}
