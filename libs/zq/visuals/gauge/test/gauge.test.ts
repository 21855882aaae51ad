/*
 * Draws gauges into a real page and checks what can be seen and heard of them: texts, shapes, tips
 * and events. Most tests go through `draw`, which renders once and returns helpers that render
 * again, press keys and read the reported changes. Each gauge has its own host and its own list of
 * events, so tests that count events first empty the list or read it through `getChanges`, which
 * empties it.
 */
import { beforeEach, describe, expect, it, test, vi } from 'vitest';
import { IntlNumberConverter } from 'zqs/zqconverter-number';
import { Container, Context, type FiredEvent, Rectangle } from 'zqs/zqlumo-toolkit';
import { LumoStatusMeterGaugeRenderer } from '../status-meter/status-meter-drawing';
import { LedGauge, RatingGauge, StatusMeterGauge } from '../zqgauge-toolkit';

const TRANSLATIONS = { labelAndValue: '{0}: {1}', labelNoData: 'Nothing', labelInvalidData: 'Nonsense' };

type GaugeClass = typeof LedGauge | typeof RatingGauge | typeof StatusMeterGauge;

/**
 * The host lies in the corner of the page, so coordinates in the page are also those in the gauge.
 * The first rendering is done before this returns.
 */
function draw<G extends GaugeClass>(Gauge: G, options: object, direction: 'ltr' | 'rtl' = 'ltr') {
  const host = document.createElement('div');
  host.style.cssText = 'position: absolute; left: 0; top: 0; width: 100px; height: 20px';
  document.body.append(host);
  const context = new Context(host);
  context.setReadingDirection(direction);
  const events: FiredEvent[] = [];
  const gauge = new Gauge(context, (event) => events.push(event)) as InstanceType<G>;
  context.getStage().addChild(gauge);
  // Each call starts from the first options again, and `more` holds for that call only: after
  // `render({ value: 8 })`, `render({})` passes the original value. Translations among the options
  // replace the common ones as a whole.
  const render = (more: object, width = 100, height = 20) =>
    gauge.render({ translations: TRANSLATIONS, ...options, ...more }, width, height);
  render({});
  // Takes all events out of the list, also those of other types, so a second call tells only what
  // happened since the first.
  const getChanges = () =>
    events
      .splice(0)
      .filter(({ type }) => type === 'valueChange')
      .map((event) => event as FiredEvent & { oldValue: number; newValue: number; complete: boolean })
      .map(({ oldValue, newValue, complete }) => [oldValue, newValue, complete]);
  const press = ([key, keyCode]: Key) =>
    host.dispatchEvent(new KeyboardEvent('keydown', { key, keyCode, bubbles: true }));
  return { host, gauge, events, render, getChanges, press };
}

type Key = readonly [key: string, keyCode: number];

const UP: Key = ['ArrowUp', 38];
const LEFT: Key = ['ArrowLeft', 37];
const ENTER: Key = ['Enter', 13];
const TAB: Key = ['Tab', 9];

/**
 * One entry for each text element, so a label broken over two lines gives two.
 */
const getTexts = (host: Element) => [...host.querySelectorAll('text')].map(({ textContent }) => textContent);

describe('a drawing', () => {
  it('takes the place of the one before, and leaves nothing of it', () => {
    const { host, render, gauge } = draw(RatingGauge, { value: 3, readOnly: false });
    const { length } = host.querySelectorAll('*');
    for (let i = 0; i < 3; i++) render({});
    expect(host.querySelectorAll('*')).toHaveLength(length);
    // With shapes 20 pixels wide, 70 sets the value to 4 and 50 sets it back to 3. Both changes
    // draw anew, and neither may leave elements behind.
    gauge.__processValueChangeEnd(70, 5);
    gauge.__processValueChangeEnd(50, 5);
    expect(host.querySelectorAll('*')).toHaveLength(length);
  });

  // With a maximum of 0 there is no range, and `emptyText` doesn't help: it replaces only the
  // words for a missing value.
  test.each([
    ['no value', { value: null }, 'Nothing'],
    ['no value, in the words of the application', { value: null, emptyText: 'Off' }, 'Off'],
    ['no range', { value: 3, max: 0, emptyText: 'Off' }, 'Nonsense'],
  ])('says that there is %s, and that it is ready', (_, options, text) => {
    for (const Gauge of [LedGauge, RatingGauge, StatusMeterGauge]) {
      const { host, events } = draw(Gauge, { orientation: 'horizontal', ...options });
      expect(getTexts(host)).toEqual([text]);
      expect(events.map(({ type }) => type)).toEqual(['ready']);
    }
  });

  it('moves to other values, also to none, and then is ready', async () => {
    const options = { value: 20, animationOnDataChange: 'auto', animationDuration: 20, svgClassName: 'bar' };
    const { host, events, render } = draw(StatusMeterGauge, options);
    const outline = host.querySelector('.bar')?.getAttribute('d');
    // Forgets the event of the first drawing, so that what follows belongs to the animation.
    events.length = 0;
    render({ value: 80 });
    // The animation starts from the old value, so right after rendering the bar has its old
    // outline and nothing is ready yet.
    expect(host.querySelector('.bar')?.getAttribute('d')).toBe(outline);
    expect(events).toEqual([]);
    // Comes while the bar is still on its way to 80. The gauge has to give up that movement, drop
    // the bar and report that it is ready.
    render({ value: null });
    await vi.waitFor(() => expect(events).toHaveLength(1));
    expect(host.querySelector('.bar')).toBeNull();
  });
});

