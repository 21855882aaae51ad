export type DrawerEdge = 'start' | 'end' | 'bottom';

/** In the layout beside the content, above it, or above all that a small window shows of it. */
export type DisplayMode = 'reflow' | 'overlay' | 'full-overlay';

/** The words, classes, sizes and times that all drawers share. */
export class DrawerConstants {
  static readonly stringStart = 'start';
  static readonly stringEnd = 'end';
  static readonly stringBottom = 'bottom';
  static readonly stringTop = 'top';
  static readonly stringLeft = 'left';
  static readonly stringRight = 'right';
  static readonly stringWidth = 'width';
  static readonly stringHeight = 'height';
  static readonly stringReflow = 'reflow';
  static readonly stringOverlay = 'overlay';
  static readonly stringFullOverlay = 'full-overlay';
  static readonly stringSlideIn = 'slideIn';
  static readonly stringSlideOut = 'slideOut';
  static readonly stringResize = 'resize';
  static readonly keys = { ESC: 'Escape' } as const;

  /** Below these pixels of the window a drawer covers all that it stands above. */
  static readonly fullWidthDrawerChangeThreshold = 600;
  static readonly fullHeightDrawerChangeThreshold = 600;
  /** From this width of the window on, in pixels, drawers can stand beside the content. */
  static readonly displayTypeChangeThreshold = 1024;

  static readonly charDash = '-';
  static readonly charSpace = ' ';
  static readonly stringZqDrawer = 'zq-drawer';
  static readonly stringOpened = 'opened';
  static readonly stringSurrogate = 'surrogate';
  static readonly stringMiddleSection = 'middle-section';
  static readonly stringMainContent = 'main-content';

  /** The classes of the layers in which drawers float. */
  static readonly DrawerLayoutStyleSurrogate = 'zq-drawer-layout-surrogate';
  static readonly DrawerPopupStyleSurrogate = 'zq-drawer-popup-surrogate';
  static readonly styleReflow = 'zq-drawer-reflow';
  static readonly styleOverlay = 'zq-drawer-overlay';
  static readonly styleStartDrawer = 'zq-drawer-start';
  static readonly styleEndDrawer = 'zq-drawer-end';
  static readonly styleBottomDrawer = 'zq-drawer-bottom';
  static readonly styleOpened = 'zq-drawer-opened';
  static readonly styleFixedInViewport = 'zq-drawer-fixed-in-viewport';
  static readonly styleDrawerHidden = 'zq-drawer-hidden';
  static readonly middleSectionSelector = 'zq-drawer-middle-section';
  static readonly mainContentSelector = 'zq-drawer-main-content';

  static styleDisplayMode(mode: DisplayMode): string {
    return `zq-drawer-${mode}`;
  }

  /** Milliseconds of each movement. People who want no motion see next to nothing of it. */
  static get animationDuration(): number {
    return matchMedia('(prefers-reduced-motion: reduce)').matches ? 1 : 240;
  }
}
