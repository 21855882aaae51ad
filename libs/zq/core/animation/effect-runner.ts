import { DomUtils } from '../dom/zqdomutils';
import type { EffectOptions } from './effect-options';

/** Inline styles, by their property names as they stand in style sheets. */
export type Styles = Record<string, string>;

/** An effect puts the element into its start styles, and lets a transition run to its end styles. */
export interface Effect {
  start: Styles;
  end: Styles;
  /** The properties that change smoothly, and that stay when the effect is to persist. */
  animated: string[];
  /** What else must stay then for the end state to look right. */
  lasting?: string[];
}

/** What effects that overlap on an element share. */
interface EffectHost extends HTMLElement {
  /** The inline styles from before the first of them. */
  _zqSavedStyle?: Styles;
  _zqEffectCount?: number;
  /** The effects that started in this task. */
  _zqStartingEffects?: Pick<Effect, 'start' | 'end'>[];
}

/** Milliseconds by which a transition may end late before the effect ends without it. */
const GRACE = 100;

/** Resolves when the effect is over and the element has its own styles back. */
export async function runEffect(element: HTMLElement, effect: Effect, options: EffectOptions): Promise<void> {
  const { start, animated, lasting = [] } = effect;
  const end = { ...effect.end, transition: toTransition(animated, options) };
  const persisting = options.persist === 'all' ? [...animated, ...lasting] : [];
  saveStyles(element, Object.keys({ ...start, ...end }), persisting);
  startTransition(element, { start, end });
  await whenTransitionEnds(element, animated);
  restoreStyles(element);
}

/**
 * Effects that start together begin from the start styles of them all: a transition that is already running on one
 * property, such as the transform, would swallow those of the next.
 */
function startTransition(element: EffectHost, effect: Pick<Effect, 'start' | 'end'>): void {
  if (!element._zqStartingEffects) {
    element._zqStartingEffects = [];
    queueMicrotask(() => delete element._zqStartingEffects);
  }
  const effects = element._zqStartingEffects;
  effects.push(effect);
  // Where nothing else runs, the start styles apply at once, whatever transitions the style sheets have.
  if (effects.length === element._zqEffectCount) element.style.transition = 'none';
  for (const { start } of effects) applyStyles(element, start);
  noticeStyles(element);
  for (const { end } of effects) applyStyles(element, end);
}

/**
 * Makes the page take notice of the element's styles, since a transition starts from those that it knows. The
 * property that is read needs no layout, which keeps this cheap for the many cells of a row.
 */
export function noticeStyles(element: HTMLElement): void {
  void getComputedStyle(element).opacity;
}

function toTransition(properties: string[], { duration, timingFunction, delay }: EffectOptions): string {
  return properties
    .map((property) => [property, duration, timingFunction, delay].filter(Boolean).join(' '))
    .join(', ');
}

function saveStyles(element: EffectHost, properties: string[], persisting: string[]): void {
  element._zqSavedStyle ??= {};
  const saved = element._zqSavedStyle;
  for (const property of properties) saved[property] ??= element.style.getPropertyValue(property);
  // Also when an effect that still runs has saved them: the end state of the latest one stays.
  for (const property of persisting) delete saved[property];
  element._zqEffectCount = (element._zqEffectCount ?? 0) + 1;
}

function restoreStyles(element: EffectHost): void {
  if (element._zqEffectCount && element._zqEffectCount > 1) {
    element._zqEffectCount--;
    return;
  }
  for (const [property, value] of Object.entries(element._zqSavedStyle ?? {})) {
    element.style.setProperty(property, value);
  }
  delete element._zqSavedStyle;
  delete element._zqEffectCount;
}

function applyStyles(element: EffectHost, styles: Styles): void {
  for (const [property, value] of Object.entries(styles)) {
    const current = element.style.getPropertyValue(property);
    element.style.setProperty(property, combine(element, property, current, value));
  }
}

/** Lets effects that run together keep their transitions, and the functions of their transforms. */
function combine(element: EffectHost, property: string, current: string, value: string): string {
  if (property === 'transform') return mergeTransforms(current, value);
  const isComposite = (element._zqEffectCount ?? 0) > 1;
  if (property === 'transition' && isComposite && current && !/^(all|none)/.test(current)) {
    return `${current}, ${value}`;
  }
  return value;
}

/** Puts transform functions in the place of those with the same name, and the others behind them. */
function mergeTransforms(currentText: string, addedText: string): string {
  const current = splitFunctions(currentText);
  const added = splitFunctions(addedText);
  const merged = current.map((old) => added.find(({ name }) => name === old.name) ?? old);
  const appended = added.filter(({ name }) => !current.some((old) => old.name === name));
  return [...merged, ...appended].map(({ text }) => text).join(' ');
}

function splitFunctions(transform: string): { name: string; text: string }[] {
  // The arguments may hold one level of functions more, such as calc().
  const functions = transform.matchAll(/([\w-]+)\((?:[^()]|\([^()]*\))*\)/g);
  return Array.from(functions, ([text, name]) => ({ name, text }));
}

function whenTransitionEnds(element: HTMLElement, properties: string[]): Promise<void> {
  return new Promise((resolve) => {
    const end = () => {
      clearTimeout(timer);
      element.removeEventListener('transitionend', handleEnd);
      resolve();
    };
    const handleEnd = ({ target, propertyName }: TransitionEvent) => {
      if (target === element && properties.includes(propertyName)) end();
    };
    element.addEventListener('transitionend', handleEnd);
    // Hidden and removed elements have no transitions, and neither has a style that stays the same.
    const timer = setTimeout(end, getEffectTime(element) + GRACE);
  });
}

/** Milliseconds until the longest animation or transition of the element is over. */
function getEffectTime(element: HTMLElement): number {
  const style = getComputedStyle(element);
  return Math.max(
    getLongestTime(style.animationName, style.animationDelay, style.animationDuration),
    getLongestTime(style.transitionProperty, style.transitionDelay, style.transitionDuration),
  );
}

function getLongestTime(names: string, delays: string, durations: string): number {
  const [delayTimes, durationTimes] = [delays, durations].map((list) =>
    list.split(',').map((time) => DomUtils.getCSSTimeUnitAsMillis(time.trim())),
  );
  const times = names
    .split(',')
    .map((_, i) => delayTimes[i % delayTimes.length] + durationTimes[i % durationTimes.length]);
  return Math.max(...times);
}
