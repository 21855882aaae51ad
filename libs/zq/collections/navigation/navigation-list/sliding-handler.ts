import { KeyUtils } from 'zqs/zqcore-base';
import { getPressedKey } from 'zqs/zqpressedkey';
import { DefaultNavListHandler } from './default-handler';
import { DrillToolbar } from './drill-toolbar';
import type { NavigationListEngine } from './navigation-list-engine';

const SLIDING_CLASS = 'zq-navigationlist-sliding';
/** On the groups that the user is in. */
const PATH_CLASS = 'zq-navigationlist-on-path';
/** On the innermost of them, or the list itself: its items are the ones that show. */
const CURRENT_CLASS = 'zq-navigationlist-current';
/** Of the two arrows, the other one goes back. */
const ENTERING_KEYS = ['Enter', ' ', 'ArrowLeft', 'ArrowRight'];

/** A column that shows one level of a tree at a time. */
export class SlidingNavListHandler extends DefaultNavListHandler {
  readonly #toolbar: DrillToolbar;
  readonly #listeners = new AbortController();
  /** The groups that the user is in, from the outermost to the one whose items show. */
  #path: HTMLElement[] = [];
  #hadFocus = false;
  /** The place of each group in the order in which they were to open. Their items may come in any. */
  readonly #turns = new WeakMap<HTMLElement, number>();
  #lastTurn = 0;
  #shownTurn = 0;

