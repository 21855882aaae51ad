/*
 * Divides the chart's area between the ground, row labels, scrollbars and zoom buttons, and draws
 * these. `measure` starts from the full size and sets `#x`, `#width` and `#height` anew;
 * `placeLabels` then takes its part off them, so it must follow a fresh `measure`, or the labels'
 * room would be taken off twice. Both pass the result on to the chart as its canvas, and `render`
 * and `renderControls` draw from these numbers. `showMessage` clears labels and controls away when
 * there is nothing to draw.
 */
import { ClipPath, CSSStyle, Line, Rect, Rectangle, SimpleScrollbar } from 'zqs/zqlumo-toolkit';
import type { Gantt } from './gantt';
import { LumoGanttRowAxis } from './rows/row-axis';
import { getStyleClass } from './style-classes';
import { LumoGanttStyleUtils } from './style-sizes';

/** Pixels of a scrollbar, which people must be able to take. */
const SCROLLBAR_SIZE = 8;

/** What lies around the rows and axes: the ground, the labels of the rows, scrollbars and buttons. */
export class GanttFrame {
  /** There while rows have labels. */
  rowAxis: LumoGanttRowAxis | null = null;
  readonly #background: Rect;
  /** Between the labels and the rows, in themes whose ground has no border there. */
  #divider: Line | null = null;
  // Of the ground, in pixels.
  #x = 0;
  #width = 0;
  #height = 0;
  /**
   * Position of the zoom buttons as last drawn, written as "x y", or empty while there are none.
   */
  #zoomPlace = '';

