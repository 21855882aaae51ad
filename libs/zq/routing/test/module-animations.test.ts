/*
 * Exercises the animated swap of views in a region bound with zqModule. A shared helper shows one
 * module, switches the name to a second one and hands back the rectangle that the old view had
 * before the switch. The tests then look at the host element that holds the leaving view while the
 * animation runs, and at the page once it is ready again. The text of the leaving view is
 * registered by each test, so that has to come before the binding that loads it.
 */
import ko from 'knockout';
import { expect, it, vi } from 'vitest';
import { registerModules, registerTexts } from 'zqs/zqloader';
import { ModuleAnimations } from 'zqs/zqmoduleanimations';
import 'zqs/zqmodule';
import { whenReady } from '../../test/page';

/**
 * The flex alignment, border and padding keep the view away from the region's corner, so a leaving
 * view put at the corner would stand in another place.
 */
const ELEMENT_REGION = `
  <main style="display: flex; justify-content: end; border: 2px solid; padding: 5px" data-bind="zqModule: config"></main>`;
const COMMENT_REGION = '<!-- ko zqModule: config --><!-- /ko -->';
const OLD_VIEW = '<div class="old" style="margin: 4px 8px">old</div>';

const getHost = () => document.querySelector('.zq-animation-host');

registerModules({
  'test/leaving': async () => ({ default: class {} }),
  'test/entering': async () => ({ default: class {} }),
});
registerTexts({ 'test/entering.html': async () => '<p class="new">new</p>' });

/** Shows a module in a region, and lets another one follow it. */
async function changeModule(region: string, oldView: string, navigationType: string): Promise<DOMRect> {
  registerTexts({ 'test/leaving.html': async () => oldView });
  document.body.innerHTML = `<div style="position: relative; margin: 9px; padding: 20px">${region}</div>`;
  const name = ko.observable('test/leaving');
  const animation = ModuleAnimations.getNavigateAnimation(navigationType);
  ko.applyBindings({ config: { name, animation } }, document.body.firstElementChild as Element);
  await whenReady();
  expect(getHost()).toBeNull();
  // Measured before the name changes, because afterwards the old view may already stand in the
  // host or be gone.
  const box = document.querySelector('.old')?.getBoundingClientRect() as DOMRect;
  name('test/entering');
  // Returns once the new view is in the page, without waiting for readiness, so that callers can
  // still see the host during the animation.
  await vi.waitFor(() => expect(document.querySelector('.new')).not.toBeNull());
  return box;
}

// The second row wraps its element in two nested virtual bindings, so the view has several top
// nodes but still one root element to animate.
it.each([
  ['an element', ELEMENT_REGION, OLD_VIEW],
  [
    'a virtual region',
    COMMENT_REGION,
    `<!-- ko if: true --><!-- ko if: true -->${OLD_VIEW}<!-- /ko --><!-- /ko -->`,
  ],
])('lets the old view of %s leave from where it stood', async (_, region, oldView) => {
  let start: DOMRect | undefined;
  document.body.addEventListener(
    'zqAnimateStart',
    () => {
      start = document.querySelector('.old')?.getBoundingClientRect();
    },
    { once: true },
  );
  // The argument of toEqual is evaluated after the await, so the listener has filled start by
  // then.
  expect(await changeModule(region, oldView, 'forward')).toEqual(start);
  expect(getHost()?.textContent).toContain('old');
  await whenReady();
  expect(getHost()).toBeNull();
  expect(document.body.textContent?.trim()).toBe('new');
  expect(document.querySelector<HTMLElement>('.new')?.style.opacity).toBe('');
});

it.each([
  ['a view with two roots', COMMENT_REGION, `${OLD_VIEW}<p>more</p>`, 'forward'],
  ['a navigation type that the theme does not know', ELEMENT_REGION, OLD_VIEW, 'sideways'],
])('does not animate %s', async (_, region, oldView, navigationType) => {
  await changeModule(region, oldView, navigationType);
  expect(getHost()).toBeNull();
  await whenReady();
});

it('never takes a view out of the page that the region keeps', async () => {
  const leave = vi.fn();
  class KeptElement extends HTMLElement {
    /** Components begin anew when they have been away for longer than a move takes. */
    disconnectedCallback(): void {
      // A move inside the page also triggers this callback, but by the time the microtask runs the
      // element is connected again and leave is not called.
      queueMicrotask(() => this.isConnected || leave());
    }
  }
  customElements.define('test-kept-in-page', KeptElement);
  registerTexts({ 'test/leaving.html': async () => '<test-kept-in-page></test-kept-in-page>' });
  const config = ko.observable({ name: 'test/leaving', cacheKey: 'kept' } as object);
  document.body.innerHTML = ELEMENT_REGION;
  ko.applyBindings({ config }, document.body.firstElementChild as Element);
  await whenReady();
  const animation = ModuleAnimations.getNavigateAnimation('forward');
  config({ name: 'test/entering', animation });
  await whenReady();
  config({ name: 'test/leaving', cacheKey: 'kept', animation });
  await whenReady();
  expect(document.querySelector('main > test-kept-in-page')).not.toBeNull();
  expect(leave).not.toHaveBeenCalled();
});
