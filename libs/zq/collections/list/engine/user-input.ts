import { TABMOD_ATTR } from 'zqs/zqattributes';
import type { Menu } from 'zqs/zqcomponentcore';
import { DataCollectionUtils } from 'zqs/zqdatacollection-common';
import { DomUtils } from 'zqs/zqdomutils';
import type { ContextMenuGesture } from 'zqs/zqgestureutils';
import { letTabThrough } from 'zqs/zqkeyboardfocus-utils';
import { getPressedKey } from 'zqs/zqpressedkey';
import { ListNavigation } from './navigation';

const HOVER_CLASS = 'zq-hover';
const CONTROLS =
  'a[href], button, input, select, option, textarea, [contenteditable]:not([contenteditable="false"])';
/** The icons of fields are links that lead nowhere. */
const PRESSED_CONTROLS = `a[role], ${CONTROLS}`;

/** Takes in what the user does with pointer and keyboard. */
export class ListInput extends ListNavigation {
  #hovered: HTMLElement | null = null;
  /** Whether the list has used the last key. */
  #isKeyUsed = false;

  override init(): void {
    super.init();
    const { container } = this;
    container.addEventListener('focusin', (event) => this.HandleFocus(event));
    container.addEventListener('focusout', (event) => this.HandleBlur(event));
    container.addEventListener('keydown', (event) => this.HandleKeyDown(event));
    container.addEventListener('keyup', (event) => this.HandleKeyUp(event));
    container.addEventListener('mousedown', (event) => this.#notePress(event));
    container.addEventListener('pointerup', ({ target }) => this.#answerRelease(target as Node));
    container.addEventListener('click', (event) => {
      this.#handleClick(event);
      // The press has given the focus to the list, and perhaps to no other item.
      if (document.activeElement === this.list && this.current.element) this.ActiveAndFocus();
    });
    container.addEventListener('mouseover', (event) => this.#handleMouseOver(event));
    container.addEventListener('mouseleave', () => this.#hover(null));
  }

  /** Whether a press on the node is meant for a control inside the item. */
  IsNodeEditableOrClickable(node: Node): boolean {
    const item = this.FindItem(node);
    let element = node instanceof Element ? node : node.parentElement;
    while (element && element !== this.list && element !== item) {
      if (
        !element.classList.contains(this.classes.focusedElement) &&
        this.IsElementEditableOrClickable(element)
      ) {
        return true;
      }
      element = element.parentElement;
    }
    return false;
  }

  IsElementEditableOrClickable(element: Element): boolean {
    if (element instanceof HTMLLabelElement && element.control) return true;
    const tabIndex = element.getAttribute('tabindex');
    const savedTabIndex = element.getAttribute(TABMOD_ATTR);
    if (element.matches(PRESSED_CONTROLS)) return tabIndex !== '-1' || savedTabIndex !== '-1';
    return Number(savedTabIndex ?? tabIndex ?? -1) >= 0;
  }

  HandleKeyDown(event: KeyboardEvent): void {
    this.#isKeyUsed =
      this.HandleSelectionOrActiveKeyDown(event) ||
      (!this.isForControl(event.target as Node) && this.handleOtherKey(event));
    if (!this.#isKeyUsed) return;
    event.preventDefault();
    event.stopPropagation();
  }

  /** Popups close when Escape is released, but that key press was for the list. */
  HandleKeyUp(event: KeyboardEvent): void {
    if (this.#isKeyUsed && getPressedKey(event) === 'Escape') event.stopPropagation();
    this.#isKeyUsed = false;
  }

  /** Whether the list uses the key. */
  HandleSelectionOrActiveKeyDown(event: KeyboardEvent): boolean {
    if (this.actionableMode.isOn()) return this.actionableMode.handleKey(event);
    const key = getPressedKey(event);
    const isForControl = this.isForControl(event.target as Node);
    if (key === 'Tab' && isForControl) this.#letTabThrough(event.target as Node);
    // With Alt, the arrows are the browser's.
    if (event.altKey || isForControl) return false;
    // The text of an empty list takes the focus, but is no item.
    const element = this.FindItem(this.current.element);
    if (element && this.#handleDisclosureKey(key, element, event)) return true;
    this.finishClosing();
    const isExtending = event.shiftKey && this.isMultipleSelection();
    if (this.IsArrowKey(key)) return this.HandleArrowKeys(key, isExtending, event);
    if (!element) return false;
    switch (key) {
      case ' ':
        this.ToggleSelection(event, this.isMultipleSelection(), false);
        return this.isSelectionEnabled();
      case 'Enter':
        // The browser makes a click of it on a link or button.
        if (this.getFocusItem(element).matches(CONTROLS)) return false;
        this._fireActionEvent(element, event);
        return true;
      case 'F2':
        return this._enterActionableMode();
      case 'Home':
      case 'End':
        this.gotoEdge(key === 'End', isExtending, event);
        return true;
      case 'PageUp':
      case 'PageDown':
        this.gotoPage(key === 'PageDown', isExtending, event);
        return true;
      default:
        return false;
    }
  }

  /** The keyboard may have been at an item further down, which Tab would lead to from the last control. */
  #letTabThrough(target: Node): void {
    const item = this.FindItem(target);
    if (!item) return;
    this.current.giveTabStopBack();
    letTabThrough(this.getFocusItem(item));
  }

  /** For keys that the list itself leaves alone. */
  protected handleOtherKey(_event: KeyboardEvent): boolean {
    return false;
  }

  /** Makes a clicked item current that can't be selected. */
  HandleClickActive(item: HTMLElement, event: Event): void {
    if (!this.SkipFocus(item)) this.SetCurrentItem(item, event);
  }

  /** Tells the page that the user wants to do something with an item. */
  _fireActionEvent(item: HTMLElement, event: Event): void {
    if (this.actionableMode.isOn()) return;
    const { key, data, metadata } = this._getContextForItem(item);
    this.Trigger('itemAction', event, { context: { key, data, metadata } });
  }

  /** Opens the page's context menu for the item that it was asked for on. */
  notifyContextMenuGesture(_menu: Menu, event: Event, eventType: ContextMenuGesture): void {
    const target = event.target as Node;
    if (this.IsNodeEditableOrClickable(target)) return;
    const item = this.FindItem(target);
    if (item && !this.SkipFocus(item)) this.SetCurrentItem(item, event);
    this.PrepareContextMenu(item);
    const { element } = this.current;
    const of = (element && this.getHeader(element)) ?? element ?? this.list;
    const position = eventType === 'keyboard' ? { my: 'start top', at: 'start bottom', of } : undefined;
    this.component._OpenContextMenu(event, eventType, {
      // It leads the focus on to the current item, which gives its tab stop back meanwhile.
      launcher: this.list,
      initialFocus: 'menu',
      ...(position && { position }),
    });
  }

  /** Adds the list's own entries to the context menu. */
  PrepareContextMenu(_item: HTMLElement | null): void {}

  protected forgetPointer(): void {
    this.#hover(null);
  }

  /** Whether the user types into a control, which also a click may have given the focus. */
  protected isForControl(target: Node): boolean {
    return this.actionableMode.isOn() || this.IsNodeEditableOrClickable(target);
  }

  #handleDisclosureKey(key: string, item: HTMLElement, event: Event): boolean {
    const state = this.GetState(item);
    if (!this.isExpandable() || state === 'leaf' || (key !== 'ArrowLeft' && key !== 'ArrowRight'))
      return false;
    const opens = (key === 'ArrowRight') !== this.isRightToLeft();
    if (opens !== (state === 'collapsed')) return false;
    this.toggleGroup(item, event);
    return true;
  }

  protected toggleGroup(item: HTMLElement, event: Event): void {
    if (this.GetState(item) === 'collapsed') this.ExpandItem(item, event);
    else this.CollapseItem(item, event);
  }

  /** The press gives the focus to the list before the click tells which item it is for. */
  #notePress({ shiftKey }: MouseEvent): void {
    this.isItemDue = true;
    const { style } = this.list;
    // Where Shift selects items, the browser would also select the text between them. Safari knows only this name.
    const isExtending = shiftKey && this.isMultipleSelection();
    if (isExtending) style.webkitUserSelect = 'none';
    setTimeout(() => {
      this.isItemDue = false;
      if (isExtending) style.webkitUserSelect = '';
    });
  }

  /** In some themes an item moves when the pointer lets go of it. */
  #answerRelease(target: Node): void {
    const item = this.FindItem(target);
    if (item && this.getAnimationEffect('pointerUp')) this.StartAnimation(item, 'pointerUp');
  }

  #handleClick(event: MouseEvent): void {
    const target = event.target as Element;
    const item = this.FindItem(target);
    const isForControl =
      this.IsNodeEditableOrClickable(target) ||
      DataCollectionUtils.isEventClickthroughDisabled(event, this.container);
    if (isForControl) return;
    if (!item) {
      this.handleClickBeside(event);
      return;
    }
    if (this.actionableMode.isOn()) this._exitActionableMode();
    // Of a press that slips from one item to the next, the browser makes a click on what holds both.
    if (target === this.getGroup(item)) return;
    if (this.handleHeaderClick(item, event)) return;
    const isTouch = DomUtils.recentTouchEnd(event.timeStamp);
    const isSelected =
      this.IsSelectable(item) &&
      (isTouch ? this._handleTouchSelection(item, event) : this.HandleClickSelection(item, event));
    if (!isSelected) this.HandleClickActive(item, event);
    this._fireActionEvent(item, event);
  }

  /** The user has clicked the list, but none of its items. */
  protected handleClickBeside(_event: MouseEvent): void {}

  /** Opens or closes a group. False for a click that is for the item itself. */
  protected handleHeaderClick(item: HTMLElement, event: MouseEvent): boolean {
    if (!this.isExpandable() || !this.getHeader(item)?.contains(event.target as Node)) return false;
    this.HandleClickActive(item, event);
    this.toggleGroup(item, event);
    return true;
  }

  #handleMouseOver(event: MouseEvent): void {
    if (!DomUtils.isCompatibilityMouseEvent(event)) this.#hover(this.FindItem(event.target as Node));
  }

  #hover(item: HTMLElement | null): void {
    if (item === this.#hovered) return;
    if (this.#hovered) this.HighlightUnhighlightElem(this.#hovered, HOVER_CLASS, false);
    this.#hovered = item && this.canHover(item) ? item : null;
    if (this.#hovered) this.HighlightUnhighlightElem(this.#hovered, HOVER_CLASS, true);
  }

  /** Whether the item shows that something would happen at a click. */
  protected canHover(item: HTMLElement): boolean {
    if (this.SkipFocus(item)) return false;
    return this.isSelectionEnabled() || (this.isExpandable() && this.getHeader(item) !== null);
  }
}
