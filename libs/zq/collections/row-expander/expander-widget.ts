import {
  __registerWidget,
  BaseComponent,
  type ComponentOptions,
  CustomElementBridge,
  type OptionFlags,
  type OwnProperties,
  type SubIdLocator,
} from 'zqs/zqcomponentcore';
import { KeyUtils } from 'zqs/zqcore-base';
import { DataCollectionUtils } from 'zqs/zqdatacollection-common';
import { DomUtils } from 'zqs/zqdomutils';
import $ from 'zqs/zqjquery';
import { Logger } from 'zqs/zqlogger';
import { getPressedKey } from 'zqs/zqpressedkey';
import { ExpanderIcon } from './expander-icon';
import { ExpanderOwner } from './expander-owner';
import { EXPANDER_METADATA, type RowExpanderMethods, type RowExpanderProps } from './expander-props';
import { type ExpanderContext, type ExpanderRow, readRow } from './expander-row';
import { type Expansion, type ExpansionState, makeExpansion } from './expansion-source';

const SUB_ID = 'zq-rowexpander-icon';
const SUB_IDS = ['zq-rowexpander-disclosure', SUB_ID];
const EDITABLE = 'input, textarea, select, [contenteditable]';

type RowExpanderOptions = ComponentOptions & OwnProperties<RowExpanderProps>;

/** What an expander holds while it is in the page. */
interface ShownRow {
  context: ExpanderContext;
  row: ExpanderRow;
  expansion: Expansion;
  owner: ExpanderOwner | null;
}

/** Shows in a cell how deep its row stands in a tree, and lets the user open and close it. */
class RowExpanderWidget extends BaseComponent implements RowExpanderMethods {
  static override options: Partial<RowExpanderOptions> = { context: null };
  declare options: RowExpanderOptions;
  declare _icon?: ExpanderIcon;
  declare _state: ExpansionState;
  declare _shown?: ShownRow;
  /** Whether `expanded` has already been brought in line with the row. */
  declare _isReady: boolean;

  override _ComponentCreate(): void {
    super._ComponentCreate();
    this._isReady = false;
    // A copy of an element brings an icon that belongs to nobody.
    this.element.addClass('zq-rowexpander zq-component').empty();
    this._on(this.element, {
      'click .zq-rowexpander-touch-area': this._handleClick,
      keydown: this._handleKeyDown,
    });
  }

  override _SetupResources(): void {
    super._SetupResources();
    this._show();
  }

  override _ReleaseResources(): void {
    super._ReleaseResources();
    this._release();
  }

  override refresh(): void {
    super.refresh();
    this._show();
  }

  override GetFocusElement(): HTMLElement {
    return this._icon?.link ?? super.GetFocusElement();
  }

  override getNodeBySubId(locator: SubIdLocator | null): Element | null {
    if (!locator) return super.getNodeBySubId(locator);
    return SUB_IDS.includes(locator.subId) ? (this._icon?.link ?? null) : null;
  }

  override getSubIdByNode(node: Node): SubIdLocator | null {
    return this._icon?.link.contains(node) ? { subId: SUB_ID } : null;
  }

  override _setOption(name: string, value: unknown, flags: OptionFlags = {}): this {
    const isByPage = !flags._context?.internalSet;
    if (name === 'expanded' && isByPage && this._shown?.expansion.followsProperty) {
      // The property changes once the row has.
      this._setExpanded(Boolean(value));
      return this;
    }
    super._setOption(name, value, flags);
    const isShown = name === 'context' || name === 'translations';
    if (isByPage && isShown && this.element[0].isConnected) this._show();
    return this;
  }

  _show(): void {
    const { context } = this.options;
    if (!context) {
      Logger.warn('Context is not setup for the rowExpander');
      this._release();
      this._icon = undefined;
      this.element.empty();
      return;
    }
    const row = readRow(context);
    const { _shown: shown } = this;
    // When only the data or the place of the row has changed, what is under way with it goes on.
    const isSame =
      KeyUtils.equals(shown?.row.key, row.key) && shown?.context.datasource === context.datasource;
    if (shown && isSame) Object.assign(shown, { context, row });
    else this._follow(context, row);
    this._showIcon(row);
    if (!isSame) this._initExpanded();
  }

  _follow(context: ExpanderContext, row: ExpanderRow): void {
    this._release();
    const expansion = makeExpansion(context, row, (state) => {
      // Whoever has heard of the change before may have taken the row away.
      if (expansion === this._shown?.expansion) this._handleState(state);
    });
    const owner = ExpanderOwner.find(context, {
      keyDown: (event) => this._handleOwnerKeyDown(event),
      current: (rowKey) => this._handleCurrent(rowKey),
    });
    this._shown = { context, row, expansion, owner };
    this._state = expansion.initialState;
  }

  _release(): void {
    this._shown?.expansion.release();
    this._shown?.owner?.release();
    this._shown = undefined;
  }

