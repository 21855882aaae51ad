import { COMPLETE_CLASS } from 'zqs/zqattributes';
import type { Menu, SubIdLocator } from 'zqs/zqcomponentcore';
import type { PlainRecord } from 'zqs/zqcore-base';
import { CurrentItem } from 'zqs/zqcurrentitem';
import { ElementUtils } from 'zqs/zqcustomelement-utils';
import type { DataProvider, TreeDataProvider } from 'zqs/zqdataprovider';
import { DomUtils } from 'zqs/zqdomutils';
import type { ContextMenuGesture } from 'zqs/zqgestureutils';
import {
  _zqListView,
  type ContentHandler,
  type ItemContext,
  type ItemElement,
  type ListClasses,
  type ListOptions,
  type ListTheme,
} from 'zqs/zqlistview';
import { getPressedKey } from 'zqs/zqpressedkey';
import { Translations } from 'zqs/zqtranslation';
import { arrangeTreeItem, dismantleTreeItem, getContent, makeLeaf, makeParent } from './item-structure';
import {
  BOX_CLASS,
  DEFAULT_CLASS,
  DISCLOSURE_CLASS,
  DISCLOSURE_SUB_ID,
  HOVER_CLASS,
  ITEM_SUB_ID,
  LIST_CLASS,
  SINGLE_CLASS,
  TREE_CLASSES,
} from './tree-classes';
import { type FetchState, TreeContentHandler, type TreeHost } from './tree-content';
import type { TreeItemContext } from './tree-options';
import { TreeSelection } from './tree-selection';

const PREFIX = '--zq-private-tree-view-global-';
const EFFECTS = {
  expand: `${PREFIX}expand-animation-default`,
  collapse: `${PREFIX}collapse-animation-default`,
};

function showHovered(part: Element, isHovered: boolean): void {
  part.classList.toggle(HOVER_CLASS, isHovered);
  part.classList.toggle(DEFAULT_CLASS, !isHovered);
}

/** Some assistive technology goes by what the tree itself says of its current item. */
class ActiveDescendant extends CurrentItem {
  constructor(
    private readonly tree: HTMLElement,
    private readonly getText: (item: HTMLElement) => HTMLElement,
  ) {
    super(tree, getText);
  }

  override moveTo(element: HTMLElement | null, key?: unknown): void {
    super.moveTo(element, key);
    const text = element && this.getText(element);
    if (text) text.id ||= ElementUtils.getUniqueId();
    if (text) this.tree.setAttribute('aria-activedescendant', text.id);
    else this.tree.removeAttribute('aria-activedescendant');
  }
}

/** The engine of a list view, turned into one of a tree: every item may have others below it. */
export class TreeEngine extends TreeSelection implements TreeHost {
  override readonly current = new ActiveDescendant(this.list, (item) => this.getFocusItem(item));

  override get classes(): ListClasses {
    return TREE_CLASSES;
  }

  override init(): void {
    super.init();
    this.list.classList.add(LIST_CLASS);
    const { container } = this;
    for (const type of ['mouseover', 'mouseout', 'mousedown', 'mouseup'] as const) {
      container.addEventListener(type, (event) => this.#showPointer(event));
    }
  }

  /** The tree's own texts; those of the list underneath come with the list view. */
  override getTranslatedString(key: string, parameters?: PlainRecord): string {
    return Translations.getTranslatedString(`zq-zqListView.${key}`, parameters);
  }

  override ShouldUseGridRole(): boolean {
    return false;
  }

  override isCardLayout(): boolean {
    return false;
  }

  override isExpandable(): boolean {
    return true;
  }

  override SetAriaProperties(): void {
    this.list.setAttribute('role', 'tree');
    this.container.classList.toggle(SINGLE_CLASS, this.getTreeOptions().selectionMode === 'single');
    this.UpdateItemAriaProperties();
  }

  override getStyleValues(): ListTheme {
    const theme = super.getStyleValues();
    const effects = _zqListView.getComplexCSSVariable(EFFECTS);
    return { ...theme, animation: { ...theme.animation, ...effects } };
  }

  // Rendering

  override CreateDataContentHandler(data: DataProvider): ContentHandler {
    return 'getChildDataProvider' in data
      ? new TreeContentHandler(this, this.list, data as TreeDataProvider)
      : super.CreateDataContentHandler(data);
  }

  override ShouldRefresh(options: Partial<ListOptions>): boolean {
    return 'selectionMode' in options || super.ShouldRefresh(options);
  }

  arrangeItem(item: HTMLElement, group?: HTMLElement): void {
    const context = this._getContextForItem(item);
    const isMarkup = this.#isMarkup(item);
    if (isMarkup) {
      const { depth = 0, parentKey = null } = context;
      Object.assign(context, { subId: ITEM_SUB_ID, leaf: !group, depth: depth + 1, parentKey });
    }
    arrangeTreeItem(item, context.depth ?? 1, this.isMultipleSelection(), group);
  }

  dismantleItem(item: HTMLElement): void {
    dismantleTreeItem(item);
  }

  #isMarkup(item: HTMLElement): boolean {
    return this._getContextForItem(item).data === item;
  }

