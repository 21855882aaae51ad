/*
 * Draws the marked window and keeps its shapes in step with the two axes, which hold the marked
 * values. A change goes to an axis first, and placeWindow then reads the axes and sets the window,
 * its handles, its border and the side panels from one box. The shapes are created with no size,
 * so placeWindow has to follow _drawWindow and _drawWindowBorder. These two are apart so that the
 * owner's data can be drawn between them. Until they have run, the getters return null and placing
 * does nothing.
 */
import { clamp } from 'zqs/zqcore-base';
import { type Context, type Displayable, Line, Rect, Stroke } from 'zqs/zqlumo-toolkit';
import { FilterPanel } from './filter-panel';
import type { OverviewAxis, Span } from './overview-axis';
import { OverviewGeometry } from './overview-geometry';
import { LumoOverviewStyleUtils, type OverviewStyle } from './overview-options';
import { OverviewUtils } from './overview-utils';
import { type Side, WindowHandle } from './window-handle';

/** Ids of the lines around the window. */
const EDGE_IDS: Record<Side, string> = { left: 'ltb', right: 'rtb', top: 'tb', bottom: 'bb' };

const SIDES = ['left', 'right', 'top', 'bottom'] as const;

/**
 * Each side has its own colour and line style, so the four strokes are made separately.
 */
function getBorderStrokes(style: OverviewStyle): Record<Side, Stroke> {
  const makeStroke = (color: string, lineStyle: string) =>
    new Stroke(color, 1, 1, false, Stroke.getDefaultDashProps(lineStyle, 1));
  return {
    left: makeStroke(style.windowBorderLeftColor, style.windowBorderLeftStyle),
    right: makeStroke(style.windowBorderRightColor, style.windowBorderRightStyle),
    top: makeStroke(style.windowBorderTopColor, style.windowBorderTopStyle),
    bottom: makeStroke(style.windowBorderBottomColor, style.windowBorderBottomStyle),
  };
}

/** Makes a window large enough to be hit, without moving it off the overview. */
function widen({ from, to }: Span, minSize: number, limits: Span): Span {
  // A window from 100 to 104 with a least size of 10 lacks 6 and becomes 97 to 107. One from 0 to
  // 4 would start at -3, is held at 0 and ends at 10. Only the drawn box grows: the axis keeps the
  // values it marks.
  const missing = minSize - (to - from);
  if (missing <= 0) return { from, to };
  const start = clamp(from - missing / 2, limits.from, limits.to - minSize);
  return { from: start, to: start + minSize };
}

/** Draws the window, and moves it to what it marks. */
export abstract class OverviewWindow extends OverviewGeometry {
  /**
   * Stays null for an overview that isn't interactive, since the renderer then skips _drawWindow.
   */
  #window: Rect | null = null;
  #edges: Partial<Record<Side, Line>> = {};
  /**
   * Has entries only for the directions in which the window moves, and none when zoom is off.
   */
  protected handles: Partial<Record<Side, WindowHandle>> = {};
  /**
   * Both panels exist together or not at all.
   */
  #leftPanel: FilterPanel | null = null;
  #rightPanel: FilterPanel | null = null;

  /** Whether what lies beside the window is veiled. */
  isLeftAndRightFilterRendered(): boolean {
    // A subclass that wants the panels overrides this; they are drawn only if the window also
    // moves sideways.
    return false;
  }

  getSlidingWindow(): Rect | null {
    return this.#window;
  }

  getLeftBackground(): Rect | null {
    return this.#leftPanel?.getBackground() ?? null;
  }

  getRightBackground(): Rect | null {
    return this.#rightPanel?.getBackground() ?? null;
  }

  /** Of the panel beside the window, for fingers. */
  getLeftBackgroundHandle(): Rect | null {
    return this.#leftPanel?.getHandle() ?? null;
  }

  getRightBackgroundHandle(): Rect | null {
    return this.#rightPanel?.getHandle() ?? null;
  }

  /** The line along the left edge of the window. */
  getLeftHandle(): Line | null {
    return this.#edges.left ?? null;
  }

  getRightHandle(): Line | null {
    return this.#edges.right ?? null;
  }

  getTopBar(): Line | null {
    return this.#edges.top ?? null;
  }

  getBottomBar(): Line | null {
    return this.#edges.bottom ?? null;
  }

