/** Draws what stands around the series. */

import { placeScrollbar } from 'zqs/zqlumo-timeviews';
import {
  ClipPath,
  Container,
  type CSSStyle,
  type Dimension,
  type FiredEvent,
  IconButton,
  LumoMouseEvent,
  OutputText,
  Rect,
  type Rectangle,
  type SimpleScrollbar,
  TextUtils,
  ToolkitUtils,
} from 'zqs/zqlumo-toolkit';
import { LumoTimelineStyleUtils as Styles } from './styles';
import type { Timeline } from './timeline';

const DISABLED_CLASS = 'zq-timeline-nav-arrow-disabled';
const ARROW_SIZE = 24;
/**
 * `distance` runs from the top of one button to that of the next. `margin` counts in full from the
 * right edge, and as a quarter, 9 pixels, from the top and from the left edge.
 */
const ZOOM_BUTTON = { size: 16, distance: 36, margin: 36 };

/**
 * `margin` keeps a label off the edges of its series; `padding` is how far the ground reaches
 * beyond the text on each side.
 */
const LABEL = { margin: 8, padding: 3, radius: 3 };

interface Arrow {
  container: Container;
  ground: Rect;
  button: IconButton;
}

function getTextHeight(timeline: Timeline, style: CSSStyle | null): number {
  return TextUtils.getTextStringHeight(timeline.getCtx(), style);
}

/** The parts around the series. They stay when data comes in, so that nobody loses what he holds. */
export class LumoTimelineRenderer {
  readonly #background: Rect;
  /**
   * By the index of the series. Those of series that have gone stay in the list, detached, to be
   * used again.
   */
  readonly #scrollbars: (SimpleScrollbar | null)[] = [];
  #timeScrollbar: SimpleScrollbar | null = null;
  /**
   * The time scrollbar's size comes first, or null without one, and that of series i stands at i +
   * 1. `prepare` fills it anew.
   */
  #sizes: (Dimension | null)[] = [];
  /**
   * The arrow back is first and the arrow forward second, whichever side they stand on. Empty
   * until pages are first turned.
   */
  #arrows: Arrow[] = [];
  /**
   * Undefined at first, which differs from both directions, so the first rendering with pages
   * makes the arrows.
   */
  #areArrowsVertical?: boolean;
  /**
   * Where the zoom buttons were last drawn, as a text that is quick to compare.
   */
  #zoomPlace = '';
  readonly #texts: Container;

