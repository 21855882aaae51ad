import { ColorUtils, LinearGradientFill, type Shape } from 'zqs/zqlumo-toolkit';
import type { LumoGauge } from './gauge';

/** Lets a shape look slightly curved, unless the theme or the application wants it flat. */
export function addVisualEffects(gauge: LumoGauge, shape: Shape, color: string, gradientAngle: number): void {
  const isFlat = gauge.getCtx().getThemeBehavior?.() === 'tamsel';
  if (isFlat || gauge.getOptions().visualEffects === 'none') return;
  const colors = [ColorUtils.adjustHSL(color, 0, -0.04, -0.05), ColorUtils.adjustHSL(color, 0, -0.09, 0.04)];
  shape.setFill(new LinearGradientFill(gradientAngle, colors, [1, 1], [0, 1]));
}
