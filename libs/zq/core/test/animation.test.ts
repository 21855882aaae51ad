/*
 * Runs the effects on a real element and compares its inline styles during and after them. An
 * effect has set its start styles by the time its call returns, so the tests look at the element
 * between the call and the await of its promise. Without "persist" the element must end with the
 * styles it had before; with "all" it keeps the end state. The later groups cover ripples,
 * expanding and collapsing, the events around startAnimation, and the hero that flies between two
 * elements.
 */
import { beforeEach, describe, expect, it, vi } from 'vitest';
import { AnimationUtils, type EffectDescription } from 'zqs/zqanimation';
import $ from 'zqs/zqjquery';
import { Logger } from 'zqs/zqlogger';
import { setPreference } from '../../test/page';

const {
  startAnimation,
  fadeIn,
  fadeOut,
  slideIn,
  slideOut,
  zoomIn,
  zoomOut,
  expand,
  collapse,
  flipIn,
  ripple,
  animateHero,
} = AnimationUtils;

type WidgetClass = new (options: object, element: HTMLElement) => object;

let element: HTMLElement;

beforeEach(() => {
  // The opacity of 0.9 is neither end of a fade, so a test can tell a style that was given back
  // from one that an effect has left behind.
  document.body.innerHTML = '<div style="width: 200px; height: 100px; opacity: 0.9">text</div>';
  element = document.body.firstElementChild as HTMLElement;
});

/** A transform as the browser writes it. */
function normalize(transform: string): string {
  // Browsers rewrite what is assigned, such as "translate(10px, 0)" to "translate(10px, 0px)".
  // Expected values must take the same way before they are compared.
  const { style } = document.createElement('div');
  style.transform = transform;
  return style.transform;
}

describe('an effect', () => {
  it('shares the element with another one and gives its styles back when both are over', async () => {
    const before = element.style.cssText;
    const slide = slideIn(element, { duration: '20ms' });
    // At 90 s the fade is surely still running when the slide ends. The test finishes it by hand
    // below instead of waiting.
    const fade = fadeIn(element, { duration: '90s' });
    expect(element.style.transition).toMatch(/^transform 20ms.*, opacity 90s/);
    await slide;
    // The first effect to end must leave the transition in place, as the fade still needs it.
    expect(element.style.transition).not.toBe('');
    for (const animation of element.getAnimations()) animation.finish();
    await fade;
    expect(element.style.cssText).toBe(before);
  });

  it('begins at its start state also where the style sheet has a transition', async () => {
    element.insertAdjacentHTML('beforebegin', '<style>div { transition: opacity 1s }</style>');
    // Reading the width makes the browser apply the new style sheet first. From then on a plain
    // change of opacity would take 1 s, so the start state of 0 shows at once only if the effect
    // keeps that transition out.
    void element.offsetWidth;
    const end = fadeIn(element, { duration: '20ms' });
    expect(getComputedStyle(element).opacity).toBe('0');
    await end;
  });

  it('joins another one on the same property', async () => {
    const end = Promise.all([
      slideIn(element, { direction: 'left', duration: '20ms' }),
      zoomIn(element, { duration: '20ms' }),
    ]);
    // Both start states in one matrix: the four zeros are the zoom's scale of 0, and 200 is the
    // slide's offset, the full width of the element.
    expect(getComputedStyle(element).transform).toBe('matrix(0, 0, 0, 0, 200, 0)');
    await end;
    expect(element.style.transform).toBe('');
  });

  it('can leave its end state on the element, without the transition', async () => {
    await fadeOut(element, { duration: '20ms', persist: 'all' });
    expect(element.style.opacity).toBe('0');
    expect(element.style.transition).toBe('');
  });

  // Functions that the effect doesn't own keep their values and places. In the second row
  // translateZ(9px) is replaced where it stands and scale(0) is added at the end; in the third,
  // scale(3) becomes scale(0) between the two rotations, because the order of transform functions
  // matters.
  it.each([
    ['translate(10px, 0)', 'translate(10px, 0) scale(0) translateZ(0)'],
    ['translate(calc(1px + 2%), 0) translateZ(9px)', 'translate(calc(1px + 2%), 0) translateZ(0) scale(0)'],
    ['rotate(1deg) scale(3) rotate(2deg)', 'rotate(1deg) scale(0) rotate(2deg) translateZ(0)'],
  ])('replaces only its own functions in the transform %s', async (before, during) => {
    element.style.transform = before;
    const end = zoomOut(element, { duration: '20ms' });
    expect(element.style.transform).toBe(normalize(during));
    await end;
    expect(element.style.transform).toBe(normalize(before));
  });

  it('ends on an element that is hidden or removed meanwhile', async () => {
    const before = element.style.cssText;
    const whileHidden = fadeIn(element, { duration: '50ms' });
    // A hidden or removed element gets no transitionend event. An effect that waited for that
    // event alone would never resolve, and this test would hang.
    element.hidden = true;
    await whileHidden;
    const whileRemoved = fadeOut(element, { duration: '50ms' });
    element.remove();
    await whileRemoved;
    expect(element.style.cssText).toBe(before);
  });

  it('takes no time where the user wants less motion', async () => {
    await setPreference('prefers-reduced-motion', 'reduce');
    const start = performance.now();
    await fadeIn(element, { duration: '10s' });
    expect(performance.now() - start).toBeLessThan(10_000);
  });

  it.each([
    ['ltr', 'translate(-100%, 0) translateZ(0)'],
    ['rtl', 'translate(100%, 0) translateZ(0)'],
  ])('slides to the start in %s reading', async (direction, transform) => {
    // The start is the left side in "ltr", hence -100%, and the right side in "rtl", hence 100%.
    document.documentElement.dir = direction;
    await slideOut(element, { direction: 'start', duration: '1ms', persist: 'all' });
    expect(element.style.transform).toBe(normalize(transform));
  });

  // The back is half a turn behind the front, in the unit of the given angle: 90deg - 180deg =
  // -90deg, 1turn - 0.5turn = 0.5turn, 400grad - 200grad = 200grad.
  it.each([
    ['90deg', '-90deg'],
    ['1turn', '0.5turn'],
    ['400grad', '200grad'],
  ])('turns the back of a card that is at %s to %s', async (endAngle, backAngle) => {
    element.innerHTML = '<p>front</p><p>back</p>';
    await flipIn(element, { faces: 'children', endAngle, duration: '1ms', persist: 'all' });
    expect((element.lastElementChild as HTMLElement).style.transform).toContain(`rotateY(${backAngle})`);
  });
});

