/*
 * Draws spark charts, some directly through the toolkit and one as an element in the page, and
 * checks their inner chart. The inner chart shows how much width is left beside the markers and
 * how high the bars become. The last test follows the title of the element into the tip and the
 * label for screen readers.
 */
import { describe, expect, it, test } from 'vitest';
import { userEvent } from 'vitest/browser';
import 'zqs/zqbindings';
import { Context } from 'zqs/zqlumo-toolkit';
import 'zqs/zqsparkchart';
import { bind } from '../../../test/page';
import { SparkChart, type SparkOptions } from '../zqchart-toolkit';

function draw(options: Partial<SparkOptions>, width = 100): SparkChart {
  const host = document.createElement('div');
  document.body.append(host);
  const context = new Context(host);
  const chart = new SparkChart(context);
  context.getStage().addChild(chart);
  chart.render(options, width, 20);
  return chart;
}

describe('a spark chart', () => {
  // A marker of size 8 reaches half its size beyond the first and the last point, so lines that
  // show any marker lose 8 of their 100. Bars lose nothing, even with a highlighted one.
  test.each<[string, number, Partial<SparkOptions>]>([
    ['a plain line', 100, { items: [1, 2] }],
    ['a line of points', 92, { items: [1, 2], lineType: 'none' }],
    ['a line with a mark', 92, { items: [1, 2], highColor: 'red' }],
    ['a line with a marker', 92, { items: [1, { value: 2, markerDisplayed: 'on' }] }],
    ['bars with a mark', 100, { items: [1, 2], type: 'bar', highColor: 'red' }],
  ])('leaves room for markers: %s', (_, width, options) => {
    expect(
      draw({ ...options, markerSize: 8 })
        .__getChart()
        .getWidth(),
    ).toBe(width);
  });

  it('draws nothing where there is less room than a marker needs', () => {
    // 5 - 8 would be negative, so the width has to stop at 0.
    expect(
      draw({ items: [1], lineType: 'none', markerSize: 8 }, 5)
        .__getChart()
        .getWidth(),
    ).toBe(0);
  });

  // If the axis began at the least value, the bar for 4 would have no height. The same holds
  // upside down for -4.
  it.each([
    [4, 9, 5],
    [-4, -9, -5],
  ])('shows the least of %i, %i and %i too', (...items) => {
    const bars = draw({ items, type: 'bar' }).__getChart().getChartObjPeers();
    const heights = bars.map((bar) => bar.getDisplayables()[0].getDimensions().h);
    expect(Math.min(...heights)).toBeGreaterThan(1);
  });

  it('tells of a range its length', () => {
    const automation = draw({ items: [{ low: 3, high: 8 }, 4], type: 'bar' }).getAutomation();
    // The value of a range is its length, 8 - 3 = 5. An index behind the last item gives null
    // instead of failing.
    expect(automation.getDataItem(0)).toMatchObject({ low: 3, high: 8, value: 5 });
    expect(automation.getDataItem(1)).toMatchObject({ value: 4 });
    expect(automation.getDataItem(2)).toBeNull();
  });

  it('takes the title of its element for its tip, which the keyboard gets too', async () => {
    await bind(
      '<zq-spark-chart items="[[[1, 2]]]" title="Rising" tabindex="0"></zq-spark-chart><button></button>',
    );
    const element = document.querySelector('zq-spark-chart')!;
    element.refresh();
    // The attribute has to go, or the browser would show its own tip beside that of the chart. Its
    // text moves to `aria-label`.
    expect(element.hasAttribute('title')).toBe(false);
    expect(element.getAttribute('aria-label')).toContain('Rising');
    await userEvent.hover(element);
    const readTip = () => document.querySelector('.zq-lumo-tooltip')?.textContent;
    await expect.poll(readTip).toBe('Rising');
    await userEvent.unhover(element);
    // A title that is set later has to be taken over as well, this time without a call of
    // `refresh`, so the test waits for it.
    element.title = 'Falling';
    await expect.poll(() => element.getAttribute('aria-label')).toContain('Falling');
    await userEvent.hover(element);
    await expect.poll(readTip).toBe('Falling');
  });
});