  /**
   * The point is in the coordinates of the overview, and the edges belong to the window: at 100
   * with a width of 50, both 100 and 150 are inside.
   */
  isInWindow(x: number, y: number): boolean {
    const window = this.#window;
    if (!window) return false;
    const [left, top] = [window.getTranslateX(), window.getTranslateY()];
    return x >= left && x <= left + window.getWidth() && y >= top && y <= top + window.getHeight();
  }

  /** The handle at a point, or else the window, whatever the owner has drawn over them. */
  findPartAt(x: number, y: number): Displayable | null {
    const window = this.#window;
    if (!window || !this.isInWindow(x, y)) return null;
    const [left, top] = [window.getTranslateX(), window.getTranslateY()];
    // Handles are children of the window, so they are asked with a point relative to its corner: x
    // = 103 in a window at 100 becomes 3. A point outside the window has already been turned away,
    // even if a handle should reach there.
    const handle = Object.values(this.handles).find((candidate) => candidate.isAt(x - left, y - top));
    return handle?.getBackground() ?? window;
  }

  /** What the window marks, as parts of the range. */
  getShownPart(): [start: number, end: number] {
    // Where the window moves in both directions, only the horizontal part is told.
    const axis = this.isHorizontalScrollingEnabled() ? this.xAxis : this.yAxis;
    // For a range from 0 to 200 with 50 to 100 marked, this gives 0.25 and 0.5. An empty range
    // would divide by zero, so it is divided by 1 instead.
    const [start, end] = axis.getRange().map((value) => (value - axis.min) / (axis.max - axis.min || 1));
    return [start, end];
  }

  /** Shows another part of the range. Tells nobody, since only what the user does is news. */
  setViewportRange(x1?: number | null, x2?: number | null, y1?: number | null, y2?: number | null): void {
    // A direction changes only if both of its values are given; half a pair is ignored. Zero is a
    // valid value, hence the comparison with null.
    if (x1 != null && x2 != null) this.xAxis.setRange(x1, x2, this.getLimitsX());
    if (y1 != null && y2 != null) this.yAxis.setRange(y1, y2, this.getLimitsY());
    this.placeWindow();
  }

  /** @param x the place of the window's left edge */
  setSlidingWindowPosX(window: Rect, x: number): void {
    // The axis takes a distance, not a place: a window at 120 that is to stand at 150 travels 30.
    // Measuring from the drawn edge matters because the box may be wider than what the axis marks.
    this.#moveWindow(this.xAxis, this.getLimitsX(), x - window.getTranslateX());
  }

  setSlidingWindowPosY(window: Rect, y: number): void {
    this.#moveWindow(this.yAxis, this.getLimitsY(), y - window.getTranslateY());
  }

  /** The window with its handles, and the panels beside it. */
  _drawWindow(): void {
    const { context, Options: options } = this;
    const { windowBackgroundColor, windowBackgroundAlpha } = options.style;
    // Drawing again starts afresh. If the panels are no longer wanted, placeWindow must not go on
    // moving the old ones.
    this.#leftPanel = null;
    this.#rightPanel = null;
    // The panels are added before the window and so lie under it.
    if (this.isLeftAndRightFilterRendered() && this.isHorizontalScrollingEnabled()) this.#drawFilterPanels();
    this.#window = new Rect(context, 0, 0, 0, 0, 'window');
    this.#window.setSolidFill(windowBackgroundColor, windowBackgroundAlpha);
    this.#window.setCursor('move');
    this.addChild(this.#window);
    // Emptied even when zoom is off, so that no handle of an earlier window is found or placed.
    this.handles = {};
    if (!this.isFeatureOff('zoom')) this.#drawHandles(this.#window);
  }

  /** The lines around the window, which lie over all that is drawn on the overview. */
  _drawWindowBorder(): void {
    const strokes = getBorderStrokes(this.Options.style);
    for (const side of SIDES) {
      const line = new Line(this.context, 0, 0, 0, 0, EDGE_IDS[side]);
      line.setStroke(strokes[side]);
      line.setPixelHinting(true);
      // The lines lie on top, so they must let the pointer through to the handles and the window.
      line.setMouseEnabled(false);
      this.addChild(line);
      this.#edges[side] = line;
    }
  }

  /** Draws the window where it stands now. */
  placeWindow(): void {
    // The renderer calls this for overviews without a window too, which end here.
    const window = this.#window;
    if (!window) return;
    const { x, y, width, height } = this.#getWindowBox();
    window.setTranslate(x, y);
    window.setWidth(width).setHeight(height);
    // Handles need only the size, since as children of the window they move along with it.
    for (const handle of Object.values(this.handles)) handle.place(width, height);
    this.#placeBorder(x, y, x + width, y + height);
    // With the window at 200, 100 wide, in an overview of 600, the panels cover 0 to 200 and 300
    // to 600. The last value on the left is moved back by getHandleStart(), which is also the
    // handle size given to the panels on touch devices.
    this.#leftPanel?.place(0, x, x - this.getHandleStart());
    this.#rightPanel?.place(x + width, this.Width, x + width);
  }

  #getWindowBox() {
    const [limitsX, limitsY] = [this.getLimitsX(), this.getLimitsY()];
    // In a direction without movement the window fills the room there is, and the axis isn't
    // asked.
    const across = this.isHorizontalScrollingEnabled()
      ? widen(this.xAxis.getWindow(), this.getMinimumWindowWidth(), limitsX)
      : { from: 0, to: this.Width };
    const down = this.isVerticalScrollingEnabled()
      ? widen(this.yAxis.getWindow(), this.getMinimumWindowHeight(), limitsY)
      : { from: 0, to: this.getMaximumWindowHeight() };
    return { x: across.from, y: down.from, width: across.to - across.from, height: down.to - down.from };
  }