  override renderComplete(isUpdate: boolean): void {
    super.renderComplete(isUpdate);
    this.container.classList.add(COMPLETE_CLASS);
    if (isUpdate) return;
    if (this.GetOption('data')) this.showFetching(null, 'over');
    else this.noteItems([...this.list.querySelectorAll<ItemElement>(`.${this.classes.itemElement}`)]);
    if (this.selectsLeaves()) this.dropParents();
  }

  /** Rows that all come anew leave the user where they were. */
  override adjustScrollPositionValueOnFetch(): void {
    this.noteScrollPosition();
  }

  showFetching(parentKey: unknown, state: FetchState): void {
    if (state === 'failed') {
      this.announcer.announce(this.getTranslatedString('msgFetchFailed'));
      return;
    }
    if (parentKey === null && state === 'begun') this.container.classList.remove(COMPLETE_CLASS);
    const item = parentKey === null ? null : this.FindElementByKey(parentKey);
    const nodeText = item
      ? this.getFocusItem(item).textContent?.replace(/\s+/g, ' ').trim()
      : (this.list.getAttribute('aria-label') ?? this.container.id);
    const text = state === 'over' ? 'receivedDataAria' : 'retrievingDataAria';
    this.announcer.announce(Translations.getTranslatedString(`zq-zqTreeView.${text}`, { nodeText }));
  }

  /** The text of an empty tree stands in place of an item. */
  protected override showText(): void {
    super.showText();
    const row = this.list.querySelector(`:scope > .${this.classes.emptyText}`);
    row?.setAttribute('role', 'presentation');
    row?.firstElementChild?.setAttribute('role', 'treeitem');
  }

  // Opening and closing

  turnIntoParent(item: ItemElement): void {
    const { zqItemContext: context } = item;
    context.leaf = false;
    makeParent(item, context.depth ?? 1);
    this.itemRenderComplete(item, context);
  }

  turnIntoLeaf(item: ItemElement): void {
    const { zqItemContext: context } = item;
    context.leaf = true;
    makeLeaf(item, context.depth ?? 1);
    const { expanded } = this.getTreeOptions();
    const others = expanded?.delete([context.key]);
    if (others !== expanded) this.SetOption('expanded', others);
  }

  protected override storesExpandedLast(): boolean {
    return true;
  }

  /** Trees say by their role how they open. */
  protected override describeDisclosure(): void {}

  override async ExpandItem(...details: Parameters<_zqListView['ExpandItem']>): Promise<void> {
    const isClosed = this.GetState(details[0]) === 'collapsed';
    await this.#holdEvents(isClosed, () => super.ExpandItem(...details));
  }

  override async CollapseItem(...details: Parameters<_zqListView['CollapseItem']>): Promise<void> {
    const isOpen = this.GetState(details[0]) === 'expanded';
    await this.#holdEvents(isOpen, () => super.CollapseItem(...details));
  }