it.each([LedGauge, StatusMeterGauge])(
  'shows values that come faster than it can be animated: %o',
  (Gauge) => {
    // Only the clocks of animations are replaced, so the test decides how far a fade has come.
    vi.useFakeTimers({ toFake: ['performance', 'requestAnimationFrame', 'cancelAnimationFrame'] });
    const options = { animationOnDataChange: 'alphaFade', animationDuration: 500, max: 100 };
    const { gauge, render } = draw(Gauge, { ...options, value: 0 });
    // A value comes every 300 ms while a fade takes 500 ms, so each one interrupts the fade before
    // it. The first two are still moving after their 300 ms; from the third on, values are shown
    // at once.
    const isMoving = [10, 20, 30, 40].map((value) => {
      render({ value });
      const drawings = Array.from({ length: gauge.getNumChildren() }, (_, i) => gauge.getChildAt(i));
      // Right after each new value, at least one drawing is fully opaque, so the gauge never fades
      // away under quick changes.
      expect(drawings.some((drawing) => drawing instanceof Container && drawing.getAlpha() === 1)).toBe(true);
      vi.advanceTimersByTime(300);
      return gauge.Animation !== null;
    });
    vi.useRealTimers();
    expect(isMoving).toEqual([true, true, false, false]);
  },
);