  constructor(engine: NavigationListEngine) {
    super(engine);
    const { widget, container } = engine;
    const texts = {
      previous: widget.getTranslatedString('previousIcon'),
      hierarchy: widget.getTranslatedString('hierMenuBtnLabel'),
    };
    container.classList.add(SLIDING_CLASS);
    this.#toolbar = new DrillToolbar(
      container,
      texts,
      (event) => this.#goBack(event),
      (key, event) => this.#goTo(key, event),
    );
    const { signal } = this.#listeners;
    container.addEventListener('focusin', (event) => this.#handleFocus(event), { signal });
    container.addEventListener('focusout', (event) => this.#handleBlur(event), { signal });
    this.#showPath();
  }

  override Destroy(): void {
    this.#listeners.abort();
    this.#toolbar.destroy();
    this.#path = [];
    this.engine.container.classList.remove(SLIDING_CLASS);
    for (const level of this.#getLevels()) level.classList.remove(PATH_CLASS, CURRENT_CLASS);
  }

  /** Each level is a menu of its own. */
  override ModifyListItem(item: HTMLElement): void {
    const focusItem = this.engine.getFocusItem(item);
    focusItem.setAttribute('role', 'menuitem');
    if (this.engine.GetState(item) === 'leaf') return;
    focusItem.setAttribute('aria-haspopup', 'true');
    item.querySelector(':scope > ul')?.setAttribute('role', 'menu');
  }

  override BeforeRenderComplete(): void {
    this.engine.GetRootElement().setAttribute('role', 'navigation');
    this.engine.list.setAttribute('role', 'menu');
    this.#showPath();
  }

  override ItemRemoveComplete(item: HTMLElement): void {
    if (!this.#path.includes(item)) return;
    const hasFocus = this.engine.container.contains(document.activeElement);
    this.#leave(item);
    if (hasFocus) this.#focusFirst();
  }

  override optionsChanged(): void {
    this.#showPath();
  }

  override isInSight(item: HTMLElement): boolean {
    return item.parentElement === this.#getCurrentList();
  }

  override showSelected(focusItem: HTMLElement, isSelected: boolean): void {
    focusItem.removeAttribute('aria-selected');
    if (isSelected) focusItem.setAttribute('aria-current', 'page');
    else focusItem.removeAttribute('aria-current');
  }

  override HandleKeydown(event: KeyboardEvent, item: HTMLElement): boolean {
    const { engine } = this;
    const key = getPressedKey(event);
    const isGroup = engine.GetState(item) !== 'leaf';
    const isBackward = key === (engine.isRtl() ? 'ArrowRight' : 'ArrowLeft');
    if (key === 'Escape' || isBackward) {
      // At the top, Escape is for whatever the list stands in.
      if (this.#path.length === 0) return isBackward;
      this.#goBack(event);
      return true;
    }
    if (!isGroup || !ENTERING_KEYS.includes(key)) return false;
    if (!this.enterOpenGroup(item)) engine.ExpandItem(item, event);
    return true;
  }

  override handleKeyBesideItems(event: KeyboardEvent): boolean {
    if (this.#path.length === 0 || getPressedKey(event) !== 'Escape') return false;
    this.#goBack(event);
    return true;
  }

  /** The page may have opened several groups, of which only one shows. */
  override enterOpenGroup(item: HTMLElement): boolean {
    const group = item.querySelector<HTMLElement>(':scope > ul');
    if (!group || this.engine.GetState(item) !== 'expanded') return false;
    this.beforeExpand(item);
    this.groupOpened(group);
    return true;
  }

  override beforeExpand(item: HTMLElement): void {
    this.#turns.set(item, ++this.#lastTurn);
  }

  override groupOpened(group: HTMLElement): void {
    const { engine } = this;
    const item = engine.FindItem(group);
    const turn = (item && this.#turns.get(item)) ?? 0;
    if (!item || turn < this.#shownTurn) return;
    this.#shownTurn = turn;
    const path = [item];
    for (let next = engine.FindItem(item.parentElement); next; next = engine.FindItem(next.parentElement)) {
      path.unshift(next);
    }
    const hasFocus = engine.container.contains(document.activeElement);
    this.#path = path;
    this.#showPath();
    if (hasFocus) this.#focusFirst();
  }

  /** The list moves to the item of the group first, which can't take the focus yet. */
  override beforeCollapse(): void {
    this.#hadFocus = this.engine.container.contains(document.activeElement);
  }

  override groupCloses(item: HTMLElement): void {
    if (!this.#path.includes(item)) return;
    this.#leave(item);
    if (this.#hadFocus) this.#focus(item);
  }

  override getPart(subId: string): HTMLElement | null {
    return this.#getParts().get(subId) ?? null;
  }

  override findPart(node: Node): string | null {
    return [...this.#getParts()].find(([, part]) => part.contains(node))?.[0] ?? null;
  }

  #getParts(): Map<string, HTMLElement> {
    const { previousButton, hierarchyButton, menu } = this.#toolbar;
    return new Map([
      ['zq-navigationlist-previous-link', previousButton],
      ['zq-navigationlist-hierarchy-button', hierarchyButton],
      ['zq-navigationlist-hierarchy-menu', menu.element],
    ]);
  }

  /** What had the focus is hidden now, for which the list may already have forgotten that it was in it. */
  #focus(item: HTMLElement): void {
    this.engine.SetCurrentItem(item, null);
    this.engine.ActiveAndFocus();
  }

  #focusFirst(): void {
    const { engine } = this;
    const first = engine.getItems().find((each) => !engine.SkipFocus(each));
    if (first) this.#focus(first);
    else this.#toolbar.previousButton.focus();
  }

  #leave(item: HTMLElement): void {
    this.#path = this.#path.slice(0, this.#path.indexOf(item));
    this.#showPath();
  }

  #goBack(event: Event): void {
    const item = this.#path.at(-1);
    if (item) this.engine.CollapseItem(item, event);
  }

  /** Closes one group after the other, until the page refuses one. */
  #goTo(key: unknown, event: Event): void {
    const { engine } = this;
    for (const item of this.#path.toReversed()) {
      const isLast = KeyUtils.equals(engine.GetKey(item), key);
      engine.CollapseItem(item, event, isLast);
      if (isLast || this.#path.includes(item)) return;
    }
  }

  #getCurrentList(): HTMLElement {
    return this.#path.at(-1)?.querySelector<HTMLElement>(':scope > ul') ?? this.engine.list;
  }

  /** The list and its items. Another list inside of an item has a path of its own. */
  #getLevels(): HTMLElement[] {
    const { engine } = this;
    return [engine.list, ...engine.list.querySelectorAll('li')].filter((element) => engine.isOwn(element));
  }

  #showPath(): void {
    const { engine } = this;
    const { list, widget, container } = engine;
    const current = this.#path.at(-1) ?? list;
    for (const level of this.#getLevels()) {
      level.classList.toggle(PATH_CLASS, this.#path.includes(level));
      level.classList.toggle(CURRENT_CLASS, level === current);
    }
    const rootLabel = container.getAttribute('aria-label') ?? widget.getTranslatedString('rootLabel');
    const labels = [rootLabel, ...this.#path.map((item) => engine.getItemLabel(item))];
    const levels = this.#path.map((item, i) => ({ key: engine.GetKey(item), label: labels[i] }));
    const threshold = widget.options.hierarchyMenuDisplayThresholdLevel ?? -1;
    this.#toolbar.show(labels[labels.length - 1], levels, threshold);
  }

  #handleFocus({ target }: FocusEvent): void {
    this.#toolbar.setTabStops(true);
    if (this.#toolbar.element.contains(target as Node)) this.engine.UnhighlightActive();
    else this.engine.HighlightActive();
  }

  #handleBlur({ relatedTarget }: FocusEvent): void {
    const { container } = this.engine;
    const menu = this.#toolbar.menu.element;
    const isWithin =
      relatedTarget instanceof Node && (container.contains(relatedTarget) || menu.contains(relatedTarget));
    if (!isWithin) this.#toolbar.setTabStops(false);
  }
}
