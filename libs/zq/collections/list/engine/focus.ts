import { ActionableMode } from 'zqs/zqactionablemode';
import { KeyUtils } from 'zqs/zqcore-base';
import { CurrentItem } from 'zqs/zqcurrentitem';
import { DataCollectionUtils } from 'zqs/zqdatacollection-common';
import { ListScrolling } from './scrolling';

const FOCUS_ANCESTOR_CLASS = 'zq-focus-ancestor';

/** Knows which item the keyboard is at, and where the focus goes when it comes into the list. */
export class ListFocus extends ListScrolling {
  readonly current = new CurrentItem(this.list, (item) => this.getFocusItem(item));
  readonly actionableMode = new ActionableMode({
    root: this.container,
    focusItem: () => this.ActiveAndFocus(),
    leave: () => this.forgetFocus(),
  });
  /** Whether the list keeps the focus for an item: one that a pointer presses, or one that is still to be made. */
  protected isItemDue = false;
  /** Whether the item with the focus has gone, and the list holds the focus for another one. */
  protected hasLostItem = false;
  /** Where people were last, maybe by a pointer in a control of an item that isn't current. */
  protected leftItem: HTMLElement | null = null;

  /** Whether the keyboard passes the item by. */
  SkipFocus(item: HTMLElement): boolean {
    const focusable = this.GetOption('item')?.focusable ?? true;
    return (
      this.isHidden(item) ||
      !(typeof focusable === 'function' ? focusable(this._getContextForItem(item)) : focusable)
    );
  }

  /** Whether the page hides the item, and not the list with all of them. */
  protected isHidden(item: HTMLElement): boolean {
    const options = { visibilityProperty: true };
    return !item.checkVisibility(options) && this.list.checkVisibility(options);
  }

  /** The element that holds the focus of the list. */
  GetFocusElement(): HTMLElement {
    const { element } = this.current;
    return element && this.hasFocus() ? this.getFocusItem(element) : this.list;
  }

  hasFocus(): boolean {
    return this.container.classList.contains(FOCUS_ANCESTOR_CLASS);
  }

  /** Makes the item current and shows it. */
  SetCurrentItem(item: HTMLElement, event: Event | null): void {
    // The click that has deleted it still comes by. It can't take the focus, so Tab would find nothing in the list.
    if (item.inert) return;
    this.moveCurrentItem(item, event);
    this._scrollToVisible(item);
  }

  /** The focus follows when the list has it, or when the user moves the item. */
  protected moveCurrentItem(item: HTMLElement, event: Event | null): void {
    // An element that loses its tab stop may lose the focus with it.
    const takesFocus = event !== null || this.hasFocus();
    this.actionableMode.exit();
    if (item !== this.current.element) {
      this.UnhighlightActive();
      const key = this.GetKey(item);
      this.current.moveTo(item, key);
      this._setCurrentItemOption(key, event, item);
    }
    if (takesFocus) this.ActiveAndFocus();
  }

  /**
   * For a current item that goes with no other to follow it. The list keeps the focus.
   * @param leaving what goes with it. A control elsewhere in the list keeps the focus.
   */
  protected releaseCurrentItem(leaving: Element = this.list): void {
    const { activeElement } = document;
    this.hasLostItem = activeElement === this.list || leaving.contains(activeElement);
    this.actionableMode.exit();
    this.isItemDue = true;
    this.current.moveTo(null);
    this.list.tabIndex = 0;
    if (this.hasLostItem) this.list.focus({ preventScroll: true });
    this.isItemDue = false;
  }

  ActiveAndFocus(): void {
    this.current.focus();
    this.HighlightActive();
  }

  protected _setCurrentItemOption(key: unknown, event: Event | null, item: HTMLElement | null): void {
    if (KeyUtils.equals(key, this.GetOption('currentItem'))) return;
    const extraData = { item: this.present(item) };
    this.SetOption('currentItem', key, { _context: { originalEvent: event, extraData } });
  }

  HighlightActive(): void {
    const { element } = this.current;
    if (element && !this.actionableMode.isOn()) this.HighlightUnhighlightElem(element, 'zq-focus', true);
  }

  UnhighlightActive(): void {
    if (this.current.element) this.HighlightUnhighlightElem(this.current.element, 'zq-focus', false);
  }

  HandleFocus(event: FocusEvent): void {
    this.container.classList.add(FOCUS_ANCESTOR_CLASS);
    if (this.isItemDue || event.target !== this.list) return;
    // From a control that people have pressed, Shift and Tab lead back to its item.
    const left = this.FindItem(event.relatedTarget as Node | null);
    if (left && !this.SkipFocus(left)) this.moveCurrentItem(left, event);
    const { element } = this.current;
    if (element && !this.isHidden(element)) {
      this.ActiveAndFocus();
      // The user may have scrolled the list meanwhile. What is around it stays: it may be a drawer that slides in.
      this._scrollToVisible(element);
    } else {
      this._initFocus(event);
    }
  }