  /**
   * Lines that don't exist yet are skipped, as the window may be placed before its border is
   * drawn.
   */
  #placeBorder(x1: number, y1: number, x2: number, y2: number): void {
    const { left, right, top, bottom } = this.#edges;
    left?.setX1(x1).setY1(y1).setX2(x1).setY2(y2);
    right?.setX1(x2).setY1(y1).setX2(x2).setY2(y2);
    top?.setX1(x1).setY1(y1).setX2(x2).setY2(y1);
    bottom?.setX1(x1).setY1(y2).setX2(x2).setY2(y2);
  }

  #moveWindow(axis: OverviewAxis, limits: Span, travel: number): void {
    // The travel counts from the held state, so holding comes first; otherwise an earlier hold
    // would be the starting point.
    axis.hold();
    axis.drag(travel, limits);
    this.placeWindow();
  }

  #drawFilterPanels(): void {
    const { style } = this.Options;
    // Handles beside the window are for fingers that resize it, so they need both a touch device
    // and zoom. Otherwise their size is 0.
    const hasHandles = OverviewUtils.supportsTouch() && !this.isFeatureOff('zoom');
    const handleSize = hasHandles ? this.getHandleStart() : 0;
    const left = { color: style.leftFilterPanelColor, alpha: style.leftFilterPanelAlpha, handleSize };
    const right = { color: style.rightFilterPanelColor, alpha: style.rightFilterPanelAlpha, handleSize };
    this.#leftPanel = new FilterPanel(this.context, 'lbg', left, this.Height);
    this.#rightPanel = new FilterPanel(this.context, 'rbg', right, this.Height);
    this.addChild(this.#leftPanel);
    this.addChild(this.#rightPanel);
  }

  #drawHandles(window: Rect): void {
    // A window that moves in both directions gets four handles, one that moves in a single
    // direction gets two.
    const sides: Side[] = [];
    if (this.isHorizontalScrollingEnabled()) sides.push('left', 'right');
    if (this.isVerticalScrollingEnabled()) sides.push('top', 'bottom');
    for (const side of sides) {
      const handle = this.#createHandle(this.context, side);
      this.handles[side] = handle;
      window.addChild(handle);
    }
  }

  #createHandle(context: Context, side: Side): WindowHandle {
    // Picks the icon class: handles at the top and bottom use the vertical one, those at the left
    // and right the other.
    const isVertical = side === 'top' || side === 'bottom';
    const { handleFillColor: fillColor, handleTextureColor: textureColor } = this.Options.style;
    return new WindowHandle(context, side, {
      size: this.getHandleSize(),
      fillColor,
      textureColor,
      iconClass: LumoOverviewStyleUtils.getHandleBackgroundClass(this.Options, isVertical),
      iconSize: this.getGrippySize(),
    });
  }
}