  constructor(
    private readonly timeline: Timeline,
    private readonly container: Container,
  ) {
    this.#background = new Rect(timeline.getCtx(), 0, 0, 0, 0, 'bg');
    this.#background.setInvisibleFill();
    this.#texts = new Container(timeline.getCtx());
    // Added before the texts and arrows, so it lies beneath them.
    container.addChild(this.#background);
  }

  /** Takes the room of the scrollbars from a space. */
  prepare(space: Rectangle, seriesCount: number): void {
    const { timeline, container } = this;
    // Takes the space as it comes in, before the scrollbars cut it down below.
    this.#background.setX(space.x).setY(space.y).setWidth(space.w).setHeight(space.h);
    const padding = timeline.getScrollbarPadding();
    this.#sizes = [];
    if (timeline.isTimeDirScrollbarOn()) {
      const { scrollbar, size } = placeScrollbar(timeline, container, space, this.#timeScrollbar, false);
      this.#timeScrollbar = scrollbar;
      this.#sizes.push(size);
    } else {
      this.#timeScrollbar?.removeFromParent();
      // Holds the first place, or the sizes of the series would each move up by one.
      this.#sizes.push(null);
    }
    timeline.timeDirScrollbar = timeline.isTimeDirScrollbarOn() ? this.#timeScrollbar : null;
    // Goes beyond the present series to reach scrollbars left from earlier ones. When two series
    // become one, the pass for index 1 only detaches its scrollbar.
    for (let i = 0; i < Math.max(seriesCount, this.#scrollbars.length); i++) {
      if (i >= seriesCount) {
        this.#scrollbars[i]?.removeFromParent();
        continue;
      }
      // Both stand in the same column.
      const room = i === 0 ? space : space.clone();
      // The first works on `space` itself, the second on a copy, so what is taken from the copy
      // leaves `space` as it is.
      const { scrollbar, size } = placeScrollbar(timeline, container, room, this.#scrollbars[i], true);
      this.#scrollbars[i] = scrollbar;
      this.#sizes.push(size);
    }
    timeline.contentDirScrollbar = this.#scrollbars.slice(0, seriesCount) as SimpleScrollbar[];
    const isEndLeft = timeline.isRTL();
    // `along` is the side that the time scrollbar narrows, `across` the one that those of the
    // series narrow. With horizontal time and a padding of 3, the height loses 6 if there is a
    // time scrollbar, and the width loses 6 in either case.
    const [along, across] = timeline.isVertical() ? (['w', 'h'] as const) : (['h', 'w'] as const);
    if (timeline.isTimeDirScrollbarOn()) space[along] -= 2 * padding;
    space[across] -= 2 * padding;
    // True if the width was among what shrank. Only then does the left edge move from right to
    // left, as the scrollbar stands on that side.
    const isSideReduced = !timeline.isVertical() || timeline.isTimeDirScrollbarOn();
    if (isEndLeft && isSideReduced) space.x += 2 * padding;
  }

  /** Shows which part is in view. */
  followView(): void {
    const { timeline } = this;
    const [start, end] = [timeline.getViewportStartTime(), timeline.getViewportEndTime()];
    const range = timeline.getRange();
    const canvas = timeline.getGraphicalAreaBounds();
    // Comes from the last `prepare`, which must therefore run first. Null means that time has no
    // scrollbar.
    const size = this.#sizes[0];
    if (size && timeline.timeDirScrollbar) {
      const scrollbar = timeline.timeDirScrollbar;
      const isHorizontal = !timeline.isVertical();
      if (isHorizontal) scrollbar.setTranslateX(canvas.x);
      else scrollbar.setTranslateY(canvas.y);
      // Where everything is in view, there is nothing to scroll.
      scrollbar.setVisible(start > range.start || end < range.end);
      const options = { isHorizontal, isReversed: isHorizontal && timeline.isRTL() };
      scrollbar.render(
        { ...options, min: range.start, max: range.end, viewportMin: start, viewportMax: end },
        isHorizontal ? canvas.w : size.w,
        isHorizontal ? size.h : canvas.h,
      );
    }
    for (const series of timeline.getSeries()) this.#showScroll(series.index);
    // Index 0 asks for a page back, index 1 for one forward. Arrows made since the last call get
    // their state only here.
    for (const [i, arrow] of this.#arrows.entries())
      this.#enable(arrow, timeline.canTurnPage(i === 0 ? -1 : 1));
  }

  /** The buttons with which pages are turned, over what lies beside the page. */
  renderNavigationArrows(): void {
    const { timeline } = this;
    const isShown = timeline.isDiscreteNavigationMode();
    if (!isShown) {
      // Detached but kept, so that they can return without being made again.
      for (const { container } of this.#arrows) container.removeFromParent();
      return;
    }
    const isVertical = timeline.isVertical();
    // Icons differ between the directions, so a change of orientation needs new arrows; otherwise
    // the old ones are only moved.
    if (isVertical !== this.#areArrowsVertical) {
      for (const { container } of this.#arrows) {
        container.removeFromParent();
        container.destroy();
      }
      this.#areArrowsVertical = isVertical;
      this.#arrows = [
        this.#makeArrow(isVertical ? 'prevVert' : 'prev', -1),
        this.#makeArrow(isVertical ? 'nextVert' : 'next', 1),
      ];
    }
    const { x, y, w, h } = timeline.getGraphicalAreaBounds();
    const width = Styles.getNavButtonBackgroundWidth();
    for (const [i, { container, ground, button }] of this.#arrows.entries()) {
      if (!container.getParent()) this.container.addChild(container);
      // From right to left the sides are swapped: the forward arrow gives true !== true, so it
      // stands before the page, and the back arrow after it. Vertical time ignores the reading
      // direction.
      const isAfter = (i === 1) !== (timeline.isRTL() && !isVertical);
      const [length, across] = isVertical ? [h, w] : [w, h];
      const along = isAfter ? length : -width;
      ground.setWidth(isVertical ? across : width).setHeight(isVertical ? width : across);
      // With horizontal time and an area at x 50 that is 400 wide, the arrow after it starts at
      // 450 and the one before it at 50 less its own width.
      container.setTranslate(x + (isVertical ? 0 : along), y + (isVertical ? along : 0));
      // Reads the size of the ground, which has to be set by now. In a ground 300 high the arrow
      // starts at (300 - 24) / 2 = 138.
      button.setTranslate((ground.getWidth() - ARROW_SIZE) / 2, (ground.getHeight() - ARROW_SIZE) / 2);
    }
  }

  /** Only when their place changes, since a press takes longer than new data. */
  renderZoomControls(): void {
    const { timeline } = this;
    if (!timeline.isZoomable()) {
      this.removeZoomControls();
      return;
    }
    const { x, y, w } = timeline.getGraphicalAreaBounds();
    // In an area at x 0 that is 600 wide this gives 564, or 9 from right to left.
    const posX = timeline.isRTL() ? x + ZOOM_BUTTON.margin / 4 : x + w - ZOOM_BUTTON.margin;
    const posY = y + ZOOM_BUTTON.margin / 4;
    const place = `${posX} ${posY}`;
    if (place === this.#zoomPlace) return;
    this.#zoomPlace = place;
    const { zoomIn, zoomOut } = timeline._resources as Record<string, string>;
    const button = { imageSize: ZOOM_BUTTON.size, posX };
    timeline.renderZoomControls({
      zoomInProps: { ...button, class: zoomIn, posY },
      zoomOutProps: { ...button, class: zoomOut, posY: posY + ZOOM_BUTTON.distance },
    });
  }

  removeZoomControls(): void {
    this.timeline.removeZoomControls();
    // Forgets the place, or buttons wanted there again would be taken for drawn and never appear.
    this.#zoomPlace = '';
  }

  /** The names of the series, where they are farthest from the axis, and what those say that have no items. */
  renderTexts(places: readonly Rectangle[]): void {
    const { timeline } = this;
    while (this.#texts.getNumChildren() > 0) {
      // Removing a child moves the others up, so the next one is again at 0.
      const child = this.#texts.getChildAt(0);
      child?.removeFromParent();
      child?.destroy();
    }
    if (!this.#texts.getParent()) this.container.addChild(this.#texts);
    const options = timeline.getOptions();
    for (const series of timeline.getSeries()) {
      const { x, y, w, h } = places[series.index];
      const style = options.styleDefaults?.series?.labelStyle ?? null;
      if (series.getLabel()) {
        // Only a series below a horizontal axis has its label at the bottom. From y 0 and a height
        // of 200 the lower end is then 192; at the top, with text 16 high, it is 8 + 16 = 24.
        const isBelow = series.getStrip().isAfterAxis && !timeline.isVertical();
        const baseline = isBelow ? y + h - LABEL.margin : y + LABEL.margin + getTextHeight(timeline, style);
        const start = timeline.isRTL() ? x + w - LABEL.margin : x + LABEL.margin;
        // Half the width at most, so a long name leaves the other half free.
        this._addLabel(start, series.getLabel() ?? '', w / 2, baseline, style);
      }
      if (!series.isEmpty()) continue;
      const text = new OutputText(timeline.getCtx(), series.getEmptyText(), x + w / 2, y + h / 2);
      text.setCSSStyle(Styles.getEmptyTextStyle(options));
      text.alignCenter();
      text.alignMiddle();
      text.setMouseEnabled(false);
      TextUtils.fitText(text, w, h, this.#texts);
    }
  }

  /** A text on a ground of its own. @param pos where people begin to read it @param y of its lower end */
  _addLabel(pos: number, text: string, maxLength: number, y: number, style: CSSStyle | null): void {
    const { timeline } = this;
    const label = new OutputText(timeline.getCtx(), text, pos, 0);
    label.setCSSStyle(style);
    label.setMouseEnabled(false);
    const { w, h } = label.getDimensions();
    // The ground follows the text as it will be shown, not its full length when that is over the
    // limit.
    const width = Math.min(w, maxLength);
    const left = timeline.isRTL() ? pos - width : pos;
    const [padding, radius] = [LABEL.padding, LABEL.radius];
    // A text 120 by 16 that begins at 8 and ends at y 24 gets, from left to right, a ground at 5,
    // 5 that measures 126 by 22.
    const ground = new Rect(
      timeline.getCtx(),
      left - padding,
      y - h - padding,
      width + 2 * padding,
      h + 2 * padding,
    );
    ground.setClassName('zq-timeline-label-ground');
    ground.setCornerRadius(radius);
    ground.setMouseEnabled(false);
    // The ground goes in before the text, which would otherwise be covered.
    this.#texts.addChild(ground);
    label.setY(y - h);
    label.setHorizAlignment(timeline.isRTL() ? 'right' : 'left');
    // Only the width limits the text here; its height is unbounded.
    TextUtils.fitText(label, maxLength, Number.POSITIVE_INFINITY, this.#texts);
  }

  /** Lets only what lies in an area be seen of a container. */
  static clip(container: Container, { x, y, w, h }: Rectangle): void {
    const clip = new ClipPath();
    clip.addRect(x, y, w, h);
    container.setClipPath(clip);
  }

  #showScroll(index: number): void {
    const { timeline } = this;
    const [series, scrollbar, size] = [
      timeline.getSeries()[index],
      this.#scrollbars[index],
      this.#sizes[index + 1],
    ];
    // Either is missing if `prepare` hasn't yet made room for this series.
    if (!scrollbar || !size) return;
    const strip = series.getStrip();
    const [scroll, extent] = [series.getScroll(), series.getExtent()];
    // Series scroll across time, so their scrollbars lie sideways just when time runs down.
    const isHorizontal = timeline.isVertical();
    const { x, y } = timeline.getSeriesPlace(index);
    if (isHorizontal) scrollbar.setTranslateX(x);
    else scrollbar.setTranslateY(y);
    // With an extent of 500 in a strip of 300 the scrollbar shows, and a scroll of 200 puts the
    // view at 200 to 500, the very end.
    scrollbar.setVisible(extent > strip.size);
    // Before the axis the direction is reversed, so that 0 is at the axis on both sides.
    scrollbar.render(
      {
        isHorizontal,
        isReversed: !strip.isAfterAxis,
        min: 0,
        max: extent,
        viewportMin: scroll,
        viewportMax: scroll + strip.size,
      },
      isHorizontal ? strip.size : size.w,
      isHorizontal ? size.h : strip.size,
    );
  }

  /**
   * `name` is both the key of the icon among the resources and the button's id; `steps` is -1 or 1
   * and also picks the tooltip.
   */
  #makeArrow(name: string, steps: number): Arrow {
    const { timeline } = this;
    const context = timeline.getCtx();
    const container = new Container(context);
    const ground = new Rect(context, 0, 0, 0, 0);
    ground.setClassName('zq-timeline-nav-ground');
    // People needn't hit the arrow itself.
    const turn = (event: FiredEvent) => {
      (event as LumoMouseEvent).stopPropagation();
      timeline.turnPage(steps);
    };
    ground.addEvtListener(LumoMouseEvent.CLICK, turn);
    container.addChild(ground);
    const classes = String(timeline._resources[name]);
    const icon = { style: ToolkitUtils.getIconStyle(context, classes), size: ARROW_SIZE };
    // Button and ground are siblings, so a click on one doesn't pass through the other. Each needs
    // its own way to turn the page, and a click turns it once.
    const button = new IconButton(context, 'borderless', icon, null, name, () => timeline.turnPage(steps));
    const { translations = {} } = timeline.getOptions();
    button.setTooltip(steps < 0 ? translations.labelPreviousPage : translations.labelNextPage);
    container.addChild(button);
    return { container, ground, button };
  }

  #enable({ container, button }: Arrow, isEnabled: boolean): void {
    container[isEnabled ? 'removeClassName' : 'addClassName'](DISABLED_CLASS);
    button.setEnabled(isEnabled);
  }
}
