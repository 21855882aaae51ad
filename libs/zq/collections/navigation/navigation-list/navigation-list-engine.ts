import type { OptionFlags, SubIdLocator } from 'zqs/zqcomponentcore';
import { KeyUtils, type PlainRecord } from 'zqs/zqcore-base';
import { type KeySet, KeySetImpl, KeySetUtils } from 'zqs/zqkeyset';
import {
  _zqListView,
  type DndContext,
  type ItemContext,
  type ListClasses,
  type ListTheme,
} from 'zqs/zqlistview';
import { getPressedKey } from 'zqs/zqpressedkey';
import { Translations } from 'zqs/zqtranslation';
import { NavigationListDndContext } from '../zqnavigationlistdnd';
import { CollapsibleNavListHandler } from './collapsible-handler';
import { DefaultNavListHandler } from './default-handler';
import { HorizontalNavListHandler } from './horizontal-handler';
import { findContent, followLink, getLabelText, wrapLabel } from './item-content';
import { CONTENT_CLASS, LABEL_CLASS, NAVIGATION_LIST_CLASSES, NO_FOLLOW_CLASS } from './navigation-classes';
import type { NavigationListComponent } from './navigation-list-options';
import { readSlideEffects } from './navigation-theme';
import { SlidingNavListHandler } from './sliding-handler';
import { TabRemoval } from './tab-removal';

const ITEM_SUB_ID = 'zq-navigationlist-item';
const CONTROLS = 'a, input, select, textarea, button';
/** On an item in none of the other states. */
const DEFAULT_CLASS = 'zq-default';
const STATES = '.zq-selected, .zq-hover, .zq-active, .zq-disabled';

/** The engine of a list view, turned into one of navigation items: one of them is selected, and leads somewhere. */
export class NavigationListEngine extends _zqListView {
  #handler: DefaultNavListHandler;
  /** The labels that the engine has put around the page's texts. */
  readonly #labels = new WeakSet<Element>();
  /** What the engine has called unavailable. The page may do so itself with others. */
  readonly #disabled = new WeakSet<Element>();

