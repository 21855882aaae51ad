import { BlackBoxAnimationHandler, CSSStyle, type Playable, Rectangle } from 'zqs/zqlumo-toolkit';
import * as DataChangeAnimation from '../animation/data-change-animation';
import * as DisplayAnimation from '../animation/display-animation';
import type { Chart } from '../chart';
import { hasInvalidData } from '../model/data';
import { createClippedGroup } from '../plot/clipping';

/**
 * What plays after a render. Data that comes into an empty chart appears as if the chart itself did.
 * @param oldChart the chart before it took its new options, if it had data
 */
export function createAnimation(chart: Chart, oldChart: Chart | null, wasEmpty: boolean): Playable | null {
  if (!chart._container || hasInvalidData(chart)) return null;
  const duration = CSSStyle.getTimeMilliseconds(chart.Options.styleDefaults.animationDuration) / 1000;
  if (duration <= 0) return null;
  if (wasEmpty) return createDisplayAnimation(chart, duration);
  return oldChart && createDataChangeAnimation(chart, oldChart, duration);
}

function createDisplayAnimation(chart: Chart, duration: number): Playable | null {
  const { animationOnDisplay: type } = chart.Options;
  if (type === 'none') return null;
  return BlackBoxAnimationHandler.isSupported(type)
    ? BlackBoxAnimationHandler.getInAnimation(
        chart.getCtx(),
        type,
        chart._container!,
        getBounds(chart),
        duration,
      )
    : DisplayAnimation.createAnim(chart, type, duration);
}

function createDataChangeAnimation(chart: Chart, oldChart: Chart, duration: number): Playable | null {
  const { animationOnDataChange: type } = chart.Options;
  const [oldContent, content] = [chart._oldContainer, chart._container!];
  if (type === 'none' || !oldContent) return null;
  if (BlackBoxAnimationHandler.isSupported(type)) {
    return BlackBoxAnimationHandler.getCombinedAnimation(
      chart.getCtx(),
      type,
      oldContent,
      content,
      getBounds(chart),
      duration,
    );
  }
  // What is still needed of the old drawing moves into the container over the new one.
  oldContent.removeFromParent();
  const space = chart.__getPlotAreaSpace();
  if (!space) return null;
  chart._delContainer = createClippedGroup(chart, content, new Rectangle(0, 0, space.w, space.h));
  chart._delContainer.setTranslate(space.x, space.y);
  return DataChangeAnimation.createAnim(oldChart, chart, type, duration, chart._delContainer);
}

function getBounds(chart: Chart): Rectangle {
  return new Rectangle(0, 0, chart.Width, chart.Height);
}
