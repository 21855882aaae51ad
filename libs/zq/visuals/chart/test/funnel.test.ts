/*
 * Checks how funnel and pyramid slices show selection, and where their gradients and labels lie in
 * both reading directions. Each case draws a chart of two equal series and looks at the first
 * displayable of the first item. The casts to slice classes rely on the chart type that the case
 * passes.
 */
import { describe, expect, it } from 'vitest';
import type { LinearGradientFill } from 'zqs/zqlumo-toolkit';
import type { LumoChartFunnelSlice } from '../funnel/funnel-slice';
import type { LumoChartPyramidSlice } from '../funnel/pyramid-slice';
import { drawChart } from './draw-chart';
import type { GivenOptions } from './make-chart';

const items = [{ value: 3, targetValue: 6 }];
const draw = (options: GivenOptions, direction?: string) =>
  drawChart({ series: [{ items }, { items }], selectionMode: 'single', ...options }, 400, 300, direction);
const getSlice = (...args: Parameters<typeof draw>) =>
  draw(...args)
    .getObject(0, 0)!
    .getDisplayables()[0];

describe('a selected slice', () => {
  it('of a funnel shows it on its bar, which becomes narrower once', () => {
    const slice = getSlice({ type: 'funnel' }) as LumoChartFunnelSlice;
    const bar = slice._bar!;
    // Hover and selection overlap here, and the slice is selected twice. The bar must still lose 3
    // pixels just once: a width of 200 gives a scale of 197/200, or 0.985, and deselecting
    // restores scale 1 and offset 0.
    slice.showHoverEffect();
    slice.setSelected(true);
    slice.setSelected(true);
    slice.hideHoverEffect();
    const { w } = slice._getPath().sliceBounds;
    expect([bar.isSelected(), bar.getScaleX()]).toEqual([true, (w - 3) / w]);
    expect(slice.getStroke()).toBeNull();
    slice.setSelected(false);
    expect([bar.getScaleX(), bar.getTranslateX()]).toEqual([1, 0]);
  });

  it('of a solid pyramid shows it on its front', () => {
    const slice = getSlice({
      type: 'pyramid',
      styleDefaults: { threeDEffect: 'on' },
    }) as LumoChartPyramidSlice;
    slice.showHoverEffect();
    slice.setSelected(true);
    slice.hideHoverEffect();
    // Only the front takes the selection; the side and the slice's own outline stay as they were.
    expect([slice._mainFace!.isSelected(), slice._threeDPathSide!.isSelected()]).toEqual([true, false]);
    expect(slice.getStroke()).toBeNull();
  });
});

it.each(['ltr', 'rtl'])('the gradient of a pyramid lies on its slices, read %s', (direction) => {
  const options = { type: 'pyramid', styleDefaults: { seriesEffect: 'gradient' } };
  const slice = getSlice(options, direction) as LumoChartPyramidSlice;
  // Bounds are x, y, width and height. Only the horizontal ones are compared, to within half a
  // pixel.
  const [x, , w] = (slice.getFill() as LinearGradientFill).getBounds()!;
  const box = slice.getDimensions();
  expect([x, w]).toEqual([expect.closeTo(box.x, 0), expect.closeTo(box.w, 0)]);
});

it.each(['ltr', 'rtl'])('labels stand in the middle of their slices, read %s', (direction) => {
  for (const type of ['funnel', 'pyramid']) {
    const slice = getSlice({ type }, direction) as LumoChartFunnelSlice;
    // The label is measured in the slice's coordinates, so both boxes can be compared directly.
    const [box, label] = [
      slice.getDimensionsSelf() ?? slice.getDimensions(),
      slice._label!.getDimensions(slice),
    ];
    // A precision of -1 allows a difference of less than 5 pixels; the message names the type that
    // failed, as one test covers both.
    expect(label.x + label.w / 2, type).toBeCloseTo(box.x + box.w / 2, -1);
    expect(label.y + label.h / 2, type).toBeCloseTo(box.y + box.h / 2, -1);
  }
});
