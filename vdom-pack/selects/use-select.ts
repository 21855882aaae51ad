import { useCallback, useEffect, useLayoutEffect, useReducer, useRef } from 'preact/hooks';
import { KeyUtils } from 'zqs/zqcore-base';
import { getPressedKey } from 'zqs/zqpressedkey';
import { toCapitals } from 'zqs/zqtextmatches';
import { useId } from '../focus/use-id';
import { type DataState, findIndex, getItem, type Item, type Range } from '../lists/data-state';
import { getRowId } from '../lists/list';
import { useFormContext } from '../surroundings/forms';
import { type ItemContext, type ItemText, renderItemText } from './item-text';
import { useOutsideMousedown } from './outside-mousedown';

/** Where the choices of a select come from. */
export interface SelectData<K, D> {
  /** The choices. Null while nobody knows yet what there is. */
  data: DataState<K, D> | null;
  itemText: ItemText<K, D>;
  /** Asks for choices that `data` doesn't hold. */
  onLoadRange?(range: Range): void;
  /**
   * Hears what the user types, for an owner who then gives the choices that match. Enter takes the only one, so answers
   * to earlier texts are to be dropped. Without it, those in `data` are searched.
   */
  onFilter?(detail: { searchText: string }): void;
}

interface SelectSettings<K, D> extends SelectData<K, D> {
  /** The item that is the current one when the drop-down opens. */
  chosenKey?: K;
  /** Shows only these. */
  shownItems?: ReadonlyMap<K, ItemContext<K, D>> | null;
  /** Default: as the form says. */
  isDisabled?: boolean;
  isReadonly?: boolean;
  /** The user has chosen an item by key. It wasn't in sight if Enter came before the owner had found it. */
  onChoose(item: Item<K, D>, isInSight: boolean): void;
  /** The user has emptied the field, and enters that. */
  onClear?(): void;
  onClose?(): void;
}

interface SelectState<K> {
  isOpen: boolean;
  /** What the user types in place of the field's value; none while the value shows. */
  searchText?: string;
  /** How often the user has typed. */
  inputCount: number;
  currentKey?: K;
  /** Whether Enter has had nothing to choose, but the owner who searches may still find it. */
  isEntered?: boolean;
}

export function toContext<K, D>({ data, metadata }: Item<K, D>): ItemContext<K, D> {
  return { data, key: metadata.key, metadata };
}

/** The text of an item as it is searched. */
function getSearchedText<K, D>(item: Item<K, D>, itemText: ItemText<K, D>): string {
  return toCapitals(renderItemText(toContext(item), itemText) ?? '');
}

function filterItems<K, D>(items: readonly Item<K, D>[], itemText: ItemText<K, D>, term: string) {
  const wanted = toCapitals(term);
  return items.filter((item) => getSearchedText(item, itemText).includes(wanted));
}

