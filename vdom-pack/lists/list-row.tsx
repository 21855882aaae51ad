import { Component, type ComponentChildren, createRef } from 'preact';
import { Context } from 'zqs/zqcontext';
import { disableAllFocusableElements, enableAllFocusableElements } from 'zqs/zqkeyboardfocus-utils';
import { TabbableModeContext, useTabbableMode } from '../focus/tabbable-mode';
import type { SelectionMode } from '../selection/use-selection';
import { classNames } from '../style/class-names';
import { usePackTexts } from '../surroundings/texts';
import type { Item, ItemMetadata } from './data-state';
import css from './list.module.css';

/** What the renderer of an item gets. */
export interface ListItemContext<K, D> {
  /** The place of the item in the whole collection, from 0. */
  index: number;
  data: D;
  metadata: ItemMetadata<K>;
  /** Renders the checkbox that selects the item, where the list offers one. */
  selector?: () => ComponentChildren;
}

export interface ListRowProps<K, D> {
  id: string;
  item: Item<K, D>;
  itemIndex: number;
  /** How many rows the list has; -1 when nobody knows. */
  size: number;
  role: string;
  selectionMode?: SelectionMode;
  isActionable: boolean;
  isSelected: boolean;
  isHighlighted: boolean;
  isFocusRingVisible: boolean;
  /** Whether Tab reaches the controls in the row. */
  isTabbable: boolean;
  isGridlineVisible: boolean;
  isTopGridlineVisible: boolean;
  suggestion?: true | 'end';
  children(context: ListItemContext<K, D>): ComponentChildren;
}

export const SELECTOR = `.${css.selector}`;

function RowSelector({ isSelected }: { isSelected: boolean }) {
  const texts = usePackTexts();
  const { tabbableModeProps } = useTabbableMode();
  return (
    <span class={css.selector}>
      <input
        {...tabbableModeProps}
        type="checkbox"
        // Or browsers bring back what was chosen before they loaded the page anew.
        autocomplete="off"
        class="zq-checkbox"
        checked={isSelected}
        // The list decides, and hears of the click.
        onChange={({ currentTarget }) => {
          currentTarget.checked = isSelected;
        }}
        aria-label={texts.list_selectRow()}
      />
    </span>
  );
}

/** What each row shows. */
const shownItems = new WeakMap<Element, Item>();

/** The item whose row in a list an element is in. Rows may hold lists of their own. */
export function findItem<K, D>(target: Element, list: Element): Item<K, D> | undefined {
  let item: Item | undefined;
  for (let element: Element | null = target; element && element !== list; element = element.parentElement) {
    item = shownItems.get(element) ?? item;
  }
  return item as Item<K, D> | undefined;
}

function hasSameMembers<T extends object>(one: T, other: T): boolean {
  const names = Object.keys({ ...one, ...other }) as (keyof T)[];
  return names.every((name) => one[name] === other[name]);
}

const [IN_TAB_ORDER, OUT_OF_TAB_ORDER] = [{ isTabbable: true }, { isTabbable: false }];

/** A row renders only when something of its own changes. */
export class ListRow<K, D> extends Component<ListRowProps<K, D>> {
  readonly #row = createRef<HTMLDivElement>();

  override shouldComponentUpdate(next: ListRowProps<K, D>): boolean {
    const { item } = this.props;
    // Owners wrap the same records anew.
    if (item.data !== next.item.data || !hasSameMembers(item.metadata, next.item.metadata)) return true;
    const names = Object.keys(next) as (keyof ListRowProps<K, D>)[];
    return names.some((name) => name !== 'item' && next[name] !== this.props[name]);
  }

  override componentDidMount(): void {
    this.componentDidUpdate();
  }

  override componentDidUpdate(): void {
    const row = this.#row.current!;
    shownItems.set(row, this.props.item);
    this.#setTabOrder();
    // Elements of the toolkit need time to make their controls.
    Context.getContext(row)
      .getBusyContext()
      .whenReady()
      .then(() => this.#setTabOrder());
  }

  /** Controls that know nothing of the pack's surroundings are among the content too. */
  #setTabOrder(): void {
    const row = this.#row.current;
    if (!row) return;
    if (this.props.isTabbable) enableAllFocusableElements(row);
    else disableAllFocusableElements(row);
  }

  override render(props: ListRowProps<K, D>) {
    const { id, item, itemIndex, size, role, selectionMode, isSelected, isTabbable, suggestion } = props;
    const context: ListItemContext<K, D> = { index: itemIndex, data: item.data, metadata: item.metadata };
    if (selectionMode === 'multiple') context.selector = () => <RowSelector isSelected={isSelected} />;
    const selected = selectionMode ? isSelected : undefined;
    // In a list box a row is the option itself.
    const [rowRoles, cellRoles] =
      role === 'listbox'
        ? [
            {
              role: 'option',
              'aria-selected': selected,
              'aria-posinset': itemIndex + 1,
              'aria-setsize': size,
            },
          ]
        : [
            { role: 'row', 'aria-rowindex': itemIndex + 1 },
            { role: 'gridcell', 'aria-selected': selected },
          ];
    const classes = [
      css.row,
      (selectionMode || props.isActionable) && 'zq-choosable',
      isSelected && 'zq-selected',
      props.isHighlighted && css.highlight,
      props.isFocusRingVisible && 'zq-focus-highlight',
      (props.isGridlineVisible || suggestion === 'end') && css.gridline,
      props.isTopGridlineVisible && css.topGridline,
    ];
    return (
      <div {...(rowRoles as object)} ref={this.#row} id={id} class={classNames(classes)}>
        <div {...(cellRoles as object)} class={css.cell}>
          <TabbableModeContext.Provider value={isTabbable ? IN_TAB_ORDER : OUT_OF_TAB_ORDER}>
            {props.children(context)}
          </TabbableModeContext.Provider>
        </div>
      </div>
    );
  }
}
