import {
  disableAllFocusableElements,
  getActionableElementsInNode,
  getFocusableElementsInNode,
} from 'zqs/zqkeyboardfocus-utils';
import { Container } from 'zqs/zqlumo-toolkit';
import { releaseHtml } from './html-places';

/** What a renderer is told of an item, as the element has completed it. */
export interface ItemContext {
  /** What the user does with the item now, such as whether it is selected. */
  state?: unknown;
  /** The same as it was until then. */
  previousState?: unknown;
  /** The element leaves this here for content that it must end. */
  _contentCleanup?: () => void;
  /** The element leaves this here for content that follows its context. False when that has ended. */
  _followContext?: (next: object) => boolean;
}

/** Another visualization is drawn by its component. */
type Content = Node | readonly Node[] | Container;

/** Gives what an item is to show, or nothing when that stays as it is. */
export type ItemRenderer<C extends ItemContext = ItemContext> = (context: C) => Content | null | undefined;

/** Leaves the focus and typed texts as they are. */
function move(node: Node, parent: Element): void {
  if (node.isConnected && parent.isConnected) parent.moveBefore(node, null);
  else parent.append(node);
}

/**
 * What an application shows in place of a drawn item. A template is stamped only once and then follows the item's
 * state, so that people can go on with what they do in there. A function is asked for each state.
 *
 *     marker.addChild(content);
 *     content.show(options.renderer, context.fixRendererContext({ data, state, previousState }));
 *
 * The element must answer true to `_NeedsTrackableProperties`, or templates are stamped anew for each state. Where content
 * shall outlive renders, it also overrides `_CleanOldContent`. Controls inside are out of the tab order: the component's
 * `ActionableMode` leads there.
 */
export class ItemContent<C extends ItemContext = ItemContext> extends Container {
  /** Of what is shown. */
  #context: C | null = null;

  /**
   * Shows the item as it is now.
   * @param context a new one for each call
   * @returns whether something has taken the place of the content
   */
  show(render: ItemRenderer<C>, context: C): boolean {
    // The mouse may leave an item that is gone. Nobody would end what is made for that.
    if (this.destroyed) return false;
    releaseHtml(this);
    const previous = this.#context;
    // The renderer may put other content into the same context.
    const endPrevious = previous?._contentCleanup;
    const current = previous?._followContext?.(context) ? previous : context;
    const content = render(current);
    if (!content) return false;
    endPrevious?.();
    this.#context = current;
    this.#replaceContent(content);
    return true;
  }

  /**
   * Goes on with the content of the object that stood for the same item before, unless that has ended. Both must stand
   * in the page.
   */
  takeOver(previous: ItemContent<C>): void {
    const element = this.getContainerElem();
    this.#context?._contentCleanup?.();
    this.removeChildren();
    element.replaceChildren();
    this.addChild(previous.getChildAt(0));
    for (const node of [...previous.getContainerElem().childNodes]) move(node, element);
    this.#context = previous.#context;
    previous.#context = null;
  }

  override _release(): void {
    this.#context?._contentCleanup?.();
    this.#context = null;
    super._release();
  }

  #replaceContent(content: Content): void {
    const element = this.getContainerElem();
    this.removeChildren();
    if (content instanceof Container) {
      element.replaceChildren();
      this.addChild(content);
      return;
    }
    const nodes = [content].flat() as Node[];
    const isSame =
      nodes.length === element.childNodes.length && nodes.every((node, i) => node === element.childNodes[i]);
    // Only then Tab leads from one control in here to the next.
    const isKeyboardInside = getFocusableElementsInNode(element, true).length > 0;
    const place = getActionableElementsInNode(element).indexOf(document.activeElement as HTMLElement);
    if (!isSame) element.replaceChildren(...nodes);
    if (!isKeyboardInside) disableAllFocusableElements(element);
    if (place >= 0 && !isSame) getActionableElementsInNode(element)[place]?.focus({ preventScroll: true });
  }
}
