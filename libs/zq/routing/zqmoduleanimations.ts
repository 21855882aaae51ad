import ko from 'knockout';
import { AnimationUtils, createAnimationHost, type EffectDescription } from 'zqs/zqanimation';
import { registerLegacyNamespaceProp } from 'zqs/zqcore-base';
import { ThemeUtils } from 'zqs/zqthemeutils';
import { CACHE_CLASS, type ModuleAnimation, type ModuleAnimationContext } from './module-region';

/** What an animation notes about the change of views that it runs. */
interface ChangeContext extends ModuleAnimationContext {
  /** The only root element of the old view, where the region is a virtual one. */
  _zqOldRoot?: HTMLElement;
  /** Where the old view stands while it leaves. */
  oldViewHost?: HTMLElement;
}

/** How the theme lets the views of a change come and go. */
export interface ModuleEffect {
  oldView?: EffectDescription;
  newView?: EffectDescription;
}

/** The elements at the top of a region, also those that stand in virtual regions within it. */
function collectRoots(node: Node): HTMLElement[] {
  const roots: HTMLElement[] = [];
  for (
    let child = ko.virtualElements.firstChild(node);
    child;
    child = ko.virtualElements.nextSibling(child)
  ) {
    if (child instanceof Comment) roots.push(...collectRoots(child));
    else if (child instanceof HTMLElement && !child.classList.contains(CACHE_CLASS)) roots.push(child);
  }
  return roots;
}

/** The first view of a region follows none, and a view without one element around it can't be moved as a whole. */
function canAnimate(context: ChangeContext): boolean {
  if (context.isInitial) return false;
  if (context.node instanceof HTMLElement) return true;
  const roots = context.node instanceof Comment ? collectRoots(context.node) : [];
  if (roots.length !== 1) return false;
  context._zqOldRoot = roots[0];
  return true;
}

function getOldView({ node, _zqOldRoot }: ChangeContext): HTMLElement {
  return node instanceof HTMLElement ? node : (_zqOldRoot as HTMLElement);
}

function createOldViewHost(oldView: HTMLElement): HTMLElement {
  return createAnimationHost(oldView, oldView.offsetParent ?? document.body);
}

/** What a view has from the elements around it. */
const INHERITED = ['direction', 'color', 'font', 'letter-spacing', 'text-align', 'white-space'];
/** What an element region gives its view besides. */
const SURROUNDING = [
  'display',
  'flex-flow',
  'grid-template',
  'place-content',
  'place-items',
  'gap',
  'padding',
  'border-width',
  'border-style',
  'border-color',
  'background',
  'overflow',
];

/** Gives an old view in its new place the surroundings that it had, so that only the effect moves it. */
function keepSurroundings(host: HTMLElement, oldView: HTMLElement, region: Node): void {
  host.classList.add('zq-module-leaving');
  const isWholeRegion = oldView === region;
  const around = getComputedStyle(isWholeRegion ? oldView : (oldView.parentElement as Element));
  for (const property of isWholeRegion ? [...INHERITED, ...SURROUNDING] : INHERITED)
    host.style.setProperty(property, around.getPropertyValue(property));
  if (isWholeRegion) return;
  // The host is as large as the old view, whose margins stand outside.
  const { marginTop, marginRight, marginBottom, marginLeft } = getComputedStyle(oldView);
  const inset = [marginTop, marginRight, marginBottom, marginLeft].map(
    (margin) => `${-parseFloat(margin)}px`,
  );
  Object.assign(host.style, {
    display: 'grid',
    position: 'absolute',
    inset: inset.join(' '),
    width: 'auto',
    height: 'auto',
  });
}

/** The theme's effects for the animation of that name. */
function getModuleEffect(name: string): ModuleEffect | null {
  return getThemeEntry('zq-animation-module-effects', name);
}

/** The name of the theme's animation for a way of moving through the application, such as "back". */
function getNavigateMethod(navigationType: string): string | null {
  return getThemeEntry('zq-animation-navigate-methods', navigationType);
}

function getThemeEntry<T>(marker: string, name: string): T | null {
  return ThemeUtils.parseJSONFromFontFamily<Record<string, T>>(marker)?.[name] ?? null;
}

/** Lets the old view leave above the new one, both with the effects that the theme has under the name. */
function makeAnimation(name: string): ModuleAnimation {
  return {
    canAnimate,
    prepareAnimation(context: ChangeContext) {
      const oldView = getOldView(context);
      context.oldViewHost = createOldViewHost(oldView);
      keepSurroundings(context.oldViewHost, oldView, context.node);
      return { oldViewParent: context.oldViewHost };
    },
    async animate({ node, oldViewHost }: ChangeContext) {
      const effect = getModuleEffect(name);
      const newView = collectRoots(node).filter((root) => root.checkVisibility());
      await Promise.all([
        oldViewHost && AnimationUtils.startAnimation(oldViewHost, 'leave', effect?.oldView),
        ...newView.map((root) => AnimationUtils.startAnimation(root, 'enter', effect?.newView)),
      ]);
    },
    cleanUp: ({ oldViewHost }: ChangeContext) => oldViewHost?.parentElement?.remove(),
  };
}

function findNavigateAnimation(navigationType: string): ModuleAnimation | undefined {
  const name = getNavigateMethod(navigationType) as keyof typeof ModuleAnimations;
  const member = Object.hasOwn(ModuleAnimations, name) ? ModuleAnimations[name] : undefined;
  return typeof member === 'object' ? member : undefined;
}

/** The animation that the theme has for a way of moving. Where it has none, views change at once. */
function getNavigateAnimation(navigationType: string): ModuleAnimation {
  return {
    canAnimate(context) {
      const animation = findNavigateAnimation(navigationType);
      return animation !== undefined && (animation.canAnimate?.(context) ?? true);
    },
    prepareAnimation: (context) => findNavigateAnimation(navigationType)?.prepareAnimation(context),
    animate: async (context) => findNavigateAnimation(navigationType)?.animate(context),
    cleanUp: (context) => findNavigateAnimation(navigationType)?.cleanUp?.(context),
  };
}

/** The animations for page regions, by name, and what is needed to write more of them. */
export const ModuleAnimations = {
  moveForward: makeAnimation('moveForward'),
  moveBack: makeAnimation('moveBack'),
  fade: makeAnimation('fade'),
  getNavigateAnimation,
  getModuleEffect,
  getNavigateMethod,
  collectRoots,
  canAnimate,
  getOldView,
  createOldViewHost,
};

registerLegacyNamespaceProp('ModuleAnimations', ModuleAnimations);
