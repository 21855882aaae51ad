import type { EffectRecord } from 'zqs/zqanimation';
import { KeyUtils } from 'zqs/zqcore-base';
import { ElementUtils } from 'zqs/zqcustomelement-utils';
import { DataCollectionUtils } from 'zqs/zqdatacollection-common';
import { AllKeySetImpl, type KeySet, KeySetImpl } from 'zqs/zqkeyset';
import ZqMap from 'zqs/zqmap';
import { services } from 'zqs/zqservices';
import ZqSet from 'zqs/zqset';
import { removeGroupSkeletons } from '../content/group-skeletons';
import type { ListOptions } from '../list-options';
import { ListSelection } from './selection';

/** What "expanded" holds as long as the page says nothing: then only lists without disclosure show all. */
export class _zqListViewExpandedKeySet extends KeySetImpl {}

type Expanded = ListOptions['expanded'] | null;

/** Groups with more children open and close at once: the browser would lay all of them out in every frame. */
const MAXIMUM_ANIMATED = 100;

function toKeySet(expanded: Expanded): KeySet {
  if (expanded === 'all') return new AllKeySetImpl();
  if (Array.isArray(expanded)) return new KeySetImpl(expanded);
  return expanded && expanded !== 'auto' ? expanded : new KeySetImpl();
}