describe('texts', () => {
  const thresholds = [{ max: 50, shortDesc: '' }, { shortDesc: 'High' }];
  const THOUSANDS = { labelScalingSuffixThousand: 'K' };
  const SUFFIXES = {
    ...TRANSLATIONS,
    ...THOUSANDS,
    labelScalingSuffixMillion: 'M',
    labelScalingSuffixBillion: 'B',
  };

  // The scale follows the range, not the value: with a maximum of 10,000, 500 becomes 0.50K. But 7
  // would be rounded to 0.01K, so it stays 7 unless the application asks for thousands.
  // Percentages aren't cut at the maximum: 250 of 200 is 125%.
  test.each([
    [{ value: 12.3 }, '12'],
    [{ value: 7, max: 10_000, translations: THOUSANDS }, '7'],
    [{ value: 500, max: 10_000, translations: THOUSANDS }, '0.50K'],
    [{ value: 7342, max: 10_000, translations: THOUSANDS }, '7.34K'],
    [{ value: 7, max: 10_000, translations: THOUSANDS, metricLabel: { scaling: 'thousand' } }, '0.01K'],
    [{ value: 50, max: 200, metricLabel: { textType: 'percent' } }, '25%'],
    [{ value: 250, max: 200, metricLabel: { textType: 'percent' } }, '125%'],
    [{ value: 3, metricLabel: { text: 'Done' } }, 'Done'],
    [{ value: 3, label: { text: 'Load' } }, 'Load: 3'],
    [{ value: 3, label: { text: 'Load' }, shortDesc: 'Idle' }, 'Idle'],
    [{ value: 3, shortDesc: 'Idle', thresholds }, ''],
    [{ value: 70, shortDesc: 'Idle', thresholds }, 'High'],
  ])('of %o say %s in the tip', (options, tip) => {
    const { gauge } = draw(StatusMeterGauge, options);
    expect(gauge.__getLogicalObject().getTooltip?.(null, 0, 0)).toBe(tip);
  });

  // The same number is shortened only where room is scarce: 247M in a ring of 80 pixels, all
  // digits in one of 300. A chosen scale is kept even if a larger one would be shorter.
  test.each([
    ['in a ring', StatusMeterGauge, { orientation: 'circular' }, 80, 80, '247M'],
    ['in a large ring', StatusMeterGauge, { orientation: 'circular' }, 300, 300, '246,913,400'],
    ['beside a bar', StatusMeterGauge, { orientation: 'horizontal' }, 120, 20, '247M'],
    ['on a column', StatusMeterGauge, { orientation: 'vertical', position: 'center' }, 40, 100, '247M'],
    ['behind a name', StatusMeterGauge, { text: 'Load', position: 'withLabel' }, 70, 20, 'Load: 247M'],
    ['in an LED', LedGauge, { rendered: 'on' }, 60, 60, '247M'],
    ['in a chosen scale', LedGauge, { rendered: 'on', scaling: 'thousand' }, 60, 60, '246,913K'],
  ])('tell of a large number on one line: %s', (_, Gauge, given, width, height, text) => {
    // The rows mix options of different places: `text` belongs to the label, `orientation` to the
    // gauge, and the rest to the metric label.
    const { text: name, orientation, ...metricLabel } = given as Record<string, string>;
    const options = { value: 246_913_400, max: 2e9, orientation, label: { text: name }, metricLabel };
    const { host, render, gauge } = draw(Gauge, { ...options, translations: SUFFIXES });
    render({}, width, height);
    // Equal texts count once, so a label may be drawn in several copies. A break between words
    // would lose the space, as in 'Load:247M', and fail.
    expect([...new Set(getTexts(host))].join('')).toBe(text);
    // Automation gets the number without the shortening to millions, whatever is drawn.
    expect(gauge.getAutomation().getMetricLabel()).toMatch(/^246,913/);
  });

  // The size of the text must not depend on the digits of the moment, or it would jump as the
  // value changes.
  it('keep their size whatever the value is', () => {
    const options = { max: 2e9, orientation: 'circular', translations: SUFFIXES };
    const { host, render } = draw(StatusMeterGauge, options);
    const sizes = [12, 15_000, 1_200_000, 246_913_400].map((value) => {
      render({ value }, 50, 50);
      return host.querySelector('text')?.getAttribute('font-size');
    });
    expect(sizes).toEqual(Array(4).fill(sizes[0]));
  });

  // The suffix begins with a space, which gives the label a place to break: '1.23' above
  // 'million'.
  it('are short with a long word for millions, too', () => {
    const translations = { ...TRANSLATIONS, labelScalingSuffixMillion: ' million' };
    const { host, render } = draw(LedGauge, {
      value: 1_234_567,
      max: 2e9,
      metricLabel: { rendered: 'on' },
      translations,
    });
    render({}, 50, 50);
    expect(getTexts(host)).toEqual(['1.23', 'million']);
  });

  // For example, 123,456 seconds are 34 hours, 17 minutes and 36 seconds. The parts aren't padded
  // with zeros.
  const toTime = (seconds: number) =>
    [seconds / 3600, (seconds / 60) % 60, seconds % 60].map((part) => Math.trunc(part)).join(':');

  // A time or a number with its unit stays whole, while amounts of money are shortened and get the
  // suffix at their end, even after the currency: 123,456 becomes 123 CHFK.
  it.each([
    ['34:17:36', { format: toTime }],
    ['123,456kg', new IntlNumberConverter({ pattern: '#,##0 kg' })],
    ['$123K', new IntlNumberConverter({ style: 'currency', currency: 'USD', maximumFractionDigits: 0 })],
    ['123CHFK', new IntlNumberConverter({ style: 'currency', currency: 'CHF', pattern: '#,##0 ¤' })],
  ])('are short only where a converter leaves room for the suffix: %s', (text, converter) => {
    const metricLabel = { rendered: 'on', converter };
    const { host, render } = draw(LedGauge, {
      value: 123_456,
      max: 1e6,
      metricLabel,
      translations: SUFFIXES,
    });
    render({}, 45, 45);
    // Spaces and line breaks don't matter here, only whether the number was shortened.
    expect(getTexts(host).join('').replace(/\s/g, '')).toBe(text);
  });

  it('break between words rather than to be short', () => {
    const metricLabel = { rendered: 'on', converter: { format: (value: number) => `${value} pieces made` } };
    const { host, render } = draw(LedGauge, { value: 1500, max: 1e7, metricLabel });
    render({}, 90, 90);
    expect(getTexts(host).join(' ')).toBe('1500 pieces made');
  });

  // Tries each whole width, since a label that finds no room at a single width would otherwise go
  // unnoticed. The message names the width that failed.
  it('are there beside bars of any width', () => {
    const { host, render } = draw(StatusMeterGauge, { value: 432, max: 1000 });
    for (let width = 100; width < 200; width++) {
      render({}, width, 32);
      expect(getTexts(host), `${width} pixels`).toHaveLength(1);
    }
  });

  // 'withLabel' needs a label to join. Without one, the number goes beside the bar as with 'auto'.
  it('stand beside the bar unless they have another place', () => {
    const isOutside = (position: string, text?: string) => {
      const { gauge } = draw(StatusMeterGauge, { value: 3, metricLabel: { position }, label: { text } });
      return LumoStatusMeterGaugeRenderer._hasMetricLabelOutsidePlotArea(gauge.getOptions());
    };
    expect(isOutside('auto')).toBe(true);
    expect(isOutside('withLabel')).toBe(true);
    expect(isOutside('withLabel', 'Load')).toBe(false);
    expect(isOutside('center')).toBe(false);
  });
});

