import type { PlainRecord } from 'zqs/zqcore-base';
import type { KeyedItem } from 'zqs/zqdataproviderhandler';
import { AllKeySetImpl, type KeySet, KeySetImpl, KeySetUtils } from 'zqs/zqkeyset';
import { _zqListView, type ItemContext, type ItemElement } from 'zqs/zqlistview';
import type {} from 'zqs/zqselector';
import { getContent } from './item-structure';
import { type LeafSelection, TreeLevels } from './leaf-selection';
import { BOTTOM_CLASS, BOX_CLASS, ITEM_SUB_ID, TOP_CLASS } from './tree-classes';
import type { TreeViewOptions } from './tree-options';

const SELECTED_CLASS = 'zq-selected';
/** What a checkbox shows: it stands for its own item alone. */
const [ALL, NONE] = [new AllKeySetImpl(), new KeySetImpl()];

/** Selects items of a tree, also where parents stand for their leaves. */
export class TreeSelection extends _zqListView {
  #levels = new TreeLevels();
  /** What the selection says about parents. Each selection has its own. */
  #state?: LeafSelection & { selected: KeySet };

  protected getTreeOptions(): TreeViewOptions {
    return this.component.options as TreeViewOptions;
  }

  selectsLeaves(): boolean {
    return this.getTreeOptions().selectionMode === 'leafOnly';
  }

  protected override isMultipleSelection(): boolean {
    return super.isMultipleSelection() || this.selectsLeaves();
  }

  /** All levels are about to be read anew. */
  forgetLevels(): void {
    this.#levels = new TreeLevels();
  }

  noteLevel(parentKey: unknown, rows: KeyedItem[], isLeaf: (key: unknown) => boolean): void {
    if (!this.selectsLeaves()) return;
    const { depth, index: firstIndex } = this.#levels.getNextPlace(parentKey);
    const common = this.getCommonContext();
    const items = rows.map((row, i) => {
      const leaf = isLeaf(row.key);
      // The row may not have an element yet.
      const place = { subId: ITEM_SUB_ID, leaf, depth, parentKey, index: firstIndex + i };
      const context: PlainRecord = { ...row.metadata, ...common, ...place, ...row };
      return { key: row.key, isLeaf: leaf, isSelectable: this.isItemSelectable(context as ItemContext) };
    });
    this.#levels.add(parentKey, items);
    this.#state = undefined;
  }

  /** Takes in the levels of the page's own markup. */
  protected noteItems(items: ItemElement[]): void {
    this.forgetLevels();
    const contexts = items.map(({ zqItemContext }) => zqItemContext);
    const leaves = new Set(contexts.filter(({ leaf }) => leaf).map(({ key }) => key));
    for (const parentKey of new Set(contexts.map(({ parentKey }) => parentKey))) {
      const children = contexts.filter((context) => context.parentKey === parentKey);
      this.noteLevel(parentKey, children, (key) => leaves.has(key));
    }
  }

  /** Keeps only leaves in the selection, as soon as all levels are known. */
  dropParents(): void {
    const { leaves } = this.#getState();
    const selected = super.getSelected();
    // The page's own order stays.
    const isSame = !selected.isAddAll() && KeySetUtils.toArray(selected).length === leaves.values().size;
    if (!isSame) super._setSelectionOption(leaves, null);
    this.showSelection();
  }

  /** With leaves alone in the options, parents also count as selected when all their leaves are. */
  override getSelected(): KeySet {
    return this.selectsLeaves() ? this.#getState().complete : super.getSelected();
  }

  #getState(): LeafSelection {
    const selected = super.getSelected();
    if (this.#state?.selected !== selected) {
      this.#state = { ...this.#levels.getSelection(selected), selected };
    }
    return this.#state;
  }

  protected override _setSelectionOption(
    selected: KeySet,
    event: Event | null,
    items: HTMLElement[] = [],
  ): void {
    if (!this.selectsLeaves()) {
      super._setSelectionOption(selected, event, items);
      return;
    }
    const chosen = items.map((item) => this.GetKey(item));
    super._setSelectionOption(this.#levels.choose(selected, this.getSelected(), chosen), event, items);
    // A parent takes its leaves along, and a leaf may complete its parents.
    this.showSelection();
  }

  /** The keyboard also goes to an item that loses its selection. */
  override SelectAndFocus(item: HTMLElement, event: Event, isToggle: boolean): boolean {
    const isChanged = super.SelectAndFocus(item, event, isToggle);
    if (isChanged && !this.getSelected().has(this.GetKey(item))) this.SetCurrentItem(item, event);
    return isChanged;
  }

  /** The page may keep the keyboard where it is. The item is selected all the same. */
  override _augmentSelectionAndFocus(item: HTMLElement, event: Event): boolean {
    const selected = this.getSelected();
    const key = this.GetKey(item);
    const isSelected = selected.has(key);
    this.HighlightUnhighlightElem(item, SELECTED_CLASS, !isSelected);
    if (isSelected) this._setSelectionOption(selected.delete([key]), event);
    else this._setSelectionOption(selected.add([key]), event, [item]);
    this.SetCurrentItem(item, event);
    return true;
  }

  protected selectAll(event: Event): void {
    this._setSelectionOption(this.getSelected().addAll(), event);
    this.showSelection();
  }

  override HighlightUnhighlightElem(item: HTMLElement, style: string, isHighlighted: boolean): void {
    super.HighlightUnhighlightElem(item, style, isHighlighted);
    if (style !== SELECTED_CLASS || !this.isMultipleSelection()) return;
    const isPartial = this.selectsLeaves() && this.#getState().partialParents.has(this.GetKey(item));
    const box = getContent(item).querySelector<HTMLElementTagNameMap['zq-selector']>(
      `:scope > .${BOX_CLASS} > zq-selector`,
    );
    // Most boxes of a long tree stay as they are.
    if (box && Boolean(box.selectedKeys?.isAddAll()) !== isHighlighted) {
      box.selectedKeys = isHighlighted ? ALL : NONE;
    }
    if (box && Boolean(box.indeterminate) !== isPartial) box.indeterminate = isPartial;
    if (this.selectsLeaves()) {
      this.getFocusItem(item).setAttribute('aria-checked', isPartial ? 'mixed' : String(isHighlighted));
    }
  }

  /** The list calls this whenever the selection or the items have changed. */
  override _updateFirstSelectedItem(): void {
    if (!this.isMultipleSelection()) return;
    let previous: DOMTokenList | undefined;
    for (const item of this.getItems()) {
      const { classList } = getContent(item);
      const isSelected = classList.contains(SELECTED_CLASS);
      classList.toggle(TOP_CLASS, isSelected && !previous);
      classList.remove(BOTTOM_CLASS);
      if (!isSelected) previous?.add(BOTTOM_CLASS);
      previous = isSelected ? classList : undefined;
    }
    previous?.add(BOTTOM_CLASS);
  }
}
