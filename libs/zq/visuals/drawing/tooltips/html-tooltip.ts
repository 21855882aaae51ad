import { LumoTimer } from '../animation/timer';
import { Rectangle } from '../geometry/rectangle';
import { Agent } from '../page/agent';
import type { LumoContext } from '../scene/rendering-context';
import { createElement, fillTip, type TipContent } from './tip-content';
import { getTipOffsets, getZoom, keepInView } from './tooltip-placement';

/** Holds the tips of all drawings of the page. */
const CONTAINER_ID = '_lumoTooltip_shared_container';
const TOOLTIP_CLASS = 'zq-lumo-tooltip zq-floating';
const DATATIP_CLASS = 'zq-lumo-datatip zq-floating';

/** What a renderer of an application is told of an item. */
export interface TipDataContext {
  parentElement?: Element | null;
  /** Ends what a template has put into the tip. */
  _tooltipTemplateCleanup?: (() => void) | null;
}

/** Fills the element that it is told of, or gives what the tip shows. */
export type TipRenderer<C extends TipDataContext = TipDataContext> = (
  dataContext: C,
) => TipContent | null | undefined;

/** A tip to show, or already shown. */
interface Tip {
  pageX: number;
  pageY: number;
  /** True for what a renderer has put into the element. */
  content: TipContent | true;
  isDatatip: boolean;
  borderColor?: string | null;
}

/** Whether a renderer has chosen the look of its tip. */
interface PreparedTip {
  hasClass: boolean;
  hasBorder: boolean;
}

function getContainer(): HTMLElement {
  let container = document.getElementById(CONTAINER_ID);
  if (!container) {
    container = document.createElement('div');
    container.id = CONTAINER_ID;
    document.body.append(container);
  }
  return container;
}

/** Browsers show a full screen and modal dialogs above all else, so that tips have to go there too. */
function bringToFront(drawing: Element): void {
  const container = getContainer();
  const layer = drawing.closest(':fullscreen, :modal, :popover-open');
  const isOnTop = layer !== null && layer !== document.documentElement;
  const parent = isOnTop ? layer : document.body;
  if (container.parentElement !== parent) parent.append(container);
  container.popover = isOnTop ? 'manual' : null;
  if (!isOnTop) return;
  // What has been opened since then would cover it.
  container.togglePopover(false);
  container.togglePopover(true);
}

/** Shows what there is to say of the item under the pointer, in an element of the page beside it. */
export class HtmlTooltipManager {
  /** Milliseconds for which the pointer must rest in a drawing before its first plain tip, and until one is the first. */
  static readonly _SHOW_DELAY = 400;
  static readonly _BORDER_COLOR = 'var(--zq-color-border-strong)';
  static readonly createElement = createElement;

  /** The tip that waits, or was the last to wait. */
  #next: Tip | null = null;
  #isDisplayed = false;
  /** When the last tip was hidden. */
  #hideTime = Number.NEGATIVE_INFINITY;
  #isDatatip = false;
  /** What a renderer has put into the element for the tip that comes next. */
  #prepared: PreparedTip | null = null;
  #cleanUpTemplate: (() => void) | null = null;
  readonly #showTimer: LumoTimer;

  constructor(
    protected readonly context: LumoContext,
    protected readonly id: string,
  ) {
    const { _SHOW_DELAY: delay } = HtmlTooltipManager;
    this.#showTimer = new LumoTimer(context, delay, () => this.#next && this.#display(this.#next), null, 1);
  }