describe('an LED', () => {
  it('turns in its place, and only by quarters', () => {
    // Gives the middle of the shape and, as 1 or 0, whether it is wider than tall. The rectangle
    // is measured after transformations, so a turn around any other point would move the middle.
    const getPlace = (rotation: number) => {
      const { host } = draw(LedGauge, { type: 'arrow', value: 1, rotation });
      const { x, y, width, height } = host.querySelector('path')!.getBoundingClientRect();
      return [x + width / 2, y + height / 2, width > height].map((part) => Math.round(Number(part)));
    };
    expect(getPlace(90)).toEqual(getPlace(0));
    // 45 is no multiple of 90 and counts as no rotation.
    expect(getPlace(45)).toEqual(getPlace(0));
  });

  it('has no size below nothing where it has no room', () => {
    const { host, render } = draw(LedGauge, { type: 'circle', value: 1 });
    render({}, 0, 0);
    // SVG allows no negative radius, so the size has to end at 0.
    expect(host.querySelector('circle')?.getAttribute('r')).toBe('0');
  });

  it('prefers its older name, can’t be edited, and leaves the options as they were', () => {
    // The limits stand in descending order, so sorting them in place would show in the comparison
    // with the copy.
    const thresholds = [{ max: 9 }, { max: 3 }];
    const options = { value: 1, title: 'A', label: { text: 'B' }, thresholds, readOnly: false };
    const copy = structuredClone(options);
    const { gauge, getChanges, press } = draw(LedGauge, options);
    expect(gauge.getOptions().label.text).toBe('A');
    press(UP);
    expect(getChanges()).toEqual([]);
    expect(options).toEqual(copy);
  });
});

describe('a rating', () => {
  // Five shapes share 100 pixels, 20 for each. 9 is less than half of the first and gives 0, 10
  // gives 1, and 41 has just entered the third and gives 3. Places outside are cut to the range,
  // and from right to left the count starts at the right edge.
  test.each([
    ['ltr', {}, [9, 10, 41, 500], [0, 1, 3, 5]],
    ['rtl', {}, [100, 0], [0, 5]],
    ['ltr', { step: 0.5 }, [45, 55], [2.5, 3]],
    ['ltr', { min: 1 }, [0], [1]],
  ] as const)('read %s with %o gives what is pointed at', (direction, options, places, values) => {
    const { gauge } = draw(RatingGauge, { value: 0, ...options }, direction);
    expect(places.map((x) => gauge.GetValueAt(x, 5))).toEqual(values);
  });

  // Pixels count downwards but values upwards: 99 is one pixel above the bottom and gives 0.
  it('grows upwards in a column', () => {
    const { gauge, render } = draw(RatingGauge, { value: 0, orientation: 'vertical' });
    render({}, 20, 100);
    expect([99, 0].map((y) => gauge.GetValueAt(5, y))).toEqual([0, 5]);
  });

  // No move comes before the end of this click, so the end itself has to report the new value
  // first and then its completion. Both events carry the value from before the click.
  it('reports a click as a change that is complete', () => {
    const { gauge, getChanges } = draw(RatingGauge, { value: 2, readOnly: false });
    gauge.__processValueChangeEnd(70, 5);
    expect(getChanges()).toEqual([
      [2, 4, false],
      [2, 4, true],
    ]);
    expect(gauge.getOptions().changed).toBe(true);
  });

  // 3 is above the first limit, so the description of the second threshold goes before that of the
  // gauge.
  it('says what the value means, or else what it is for', () => {
    const thresholds = [{ max: 2, shortDesc: '' }, { shortDesc: 'Good' }];
    const { gauge, render } = draw(RatingGauge, { value: 1, thresholds, shortDesc: 'Quality' });
    const getTip = () => gauge.__getLogicalObject().getDatatip?.(null, 0, 0);
    expect(getTip()).toBe('Quality');
    render({ value: 3 });
    expect(getTip()).toBe('Good');
  });

  it('leaves its colours to the theme while it is disabled', () => {
    const selectedState = { svgClassName: 'own', svgStyle: { fill: 'red' } };
    const { host } = draw(RatingGauge, { value: 1, disabled: true, selectedState });
    const shape = host.querySelector('.zq-rating-gauge-selected-disabled');
    // Neither class nor style of the application is applied. This also fails if no shape has the
    // class of the theme, as the result is then undefined and not null.
    expect(shape?.getAttribute('style')).toBeNull();
    expect(host.querySelector('.own')).toBeNull();
  });
});

