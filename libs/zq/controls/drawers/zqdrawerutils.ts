import { DomUtils } from 'zqs/zqdomutils';
import { FocusUtils } from 'zqs/zqfocusutils';

export type DrawerEdge = 'start' | 'end' | 'bottom';

/** In the layout beside the content, above it, or above all of a small window. */
export type DisplayMode = 'reflow' | 'overlay' | 'full-overlay';

/** What all drawers have in common. */
export class DrawerConstants {
  /** Milliseconds. */
  static readonly animationDuration = 240;
  /** From this width in pixels on, drawers can stand beside the content. */
  static readonly displayTypeChangeThreshold = 1024;
  /** Below these pixels a drawer covers the window. */
  static readonly fullWidthDrawerChangeThreshold = 600;
  static readonly fullHeightDrawerChangeThreshold = 600;

  static readonly DrawerLayoutStyleSurrogate = 'zq-drawer-layout-surrogate';
  static readonly DrawerPopupStyleSurrogate = 'zq-drawer-popup-surrogate';
  static readonly middleSectionSelector = 'zq-drawer-middle-section';
  static readonly mainContentSelector = 'zq-drawer-main-content';
}

type AnimationAction = 'slideIn' | 'slideOut' | 'expand' | 'collapse';

export class DrawerUtils {
  /** How the width of the window lets drawers show. */
  static getViewportResolvedDisplayMode(width = window.innerWidth): DisplayMode {
    if (width >= DrawerConstants.displayTypeChangeThreshold) return 'reflow';
    return width >= DrawerConstants.fullWidthDrawerChangeThreshold ? 'overlay' : 'full-overlay';
  }

  /** How its height does. */
  static getViewportResolvedDisplayModeVertical(height = window.innerHeight): 'reflow' | 'full-overlay' {
    return height >= DrawerConstants.fullHeightDrawerChangeThreshold ? 'reflow' : 'full-overlay';
  }

  /** The options of an effect that brings a drawer from its edge, or back there. */
  static getAnimationOptions(action: AnimationAction, edge: DrawerEdge) {
    return {
      duration: `${DrawerConstants.animationDuration}ms`,
      direction: DrawerUtils.#getDirection(action, edge),
    };
  }

  static #getDirection(action: AnimationAction, edge: DrawerEdge) {
    const isSlide = action === 'slideIn' || action === 'slideOut';
    if (edge === 'bottom') return isSlide ? (action === 'slideIn' ? 'top' : 'bottom') : 'height';
    if (!isSlide) return 'width';
    const isRightwards = (edge === 'start') === (action === 'slideIn');
    return isRightwards !== DrawerUtils.isRTL() ? 'right' : 'left';
  }

  /** The class of a drawer's edge, and of how it shows. */
  static getStyleClasses(edge: DrawerEdge, mode: DisplayMode): string {
    const modeClasses =
      mode === 'full-overlay' ? 'zq-drawer-overlay zq-drawer-full-overlay' : `zq-drawer-${mode}`;
    return `${modeClasses} zq-drawer-${edge}`;
  }

  static isRTL(): boolean {
    return DomUtils.getReadingDirection() === 'rtl';
  }

  /** What takes the focus in a drawer that opens. */
  static getFocusTarget(drawer: HTMLElement): HTMLElement {
    return drawer.querySelector<HTMLElement>('[autofocus]') ?? FocusUtils.getFirstTabStop(drawer) ?? drawer;
  }

  static moveFocusToElementOrNearestAncestor(element: Element | null): void {
    let target = element;
    while (target && !FocusUtils.isFocusable(target as HTMLElement)) target = target.parentElement;
    (target as HTMLElement | null)?.focus();
  }
}