/** Opens and searches the list of a select, and leads through it while the field keeps the focus. */
export function useSelect<K, D>(settings: SelectSettings<K, D>) {
  const form = useFormContext();
  const { isDisabled = form.isDisabled, isReadonly = form.isReadonly } = settings;
  const isLocked = isDisabled || isReadonly;
  const fieldRef = useRef<HTMLDivElement>(null);
  const panelRef = useRef<HTMLDivElement>(null);
  const listId = useId();
  const latest = useRef({ ...settings, isLocked });
  latest.current = { ...settings, isLocked };
  // Keys may come faster than renders, so the state is changed in place.
  const state = useRef<SelectState<K>>({ isOpen: false, inputCount: 0 }).current;
  const [, refresh] = useReducer<number, void>((count) => count + 1, 0);
  const change = useCallback((changes: Partial<SelectState<K>>) => {
    // Who goes on no longer waits for what Enter was to choose.
    Object.assign(state, { isEntered: false }, changes);
    refresh();
  }, []);

  const filtered = useRef<{ of: unknown[]; result: DataState<K, D> }>();
  /** The choices that match what has been typed by now. */
  const getShownData = (): DataState<K, D> | null => {
    const { data, itemText, onFilter, shownItems } = latest.current;
    const { searchText } = state;
    if (!shownItems && (!data || !searchText || onFilter)) return data;
    const of = [data, itemText, searchText, shownItems];
    if (!filtered.current?.of.every((value, place) => value === of[place])) {
      const all = shownItems ? [...shownItems.values()] : data!.data;
      const items = searchText ? filterItems(all, itemText, searchText) : all;
      filtered.current = { of, result: { offset: 0, data: items, totalSize: items.length } };
    }
    return filtered.current.result;
  };

  /** What is typed next is a search, and no part of the chosen text. */
  const selectText = () => {
    if (state.searchText === undefined) fieldRef.current?.querySelector('input')?.select();
  };
  /** On selected text, browsers put the caret only after the click, which would undo the selection made by that. */
  const onMouseDown = ({ button, currentTarget }: MouseEvent) => {
    if (button === 0 && !state.isOpen) (currentTarget as HTMLInputElement).setSelectionRange(0, 0);
  };
  const open = () => {
    if (state.isOpen || latest.current.isLocked) return;
    selectText();
    change({ isOpen: true, currentKey: latest.current.chosenKey });
  };
  const close = useCallback(() => {
    if (!state.isOpen && state.searchText === undefined) return;
    if (state.searchText) latest.current.onFilter?.({ searchText: '' });
    change({ isOpen: false, searchText: undefined, currentKey: undefined });
    latest.current.onClose?.();
  }, []);
  useEffect(() => {
    if (isLocked) close();
  }, [isLocked]);
  /** Who has emptied the field and goes on elsewhere enters that. */
  const leave = useCallback(() => {
    if (state.searchText === '') latest.current.onClear?.();
    close();
  }, []);
  // The panel counts as inside the field, which has opened it.
  useOutsideMousedown({ isDisabled: !state.isOpen, ref: fieldRef, handler: leave });

  /** Where the current item was last, near which it is found at once among any number. */
  const lastIndex = useRef(0);
  const findCurrent = () => {
    const data = getShownData();
    const index = state.currentKey === undefined ? -1 : findIndex(data, state.currentKey, lastIndex.current);
    if (index >= 0) lastIndex.current = index;
    return { index, item: index < 0 ? undefined : getItem(data, index) };
  };
  /** The only choice, if there is just one, and what had been typed when it came. Owners make the same records anew. */
  const only = useRef<{ key?: K; text: string }>({ text: '' }).current;
  const onlyKey = settings.data?.totalSize === 1 ? getItem(settings.data, 0)?.metadata.key : undefined;
  if (!KeyUtils.equals(onlyKey, only.key))
    Object.assign(only, { key: onlyKey, text: state.searchText ?? '' });
  /**
   * The item that the user has typed enough to mean. What an owner who searches has found for an earlier text may be
   * meant by a longer one that is in its name, and what showed before any search only by its whole name.
   */
  const findOnlyMatch = () => {
    const { itemText, onFilter, shownItems } = latest.current;
    const { searchText } = state;
    const data = getShownData();
    const item = data?.totalSize === 1 ? getItem(data, 0) : undefined;
    if (!searchText || !item) return undefined;
    if (!onFilter || shownItems || searchText === only.text) return item;
    const [name, typed] = [getSearchedText(item, itemText), toCapitals(searchText)];
    const isTypedOn = only.text !== '' && searchText.startsWith(only.text) && name.includes(typed);
    return isTypedOn || name === typed ? item : undefined;
  };
  /** Whether an owner who searches may still find just one. Those that fit by now will be among what is found. */
  const isAwaited = () => {
    const { itemText, onFilter, shownItems } = latest.current;
    const { searchText } = state;
    if (!searchText || !onFilter || shownItems) return false;
    const items = getShownData()?.data ?? [];
    return items.length < 2 || filterItems(items, itemText, searchText).length < items.length;
  };
  const enter = (item: Item<K, D> | undefined, isInSight: boolean) => {
    state.isEntered = !item && isAwaited();
    if (item) latest.current.onChoose(item, isInSight);
    else if (state.searchText === '') latest.current.onClear?.();
  };
  useLayoutEffect(() => {
    if (state.isEntered) enter(findOnlyMatch(), false);
  }, [settings.data]);
  const moveTo = (wanted: number) => {
    const data = getShownData();
    const index = Math.min(Math.max(0, wanted), (data?.totalSize ?? 0) - 1);
    const item = getItem(data, index);
    if (item) change({ currentKey: item.metadata.key });
    else if (index >= 0) latest.current.onLoadRange?.({ offset: index, count: 1 });
  };

  const onKeyDown = (event: KeyboardEvent) => {
    const key = getPressedKey(event);
    const current = findCurrent();
    if (key === 'ArrowDown' || key === 'ArrowUp') {
      event.preventDefault();
      if (!state.isOpen) open();
      else if (key === 'ArrowDown') moveTo(current.index + 1);
      else moveTo(current.index < 0 ? Number.POSITIVE_INFINITY : current.index - 1);
    } else if (key === 'Enter' && state.isOpen) {
      // A form around the field isn't meant.
      event.preventDefault();
      enter(current.item ?? findOnlyMatch(), true);
    } else if (key === 'Escape' && state.isOpen) {
      // Nor is a dialog around it.
      event.preventDefault();
      event.stopPropagation();
      close();
    } else if (key.length === 1 && !event.ctrlKey && !event.metaKey) selectText();
  };
  const onInput = (event: Event) => {
    const typed = (event.currentTarget as HTMLInputElement).value;
    change({ isOpen: true, searchText: typed, inputCount: state.inputCount + 1, currentKey: undefined });
    // An owner who answers at once renders what has been typed by now.
    latest.current.onFilter?.({ searchText: typed });
  };
  const onFocusOut = ({ relatedTarget }: FocusEvent) => {
    const isStaying = [fieldRef, panelRef].some(({ current }) => current?.contains(relatedTarget as Node));
    // The page itself may have lost the focus for a while.
    if (relatedTarget && !isStaying) leave();
  };

  const { index } = findCurrent();
  return {
    fieldRef,
    panelRef,
    listId,
    shownData: getShownData(),
    searchText: state.searchText,
    isOpen: state.isOpen,
    currentKey: state.currentKey,
    /** Tells also of a search that has begun and ended between two renders. */
    inputCount: state.inputCount,
    /** Takes what the user is at: the current item, or none in an emptied field. */
    enterCurrent: () => enter(findCurrent().item, true),
    open,
    close,
    selectText,
    /** Searches from the start again. */
    clearSearch: () => {
      if (state.searchText) latest.current.onFilter?.({ searchText: '' });
      change({ searchText: undefined });
    },
    onKeyDown,
    onFocusOut,
    /** The arrow keys go on from an item that has been clicked. */
    onCurrentKeyChange: ({ value }: { value: K | undefined }) => change({ currentKey: value }),
    comboboxProps: {
      role: 'combobox',
      autoComplete: 'off',
      'aria-autocomplete': 'list',
      'aria-haspopup': 'listbox',
      'aria-expanded': state.isOpen,
      'aria-controls': state.isOpen ? listId : undefined,
      'aria-activedescendant': state.isOpen && index >= 0 ? getRowId(listId, index) : undefined,
      onInput,
      onMouseDown,
      onClick: open,
    } as const,
  };
}

export type SelectHandle<K, D> = ReturnType<typeof useSelect<K, D>>;
