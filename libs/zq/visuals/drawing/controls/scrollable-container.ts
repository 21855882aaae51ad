import { clamp } from 'zqs/zqcore-base';
import { AnimFadeOut } from '../animation/canned-animations';
import { LumoTimer } from '../animation/timer';
import { LumoMouseEvent, type LumoTouch } from '../events/event-wrappers';
import { isTaken } from '../input/event-info';
import type { SimpleScrollbarEvent } from '../input/view-events';
import { Agent } from '../page/agent';
import type { Mask } from '../paint/mask';
import { Container } from '../scene/container';
import type { Displayable } from '../scene/displayable';
import type { LumoContext } from '../scene/rendering-context';
import { type DragEvent, SvgDocumentUtils } from '../scene/svg-document-utils';
import { Rect } from '../shapes/rect';
import { FADE_LENGTH, type FadedEdges, makeFadeMasks } from './fade-masks';
import { SimpleScrollbar } from './scrollbar';

const SCROLLBAR_THICKNESS = 6;
/** Milliseconds for which the scrollbar stays after the last turn of the wheel, and seconds in which it fades. */
const HIDE_DELAY = 1000;
const FADE_TIME = 0.3;
/** How far a line of the wheel moves the content. */
const PIXELS_PER_LINE = 30;
/** How much of the window a turn of the wheel moves on at most, so that nothing passes unseen. */
const FARTHEST_TURN = 0.75;

/**
 * A window on content that may be larger, and moves by the wheel or a finger. Put the content into `getScrollingPane()`, and call `prepareContent` when it
 * is complete.
 */
export class SimpleScrollableContainer extends Container {
  readonly #pane = new Container(this.context);
  readonly #maskedPane = new Container(this.context);
  readonly #masks: Record<FadedEdges, Mask>;
  readonly #scrollbar = new SimpleScrollbar(this.context, this.#followScrollbar, this);
  readonly #hideTimer = new LumoTimer(this.context, HIDE_DELAY, this.#fadeScrollbar, this, 1);
  readonly #keepsScrollbar: boolean;
  #fadeOut: AnimFadeOut | null = null;
  #isScrollbarVisible = false;
  #contentSize: number;
  /** Before and behind the content. */
  #margin = 0;
  /** Where in the browser's window the finger was last that moves the content. */
  #fingerPlace = 0;