  constructor(private readonly gantt: Gantt) {
    // Has no size until `render`. It is added here, before the labels, divider and scrollbars that
    // this class adds later, so that they are painted above it.
    this.#background = new Rect(gantt.getCtx(), 0, 0, 0, 0, 'bg');
    this.#background.setClassName(getStyleClass('databody'));
    this.#background.setPixelHinting(true);
    gantt.addChild(this.#background);
    const style = new CSSStyle({ width: `${SCROLLBAR_SIZE}px`, height: `${SCROLLBAR_SIZE}px` });
    gantt.timeDirScrollbarStyles = style;
    gantt.contentDirScrollbarStyles = style;
  }

  /** Takes the room for scrollbars off the chart. That for labels can't be known yet. */
  measure(): void {
    const { gantt } = this;
    // Two paddings lie between the rows and the scrollbar, and one between the scrollbar and the
    // edge of the chart. With a padding of 3, that makes 8 + 9 = 17 pixels.
    const room = SCROLLBAR_SIZE + 3 * gantt.getScrollbarPadding();
    const [below, beside] = [gantt.isTimeDirScrollbarOn(), gantt.isContentDirScrollbarOn()];
    const padding = LumoGanttStyleUtils.getComponentPaddingStart();
    this.#height = gantt.getHeight() - (below ? room : 0);
    this.#width = gantt.getWidth() - (beside ? room : 0) - padding;
    // From right to left, the scrollbar of the rows stands on the left and pushes the ground over,
    // while the padding lies on the right, where the smaller width already leaves it free.
    if (gantt.isRTL()) this.#x = beside ? room : 0;
    else this.#x = padding;
    // Needed here as well, since `placeLabels` returns early without labels and the canvas then
    // keeps these values.
    this.#placeCanvas();
  }

  /** Takes the room for the labels of the rows, and puts them there. */
  placeLabels(): void {
    const { gantt } = this;
    const rowObjs = gantt.getDataLayoutManager().getRowObjs();
    const isShown = gantt.isRowAxisEnabled() && rowObjs.length > 0;
    if (isShown && !this.rowAxis) {
      this.rowAxis = new LumoGanttRowAxis(gantt);
      gantt.addChild(this.rowAxis);
    }
    const width = isShown ? (this.rowAxis?.measure(this.#width, rowObjs) ?? 0) : 0;
    if (width === 0) {
      this.#removeLabels();
      return;
    }
    const gap = LumoGanttStyleUtils.getRowAxisGap();
    // With `#x` 0, `#width` 600, labels of 120 and a gap of 10, the ground keeps 470. From left to
    // right it starts at 130 and the labels at 0; from right to left it stays at 0 and the labels
    // start at 470 + 10 = 480.
    this.#width -= width + gap;
    if (!gantt.isRTL()) this.#x += width + gap;
    this.#placeCanvas();
    this.rowAxis?.adjustPosition(
      gantt.isRTL() ? this.#x + this.#width + gap : this.#x - gap - width,
      this.#height,
    );
  }

  render(): void {
    this.#background.setX(this.#x).setWidth(this.#width).setHeight(this.#height);
    const clip = new ClipPath();
    clip.addRect(this.#x, 0, this.#width, this.#height);
    this.#background.setClipPath(clip);
    this.#renderDivider();
  }

  /** New data leaves scrollbars and buttons in the user's hand. */
  renderControls(): void {
    this.#renderTimeScrollbar();
    this.#renderRowScrollbar();
    this.#renderZoomControls();
  }

  /** Says why there is nothing to see, in place of all that was. @param axesHeight pixels that the axes still take */
  showMessage(text: string, axesHeight: number): void {
    const { gantt } = this;
    gantt.removeEmptyText();
    this.#removeLabels();
    gantt.removeZoomControls();
    // Forgets the old position, or `#renderZoomControls` would take the removed buttons for
    // present when they are due at the same place again.
    this.#zoomPlace = '';
    for (const scrollbar of [gantt.timeDirScrollbar, this.getRowScrollbar()]) scrollbar?.setVisible(false);
    // Axes at the top push the message down; axes at the bottom just shorten its space.
    const y = gantt.getStartYOffset() + (gantt.getAxisPosition() === 'top' ? axesHeight : 0);
    const space = new Rectangle(
      gantt.getStartXOffset(),
      y,
      gantt._canvasLength,
      gantt._canvasSize - axesHeight,
    );
    const message = gantt.renderEmptyText(gantt, text, space, gantt.getEventManager());
    message.addClassName(getStyleClass('nodata'));
  }

  getRowScrollbar(): SimpleScrollbar | null {
    return this.gantt.contentDirScrollbar as SimpleScrollbar | null;
  }

  /** The canvas lies in the border of the ground. */
  #placeCanvas(): void {
    const { gantt } = this;
    const border = LumoGanttStyleUtils.getChartStrokeWidth(gantt.getOptions());
    gantt.setStartXOffset(this.#x + border);
    gantt.setStartYOffset(border);
    // Scrollbars and labels can take more than a small chart has. The length then stays at 1 and
    // the size at 0 instead of going negative.
    gantt._canvasLength = Math.max(this.#width - 2 * border, 1);
    gantt._canvasSize = Math.max(this.#height - 2 * border, 0);
  }

  #renderDivider(): void {
    const { gantt } = this;
    // A context that doesn't have `getThemeBehavior` gives undefined here, which counts as a theme
    // that needs the line.
    const isShown = this.rowAxis !== null && gantt.getCtx().getThemeBehavior?.() !== 'brevin';
    if (isShown && !this.#divider) {
      this.#divider = new Line(gantt.getCtx(), 0, 0, 0, 0);
      this.#divider.setClassName(getStyleClass('majorvgridline'));
      this.#divider.setPixelHinting(true);
      gantt.addChild(this.#divider);
    }
    const startX = gantt.getStartXOffset();
    // In the middle of a pixel, the line covers only that.
    const x = gantt.isRTL() ? startX + gantt._canvasLength : Math.round(startX) + 0.5;
    this.#divider?.setX1(x).setX2(x).setY1(gantt.getStartYOffset()).setY2(this.#height);
    // Once made, the line is kept and merely hidden while there are no labels.
    this.#divider?.setVisible(isShown);
  }

  #removeLabels(): void {
    this.rowAxis?.removeFromParent();
    this.rowAxis?.destroy();
    // Null lets `placeLabels` build new labels later and tells `#renderDivider` to hide its line.
    this.rowAxis = null;
  }

  #addScrollbar(): SimpleScrollbar {
    const { gantt } = this;
    // The handler is passed unbound, with the chart beside it as the object to call it on.
    const scrollbar = new SimpleScrollbar(gantt.getCtx(), gantt.processScrollbarEvent, gantt);
    gantt.addChild(scrollbar);
    return scrollbar;
  }

  #renderTimeScrollbar(): void {
    const { gantt } = this;
    // Made when first needed and then kept. If the option is turned off later, the scrollbar is
    // hidden; if it was never on, the calls below do nothing.
    if (gantt.isTimeDirScrollbarOn()) gantt.timeDirScrollbar ??= this.#addScrollbar();
    const { timeDirScrollbar: scrollbar } = gantt;
    scrollbar?.setVisible(gantt.isTimeDirScrollbarOn());
    scrollbar?.setTranslate(this.#x, this.#height + 2 * gantt.getScrollbarPadding());
    const options = {
      min: gantt._start,
      max: gantt._end,
      viewportMin: gantt.getViewportStartTime(),
      viewportMax: gantt.getViewportEndTime(),
      isReversed: gantt.isRTL(),
    };
    scrollbar?.render(options, this.#width, SCROLLBAR_SIZE);
  }

  /** Its values are the places of the rows, which lie the higher, the further they are scrolled. */
  #renderRowScrollbar(): void {
    const { gantt } = this;
    const isOn = gantt.isContentDirScrollbarOn();
    if (isOn) gantt.contentDirScrollbar ??= this.#addScrollbar();
    const scrollbar = this.getRowScrollbar();
    const [top, height, rows] = [
      gantt.getDatabodyStart(),
      gantt.getDatabodyHeight(),
      gantt.getContentHeight(),
    ];
    // Hidden while all rows fit, though the option is on.
    scrollbar?.setVisible(isOn && rows > height);
    const padding = gantt.getScrollbarPadding();
    const x = gantt.isRTL() ? padding : gantt.getWidth() - SCROLLBAR_SIZE - padding;
    scrollbar?.setTranslate(x, gantt.getStartYOffset() + top);
    const y = gantt.getLayers().getTranslateY();
    // With `top` 40, a height of 300 and rows of 1000, the range is -960 to 40. At a `y` of 40 the
    // view covers -260 to 40, the first rows; scrolled by 700, `y` is -660 and the view ends at
    // -960, exactly the minimum. If the rows are shorter than the view, the height takes their
    // place, so the view fills the range.
    const options = {
      min: top - Math.max(rows, height),
      max: top,
      viewportMin: y - height,
      viewportMax: y,
      isHorizontal: false,
      isReversed: true,
    };
    scrollbar?.render(options, SCROLLBAR_SIZE, height);
  }

  #renderZoomControls(): void {
    const { gantt } = this;
    const {
      _DEFAULT_ZOOM_CONTROL_PADDING: padding,
      _DEFAULT_ZOOM_CONTROL_DIAMETER: diameter,
      _DEFAULT_ZOOM_CONTROL_SPACING: spacing,
    } = LumoGanttStyleUtils;
    const startX = gantt.getStartXOffset();
    const edge = gantt.getStartYOffset() + gantt.getAxesHeight() + padding;
    const posX = gantt.isRTL() ? startX + padding : startX + gantt._canvasLength - padding - diameter;
    const isTop = gantt.getAxisPosition() === 'top';
    // With the axes at the bottom, `edge` counts from there, and both buttons must fit above it.
    // For a height of 400, an edge of 60, a diameter of 32 and a spacing of 8, the first starts at
    // 268 and the second at 308, which ends at 340.
    const posY = isTop ? edge : this.#height - edge - 2 * diameter - spacing;
    const place = gantt.isZoomable() ? `${posX} ${posY}` : '';
    // Buttons that stay where they are aren't drawn again, and nothing is removed when there were
    // none before.
    if (place === this.#zoomPlace) return;
    this.#zoomPlace = place;
    if (!place) {
      gantt.removeZoomControls();
      return;
    }
    const { zoomIn, zoomOut } = gantt._resources as Record<string, string>;
    gantt.renderZoomControls({
      zoomInProps: { imageSize: 16, class: zoomIn, posX, posY },
      zoomOutProps: { imageSize: 16, class: zoomOut, posX, posY: posY + diameter + spacing },
    });
  }
}