/** Opens and closes the groups of a hierarchical list. */
export class ListExpansion extends ListSelection {
  /** The groups that are opening or closing. */
  readonly #disclosing = new ZqMap<unknown, HTMLElement>();
  /** Those of them about which the page has said something since. */
  readonly #reconsidered = new ZqSet<unknown>();
  /** Tells how high the headers of open groups are, for those below them that stay in sight as well. */
  readonly #headerSizes = new ResizeObserver((entries) => {
    for (const { target, borderBoxSize } of entries)
      this.#noteHeaderHeight(target, borderBoxSize[0].blockSize);
  });
  /** How the keyboard opens and closes groups, for those who use a screen reader. */
  #instructions?: HTMLElement;

  /** Whether a group is open when it is rendered. */
  _shouldExpand(key: unknown, expanded: Expanded = this.GetOption('expanded')): boolean {
    if (expanded === 'auto' || expanded instanceof _zqListViewExpandedKeySet) return !this.isExpandable();
    if (Array.isArray(expanded)) return expanded.some((each) => KeyUtils.equals(each, key));
    return expanded === 'all' || (expanded?.has(key) ?? false);
  }

  /** The keys of the open groups that can be seen, in their order. */
  getExpanded(): unknown[] {
    return this.getItems()
      .filter((item) => this.GetState(item) === 'expanded')
      .map((item) => this.GetKey(item));
  }

  /**
   * Opens a group, once its items are there.
   * @param isTold raises events, with which the page can refuse
   */
  async ExpandItem(item: HTMLElement, event: Event | null, isAnimated = true, isTold = true): Promise<void> {
    const key = this.GetKey(item);
    if (this.#isDisclosing(key, isTold) || this.GetState(item) !== 'collapsed') return;
    const detail = { item: this.present(item), key };
    const endTask = this.signalTaskStart(`Expand item: ${key}`);
    this.#disclosing.set(key, item);
    try {
      if (isTold) {
        if (!this.Trigger('beforeExpand', event, detail)) return;
        // The page may have said which groups are to be open, also by a binding. It lets this one open as well.
        services.deliverBindingUpdates?.();
        this.#reconsidered.delete(key);
      }
      const group = await this.contentHandler?.Expand(item);
      // New data may have emptied the group meanwhile. It then opens again at the end.
      if (!group || (this.#reconsidered.has(key) && !group.firstElementChild)) return;
      const store = () => {
        if (!isTold || this.#reconsidered.has(key)) return;
        this.#storeExpanded(toKeySet(this.GetOption('expanded')).add([key]), event);
      };
      if (!group.isConnected) {
        // Another item has taken the place of this one, and opens in its stead.
        store();
        this.#reconsidered.add(key);
        return;
      }
      this.SetState(item, 'expanded');
      let skeletonHeight = 0;
      this.keepPlace(() => {
        skeletonHeight = removeGroupSkeletons(group);
        this.AnimateExpandComplete(group);
      });
      if (!this.storesExpandedLast()) store();
      if (isAnimated && this.#canAnimate(group)) await this.AnimateExpand(group, skeletonHeight);
      if (isTold) this.Trigger('expand', event, detail);
      if (this.storesExpandedLast()) store();
    } finally {
      const group = this.getGroup(item);
      if (group) removeGroupSkeletons(group);
      this.#endDisclosing(key, isAnimated);
      endTask();
    }
  }

  async CollapseItem(
    item: HTMLElement,
    event: Event | null,
    isAnimated = true,
    isTold = true,
  ): Promise<void> {
    const key = this.GetKey(item);
    const group = this.getGroup(item);
    if (this.#isDisclosing(key, isTold) || !group || this.GetState(item) !== 'expanded') return;
    const detail = { item: this.present(item), key };
    if (isTold && !this.Trigger('beforeCollapse', event, detail)) return;
    const endTask = this.signalTaskStart(`Collapse item: ${key}`);
    this.#disclosing.set(key, item);
    try {
      if (group.contains(this.current.element)) this.SetCurrentItem(item, event);
      if (group.contains(this.frontier)) this.frontier = null;
      // In some lists the new state hides the group.
      const animates = isAnimated && this.#canAnimate(group);
      this.SetState(item, 'collapsed');
      const store = () => {
        if (!isTold || this.#reconsidered.has(key)) return;
        this.#storeExpanded(toKeySet(this.GetOption('expanded')).delete([key]), event);
      };
      if (!this.storesExpandedLast()) store();
      this.scrollBackTo(item);
      if (animates) {
        await this.AnimateCollapse(group);
        this.AnimateCollapseComplete(group);
      } else {
        this.keepPlace(() => this.AnimateCollapseComplete(group));
      }
      if (isTold) this.Trigger('collapse', event, detail);
      if (this.storesExpandedLast()) store();
    } finally {
      this.#endDisclosing(key);
      endTask();
    }
  }

  #canAnimate(group: HTMLElement): boolean {
    return group.childElementCount <= MAXIMUM_ANIMATED && this.isInSight(group);
  }

  /** Whether "expanded" changes only when a group has opened or closed and its event was raised, not before. */
  protected storesExpandedLast(): boolean {
    return false;
  }

  protected describeDisclosure(item: HTMLElement): void {
    if (!this.isExpandable()) return;
    this.#instructions ??= this.#addInstructions();
    this.showInstructions();
    this.getFocusItem(item).setAttribute('aria-describedby', this.#instructions.id);
  }

  protected showInstructions(): void {
    if (!this.#instructions) return;
    this.#instructions.textContent = this.getTranslatedString('accessibleExpandCollapseInstructionText');
  }

  #addInstructions(): HTMLElement {
    const instructions = document.createElement('div');
    instructions.id = ElementUtils.getUniqueId();
    instructions.className = 'zq-helper-hidden-accessible';
    this.container.append(instructions);
    return instructions;
  }

  /** @param height the pixels that skeletons have taken up in its place */
  AnimateExpand(group: HTMLElement, height = 0): Promise<void> {
    const effect = this.getAnimationEffect('expand');
    if (height === 0 || !effect) return this.StartAnimation(group, 'expand');
    const goOn = (each: EffectRecord) => ({ ...each, startMaxHeight: `${height}px` });
    return this.StartAnimation(group, 'expand', [effect].flat().map(goOn));
  }

  /** Ends the opening of a group, also without an animation. */
  AnimateExpandComplete(group: HTMLElement): void {
    group.classList.replace(this.classes.groupCollapsed, this.classes.groupExpanded);
    const header = this.GetOption('groupHeaderPosition') === 'static' ? null : group.previousElementSibling;
    if (header) this.#headerSizes.observe(header);
    this.ClearCache();
  }

  #noteHeaderHeight(header: Element, height: number): void {
    const item = this.FindItem(header);
    const { depth = 0 } = item ? this._getContextForItem(item) : {};
    const group = item && this.getGroup(item);
    group?.style.setProperty(`--zq-listview-header-${depth}`, `${height}px`);
  }

  AnimateCollapse(group: HTMLElement): Promise<void> {
    return this.StartAnimation(group, 'collapse');
  }

  AnimateCollapseComplete(group: HTMLElement): void {
    group.classList.replace(this.classes.groupExpanded, this.classes.groupCollapsed);
    this.contentHandler?.Collapse(group);
    this.ClearCache();
  }

  /** People who don't wait until a group has closed would go on among items that are about to leave. */
  protected finishClosing(): void {
    const { groupExpanded } = this.classes;
    for (const item of this.#disclosing.values()) {
      const group = this.GetState(item) === 'collapsed' ? this.getGroup(item) : null;
      if (group?.classList.contains(groupExpanded)) this.AnimateCollapseComplete(group);
    }
  }

  /** Opens and closes groups as the page has just said. */
  protected showExpanded(): void {
    // Their items may be about to come anew.
    for (const key of this.#disclosing.keys()) this.#reconsidered.add(key);
    for (const item of this.getItems()) this.showExpandedItem(item);
  }

  protected override isOpeningGroups(): boolean {
    return this.#disclosing.size > 0;
  }

  /** Whether a page only gives back what it was told, which says nothing against groups that are still opening. */
  isExpandedEcho(expanded: Expanded | undefined): boolean {
    if (!expanded || !this.isOpeningGroups()) return false;
    return DataCollectionUtils.areKeySetsEqual(toKeySet(expanded), toKeySet(this.GetOption('expanded')));
  }

  protected showExpandedItem(item: HTMLElement, isAnimated = true): void {
    if (this._shouldExpand(this.GetKey(item))) this.ExpandItem(item, null, isAnimated, false);
    else this.CollapseItem(item, null, isAnimated, false);
  }

  /** While a group opens or closes, the user has to wait, and what the page says counts afterwards. */
  #isDisclosing(key: unknown, isForUser: boolean): boolean {
    const isDisclosing = this.#disclosing.has(key);
    if (isDisclosing && !isForUser) this.#reconsidered.add(key);
    return isDisclosing;
  }

  /** Whether an item has taken the place of one that is opening or closing. It follows that at the end. */
  protected isSuccessor(item: HTMLElement, key: unknown): boolean {
    return this.#disclosing.has(key) && this.#disclosing.get(key) !== item;
  }

  #endDisclosing(key: unknown, isAsked = false): void {
    const item = this.FindElementByKey(key);
    const isDue = item && this.isSuccessor(item, key);
    this.#disclosing.delete(key);
    if ((this.#reconsidered.delete(key) || isDue) && item) this.showExpandedItem(item);
    this.continueScrolling();
    this.restoreCurrentItem(true);
    // Groups that are open from the start may come because people scroll.
    this.followLateItem(isAsked ? [key] : []);
  }

  #storeExpanded(expanded: KeySet, event: Event | null): void {
    this.SetOption('expanded', expanded, { _context: { originalEvent: event } });
  }
}