  /**
   * Shows a plain text, after a while if no tip is up or was just before.
   * @param trackMouse lets it take the place of the tip that is up
   */
  showTooltip(
    pageX: number,
    pageY: number,
    text: string | null | undefined,
    _shape?: unknown,
    trackMouse = false,
    borderColor?: string | null,
  ): void {
    if (!text) return;
    this.#next = { pageX, pageY, content: text, isDatatip: false, borderColor };
    if (this.#showTimer.isRunning()) return;
    const follows = performance.now() - this.#hideTime < HtmlTooltipManager._SHOW_DELAY;
    if (Agent.isTouchDevice() || follows || (this.#isDisplayed && trackMouse)) this.#display(this.#next);
    else this.#showTimer.start();
  }

  /** Shows the values of an item at once. */
  showDatatip(
    pageX: number,
    pageY: number,
    content?: TipContent | true | null,
    borderColor?: string | null,
  ): void {
    if (!content) return;
    this.clearTooltip();
    this.#display({ pageX, pageY, content, isDatatip: true, borderColor });
  }

  hideTooltip(): void {
    this.clearTooltip();
    if (this.#isDisplayed) this.#hideTime = performance.now();
    this.#isDisplayed = false;
    this.#hideElement();
  }

  /** Takes the tip away until what it is for has been drawn anew. The next one doesn't have to wait once more. */
  suspendTooltip(): void {
    this.#next = null;
    this.#hideElement();
  }

  #hideElement(): void {
    this.#prepared = null;
    const element = document.getElementById(this.id);
    if (!element) return;
    // Without a size it can't make the page scroll.
    Object.assign(element.style, {
      visibility: 'hidden',
      overflow: 'hidden',
      width: '0px',
      height: '0px',
      left: '0px',
      top: '0px',
    });
    if (this.#cleanUpTemplate) this.#empty(element);
  }

  /** Forgets the tip that waits. */
  clearTooltip(): void {
    this.#showTimer.reset();
    this.#next = null;
  }

  /** Takes the element off the page, and the last one takes along what held it. The next tip brings both back. */
  release(): void {
    this.hideTooltip();
    document.getElementById(this.id)?.remove();
    const container = document.getElementById(CONTAINER_ID);
    if (container?.childElementCount === 0) container.remove();
  }

  getTooltipElem(): HTMLElement {
    return document.getElementById(this.id) ?? this.InitializeTooltipElem();
  }

  InitializeTooltipElem(): HTMLElement {
    const element = document.createElement('div');
    element.id = this.id;
    element.className = TOOLTIP_CLASS;
    element.setAttribute('role', 'tooltip');
    element.style.visibility = 'hidden';
    getContainer().append(element);
    this.InitContent(element);
    return element;
  }

  /** Prepares the new element for what is shown in it. */
  InitContent(_element: HTMLElement): void {}

  getTooltipBounds(): Rectangle {
    const element = this.getTooltipElem();
    element.style.height = 'auto';
    const { left, top } = element.style;
    const { offsetWidth, offsetHeight } = element;
    return new Rectangle(
      Number.parseInt(left, 10) || 0,
      Number.parseInt(top, 10) || 0,
      offsetWidth,
      offsetHeight,
    );
  }

  /** Lets an application's renderer make the tip. Gives true when it has filled the element itself. */
  getCustomTooltip<C extends TipDataContext>(
    renderer: TipRenderer<C>,
    dataContext: C,
  ): TipContent | true | null | undefined {
    const element = this.getTooltipElem();
    this.#empty(element);
    element.className = '';
    element.style.borderColor = '';
    dataContext.parentElement = element;
    // The host may hand a copy to the renderer, on which the clean-up then stands.
    const fixedContext = (this.context.fixRendererContext?.(dataContext) as C | undefined) ?? dataContext;
    const content = renderer(fixedContext);
    this.#prepared = { hasClass: element.className !== '', hasBorder: element.style.borderColor !== '' };
    this.#cleanUpTemplate = fixedContext._tooltipTemplateCleanup ?? null;
    return content == null && element.hasChildNodes() ? true : content;
  }

  /**
   * Places an element and shows it.
   * @param ignoresPointer whether the pointer reaches what lies below it
   * @param hasOffset whether it keeps clear of the pointer, which is at the given place
   */
  PostElement(
    element: HTMLElement,
    pageX: number,
    pageY: number,
    ignoresPointer: boolean,
    hasOffset: boolean,
  ): void {
    bringToFront(this.context.getContainer());
    const pointerEvents = ignoresPointer ? 'none' : 'auto';
    const natural = { width: '', height: '', overflow: '', left: '0px', top: '0px' };
    Object.assign(element.style, { pointerEvents, ...natural });
    const offsets = hasOffset ? this.#getOffsets() : { x: 0, y: 0 };
    const zoom = getZoom(element);
    this.positionTip(pageX + offsets.x * zoom, pageY + offsets.y * zoom, pageX, pageY);
    element.style.visibility = 'visible';
    this.context.getTooltipAttachedCallback?.()?.(element);
  }

  /** Puts the element at a place on the page, or as close as it can be seen whole beside the pointer. */
  positionTip(x: number, y: number, pointerX: number, pointerY: number): void {
    const { w, h } = this.getTooltipBounds();
    const element = this.getTooltipElem();
    const zoom = getZoom(element);
    const place = keepInView({ x, y, w: w * zoom, h: h * zoom }, { x: pointerX, y: pointerY });
    Object.assign(element.style, { left: `${place.x / zoom}px`, top: `${place.y / zoom}px` });
  }

  #getOffsets() {
    const [isTouch, isRtl] = [Agent.isTouchDevice(), Agent.isRightToLeft(this.context)];
    return getTipOffsets(this.getTooltipBounds(), { isDatatip: this.#isDatatip, isTouch, isRtl });
  }

  #display({ pageX, pageY, content, isDatatip, borderColor }: Tip): void {
    const element = this.getTooltipElem();
    const prepared = this.#prepared;
    this.#prepared = null;
    if (!prepared && content !== true) this.#empty(element);
    if (content !== true) fillTip(element, content);
    if (!prepared?.hasClass) element.className = isDatatip ? DATATIP_CLASS : TOOLTIP_CLASS;
    if (!prepared?.hasBorder) element.style.borderColor = borderColor || HtmlTooltipManager._BORDER_COLOR;
    this.#isDatatip = isDatatip;
    this.#isDisplayed = true;
    this.PostElement(element, pageX, pageY, true, true);
  }

  #empty(element: Element): void {
    this.#cleanUpTemplate?.();
    this.#cleanUpTemplate = null;
    element.replaceChildren();
  }
}