describe('a ripple', () => {
  it('spreads from the middle and goes', async () => {
    element.style.position = 'relative';
    const end = ripple(element, { diameter: '50%', duration: '20ms' });
    const { left, top, width } = (element.lastElementChild as HTMLElement).style;
    // The element is 200 by 100 pixels and the diameter is 50% of the shorter side, so 50px.
    // Centred, that gives left (200 - 50) / 2 = 75 and top (100 - 50) / 2 = 25.
    expect([left, top, width]).toEqual(['75px', '25px', '50px']);
    await end;
    expect(element.children).toHaveLength(0);
  });
});

describe('expanding and collapsing', () => {
  it('opens an element again that a collapse has left closed', async () => {
    // Without the fixed height of the setup the element is as high as its text, and the empty
    // style at the end shows that nothing of either effect is left.
    element.removeAttribute('style');
    const height = element.offsetHeight;
    await collapse(element, { duration: '20ms', persist: 'all' });
    await expect.poll(() => element.offsetHeight).toBe(0);
    await expand(element, { duration: '20ms' });
    expect(element.offsetHeight).toBe(height);
    expect(element.style.cssText).toBe('');
  });

  it.each([
    ['an element', '<p>text</p>'],
    ['a table row', '<table><tr><td>text</td></tr></table>'],
  ])('leaves %s closed that collapses while it still expands', async (_, markup) => {
    document.body.innerHTML = markup;
    const target = document.querySelector('p, tr') as HTMLElement;
    // The expansion would be over after 20 ms, in the middle of the 60 ms collapse. Its clean-up
    // must not open the element that the later call is closing.
    const expanded = expand(target, { duration: '20ms' });
    await collapse(target, { duration: '60ms', persist: 'all' });
    await expanded;
    expect(target.offsetHeight).toBe(0);
  });

  it('closes a table row and opens it again', async () => {
    document.body.innerHTML =
      '<table><tr style="height: 60px"><td style="padding: 9px">a<b>b</b></td><td>c</td></tr></table>';
    const row = document.querySelector('tr') as HTMLTableRowElement;
    await collapse(row, { duration: '20ms', persist: 'all' });
    await expect.poll(() => row.offsetHeight).toBeLessThan(5);
    const end = expand(row, { duration: '20ms' });
    // While the row moves, the content of each cell sits in a div of its own, because a table cell
    // doesn't get lower than its content. Two cells make two divs.
    expect(row.querySelectorAll('td > div')).toHaveLength(2);
    await end;
    // The wrappers are gone and the cells hold their own nodes again. One empty style attribute
    // may stay behind, which the comparison leaves out.
    expect(row.innerHTML.replace(' style=""', '')).toBe('<td style="padding: 9px;">a<b>b</b></td><td>c</td>');
    expect(row.offsetHeight).toBe(60);
  });
});

