import { SURROGATE_ATTR } from 'zqs/zqattributes';
import zq, { KeyUtils } from 'zqs/zqcore-base';
import { DomUtils } from 'zqs/zqdomutils';
import { FocusUtils } from 'zqs/zqfocusutils';
import { AllKeySetImpl, type KeySet } from 'zqs/zqkeyset';
import { LoadingStatus } from 'zqs/zqloadingstatus';
import { services } from 'zqs/zqservices';
import type { ContentHost, ItemContext } from '../content/content-handler';
import { LOADING_ICON_CLASS, REMOVED_CLASS } from '../style-classes';
import type { DndContext } from './dnd-context';
import { findSameControl } from './same-control';
import { ListInput } from './user-input';

/** The most cards that come one after the other. The rest comes with the last of them. */
const CARDS_IN_TURN = 12;

/** What closes by Escape. */
const SURFACES = '[role$="dialog"], zq-drawer-popup, .zq-popup-content, .zq-offcanvas-open';

/** Answers the content handler, and takes in what it tells of the items. */
export class ListContentHost extends ListInput implements ContentHost {
  protected readonly status = new LoadingStatus(this.classes.status, LOADING_ICON_CLASS);
  #dnd?: DndContext | null;

  isAvailable(): boolean {
    return true;
  }

  /** Drag and drop, when its module is loaded and the page wants it. */
  GetDnDContext(): DndContext | null {
    const { drag, drop, reorder } = this.GetOption('dnd') ?? {};
    const isWanted = Boolean(drag || drop || reorder?.items === 'enabled');
    if (!isWanted || !zq.ListViewDndContext) return null;
    this.#dnd ??= new zq.ListViewDndContext(this) as DndContext;
    return this.#dnd;
  }

  /** For a list whose page wants dragging only now, or no longer. */
  protected prepareDragging(): void {
    const dnd = this.GetDnDContext();
    if (dnd) for (const item of this.getItems()) dnd.itemRenderComplete(item, this._getContextForItem(item));
    this.#dnd?.setSelectionDraggable();
  }

  itemRenderComplete(item: HTMLElement, context: ItemContext): void {
    // The page may set options between two items.
    this.ClearCache();
    this.showSelectable(item);
    const { current } = this;
    // An element that loses its tab stop loses the focus with it, so one that stays keeps both.
    if (current.element && item !== current.element && KeyUtils.equals(context.key, current.key)) {
      current.moveTo(item, context.key);
    }
    if (this.frontier && KeyUtils.equals(context.key, this.GetKey(this.frontier))) this.frontier = item;
    if (context.leaf === false) {
      this.SetState(item, 'collapsed');
      this.describeDisclosure(item);
      const isOpen = this._shouldExpand(context.key) && !this.isSuccessor(item, context.key);
      if (isOpen) this.ExpandItem(item, null, false, false);
    }
    this.GetDnDContext()?.itemRenderComplete(item, context);
  }

  itemChanged(item: HTMLElement, focused: Element | null): void {
    this.showSelectable(item);
    this.GetDnDContext()?.itemRenderComplete(item, this._getContextForItem(item));
    if (focused) this.#replaceLostFocus(item, focused);
  }

  itemReappears(item: HTMLElement): void {
    this.showSelectable(item);
    this.showExpandedItem(item, false);
  }