  readonly #removal = new TabRemoval(this.component, (item, event) => this._fireRemoveEvent(event, item));
  #reordering?: NavigationListDndContext;
  /** The page may mark an item at any time. */
  readonly #marks = new MutationObserver((changes) => {
    for (const item of new Set(changes.map(({ target }) => target))) this.#showMarks(item as HTMLElement);
  });

  constructor(readonly widget: NavigationListComponent) {
    super(widget);
    this.#handler = new DefaultNavListHandler(this);
  }

  isTabBar(): boolean {
    return this.container.localName === 'zq-tab-bar';
  }

  override get classes(): ListClasses {
    return NAVIGATION_LIST_CLASSES;
  }

  override init(): void {
    super.init();
    if (!this.component._IsCustomElement()) moveNames(this.list, this.container);
    // The engine itself goes where the link of a chosen item leads.
    this.container.addEventListener('click', (event) => {
      const link = event.target instanceof Element && event.target.closest('a');
      if (link && this.#isContent(link)) event.preventDefault();
    });
  }

  override setupResources(): void {
    this.#chooseHandler();
    super.setupResources();
  }

  override releaseResources(): void {
    this.#marks.disconnect();
    this.#removal.release();
    this.#handler.Destroy();
    super.releaseResources();
    this.#restoreMarkup();
  }

  override destroy(): void {
    moveNames(this.container, this.list);
    super.destroy();
  }

  /** The form may be another one now. */
  protected override prepareRefresh(): void {
    this.#chooseHandler();
    this.#restoreMarkup();
  }

  /** The list's own texts come with the list view. */
  override getTranslatedString(key: string, parameters?: PlainRecord): string {
    return Translations.getTranslatedString(`zq-zqListView.${key}`, parameters);
  }

  isRtl(): boolean {
    return this.isRightToLeft();
  }

  isHierarchical(): boolean {
    return this.contentHandler?.IsHierarchical() ?? false;
  }

  override isCardLayout(): boolean {
    return false;
  }

  override isExpandable(): boolean {
    return this.widget.options.drillMode !== 'none';
  }

  override ShouldUseGridRole(): boolean {
    return false;
  }

  /** The component itself has the role: its items stand in a list that means nothing. */
  override SetAriaProperties(): void {
    this.list.setAttribute('role', 'presentation');
  }

  override getSingleFocusableElement(item: HTMLElement): HTMLElement {
    const controls = [...item.children].filter((child) => child.matches(CONTROLS)) as HTMLElement[];
    const isSingle =
      controls.length === 1 && controls[0].matches('a, button') && !controls[0].querySelector(CONTROLS);
    return isSingle ? controls[0] : item;
  }

  override itemRenderComplete(item: HTMLElement, context: ItemContext): void {
    const label = wrapLabel(this.getItemContentElement(item));
    if (label) this.#labels.add(label);
    this.#handler.ModifyListItem(item);
    this.#showMarks(item);
    this.#marks.observe(item, { attributeFilter: ['class'] });
    super.itemRenderComplete(item, context);
  }

  override itemChanged(item: HTMLElement, focused: Element | null): void {
    this.#showMarks(item);
    super.itemChanged(item, focused);
  }

  /** Goes by the classes with which the page marks an item. */
  #showMarks(item: HTMLElement): void {
    const focusItem = this.getFocusItem(item);
    if (item.classList.contains('zq-disabled')) {
      focusItem.setAttribute('aria-disabled', 'true');
      this.#disabled.add(focusItem);
    } else if (this.#disabled.delete(focusItem)) {
      focusItem.removeAttribute('aria-disabled');
    }
    if (this.isTabBar()) this.#removal.showIcon(item);
  }

  override renderComplete(isUpdate: boolean): void {
    super.renderComplete(isUpdate);
    this.#handler.BeforeRenderComplete();
  }

  /** Makes the items fit after a change of the options that say how. */
  rearrange(): void {
    this.#handler.optionsChanged();
  }

  override itemRemoveComplete(item: HTMLElement): void {
    this.#handler.ItemRemoveComplete(item);
  }

  override HandleResize(width: number, height: number): void {
    super.HandleResize(width, height);
    if (width > 0 && height > 0) this.#handler.resized();
  }

  override notifyShown(): void {
    super.notifyShown();
    this.#handler.resized();
  }

  override getNodeBySubId(locator: SubIdLocator | null): HTMLElement | null {
    if (!locator) return this.GetRootElement();
    if (locator.subId !== ITEM_SUB_ID) return this.#handler.getPart(locator.subId);
    return this.#handler.findInMenu(locator.key) ?? this.FindElementByKey(locator.key);
  }

  override getSubIdByNode(node: Node): SubIdLocator | null {
    const item = this.FindItem(node);
    const found = item ? { key: this.GetKey(item) } : this.#handler.findMenuEntry(node);
    if (found) return { subId: ITEM_SUB_ID, ...found };
    const subId = this.#handler.findPart(node);
    return subId ? { subId } : null;
  }

  getItemContentElement(item: HTMLElement): HTMLElement {
    return findContent(item, this.getHeader(item));
  }

  getItemLabel(item: HTMLElement): string {
    return getLabelText(this.getItemContentElement(item));
  }

  override SkipFocus(item: HTMLElement): boolean {
    return item.classList.contains('zq-disabled') || !this.#handler.isInSight(item) || super.SkipFocus(item);
  }

  /** The current item may have gone into a menu since the list had the focus. */
  override HandleFocus(event: FocusEvent): void {
    const { element } = this.current;
    if (event.target === this.list && element && !this.#handler.isInSight(element)) this.current.moveTo(null);
    super.HandleFocus(event);
  }

  /** The links of the items are no controls inside them: a press on one is for the item. */
  override IsElementEditableOrClickable(element: Element): boolean {
    if (this.#removal.isIcon(element)) return true;
    if (this.#isContent(element)) return false;
    return element.classList.contains('zq-component') || super.IsElementEditableOrClickable(element);
  }

  override IsArrowKey(key: string): boolean {
    return this.#handler.toColumnKey(key) !== undefined;
  }

  override HandleArrowKeys(key: string, _isExtending: boolean, event: Event): boolean {
    return super.HandleArrowKeys(this.#handler.toColumnKey(key) ?? key, false, event);
  }

  override HandleSelectionOrActiveKeyDown(event: KeyboardEvent): boolean {
    // With Alt, the keys are the browser's.
    if (event.altKey) return super.HandleSelectionOrActiveKeyDown(event);
    const { element } = this.current;
    const target = event.target as Node;
    const isForItem = element && !this.isForControl(target) && element.contains(target);
    if (isForItem && this.isTabBar() && getPressedKey(event) === 'Delete') {
      if (this.#removal.isRemovable(element)) this._fireRemoveEvent(event, element);
      return true;
    }
    // What the page has put into an item may have used the key.
    if (!event.defaultPrevented) {
      if (isForItem && this.#handler.HandleKeydown(event, element)) return true;
      const isBesideItems = !this.FindItem(target);
      if (isBesideItems && this.#handler.handleKeyBesideItems(event)) return true;
    }
    return super.HandleSelectionOrActiveKeyDown(event);
  }

  override HighlightUnhighlightElem(item: HTMLElement, style: string, isHighlighted: boolean): void {
    super.HighlightUnhighlightElem(item, style, isHighlighted);
    if (style === 'zq-selected') this.#handler.showSelected(this.getFocusItem(item), isHighlighted);
    const target = this.getHeader(item) ?? item;
    target.classList.toggle(DEFAULT_CLASS, !target.matches(STATES));
  }

  override getStyleValues(): ListTheme {
    const theme = super.getStyleValues();
    return { ...theme, animation: { ...theme.animation, ...readSlideEffects() } };
  }

  override SetState(item: HTMLElement, state: 'expanded' | 'collapsed' | 'leaf'): void {
    super.SetState(item, state);
    if (state === 'collapsed') this.#handler.groupCloses(item);
  }

  protected override toggleGroup(item: HTMLElement, event: Event): void {
    if (!this.#handler.enterOpenGroup(item)) super.toggleGroup(item, event);
  }

  override ExpandItem(...details: Parameters<_zqListView['ExpandItem']>): Promise<void> {
    this.#handler.beforeExpand(details[0]);
    return super.ExpandItem(...details);
  }

  override CollapseItem(...details: Parameters<_zqListView['CollapseItem']>): Promise<void> {
    this.#handler.beforeCollapse();
    return super.CollapseItem(...details);
  }

  override AnimateExpandComplete(group: HTMLElement): void {
    super.AnimateExpandComplete(group);
    this.#handler.groupOpened(group);
  }

  override AnimateExpand(group: HTMLElement, height?: number): Promise<void> {
    return this.#isSliding()
      ? this.StartAnimation(this.list, 'sliderExpand')
      : super.AnimateExpand(group, height);
  }

  override AnimateCollapse(group: HTMLElement): Promise<void> {
    return this.#isSliding()
      ? this.StartAnimation(this.list, 'sliderCollapse')
      : super.AnimateCollapse(group);
  }

  // Selection: one key, where a list view has a set of them.

  override IsSelectable(item: HTMLElement): boolean {
    return this.isItemSelectable(this._getContextForItem(item));
  }

  override getSelected(): KeySet {
    const { selection } = this.widget.options;
    return new KeySetImpl(selection == null ? [] : [selection]);
  }

  override _syncSelectionWithKeySet(): void {}

  override _updateFirstSelectedItem(): void {}

  protected override _setSelectionOption(selected: KeySet, event: Event | null, [item]: HTMLElement[]): void {
    const [key = null] = KeySetUtils.toArray(selected);
    const extraData = { item: this.present(item ?? null) };
    const flags: OptionFlags = { _context: { internalSet: true, originalEvent: event, extraData } };
    this.widget._internalSetOptions({ selection: key }, flags);
    this.#handler.selectionChanged();
  }

  /** An item that is pressed again stays selected. */
  override SelectAndFocus(item: HTMLElement, event: Event): boolean {
    if (!this.#mayChoose(item, event)) return false;
    super.SelectAndFocus(item, event, false);
    this.followLink(item);
    return true;
  }

  override ToggleSelection(event: Event): void {
    const { element: item } = this.current;
    if (!item || !this.#mayChoose(item, event)) return;
    super.ToggleSelection(event, false, true);
    this.followLink(item);
  }

  /** Enter selects an item that has no link, on which the browser would make a click of it. */
  override _fireActionEvent(_item: HTMLElement, event: Event): void {
    if (event instanceof KeyboardEvent) this.ToggleSelection(event);
  }

  /** Whether the page may select an item, which its listeners can refuse. */
  acceptSelection(key: unknown, event: Event | null = null): boolean {
    if (key == null) return true;
    if (KeyUtils.equals(key, this.widget.options.selection)) return false;
    const item = this.FindElementByKey(key);
    return (!item || this.IsSelectable(item)) && this._fireBeforeSelectEvent(event, item, key);
  }

  /** Selects an item for which the user has chosen its entry in a menu. */
  choose(key: unknown, event: Event): void {
    if (!this.acceptSelection(key, event)) return;
    const item = this.FindElementByKey(key);
    this._setSelectionOption(new KeySetImpl([key]), event, item ? [item] : []);
    this.showNewSelection();
  }

  /** Shows a selection that the page has set. */
  showNewSelection(): void {
    this.showSelection();
    this.#handler.selectionChanged();
    const item = this.FindElementByKey(this.widget.options.selection);
    if (item) this.followLink(item);
  }

  _fireBeforeSelectEvent(event: Event | null, item: HTMLElement | null, key: unknown): boolean {
    if (this.isTabBar() && !this._fireBeforeDeselectEvent(event, item, key)) return false;
    return this.Trigger('beforeSelect', event, { item: this.present(item), key });
  }

  _fireBeforeDeselectEvent(event: Event | null, item: HTMLElement | null, toKey: unknown): boolean {
    const fromKey = this.widget.options.selection ?? null;
    const fromItem = this.present(this.FindElementByKey(fromKey));
    return this.Trigger('beforeDeselect', event, { fromItem, fromKey, toItem: this.present(item), toKey });
  }

  /** Asks the page to take an item out of its data. False when it refuses. */
  _fireRemoveEvent(event: Event, item: HTMLElement): boolean {
    const detail = { item: this.present(item), key: this.GetKey(item) };
    return this.Trigger('beforeRemove', event, detail) && this.Trigger('remove', event, detail);
  }

  override PrepareContextMenu(item: HTMLElement | null): void {
    super.PrepareContextMenu(item);
    const menu = this.isTabBar() && this.component._GetContextMenu();
    if (menu) this.#removal.prepareMenu(menu, item);
  }

  /** Only the tabs of a tab bar can be put into another order. */
  override GetDnDContext(): DndContext | null {
    if (!this.isTabBar() || this.widget.options.dnd?.reorder?.items !== 'enabled') return null;
    this.#reordering ??= new NavigationListDndContext(this, () => this.IsArrowKey('ArrowRight'));
    return this.#reordering;
  }

  followLink(item: HTMLElement): boolean {
    if (this.GetRootElement().classList.contains(NO_FOLLOW_CLASS)) return false;
    return followLink(this.getItemContentElement(item));
  }

  #isSliding(): boolean {
    return this.widget.options.drillMode === 'sliding';
  }

  #mayChoose(item: HTMLElement, event: Event): boolean {
    if (item.classList.contains('zq-disabled') || !this.IsSelectable(item)) return false;
    const key = this.GetKey(item);
    return !this.getSelected().has(key) && this._fireBeforeSelectEvent(event, item, key);
  }

  #isContent(element: Element): boolean {
    const item = this.FindItem(element);
    return item !== null && element !== item && this.getItemContentElement(item) === element;
  }

  #chooseHandler(): void {
    this.#handler.Destroy();
    const { drillMode, edge } = this.widget.options;
    if (drillMode === 'sliding') this.#handler = new SlidingNavListHandler(this);
    else if (drillMode === 'collapsible') this.#handler = new CollapsibleNavListHandler(this);
    else if (edge === 'start' || edge === 'end') this.#handler = new DefaultNavListHandler(this);
    else this.#handler = new HorizontalNavListHandler(this);
  }

  /** Gives the page's own markup back as it was. */
  #restoreMarkup(): void {
    for (const label of this.list.querySelectorAll(`.${LABEL_CLASS}`)) {
      if (this.#labels.has(label)) label.replaceWith(...label.childNodes);
    }
    for (const element of this.list.querySelectorAll(`.${CONTENT_CLASS}, .${DEFAULT_CLASS}`)) {
      if (!this.isOwn(element)) continue;
      element.classList.remove(CONTENT_CLASS, DEFAULT_CLASS);
      element.removeAttribute('aria-current');
      if (element.classList.length === 0) element.removeAttribute('class');
    }
  }
}

/** The name that a page has given the list belongs to the element that has the list's role. */
function moveNames(from: Element, to: Element): void {
  for (const name of ['aria-label', 'aria-labelledby']) {
    const value = from.getAttribute(name);
    if (value === null) continue;
    to.setAttribute(name, value);
    from.removeAttribute(name);
  }
}
