import type { TimeComponent } from 'zqs/zqlumo-timecomponent';
import {
  type Container,
  CSSStyle,
  Dimension,
  LayoutUtils,
  type Rectangle,
  SimpleScrollbar,
} from 'zqs/zqlumo-toolkit';

/**
 * Gives a scrollbar its room at the end of a space, which shrinks by it. The one there was before stays, so that new
 * data doesn't take it out of the user's hand.
 * @param isAcross whether it scrolls across time
 */
export function placeScrollbar(
  component: TimeComponent,
  container: Container,
  space: Rectangle,
  current: SimpleScrollbar | null | undefined,
  isAcross: boolean,
): { scrollbar: SimpleScrollbar; size: Dimension } {
  const scrollbar =
    current ?? new SimpleScrollbar(component.getCtx(), component.processScrollbarEvent, component);
  if (scrollbar.getParent() !== container) container.addChild(scrollbar);
  const style = isAcross ? component.getContentDirScrollbarStyle() : component.getTimeDirScrollbarStyle();
  const isBelow = component.isVertical() === isAcross;
  const size = isBelow
    ? new Dimension(space.w, CSSStyle.toNumber(style.getHeight()))
    : new Dimension(CSSStyle.toNumber(style.getWidth()), space.h);
  const side = component.isRTL() ? 'left' : 'right';
  LayoutUtils.position(space, isBelow ? 'bottom' : side, scrollbar, size.w, size.h, 0);
  return { scrollbar, size };
}