describe('keys', () => {
  it('change the value, and Enter says once that it is the right one', () => {
    const { getChanges, press } = draw(StatusMeterGauge, { value: 3, step: 1, readOnly: false });
    // Nothing has changed yet, so this Enter reports nothing.
    press(ENTER);
    // The completed change spans both steps, from 3 to 5, and the second Enter finds nothing left
    // to confirm.
    for (const key of [UP, UP, ENTER, ENTER]) press(key);
    expect(getChanges()).toEqual([
      [3, 4, false],
      [4, 5, false],
      [3, 5, true],
    ]);
  });

  // From right to left, larger values are on the left, so the left arrow raises the value.
  it('follow the reading direction', () => {
    const { getChanges, press } = draw(StatusMeterGauge, { value: 3, step: 1, readOnly: false }, 'rtl');
    press(LEFT);
    expect(getChanges()).toEqual([[3, 4, false]]);
  });

  // The first step counts from the minimum, 10 + 1, while the old value is reported as undefined.
  it('begin at the lowest value where there is none', () => {
    const { getChanges, press } = draw(StatusMeterGauge, { min: 10, step: 1, readOnly: false });
    press(UP);
    expect(getChanges()).toEqual([[undefined, 11, false]]);
  });

  it('do nothing to what can only be read', () => {
    // Without `readOnly: false` a status meter can't be changed.
    const { getChanges, press } = draw(StatusMeterGauge, { value: 3 });
    for (const key of [UP, ENTER]) press(key);
    expect(getChanges()).toEqual([]);
  });

  it('keep the value while the gauge is drawn anew, until the application sets another', () => {
    const { gauge, render, getChanges, press } = draw(StatusMeterGauge, {
      value: 3,
      step: 1,
      readOnly: false,
    });
    press(UP);
    // Passes the value 3 again, as before the key. An unchanged value from the application doesn't
    // undo what the user has set; only a different one, like 8 below, replaces it.
    render({ label: { text: 'Load' } });
    expect(gauge.getOptions().value).toBe(4);
    render({ value: 8 });
    expect(gauge.getOptions().value).toBe(8);
    // Leaving the gauge would complete an open change, but the 8 of the application has ended it,
    // so no complete event follows.
    press(TAB);
    expect(getChanges()).toEqual([[3, 4, false]]);
  });
});

describe('a circle', () => {
  let gauge: StatusMeterGauge;

  // The arc runs from the left over the top to the right. Each test gets a new gauge, since
  // dragging changes its value.
  beforeEach(() => {
    const { render, gauge: drawn } = draw(StatusMeterGauge, {
      value: 10,
      orientation: 'circular',
      startAngle: 180,
      angleExtent: 180,
      readOnly: false,
    });
    render({}, 202, 102);
    gauge = drawn;
  });

  it('has its values around its middle', () => {
    // One pixel is left free on each side. The remaining 200 by 100 hold the upper half of a
    // circle whose box is 200 by 200, with its middle at 101, 101.
    expect(gauge.plotBounds).toEqual(new Rectangle(1, 1, 200, 200));
    expect([gauge.GetValueAt(1, 101), gauge.GetValueAt(101, 1)]).toEqual([0, 50]);
  });

  // The first point is on the arc, at about 86. The other two are in the open lower half, first
  // near the end and then near the start. The value must stay at 100 and not jump to 0 at the last
  // one.
  it('stays at its end when it is dragged beyond', () => {
    gauge.__startValueChange();
    for (const [x, y] of [
      [190, 60],
      [190, 130],
      [10, 130],
    ]) {
      gauge.__processValueChangeMove(x, y);
    }
    expect(gauge.getOptions().value).toBe(100);
  });
});