  /**
   * @param width of the window in pixels, as is the height
   * @param scrolling whether the scrollbar is "always" there, or only while the content moves
   */
  constructor(
    context: LumoContext,
    private readonly width: number,
    private readonly height: number,
    scrolling: 'asNeeded' | 'always',
    private readonly isHorizontal = false,
  ) {
    super(context);
    // A finger doesn't show that there is more.
    this.#keepsScrollbar = scrolling === 'always' || Agent.isTouchDevice();
    this.#contentSize = this._getAvailSize();
    this.#masks = makeFadeMasks(width, height, isHorizontal);
    const background = new Rect(context, 0, 0, width, height);
    background.setInvisibleFill();
    this.addChild(background);
    this.#maskedPane.addChild(this.#pane);
    this.addChild(this.#maskedPane);
    this.#scrollbar.setVisible(false);
    this.addChild(this.#scrollbar);
    SvgDocumentUtils.addDragListeners(this, this.#startSwipe, this.#swipe, () => {}, this);
    if (!Agent.isTouchDevice()) {
      this.addEvtListener(LumoMouseEvent.MOUSEWHEEL, this._onMouseWheel, { passive: false }, this);
    }
  }

  getScrollingPane(): Container {
    return this.#pane;
  }

  /** Measures the content, and begins to show its start. */
  prepareContent(): void {
    const { x, y, w, h } = this.#pane.getDimensions();
    this.#margin = Math.max(this.isHorizontal ? x : y, 0);
    // What reaches beyond the start, such as the ground of a button, stays there.
    this.#contentSize = (this.isHorizontal ? x + w : y + h) + this.#margin;
    const hasScrollbar = this.hasScrollingContent();
    this.#scrollbar.setVisible(hasScrollbar && this.#keepsScrollbar);
    if (hasScrollbar) this.#renderScrollbar();
    this.scrollTo(0);
  }

  hasScrollingContent(): boolean {
    return this.#contentSize > this._getAvailSize();
  }

  /** Moves the content as little as is needed to show all of something inside it, clear of the edges that fade. */
  scrollIntoView(displayable: Displayable): void {
    if (!this.hasScrollingContent()) return;
    const { x, y, w, h } = displayable.getDimensions(this.#pane);
    const [start, extent] = this.isHorizontal ? [x, w] : [y, h];
    const size = this._getAvailSize();
    const distance = Math.max(this.#margin, Math.min(FADE_LENGTH, (size - extent) / 2));
    const lowest = start + extent - size + distance;
    const highest = start - distance;
    const offset = this.getOffset();
    if (offset < lowest) this.scrollTo(lowest);
    else if (offset > highest) this.scrollTo(highest);
  }

  /** How far the content has moved, in pixels. */
  getOffset(): number {
    return -(this.isHorizontal ? this.#pane.getTranslateX() : this.#pane.getTranslateY());
  }

  scrollTo(offset: number): void {
    const size = this._getAvailSize();
    const place = clamp(offset, 0, this.#contentSize - size);
    if (this.isHorizontal) this.#pane.setTranslateX(-place);
    else this.#pane.setTranslateY(-place);
    this.#scrollbar.setViewportRange(place, place + size);
    this._updateFade(place);
  }

  /** The extent of the window along which the content scrolls. */
  _getAvailSize(): number {
    return this.isHorizontal ? this.width : this.height;
  }

  _onMouseWheel(event: LumoMouseEvent): void {
    // With Control, the browser zooms.
    if (!this.hasScrollingContent() || event.getNativeEvent().ctrlKey) return;
    this._showScrollbar();
    const farthest = FARTHEST_TURN * this._getAvailSize();
    this.scrollTo(this.getOffset() - clamp(PIXELS_PER_LINE * (event.wheelDelta ?? 0), -farthest, farthest));
    event.preventDefault();
  }

  _showScrollbar(): void {
    if (this.#keepsScrollbar) return;
    if (!this.#isScrollbarVisible) {
      this.#fadeOut?.stop(true);
      this.#fadeOut = null;
      this.#scrollbar.setAlpha(1);
      this.#scrollbar.setVisible(true);
      this.#isScrollbarVisible = true;
    }
    this.#hideTimer.reset();
    this.#hideTimer.start();
  }

  /** Lets the edges fade behind which there is more. */
  _updateFade(offset: number): void {
    if (!this.hasScrollingContent()) this.#maskedPane.setMask(null);
    else if (offset <= 0) this.#maskedPane.setMask(this.#masks.end);
    else if (offset + this._getAvailSize() >= this.#contentSize) this.#maskedPane.setMask(this.#masks.start);
    else this.#maskedPane.setMask(this.#masks.both);
  }

  override _release(): void {
    this.#hideTimer.stop();
    this.#fadeOut?.stop();
    super._release();
  }

  #startSwipe(event: DragEvent): boolean {
    // On the scrollbar, a finger moves that.
    if (!('touches' in event) || event.touches.length !== 1 || isTaken(event)) return false;
    this.#fingerPlace = this.#getPlace(event.touches[0]);
    return this.hasScrollingContent();
  }

  #swipe(event: DragEvent): void {
    // Once the page scrolls with the finger, it does so to the end.
    if (!('touches' in event) || event.touches.length !== 1 || !event.getNativeEvent().cancelable) return;
    const [offset, place] = [this.getOffset(), this.#getPlace(event.touches[0])];
    this.scrollTo(offset + this.#fingerPlace - place);
    this.#fingerPlace = place;
    // Where the content ends, the page may scroll.
    if (this.getOffset() === offset) return;
    event.preventDefault();
    this._showScrollbar();
  }

  /** In the pixels of the drawing. Only the way from one place to the next counts. */
  #getPlace({ clientX, clientY }: LumoTouch): number {
    const { x, y } = this.context.pageToStageCoords(clientX, clientY);
    return this.isHorizontal ? x : y;
  }

  #renderScrollbar(): void {
    const { width, height, isHorizontal } = this;
    const options = { isHorizontal, min: 0, max: this.#contentSize, viewportMin: 0, viewportMax: 0 };
    if (isHorizontal) {
      this.#scrollbar.setTranslate(0, height - SCROLLBAR_THICKNESS);
      this.#scrollbar.render(options, width, SCROLLBAR_THICKNESS);
    } else {
      this.#scrollbar.setTranslate(Agent.isRightToLeft(this.context) ? 0 : width - SCROLLBAR_THICKNESS, 0);
      this.#scrollbar.render(options, SCROLLBAR_THICKNESS, height);
    }
  }

  #followScrollbar({ newMin }: SimpleScrollbarEvent): void {
    this._showScrollbar();
    this.scrollTo(newMin);
  }

  #fadeScrollbar(): void {
    this.#isScrollbarVisible = false;
    this.#fadeOut = new AnimFadeOut(this.context, this.#scrollbar, FADE_TIME);
    this.#fadeOut.setOnEnd(() => this.#scrollbar.setVisible(false));
    this.#fadeOut.play();
  }
}
