import {
  Agent,
  type AnimatedItem,
  type Automation,
  BaseComponent,
  BlackBoxAnimationHandler,
  type CategoryHighlightEvent,
  CategoryRolloverHandler,
  ComponentEventType,
  Container,
  DataAnimationHandler,
  type Displayable,
  type FiredEvent,
  type LogicalObject,
  type Playable,
  Rectangle,
  type SelectionEvent,
  SelectionHandler,
} from 'zqs/zqlumo-toolkit';
import { ItemAutomation } from './item-automation';
import type { ItemOptions } from './item-options';

type AnimatedItems = readonly AnimatedItem[];

/** What an item of the option `items` stands for once it is drawn. */
export interface ItemObject extends LogicalObject {
  /** The record in the options that it was made of. */
  getItem(): object;
}

/**
 * A visualization that draws single items, which people select and single out by their categories. Each render draws
 * all of them anew, and lets the new drawing take the place of the old one, with an animation if the options ask for it.
 */
export abstract class ItemComponent<O extends ItemOptions = ItemOptions> extends BaseComponent<O> {
  /** Nothing where items can't be selected. */
  SelectionHandler: SelectionHandler | null = null;
  /** What was drawn before, while it is on its way out. */
  _oldContainer: Container | null = null;
  /** Holds single items that are on their way out. */
  _deleteContainer: Container | null = null;
  #content: Container | null = null;
  /** The room that the last render was given. */
  #room = '';
  #automation?: Automation;
  #numberFormat?: { format(value: number): string } | null;

  /** What the drawn items stand for, in the order in which the keyboard goes through them. */
  abstract getObjects(): readonly LogicalObject[];

  /** The drawn items, which know how to come and go. */
  abstract GetAnimatedItems(): AnimatedItems;

  /** In milliseconds. */
  abstract GetAnimationDuration(): number;

  /** Milliseconds for which the pointer rests before the first item stands out. */
  abstract GetHoverDelay(): number;

  /** Components whose parts have other names than "item[2]" bring an automation of their own. */
  getAutomation(): Automation {
    this.#automation ??= new ItemAutomation(this);
    return this.#automation;
  }

  override SetOptions(options?: Partial<O> | null): void {
    super.SetOptions(options);
    if (options || !this.Options) this.Options = this.Defaults.calcOptions(options);
    if (Agent.isEnvironmentTest()) {
      Object.assign(this.Options, { animationOnDisplay: 'none', animationOnDataChange: 'none' });
    }
    const { selectionMode: mode } = this.Options;
    const isSelectable = mode === SelectionHandler.TYPE_SINGLE || mode === SelectionHandler.TYPE_MULTIPLE;
    this.SelectionHandler = isSelectable ? new SelectionHandler(this.context, mode) : null;
    this.EventManager?.setSelectionHandler(this.SelectionHandler);
  }

  override select(selection: readonly unknown[]): void {
    this.Options.selection = [...selection];
    this.ShowSelection();
  }

  override highlight(categories?: readonly string[] | null): void {
    this.Options.highlightedCategories = [...(categories ?? [])];
    const matchesAny = this.Options.highlightMatch === 'any';
    CategoryRolloverHandler.highlight(categories, this.getObjects(), matchesAny);
  }

  /** Remembers what the user has done, for the next render. */
  override processEvent(event: FiredEvent, source?: unknown): void {
    if (event.type === ComponentEventType.SELECTION) {
      this.Options.selection = (event as SelectionEvent).selection;
    } else if (event.type === ComponentEventType.CATEGORY_HIGHLIGHT) {
      // All may have been drawn anew since the pointer came.
      this.highlight((event as CategoryHighlightEvent).categories as string[]);
    }
    super.processEvent(event, source);
  }

  /** A count as people read it in their language. */
  formatCount(count: number): string {
    this.#numberFormat ??= this.context.getNumberConverter?.({}) ?? null;
    return this.#numberFormat?.format(count) ?? String(count);
  }

  /** The ids of all that a drag takes along. What isn't selected is selected by it. */
  getDragRowKeys(object: LogicalObject): unknown[] {
    if (!object.isSelected?.()) {
      this.SelectionHandler?.processClick(object, false);
      this.EventManager?.fireSelectionEvent(object);
    }
    return this.#getSelected().map((selected) => selected.getId?.());
  }

  getDragFeedback(): readonly Displayable[] {
    return this.#getSelected().flatMap((selected) => selected.getDisplayables?.() ?? []);
  }

