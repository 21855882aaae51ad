/*
 * Gives the colours and opacities of a pie's gradients by looking up a style name in two tables,
 * one of shifts for the two end colours and one of opacity factors.
 */
import { ColorUtils } from 'zqs/zqlumo-toolkit';

/** By how much saturation and lightness of both ends of a gradient differ from the colour itself. */
const GRADIENTS = new Map([
  ['2D', [-0.04, -0.05, -0.09, 0.04]],
  ['3D', [-0.04, -0.05, -0.09, 0.04]],
  ['CRUST', [-0.04, -0.05, 0, -0.14]],
  ['SIDE', [-0.1, 0.06, -0.04, -0.05]],
]);

/**
 * BORDER stands only here, so getGradientColors gives null for it while getGradientAlphas gives
 * three values.
 */
const ALPHAS = new Map([
  ['2D', [1, 1, 1]],
  ['BORDER', [160 / 255, 48 / 255, 96 / 255]],
  ['3D', [1, 1, 1, 1, 1]],
  ['CRUST', [1, 1, 1, 1]],
  ['SIDE', [1, 1]],
]);

export function getGradientColors(baseColor: string, style: string): string[] | null {
  const shifts = GRADIENTS.get(style);
  if (!shifts) return null;
  const [s1, l1, s2, l2] = shifts;
  return [ColorUtils.adjustHSL(baseColor, 0, s1, l1), ColorUtils.adjustHSL(baseColor, 0, s2, l2)];
}

export function getGradientAlphas(baseAlpha: number | null | undefined, style: string): number[] | null {
  // A base of 0.5 halves each factor, and a missing one leaves them as listed.
  return ALPHAS.get(style)?.map((alpha) => alpha * (baseAlpha || 1)) ?? null;
}
