import type { Container } from '../scene/container';
import type { LumoContext } from '../scene/rendering-context';
import { HtmlTooltipManager } from './html-tooltip';

/** Above everything on the page: the highest place that there is. */
const TOP = '2147483647';

/** What can be drawn in a tip. */
export interface Renderable {
  getRootDisplayable(): Container;
  /** In pixels, as is the height. */
  getDisplayWidth(): number;
  getDisplayHeight(): number;
  Render?(): void;
}

/** Shows a drawing in place of a text, in an element of its own. */
export class LumoHtmlRichTooltipManager extends HtmlTooltipManager {
  #storedContext: LumoContext | null = null;

  override InitContent(element: HTMLElement): void {
    element.replaceChildren();
    element.className = 'zq-lumo-action-popup zq-floating';
    element.setAttribute('role', 'menu');
    this.#storedContext = this.context.createContext(element, 'LumoCustomTooltip');
    this.#storedContext.removeSizingSvg();
  }

  override release(): void {
    super.release();
    this.#storedContext?.destroy();
    this.#storedContext = null;
  }

  /** The context of the drawing in the element. */
  GetStoredContext(): LumoContext | null {
    this.getTooltipElem();
    return this.#storedContext;
  }

  /** @param noEvents whether the pointer reaches what lies below */
  showRichElementAtPosition(
    pageX: number,
    pageY: number,
    renderable: Renderable,
    useOffset: boolean,
    noEvents: boolean,
  ): void {
    const context = this.GetStoredContext();
    if (!context) return;
    const element = this.getTooltipElem();
    element.style.zIndex = TOP;
    const stage = context.getStage();
    stage.removeChildren();
    stage.addChild(renderable.getRootDisplayable());
    renderable.Render?.();
    const root = context.getSvgDocument();
    root.setAttribute('width', String(renderable.getDisplayWidth()));
    root.setAttribute('height', String(renderable.getDisplayHeight()));
    this.PostElement(element, pageX, pageY, noEvents, useOffset);
  }
}