  /**
   * Draws anew.
   * @param room what the owner has given for the drawing. Where only that has changed, nothing is animated.
   * @param draw puts the items into the container, which stands in the page already
   * @param onEnd closes the render when all stands in its place
   */
  protected Redraw(room: string, draw: (container: Container) => void, onEnd: () => void): void {
    const [oldContainer, oldItems] = [this.#content, this.GetAnimatedItems()];
    const isResize = oldContainer !== null && room !== this.#room;
    this.#room = room;
    this.EventManager?.hideKeyboardFocusEffect();
    this.EventManager?.interruptTip();
    // There may be items now in place of the text that said there were none.
    this.getOptionsCache().clearCache();
    this.#content = new Container(this.context);
    this.addChild(this.#content);
    draw(this.#content);
    // Not after the animation: the host asks at once whether the keyboard shall stop here.
    this.UpdateAriaAttributes();
    this.ShowSelection();
    // What stands out does so on its way, too.
    if (this.Options.highlightedCategories?.length) this.highlight(this.Options.highlightedCategories);
    this._oldContainer = oldContainer;
    const mayAnimate = !isResize && this.MayAnimate();
    const animation = mayAnimate ? this.#createAnimation(this.#content, oldItems) : null;
    if (animation) {
      animation.setOnEnd(onEnd, this);
      this.PlayAnimation(animation);
    } else {
      onEnd.call(this);
    }
  }

  /** Lets those objects look selected that the options name. */
  protected ShowSelection(): void {
    this.SelectionHandler?.processInitialSelections(this.Options.selection, this.getObjects());
  }

  /** Clears away what an animation has left. */
  protected RemoveOldDrawing(): void {
    for (const container of [this._oldContainer, this._deleteContainer]) {
      container?.removeFromParent();
      container?.destroy();
    }
    this._oldContainer = null;
    this._deleteContainer = null;
    this.ResumeListening();
  }

  /** Tells the host of the end of a render, unless the next one has already begun. */
  protected ReportRenderEnd(): void {
    const isOver = !this.AnimationStopped;
    this.Animation = null;
    this.AnimationStopped = false;
    if (!isOver) return;
    this.EventManager?.resumeTip();
    this.RenderComplete();
  }

  /**
   * What lets the first drawing appear; nothing for one that is there at once.
   * @param type of the option `animationOnDisplay`
   */
  protected GetDisplayAnimation(type: string, content: Container): Playable | null {
    if (type === 'auto') return this.#animateItems([]);
    return BlackBoxAnimationHandler.getInAnimation(this.context, type, content, ...this.#getStage());
  }

  /** What collects the animations of single items. */
  protected CreateAnimationHandler(deleteContainer: Container): DataAnimationHandler {
    return new DataAnimationHandler(this.context, deleteContainer);
  }

  /** Lets each item come, change or go by itself. */
  protected AnimateItems(handler: DataAnimationHandler, oldItems: AnimatedItems): void {
    handler.constructAnimation(oldItems, this.GetAnimatedItems());
  }

  #createAnimation(content: Container, oldItems: AnimatedItems): Playable | null {
    const { animationOnDisplay, animationOnDataChange: type } = this.Options;
    const old = this._oldContainer;
    if (!old) return this.GetDisplayAnimation(animationOnDisplay, content);
    if (type === 'auto') return this.#animateItems(oldItems);
    const { getCombinedAnimation } = BlackBoxAnimationHandler;
    return getCombinedAnimation(this.context, type, old, content, ...this.#getStage());
  }

  #animateItems(oldItems: AnimatedItems): Playable | null {
    this._deleteContainer = new Container(this.context);
    // What goes must not lie over what takes its room.
    this.addChildAt(this._deleteContainer, this.#content ? this.getChildIndex(this.#content) : 0);
    const handler = this.CreateAnimationHandler(this._deleteContainer);
    this.AnimateItems(handler, oldItems);
    this._oldContainer?.removeFromParent();
    return handler.getNumPlayables() > 0 ? handler.getAnimation() : null;
  }

  /** Where whole drawings are animated, and for how many seconds. */
  #getStage(): [bounds: Rectangle, seconds: number] {
    return [new Rectangle(0, 0, this.Width, this.Height), this.GetAnimationDuration() / 1000];
  }

  #getSelected(): LogicalObject[] {
    return this.SelectionHandler?.getSelection() ?? [];
  }
}