  /** The control with the focus may have gone with a change, or be of no use now. Then the item takes over. */
  async #replaceLostFocus(item: HTMLElement, focused: Element): Promise<void> {
    await services.whenBindingUpdatesDelivered?.();
    const { activeElement } = document;
    const isElsewhere = activeElement !== focused && activeElement !== document.body;
    if (isElsewhere || FocusUtils.isFocusable(focused)) return;
    this.#focusItem(item);
  }

  #focusItem(item: HTMLElement): void {
    this.moveCurrentItem(item, null);
    this.ActiveAndFocus();
  }

  itemLeaves(item: HTMLElement, isMoved = false): void {
    if (item.contains(this.frontier)) this.frontier = null;
    const isCurrent = item.contains(this.current.element);
    if (isMoved) {
      if (isCurrent) this.releaseCurrentItem(item);
      return;
    }
    // What it offers would be done to the next item.
    if (isCurrent) this.component._CloseContextMenu();
    // A control in the item, such as the one that deletes it, may have the focus without that.
    const hasFocus = item.contains(document.activeElement);
    // That control may have opened a dialog, which gives the focus back to the list.
    const isAsked = item === this.leftItem && document.activeElement?.closest('[role$="dialog"]');
    if (!isCurrent && !hasFocus && !isAsked) return;
    const stays = (each: HTMLElement) => this.FindElementByKey(this.GetKey(each)) === each;
    const items = this.getItems().filter((each) => each === item || (stays(each) && !this.SkipFocus(each)));
    const place = items.indexOf(item);
    const next = items[place + 1] ?? items[place - 1];
    const isAtButton = this.getFocusItem(next ?? item).matches('button');
    // Who has clicked a button goes on by mouse, and the next key would press that of the next item.
    if (hasFocus && isAtButton && DomUtils.recentPointer()) {
      this.forgetFocus();
      // Surfaces hear their keys only from inside, unless they are modal. Elsewhere, keys scroll where the item was.
      const surface = this.container.closest<HTMLElement>(SURFACES);
      const isModal = surface?.closest(`[${SURROGATE_ATTR}]`)?.hasAttribute('aria-modal');
      if (!isModal) surface?.focus({ preventScroll: true });
    }
    if (!next) {
      this.releaseCurrentItem(item);
    } else if (hasFocus || !this.isControlInUse()) {
      // The user may have scrolled away from it.
      this.moveCurrentItem(next, null);
    } else {
      this.current.moveTo(next, this.GetKey(next));
      this._setCurrentItemOption(this.current.key, null, next);
    }
  }

  itemRemoveComplete(_item: HTMLElement): void {}

  isInUse(item: HTMLElement): boolean {
    const isAtHand = item === this.current.element || item === this.frontier;
    return isAtHand || item.contains(document.activeElement) || Boolean(this.#dnd?.isMoving(item));
  }

  restoreFocus(item: HTMLElement, old: HTMLElement): void {
    const { actionableMode } = this;
    const isActionable = actionableMode.isOn();
    const content = this.getFocusItem(item);
    const control = findSameControl(document.activeElement, this.getFocusItem(old), content);
    control?.focus({ preventScroll: true });
    // A pointer leads to the controls of an item without that mode.
    if (isActionable && control) actionableMode.enter(content);
    else actionableMode.exit();
    if (!control) this.#focusItem(item);
  }

  itemsLeave(): void {
    this.releaseCurrentItem();
    this.frontier = null;
    if (!this.GetOption('scrollPosition')?.y) this.goToTop();
  }

  announceLoading(): void {
    const { contentHandler } = this;
    const showSkeletons = () => contentHandler?.renderInitialSkeletons?.();
    const text = this.getTranslatedString('msgFetchingData');
    this.status.show(text, this._getShowStatusDelay(), this.usesSkeletons() ? showSkeletons : undefined);
  }

  renderComplete(isUpdate: boolean): void {
    this.status.hide();
    this.ClearCache();
    this.showText();
    this.GetDnDContext()?.setSelectionDraggable();
    this.restoreCurrentItem(isUpdate);
    this._updateFirstSelectedItem();
    if (isUpdate) {
      this.selectRequiredItem();
      this.continueScrolling();
      return;
    }
    this.syncScrollPosition();
    this.enforceSelectionRequired();
    if (this.isCardLayout()) this.#letCardsIn();
  }

  /** After new data the list begins at its top, or at what is selected when it can get there. */
  adjustScrollPositionValueOnFetch(): void {
    const [firstKey] = this.#getSelectedKeys(this.getSelected());
    const key = this.frontier ? this.GetKey(this.frontier) : firstKey;
    if (!this.isSelectionEnabled() || key === undefined || !this._isScrollToKey()) this.beginAtTop();
    else this.returnTo({ ...this.GetOption('scrollPosition'), x: 0, offsetX: 0, offsetY: 0, key });
  }

  beginAtTop(): void {
    this.returnTo({ x: 0, offsetX: 0, offsetY: 0, y: 0, key: null, index: 0 });
  }

  protected override canHover(item: HTMLElement): boolean {
    return super.canHover(item) && !this.GetDnDContext()?.isDndInProgress();
  }

  protected override handleOtherKey(event: KeyboardEvent): boolean {
    return this.GetDnDContext()?.HandleKeyDown(event) ?? false;
  }

  protected override _setSelectionOption(selected: KeySet, event: Event | null, items?: HTMLElement[]): void {
    super._setSelectionOption(selected, event, items);
    this.GetDnDContext()?.setSelectionDraggable();
  }

  override PrepareContextMenu(item: HTMLElement | null): void {
    const menu = this.component._GetContextMenu();
    if (menu) this.GetDnDContext()?.prepareContextMenu(menu, item && !this.SkipFocus(item) ? item : null);
  }

  #getSelectedKeys(selected: KeySet): Iterable<unknown> {
    return selected instanceof AllKeySetImpl
      ? []
      : (selected as { values(): Set<unknown> } & KeySet).values();
  }

  /** An empty list says so. */
  protected showText(): void {
    const { emptyText, itemElement } = this.classes;
    const hasContent =
      this.list.querySelector(`.${itemElement}:not(.${REMOVED_CLASS} *)`) ||
      this.contentHandler?.getLoadingIndicator?.();
    const shown = this.list.querySelector(`:scope > .${emptyText}`);
    if (!hasContent) {
      const row = shown ?? this.#addEmptyRow();
      (row.firstElementChild as Element).textContent = this.getTranslatedString('msgNoData');
      return;
    }
    if (!shown) return;
    if (shown === this.current.element) this.releaseCurrentItem();
    shown.remove();
  }

  #addEmptyRow(): Element {
    const { emptyText, focusedElement } = this.classes;
    const row = document.createElement('li');
    row.className = emptyText;
    row.setAttribute('role', 'row');
    const cell = document.createElement('span');
    cell.className = `zq-listview-no-data-cell ${focusedElement}`;
    cell.setAttribute('role', 'gridcell');
    row.append(cell);
    this.list.append(row);
    return row;
  }

  #letCardsIn(): void {
    const { cardEntrance: effect } = this._getOptionDefaults().animation;
    if (!effect) return;
    const pause = this._getOptionDefaults().cardAnimationDelay || '0ms';
    this.getItems().forEach((card, i) => {
      const delay = `calc(${pause} * ${Math.min(i, CARDS_IN_TURN)})`;
      const effects = [effect].flat().map((each) => ({ ...(each as object), delay }));
      const endTask = this.signalTaskStart('card entrance');
      this.StartAnimation(card, 'cardEntrance', effects).finally(endTask);
    });
  }
}
