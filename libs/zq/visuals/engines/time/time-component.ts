import type { PlainRecord } from 'zqs/zqcore-base';
import {
  Agent,
  ClipPath,
  Container,
  CSSStyle,
  type Point,
  type SimpleScrollbar,
  type SimpleScrollbarEvent,
} from 'zqs/zqlumo-toolkit';
import { toPublicData } from './public-data';
import { SharedGlassPane } from './shared-glass-pane';
import { type ParsedTimeOptions, type TimeOptions, toTime } from './time-options';
import { TimeZoom } from './time-zoom';

/** Is there for screen readers alone. */
const HIDDEN_STYLE = {
  clip: 'rect(1px, 1px, 1px, 1px)',
  height: '1px',
  overflow: 'hidden',
  position: 'absolute',
  whiteSpace: 'nowrap',
  width: '1px',
};

/** Pixels of a scrollbar across, and those on each side of it. */
const SCROLLBAR_SIZE = 3;
const SCROLLBAR_PADDING = 3;

/** A mode that the options allow, and that is switched off for a while now and then. */
interface Mode {
  isAllowed: boolean;
  isOn: boolean;
}

function setMode(mode: Mode, isOn: boolean, isFromOptions: boolean): void {
  if (isFromOptions) mode.isAllowed = isOn;
  mode.isOn = isOn && mode.isAllowed;
}

/**
 * The base of views of time. It knows which part of a range is in view, and lets people move and zoom that; components
 * draw the range into the time zoom canvas:
 *
 *     override applyStyleValues() {
 *       this._canvasLength = this.Width;
 *       this._canvasSize = this.Height;
 *     }
 */
export abstract class TimeComponent<O extends TimeOptions = TimeOptions> extends TimeZoom<O> {
  /** What the element gives its component, such as icons. */
  _resources: Record<string, unknown> = {};
  _inlineStyle: CSSStyle | null = null;
  _timeDirScrollbar: ParsedTimeOptions['timeDirScrollbar'];
  _contentDirScrollbar: ParsedTimeOptions['contentDirScrollbar'];
  /** How thick scrollbars are. */
  timeDirScrollbarStyles = new CSSStyle(`height: ${SCROLLBAR_SIZE}px; width: ${SCROLLBAR_SIZE}px`);
  contentDirScrollbarStyles = this.timeDirScrollbarStyles;
  /** The scrollbar along time, and those across it. Components make them. */
  timeDirScrollbar: SimpleScrollbar | null = null;
  contentDirScrollbar: SimpleScrollbar | SimpleScrollbar[] | null = null;
  readonly #panning: Mode = { isAllowed: true, isOn: true };
  readonly #marquee: Mode = { isAllowed: false, isOn: false };
  readonly #glassPane = new SharedGlassPane(this);
  #liveRegion: HTMLElement | null = null;
  #isViewportHeld = false;
  /** Where the pointer was at the last step of a drag, on the stage. */
  #dragged: Point | null = null;

  /** Reads the component's own options. */
  abstract Parse(options: O): ParsedTimeOptions;

  /** Sets the size and the place of the canvas. */
  abstract applyStyleValues(): void;

  /** Components extend it by drawing. @param options without them, only the size is new */
  override render(options: Partial<O> | null | undefined, width: number, height: number): void {
    if (options) {
      this._resources = options._resources ?? {};
      this.SetOptions(options);
      const { dragMode, selectionMode } = this.Options;
      this.SetPanningEnabled(!dragMode || dragMode === 'pan', true);
      this.SetMarqueeEnabled(dragMode === 'select' && selectionMode === 'multiple', true);
    }
    this.Width = width;
    this.Height = height;
    if (this.Options) this._applyParsedProperties(this.Parse(this.Options));
  }

  override SetOptions(options?: Partial<O> | null): void {
    super.SetOptions(options);
    this.Options = this.Defaults.calcOptions(options);
    this.#readViewport(this.Options);
    if (Agent.isEnvironmentTest()) {
      Object.assign(this.Options, { animationOnDisplay: 'none', animationOnDataChange: 'none' });
    }
  }

  /** Components first keep what is their own, and then call this. */
  _applyParsedProperties(parsed: ParsedTimeOptions): void {
    this._start = parsed.start;
    this._end = parsed.end;
    this._inlineStyle = parsed.inlineStyle ?? null;
    this._timeDirScrollbar = parsed.timeDirScrollbar;
    this._contentDirScrollbar = parsed.contentDirScrollbar;
    this.applyStyleValues();
  }

  /** Puts the canvas into a container, which shows only the part in view. */
  renderTimeZoomCanvas(container: Container): void {
    this._timeZoomCanvas ??= new Container(this.context, 'g', 'iCanvas');
    const { x, y, w, h } = this.getCanvasBounds();
    const clip = new ClipPath();
    clip.addRect(x, y, w, h);
    container.setClipPath(clip);
    if (!container.contains(this._timeZoomCanvas)) container.addChild(this._timeZoomCanvas);
    this.applyTimeZoomCanvasPosition();
  }