describe('startAnimation', () => {
  // The same effect in the three accepted forms: a name, an object with options, and a JSON text,
  // here with a list of two effects.
  it.each<EffectDescription>([
    'fadeOut',
    { effect: 'fadeOut', duration: '20ms' },
    '[{"effect":"fadeOut","duration":"20ms"},{"effect":"slideOut","duration":"20ms"}]',
  ])('runs the effect %o between its events', async (effect) => {
    const events: string[] = [];
    const note = (event: Event) => {
      // Noting the opacity inside the events shows their place in the order: 0.9 at the start
      // means that no style has been set yet, and 0.9 at the end that the styles are already back.
      events.push(`${event.type} ${(event as CustomEvent).detail.action} ${element.style.opacity}`);
    };
    // The listeners are on the body, so the events have to bubble. The body outlives each test, so
    // "once" keeps them from hearing the next one.
    document.body.addEventListener('zqAnimateStart', note, { once: true });
    document.body.addEventListener('zqAnimateEnd', note, { once: true });
    const end = startAnimation(element, 'close', effect);
    expect(element.style.opacity).toBe('0');
    await end;
    expect(events).toEqual(['zqAnimateStart close 0.9', 'zqAnimateEnd close 0.9']);
  });

  it('leaves the animation to a listener that cancels the start', async () => {
    let finish!: () => void;
    element.addEventListener('zqAnimateStart', (event) => {
      event.preventDefault();
      // Whoever cancels the start takes over the duty to call endCallback; the promise of
      // startAnimation stays open until then.
      finish = (event as CustomEvent).detail.endCallback;
    });
    const ended = vi.fn();
    const end = startAnimation(element, 'open', 'fadeOut').then(ended);
    // One full task gives an effect that started in spite of the cancelling the time to show
    // itself.
    await new Promise((resolve) => setTimeout(resolve));
    expect(element.style.opacity).toBe('0.9');
    expect(ended).not.toHaveBeenCalled();
    finish();
    await end;
  });

  it('raises the events of a widget through the widget', async () => {
    const Widget = $.widget('test.zqAnimated', { widgetEventPrefix: 'zq' }) as unknown as WidgetClass;
    const widget = new Widget({}, element);
    const actions: string[] = [];
    $(element).on('zqanimatestart zqanimateend', (event, detail) => {
      actions.push(`${event.type} ${detail.action}`);
    });
    // No effect is named here, yet both events must come. The widget factory joins the prefix and
    // the event name in lower case, hence "zqanimatestart".
    await startAnimation(element, 'open', undefined, widget);
    expect(actions).toEqual(['zqanimatestart open', 'zqanimateend open']);
  });

  it('reaches only effects by name', async () => {
    const warn = vi.fn();
    Logger.option('level', Logger.LEVEL_WARN);
    Logger.option('writer', { warn });
    // The first two names are found on objects by inheritance, and the third is a method beside
    // the effects. A bare lookup by name would accept them; instead each one has to give a
    // warning.
    for (const name of ['constructor', '__proto__', 'startAnimation'])
      await startAnimation(element, 'open', name);
    expect(warn).toHaveBeenCalledTimes(3);
  });
});

it('lets a hero fly to another element and cleans up', async () => {
  const target = document.createElement('p');
  target.style.cssText = 'position: absolute; left: 300px; top: 50px; width: 100px; height: 50px; margin: 0';
  document.body.append(target);
  const end = animateHero(element, { toElement: target, duration: '100ms' });
  const host = document.querySelector('.zq-animation-host') as HTMLElement;
  const clone = host.firstElementChild as HTMLElement;
  // The copy has to start exactly over the original, which is hidden meanwhile, so that the change
  // from one to the other can't be seen.
  expect(clone.getBoundingClientRect().toJSON()).toEqual(element.getBoundingClientRect().toJSON());
  expect(element.style.visibility).toBe('hidden');
  expect(clone.getAnimations()).toHaveLength(1);
  await end;
  // The target is 100 by 50 and the element 200 by 100, so the scale is 0.5 both ways. Browsers
  // may write that with one number or two.
  expect(clone.style.transform).toMatch(/scale\(0.5(, 0.5)?\)$/);
  expect(host.isConnected).toBe(false);
  expect(element.style.visibility).toBe('');
});
