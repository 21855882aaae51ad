import { Logger } from '../base/zqlogger';
import type { EffectOptions } from './effect-options';
import { fadeIn, fadeOut, flipIn, flipOut, slideIn, slideOut, zoomIn, zoomOut } from './effects';
import { collapse, expand } from './resize-effects';
import { ripple } from './ripple';

/** An effect by its name with its options, as themes give them. */
export interface EffectRecord extends EffectOptions {
  effect?: string;
  [option: string]: unknown;
}

/** What listeners get to know about an animation. */
export interface AnimationDetail {
  element: HTMLElement;
  /** What the animation is for, such as "open". */
  action: string;
  /** At the start: for a listener that cancelled the event, to call when its own animation is over. */
  endCallback?: () => void;
}

/** An effect's name or record, several records that run together, or their JSON text. */
export type EffectDescription = string | EffectRecord | EffectRecord[] | null;

interface Widget {
  /** Gives false when a listener cancelled the event. */
  _trigger(type: string, event: Event | null, detail: object): boolean;
}

type Effect = (element: HTMLElement, options: EffectOptions) => Promise<void>;

/** The only effects that a name can reach. */
const EFFECTS = new Map<string, Effect>([
  ['fadeIn', fadeIn],
  ['fadeOut', fadeOut],
  ['expand', expand],
  ['collapse', collapse],
  ['zoomIn', zoomIn],
  ['zoomOut', zoomOut],
  ['slideIn', slideIn],
  ['slideOut', slideOut],
  ['ripple', ripple],
  ['flipIn', flipIn],
  ['flipOut', flipOut],
]);

/**
 * Runs an animation between a start and an end event. A listener that cancels the start event runs an animation
 * of its own and calls the callback that it got.
 * @param component the widget or element on whose behalf the events are raised
 */
export async function startAnimation(
  element: HTMLElement,
  action: string,
  effect?: EffectDescription,
  component?: object | null,
): Promise<void> {
  const target = component ?? element;
  await new Promise<void>((endCallback) => {
    const isTakenOver = !raise(target, 'animateStart', { element, action, endCallback });
    if (!isTakenOver) runEffects(element, effect).finally(endCallback);
  });
  raise(target, 'animateEnd', { element, action });
}

async function runEffects(element: HTMLElement, effect: EffectDescription | undefined): Promise<void> {
  await Promise.all(
    readEffects(effect).map((options) => {
      const run = EFFECTS.get(options.effect ?? '');
      if (!run) Logger.warn('Unknown animation effect: %s', options.effect);
      return run?.(element, options);
    }),
  );
}

function readEffects(effect: EffectDescription | undefined): EffectRecord[] {
  if (!effect) return [];
  if (typeof effect !== 'string') return [effect].flat();
  return /^\s*[[{]/.test(effect) ? readEffects(JSON.parse(effect)) : [{ effect }];
}

function raise(target: object, name: 'animateStart' | 'animateEnd', detail: AnimationDetail): boolean {
  if ('_trigger' in target) return (target as Widget)._trigger(name, null, detail);
  if (!(target instanceof EventTarget)) return true;
  const type = `zq${name[0].toUpperCase()}${name.slice(1)}`;
  return target.dispatchEvent(new CustomEvent(type, { bubbles: true, cancelable: true, detail }));
}