  /** Follows a scrollbar. @param event times in place of values */
  processScrollbarEvent({ newMin, newMax }: SimpleScrollbarEvent, scrollbar: SimpleScrollbar): void {
    if (scrollbar !== this.timeDirScrollbar) return;
    this._viewStartTime = newMin;
    this._viewEndTime = newMax;
    this.applyTimeZoomCanvasPosition();
    this.dispatchEvent(this.createViewportChangeEvent());
  }

  isTimeDirScrollbarOn(): boolean {
    return this._timeDirScrollbar === 'on';
  }

  isContentDirScrollbarOn(): boolean {
    return this._contentDirScrollbar === 'on';
  }

  getTimeDirScrollbarStyle(): CSSStyle {
    return this.timeDirScrollbarStyles;
  }

  getContentDirScrollbarStyle(): CSSStyle {
    return this.contentDirScrollbarStyles;
  }

  /** Pixels on each side of a scrollbar. */
  getScrollbarPadding(): number {
    return SCROLLBAR_PADDING;
  }

  IsPanningEnabled(): boolean {
    return this.#panning.isOn;
  }

  /** @param isFromOptions what the options have switched off can't be switched on otherwise */
  SetPanningEnabled(isEnabled: boolean, isFromOptions = false): void {
    setMode(this.#panning, isEnabled, isFromOptions);
  }

  IsMarqueeEnabled(): boolean {
    return this.#marquee.isOn;
  }

  SetMarqueeEnabled(isEnabled: boolean, isFromOptions = false): void {
    setMode(this.#marquee, isEnabled, isFromOptions);
  }

  /** Begins to move the view with a pointer, whose place on the stage all three take. */
  beginDragPan(position: Point): void {
    this.#dragged = position;
  }

  /** Tells whether the view has moved. */
  contDragPan(position: Point): boolean {
    const last = this.#dragged;
    if (!last) return false;
    const [dx, dy] = [last.x - position.x, last.y - position.y];
    if (dx === 0 && dy === 0) return false;
    this._triggerViewportChange = true;
    this.#dragged = position;
    this.panBy(dx, dy);
    return true;
  }

  endDragPan(): void {
    this.#dragged = null;
    this.reportViewportChange();
  }

  /** While it is held, options don't move the view, since they still tell where it was before. */
  holdViewport(isHeld: boolean): void {
    this.#isViewportHeld = isHeld;
  }

  /** Announces that something is dragged. Whoever does so also ends it. */
  registerAndConstructGlassPane(): void {
    this.#glassPane.register(this.getGraphicalAreaBounds());
  }

  /** Lays the pane over the view, so that the pointer meets nothing else. */
  installGlassPane(): void {
    this.#glassPane.show();
  }

  unregisterAndDestroyGlassPane(): void {
    this.#glassPane.unregister();
  }

  setPanCursorUp(): void {
    this.setCursor('grab');
  }

  setPanCursorDown(): void {
    this.setCursor('grabbing');
  }

  /** Prepares what `updateLiveRegionText` needs. */
  renderAriaLiveRegion(id: string): void {
    if (this.#liveRegion) return;
    const region = document.createElement('div');
    region.id = id;
    region.setAttribute('aria-live', 'assertive');
    Object.assign(region.style, HIDDEN_STYLE);
    this.context.getContainer().append(region);
    this.#liveRegion = region;
  }

  /** Lets screen readers say a text at once. */
  updateLiveRegionText(text: string): void {
    if (this.#liveRegion) this.#liveRegion.textContent = text;
  }

  /**
   * A record as renderers and templates of applications get it.
   * @param kind "row" or "series"
   */
  static sanitizeData(data: PlainRecord, kind: string): PlainRecord {
    return toPublicData(data, kind);
  }

  override _release(): void {
    this.#liveRegion?.remove();
    super._release();
  }

  #isUnderWay(): boolean {
    return this.#isViewportHeld || this.#dragged !== null || this.isPinching();
  }

  /** Bindings set the two ends one after the other, so for a moment they may not fit together. */
  #readViewport(options: O): void {
    const read = (value: unknown) => toTime(this.context, value) ?? Number.NaN;
    const [start, end] = [read(options.start), read(options.end)];
    if (this.#isUnderWay()) {
      options.viewportStart = this.getViewportStartTime();
      options.viewportEnd = this.getViewportEndTime();
    }
    const [from, to] = [read(options.viewportStart), read(options.viewportEnd)];
    const [isFromValid, isToValid] = [start <= from && from < end, start < to && to <= end];
    const isReversed = isFromValid && isToValid && from >= to;
    this._viewStartTime = isFromValid && !isReversed ? from : null;
    this._viewEndTime = isToValid && !isReversed ? to : null;
    if (this._viewStartTime === null) options.viewportStart = '';
    if (this._viewEndTime === null) options.viewportEnd = '';
  }
}