  HandleBlur({ target, relatedTarget }: FocusEvent): void {
    // That mode knows by itself when the user is done.
    if (this.actionableMode.isOn()) return;
    // A quick press may already have opened a dialog, which takes the focus from an item that is still due.
    if (relatedTarget instanceof Node ? this.container.contains(relatedTarget) : this.isItemDue) return;
    this.leftItem = this.FindItem(target as Node);
    // When the whole window loses the focus, it comes back to the same place.
    if (!this.current.element?.contains(document.activeElement)) this.forgetFocus();
  }

  /** Gives the focus to the first item that takes it, or else to the text of an empty list. */
  _initFocus(event: Event | null): void {
    const first = this.getItems().find((item) => !this.SkipFocus(item));
    if (first) {
      this.SetCurrentItem(first, event);
      this.ActiveAndFocus();
      return;
    }
    const text = this.list.querySelector<HTMLElement>(`.${this.classes.emptyText}`);
    const cell = text?.firstElementChild as HTMLElement | undefined;
    if (!text || !cell) return;
    this.current.moveTo(text);
    this.ActiveAndFocus();
  }

  /**
   * Takes the current item in that is there again, or for the first time. One that is still to come stays current.
   * @param isUpdate whether only some of the items are new
   */
  protected restoreCurrentItem(isUpdate: boolean): void {
    if (this.current.element) return;
    const key = this.GetOption('currentItem');
    const found = key == null ? null : this.FindElementByKey(key);
    // Nothing in a closed group can take the focus.
    const item = found && this.getItems().includes(found) ? found : null;
    if (item) this.current.moveTo(item, key);
    // The menu of the one that is gone may be open, and what it offers would be done to the first item.
    else if (key != null && !this.isOpeningGroups()) this.component._CloseContextMenu();
    if (!this.hasFocus() || this.isControlInUse()) return;
    if (item) {
      this.ActiveAndFocus();
      return;
    }
    // Who has only pressed the list to scroll it must not be taken back to its first item.
    if (isUpdate && !this.hasLostItem) return;
    const mayCome = this.isOpeningGroups() || this.contentHandler?.hasMoreToFetch?.();
    if (key == null || !mayCome) this._initFocus(null);
  }

  /** An element loses the focus on its way, and gets it back. */
  keepFocus(move: () => void): void {
    const { activeElement } = document;
    const { isItemDue } = this;
    this.isItemDue = true;
    move();
    if (this.list.contains(activeElement)) (activeElement as HTMLElement).focus({ preventScroll: true });
    this.isItemDue = isItemDue;
  }

  /** Whether a control in an item has the focus, or the item itself. */
  protected isControlInUse(): boolean {
    const { activeElement } = document;
    return activeElement !== this.list && this.list.contains(activeElement);
  }

  /**
   * Puts the focus back after the page has taken it for a while, as during a drag. The list stays where it is, since the
   * item may still be on its way to where it was dropped.
   * @param dragged the user goes on there
   */
  restoreFocusAfterDrag(dragged: HTMLElement | null, event: Event): void {
    if (dragged) this.moveCurrentItem(dragged, event);
    if (!this.current.element) this._initFocus(null);
    this.ActiveAndFocus();
    this.current.element?.classList.remove('zq-focus-highlight');
  }

  /** Lets the keyboard into the controls of the current item. */
  _enterActionableMode(): boolean {
    const { element } = this.current;
    if (!element || !this.actionableMode.enter(this.getFocusItem(element))) return false;
    this.UnhighlightActive();
    return true;
  }

  _exitActionableMode(): void {
    this.actionableMode.exit();
    this.ActiveAndFocus();
  }

  /** Takes the controls of an item out of the tab order. Those of the items below it stay as they are. */
  disableAllTabbableElements(item: HTMLElement): void {
    if (this.actionableMode.isOn() && item === this.current.element) return;
    const focusItem = this.getFocusItem(item);
    DataCollectionUtils.disableAllFocusableElements(focusItem);
    if (item !== this.current.element) DataCollectionUtils.disableElement(focusItem);
  }

  /** Forgets the focus of a list that has left the page. */
  protected forgetFocus(): void {
    this.hasLostItem = false;
    this.container.classList.remove(FOCUS_ANCESTOR_CLASS);
    this.actionableMode.exit();
    this.UnhighlightActive();
    this.current.giveTabStopBack();
  }
}
