import type { Context } from 'zqs/zqlumo-toolkit';

/** Whether hovered and selected items have the looks that the theme behaviour "tamsel" stands for. */
export function isTamsel(context: Context): boolean {
  return context.getThemeBehavior?.() === 'tamsel';
}