  _showIcon({ depth, isLeaf }: ExpanderRow): void {
    if (!this._icon) {
      this._icon = new ExpanderIcon(this.element[0]);
      this._focusable({ element: $(this._icon.link), applyHighlight: true });
    }
    this._icon.show(isLeaf ? 'leaf' : this._state, depth, this._describeLevel(depth));
  }

  /** At first the page can say whether the row is expanded. Later, another row says it for itself. */
  _initExpanded(): void {
    const { expanded } = this.options;
    if (this._isReady || expanded == null) {
      const isExpanded = this._shown?.row.isLeaf || this._state !== 'collapsed';
      this.option('expanded', isExpanded, { _context: { internalSet: true, skipEvent: true } });
    } else if (this._shown?.expansion.followsProperty) {
      this._setExpanded(expanded);
    }
    this._isReady = true;
  }

  /** Whether the row is about to change. */
  _setExpanded(isExpanded: boolean): boolean {
    const { row, expansion } = this._shown ?? {};
    if (!expansion || row?.isLeaf || this._state !== (isExpanded ? 'collapsed' : 'expanded')) return false;
    if (isExpanded) expansion.expand();
    else expansion.collapse();
    return true;
  }

  _handleState(state: ExpansionState): void {
    const { row, owner } = this._shown as ShownRow;
    this._state = state;
    if (!row.isLeaf) this._icon?.showState(state);
    const isExpanded = state === 'expanded';
    if (state === 'loading' || this.options.expanded === isExpanded) return;
    this._trigger(isExpanded ? 'expand' : 'collapse', null, { rowKey: row.key });
    this.option('expanded', isExpanded, { _context: { internalSet: true, writeback: true } });
    if (!owner?.isCurrent(row)) return;
    const text = this.getTranslatedString(isExpanded ? 'accessibleRowExpanded' : 'accessibleRowCollapsed');
    // On the icon itself, screen readers notice.
    owner.say({ state: text }, this._icon?.link === document.activeElement);
  }

  // The user

  _handleClick(event: JQuery.TriggeredEvent): void {
    // The link leads nowhere.
    event.preventDefault();
    this._setExpanded(this._state === 'collapsed');
  }

  _handleKeyDown(event: JQuery.TriggeredEvent): void {
    if (!DataCollectionUtils.isSpaceBarKeyEvent(event) && !DataCollectionUtils.isEnterKeyEvent(event)) return;
    event.preventDefault();
    this._setExpanded(this._state === 'collapsed');
    event.target.focus();
  }

  /** Keys for the row that the keyboard is at, while the table or data grid around it has the focus. */
  _handleOwnerKeyDown(event: KeyboardEvent): void {
    const { row, owner } = this._shown as ShownRow;
    const target = event.target as HTMLElement;
    if (target !== this._icon?.link && !owner?.isCurrent(row)) return;
    if (event.ctrlKey && event.altKey && DataCollectionUtils.isNumberFiveKeyEvent(event)) {
      event.preventDefault();
      this._sayWhere();
      return;
    }
    const key = getPressedKey(event);
    const isSideways = key === 'ArrowRight' || key === 'ArrowLeft';
    // In a field the keys move by words.
    if (!isSideways || !DomUtils.isMetaKeyPressed(event) || target.matches(EDITABLE)) return;
    const isForward = (key === 'ArrowRight') === (this._GetReadingDirection() === 'ltr');
    if (this._setExpanded(isForward)) event.preventDefault();
  }

  // What people hear

  _handleCurrent(rowKey: unknown): void {
    const { row, owner } = this._shown ?? {};
    // Within the row they have heard it.
    if (!row || !owner || !KeyUtils.equals(rowKey, row.key) || owner.isCurrent(row)) return;
    owner.say({ context: this._describeLevel(row.depth), state: this._describeState() });
  }

  async _sayWhere(): Promise<void> {
    const { row, owner, expansion } = this._shown as ShownRow;
    const { depth: level, index, parentKey } = row;
    const total = await expansion.countSiblings().catch(() => -1);
    owner?.say({
      context:
        total < 0
          ? this._describeLevel(level)
          : this.getTranslatedString('accessibleRowDescription', { level, num: index + 1, total }),
      state: this._describeState(),
      ancestors: parentKey === null ? [] : [{ key: parentKey, label: this._describeLevel(level - 1) }],
    });
  }

  _describeLevel(level: number): string {
    return this.getTranslatedString('accessibleLevelDescription', { level });
  }

  _describeState(): string | undefined {
    if (this._shown?.row.isLeaf || this._state === 'loading') return undefined;
    const isExpanded = this._state === 'expanded';
    return this.getTranslatedString(isExpanded ? 'accessibleStateExpanded' : 'accessibleStateCollapsed');
  }
}

declare global {
  interface TorvikComponents {
    /** Opens and closes a row of a tree, from within a cell of a table or data grid. */
    'zq-row-expander': { props: RowExpanderProps; methods: RowExpanderMethods };
  }
}

__registerWidget('zq.zqRowExpander', BaseComponent, RowExpanderWidget);
CustomElementBridge.register('zq-row-expander', { metadata: EXPANDER_METADATA });
