import type { EffectOptions, ResizeOptions, SlideOptions } from 'zqs/zqanimation';
import { DomUtils } from 'zqs/zqdomutils';
import { FocusUtils } from 'zqs/zqfocusutils';
import { getFocusableElementsInNode } from 'zqs/zqkeyboardfocus-utils';
import { services } from 'zqs/zqservices';
import { DrawerConstants, type DrawerEdge } from './drawer-constants';

type SlideAction = 'slideIn' | 'slideOut';
type ResizeAction = 'expand' | 'collapse';

/** What drawers do alike, wherever they show. */
export class DrawerUtils {
  /** What Tab reaches in the element, in document order. */
  static getFocusables(element: Element): HTMLElement[] {
    return getFocusableElementsInNode(element);
  }

  static isFocusable(element: Element): boolean {
    return FocusUtils.isFocusable(element);
  }

  static moveFocusToElementOrNearestAncestor(element: HTMLElement): void {
    let target: HTMLElement | null = element;
    while (target && target !== document.documentElement && !DrawerUtils.isFocusable(target)) {
      target = target.parentElement;
    }
    target?.focus();
  }

  /** The options of the effect that brings a drawer from its edge, or back there. */
  static getAnimationOptions(action: SlideAction, edge: DrawerEdge): SlideOptions;
  static getAnimationOptions(action: ResizeAction, edge: DrawerEdge): ResizeOptions;
  static getAnimationOptions(action: SlideAction | ResizeAction, edge: DrawerEdge): EffectOptions {
    const duration = `${DrawerConstants.animationDuration}ms`;
    if (action === 'slideIn' || action === 'slideOut') {
      const slide: SlideOptions = { direction: getSlideDirection(action, edge), duration };
      return slide;
    }
    const resizing: ResizeOptions = { direction: edge === 'bottom' ? 'height' : 'width', duration };
    return resizing;
  }

  /** By class, whether a drawer at the edge has it. */
  static getCommonStyleClasses(edge: DrawerEdge): Record<string, boolean> {
    return {
      [DrawerConstants.styleStartDrawer]: edge === 'start',
      [DrawerConstants.styleEndDrawer]: edge === 'end',
      [DrawerConstants.styleBottomDrawer]: edge === 'bottom',
    };
  }

  static getStyleClassesMapAsString(styleClassMap: Record<string, boolean>): string {
    return Object.keys(styleClassMap)
      .filter((name) => styleClassMap[name])
      .join(' ');
  }

  static isRTL(): boolean {
    return DomUtils.getReadingDirection() === 'rtl';
  }

  static getViewportWidth(): number {
    return window.innerWidth;
  }

  static getViewportHeight(): number {
    return window.innerHeight;
  }

  static getElementHeight(element: Element): number {
    return element.getBoundingClientRect().height;
  }

  /** The page gets no scroll bars for a drawer that is still outside, until every holder has let go. */
  static disableBodyOverflow(holder: object): void {
    services.popups?.lockScrolling(holder);
  }

  static enableBodyOverflow(holder: object): void {
    services.popups?.unlockScrolling(holder);
  }
}

function getSlideDirection(action: SlideAction, edge: DrawerEdge): SlideOptions['direction'] {
  if (edge === 'bottom') return action === 'slideIn' ? 'top' : 'bottom';
  const isRightwards = (edge === 'start') === (action === 'slideIn');
  return isRightwards === DrawerUtils.isRTL() ? 'left' : 'right';
}