  /** Rows that change while a group moves would be shown as the options are, which follow only at its end. */
  async #holdEvents(isMoving: boolean, move: () => Promise<void>): Promise<void> {
    const { contentHandler } = this;
    // Options of the page make every item move, most of them in vain.
    const end = isMoving && contentHandler instanceof TreeContentHandler && contentHandler.holdEvents();
    try {
      await move();
    } finally {
      if (end) end();
      // Of hundreds that open together, the last one is enough.
      if (isMoving && !this.isOpeningGroups()) this._updateFirstSelectedItem();
    }
  }

  /** The current item is about to go, though the page wants it to stay, or the keyboard to pass its parent by. */
  override AnimateCollapseComplete(group: HTMLElement): void {
    const item = group.contains(this.current.element) && this.FindItem(group);
    if (item) this.moveCurrentItem(item, null);
    super.AnimateCollapseComplete(group);
  }

  // The current item

  /** There always is a current item, so that the keyboard and assistive technology know where they come in. */
  protected override restoreCurrentItem(isUpdate: boolean): void {
    super.restoreCurrentItem(isUpdate);
    if (this.current.element || this.isOpeningGroups()) return;
    const first = this.getItems().find((item) => !this.SkipFocus(item)) ?? null;
    const key = first && this.GetKey(first);
    this.current.moveTo(first, key);
    this._setCurrentItemOption(key, null, first);
  }

  protected override moveCurrentItem(item: HTMLElement, event: Event | null): void {
    if (event && item !== this.current.element && !this.#mayMoveTo(item, event)) return;
    super.moveCurrentItem(item, event);
  }

  #mayMoveTo(item: HTMLElement, event: Event): boolean {
    if (this.SkipFocus(item)) return false;
    const { element, key } = this.current;
    const previous = element && { previousItem: this.present(element), previousKey: key };
    const detail = { item: this.present(item), key: this.GetKey(item), ...previous };
    return this.Trigger('beforeCurrentItem', event, detail);
  }

  // Input

  protected override handleHeaderClick(item: HTMLElement, event: MouseEvent): boolean {
    const target = event.target as Element;
    if (target.closest(`.${DISCLOSURE_CLASS}`)) {
      this.toggleGroup(item, event);
      return true;
    }
    if (!target.closest(`.${BOX_CLASS}`)) return false;
    // The box follows the selection, not the click.
    event.preventDefault();
    if (this.IsSelectable(item)) this._augmentSelectionAndFocus(item, event);
    return true;
  }

  override IsElementEditableOrClickable(element: Element): boolean {
    return !element.closest(`.${BOX_CLASS}`) && super.IsElementEditableOrClickable(element);
  }

  protected override handleClickBeside(event: MouseEvent): void {
    const selected = this.getSelected();
    if (this.isSelectionEnabled() && selected.clear() !== selected) this._clearSelection(event);
  }

  /** Shows on a disclosure icon what the pointer does there. */
  #showPointer(event: MouseEvent): void {
    const { type } = event;
    const icon = event.target as Element;
    const item = icon.matches(`.${DISCLOSURE_CLASS}`) ? this.FindItem(icon) : null;
    if (!item || DomUtils.isCompatibilityMouseEvent(event)) return;
    if (type === 'mouseout' || (type === 'mouseover' && this.canHover(item))) {
      showHovered(icon, type === 'mouseover');
    }
    icon.classList.toggle('zq-selected', type === 'mousedown');
  }

  override HighlightUnhighlightElem(item: HTMLElement, style: string, isHighlighted: boolean): void {
    super.HighlightUnhighlightElem(item, style, isHighlighted);
    if (style === HOVER_CLASS) showHovered(getContent(item), isHighlighted);
  }

  protected override canHover(item: HTMLElement): boolean {
    const isUseful = this.isSelectionEnabled() || this.GetDnDContext() !== null;
    return isUseful && super.canHover(item);
  }

  override HandleSelectionOrActiveKeyDown(event: KeyboardEvent): boolean {
    if (super.HandleSelectionOrActiveKeyDown(event)) return true;
    const { element: item } = this.current;
    if (!item || this.isForControl(event.target as Node) || event.altKey) return false;
    const key = getPressedKey(event);
    if (key.toLowerCase() === 'a' && DomUtils.isMetaKeyPressed(event) && this.isMultipleSelection()) {
      this.selectAll(event);
      return true;
    }
    if (key !== 'ArrowLeft' && key !== 'ArrowRight') return false;
    // The item itself has nothing to open or close in that direction.
    const isInwards = (key === 'ArrowRight') !== this.isRightToLeft();
    const next = isInwards ? this.#findFirstChild(item) : this.FindItem(item.parentElement);
    if (next && !this.SkipFocus(next)) this.SetCurrentItem(next, event);
    return true;
  }

  #findFirstChild(item: HTMLElement): HTMLElement | undefined {
    const group = this.getGroup(item);
    return this.getItems().find((each) => each.parentElement === group);
  }

  /** Enter selects like the space bar. */
  override _fireActionEvent(_item: HTMLElement, event: Event): void {
    if (event instanceof KeyboardEvent) this.ToggleSelection(event, this.isMultipleSelection(), false);
  }

  /** The menu is for an item. */
  override notifyContextMenuGesture(menu: Menu, event: Event, gesture: ContextMenuGesture): void {
    if (gesture !== 'keyboard' && !this.FindItem(event.target as Node)) return;
    super.notifyContextMenuGesture(menu, event, gesture);
  }

  // Parts

  getItemContext(node: Node): TreeItemContext | null {
    const item = this.FindItem(node);
    if (!item) return null;
    const { index } = super.getContextByNode(node) as { index: number };
    const { parentElement: _, data, metadata, ...context } = this._getContextForItem(item);
    const fromData = this.#isMarkup(item) ? undefined : { data, metadata };
    return { ...context, ...fromData, index } as ItemContext & TreeItemContext;
  }

  override getNodeBySubId(locator: SubIdLocator | null): HTMLElement | null {
    if (!locator) return this.container;
    const item = this.FindElementByKey(locator.key);
    if (!item) return null;
    if (locator.subId === ITEM_SUB_ID) return getContent(item);
    if (locator.subId !== DISCLOSURE_SUB_ID) return null;
    return getContent(item).querySelector<HTMLElement>(`:scope > .${DISCLOSURE_CLASS}`);
  }

  override getSubIdByNode(node: Node): SubIdLocator | null {
    const item = this.FindItem(node);
    if (!item) return null;
    const element = node instanceof Element ? node : node.parentElement;
    const isIcon = element?.closest(`.${DISCLOSURE_CLASS}`);
    return { subId: isIcon ? DISCLOSURE_SUB_ID : ITEM_SUB_ID, key: this.GetKey(item) };
  }
}
