/** What a search field shows, and how that follows from what happens. */
import { Config } from 'zqs/zqconfig';
import type { KeyedItem } from 'zqs/zqdataproviderhandler';
import type { InputSearchProps } from './input-search-props';

export interface SearchState {
  /** What the user has typed. */
  filterText: string;
  /** Whether the page has yet to hear of it. */
  isJustTyped: boolean;
  /** What it was in the last renders, up to the one that the page has heard of. */
  formerTexts: readonly string[];
  /** Whether the first suggestion may complete the text: not while the user takes letters away. */
  isCompletable: boolean;
  dropdownOpen: boolean;
  /** Whether the suggestions cover the whole window, as on phones. */
  fullScreenPopup: boolean;
  /** Null until there was an answer. */
  fetchedData: readonly KeyedItem[] | null;
  /** Whether the latest suggestions could not be had. */
  failed: boolean;
  /** Whether there are newer suggestions to come. */
  fetching: boolean;
  /** Whether that takes long. */
  loading: boolean;
  /** The suggestion that completes the text, and that Enter takes; -1 for none. */
  focusedSuggestionIndex: number;
  focus: boolean;
  /** What the user goes through the suggestions with. Only that shows where they are. */
  lastEventType?: 'keyboard' | 'mouse';
  /** What the user has looked for last. */
  submission: Submission | null;
  /** The props that the state has taken in. */
  oldPropsValue?: string | null;
  oldPropsSuggestions?: unknown;
}

export interface Submission {
  text: string;
  /** The suggestion that it comes from, if any. */
  item: KeyedItem | null;
}

type Change = Partial<SearchState>;
type FormatText = (item: KeyedItem) => string;

export const INITIAL_STATE: SearchState = {
  filterText: '',
  isJustTyped: false,
  formerTexts: [],
  isCompletable: false,
  dropdownOpen: false,
  fullScreenPopup: false,
  fetchedData: null,
  failed: false,
  fetching: false,
  loading: false,
  focusedSuggestionIndex: -1,
  focus: false,
  submission: null,
};

/**
 * While the user types on a phone, a value from outside must not take the text away. Nor must one that the page gave before
 * it heard of further letters: if it takes each letter as the value, it answers to those before.
 *
 * @param props with what the page has been told that the field holds
 */
export function takeProps(props: InputSearchProps & { rawValue?: string }, state: SearchState): Change {
  const { value, rawValue, suggestions } = props;
  const { filterText, formerTexts } = state;
  const isJustTyped = state.isJustTyped && (rawValue ?? '') !== filterText;
  // Pages that empty the field at once mean what is typed by now.
  const isOvertaken = isJustTyped || (state.isJustTyped && value && formerTexts.includes(value));
  const change: Change = {
    oldPropsValue: value,
    oldPropsSuggestions: suggestions,
    isJustTyped,
    formerTexts: isJustTyped ? [...formerTexts, filterText] : [filterText],
  };
  const isInPanel = state.fullScreenPopup && state.dropdownOpen;
  if (value !== state.oldPropsValue && !isInPanel && !isOvertaken) {
    change.filterText = value ?? '';
    change.focusedSuggestionIndex = -1;
  }
  if ((suggestions ?? null) !== (state.oldPropsSuggestions ?? null)) {
    change.fetchedData = null;
    change.fullScreenPopup = Boolean(suggestions) && Config.getDeviceRenderMode() === 'phone';
  }
  if (suggestions && state.dropdownOpen) return change;
  const closed = { dropdownOpen: false, fetching: false, focusedSuggestionIndex: -1 };
  return { ...change, ...closed, lastEventType: undefined };
}

export function takeTyped(filterText: string, isCompletable: boolean): Change {
  return { filterText, isJustTyped: true, isCompletable, dropdownOpen: true, focusedSuggestionIndex: -1 };
}

/** The first suggestion completes the text if it only goes on where the user has stopped. */
export function takeAnswer(
  state: SearchState,
  answer: KeyedItem[] | undefined,
  formatText: FormatText,
): Change {
  const fetchedData = answer ?? [];
  const [first] = fetchedData;
  const isCompleted = state.isCompletable && first && startsWith(formatText(first), state.filterText);
  return { fetchedData, failed: !answer, fetching: false, focusedSuggestionIndex: isCompleted ? 0 : -1 };
}

/** The suggestion that the keyboard is at. Those for an older text don't count. */
export function getFocused({
  fetching,
  fetchedData,
  focusedSuggestionIndex,
}: SearchState): KeyedItem | undefined {
  return fetching ? undefined : fetchedData?.[focusedSuggestionIndex];
}

/** Goes up or down; above the first suggestion is what the user has typed. */
export function moveFocus(
  { fetching, fetchedData, focusedSuggestionIndex }: SearchState,
  step: number,
): Change {
  if (fetching || !fetchedData) return {};
  const index = Math.min(focusedSuggestionIndex + step, fetchedData.length - 1);
  return { focusedSuggestionIndex: Math.max(index, -1) };
}

/** Makes the completed text the user's own. */
export function acceptCompletion(state: SearchState, formatText: FormatText): Change {
  const item = getFocused(state);
  return item ? { filterText: formatText(item), focusedSuggestionIndex: -1 } : {};
}

/** Drops what was typed and not looked for. */
export function leave(_state: SearchState, { value }: InputSearchProps): Change {
  return { filterText: value ?? '', dropdownOpen: false };
}

export function submit(text: string, item: KeyedItem | null = null): Change {
  return { filterText: text, dropdownOpen: false, submission: { text, item } };
}

/** Takes what the field shows. */
export function submitShown(state: SearchState, formatText: FormatText): Change {
  const item = getFocused(state);
  return item ? submit(formatText(item), item) : submit(state.filterText);
}

export function startsWith(text: string, start: string): boolean {
  return text.toLowerCase().startsWith(start.toLowerCase());
}
