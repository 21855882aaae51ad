/*
 * Renders a search field and its suggestions from a state that it only reads; whatever the user
 * does goes out through the actions. The same typing field stands either directly in the frame or,
 * when the suggestions cover the whole window, in the header of the panel, where the frame shows a
 * closed field instead. Below it the panel holds skeletons, a message, the list or nothing,
 * depending on how far the fetching has come.
 */
import type { JSX, RefObject } from 'preact';
import type { KeyedItem } from 'zqs/zqdataproviderhandler';
import { Translations } from 'zqs/zqtranslation';
import type { InputSearchProps } from './input-search-props';
import { SearchField } from './search-field';
import { ClosedField, PanelHeader } from './search-panel';
import { getFocused, type SearchState } from './search-state';
import { getLabelId, SuggestionList, SuggestionSkeletons } from './suggestion-list';

/** What the user can do. */
export interface SearchActions {
  type(event: JSX.TargetedInputEvent<HTMLInputElement>): void;
  pressKey(event: KeyboardEvent): void;
  press(event: MouseEvent): void;
  openPanel(): void;
  leavePanel(): void;
  clear(): void;
  /** The pointer moves over what is suggested. */
  point(event: MouseEvent): void;
  leaveSuggestions(): void;
  acceptCompletion(): void;
  select(item: KeyedItem): void;
}

export interface SearchViewProps {
  /**
   * Ties the parts together: the field names it in aria-controls, the list or its skeletons carry
   * it, and the ids of the suggestions' labels are derived from it.
   */
  listId: string;
  frameRef: RefObject<HTMLDivElement>;
  inputRef: RefObject<HTMLInputElement>;
  panelRef: RefObject<HTMLDivElement>;
  search: InputSearchProps & { 'aria-label'?: string };
  state: SearchState;
  actions: SearchActions;
  formatText(item: KeyedItem): string;
}

/** The field, and what opens for it. Phones have the field to write in within that. */
export function SearchView(props: SearchViewProps) {
  const { listId, search, state, actions } = props;
  const { dropdownOpen, fullScreenPopup, lastEventType } = state;
  // Before any key or pointer was used, lastEventType is undefined and neither hiding class is
  // set. The conditions that don't hold leave false or undefined in the array, which the filter
  // drops before joining.
  const dropDownClasses = [
    'zq-listbox-drop zq-floating zq-listbox-inputsearch',
    fullScreenPopup && 'zq-listbox-fullscreen',
    lastEventType === 'keyboard' && 'zq-listbox-hide-hover',
    lastEventType === 'mouse' && 'zq-listbox-hide-focus',
  ];
  // The frame reacts to mousedown when it holds the input itself, but to a whole click when it
  // opens the panel. The live region is always rendered and holds a no-break space between
  // messages, because screen readers announce changes within a region that is already there.
  return (
    <>
      {/* biome-ignore lint/a11y/noStaticElementInteractions: what is in the frame handles the keys */}
      <div
        ref={props.frameRef}
        role="presentation"
        class="zq-text-field-container zq-text-field-has-start-slot"
        onMouseDown={fullScreenPopup ? undefined : actions.press}
        onClick={fullScreenPopup ? actions.openPanel : undefined}
      >
        <span class="zq-text-field-start">
          <span class="zq-component-icon zq-inputsearch-search-icon" />
        </span>
        {fullScreenPopup ? (
          <ClosedField
            aria-label={search['aria-label']}
            value={search.value}
            placeholder={search.placeholder}
            listId={listId}
            isOpen={dropdownOpen}
            onOpen={actions.openPanel}
          />
        ) : (
          <TypingField {...props} />
        )}
      </div>
      <div class="zq-helper-hidden-accessible zq-listbox-liveregion" aria-live="polite">
        {isFruitless(state) ? describeNothing(state) : '\u00a0'}
      </div>
      {/* biome-ignore lint/a11y/noStaticElementInteractions: only keeps the focus where it is */}
      <div
        ref={props.panelRef}
        role="presentation"
        class={dropDownClasses.filter(Boolean).join(' ')}
        onMouseDown={keepFocus}
        onMouseMove={actions.point}
        onMouseLeave={actions.leaveSuggestions}
      >
        {fullScreenPopup && (
          <PanelHeader isEmpty={state.filterText === ''} onBack={actions.leavePanel} onClear={actions.clear}>
            <TypingField {...props} />
          </PanelHeader>
        )}
        <SuggestionPart {...props} />
      </div>
    </>
  );
}

/**
 * Rendered in one of two places but never in both at once, so a single inputRef is enough. Without
 * suggestions the list is undefined, and the input stays a plain one with no combobox role.
 */
function TypingField({ listId, inputRef, search, state, actions, formatText }: SearchViewProps) {
  const { dropdownOpen: isOpen, fetching, loading, focusedSuggestionIndex } = state;
  // Undefined while newer suggestions are on their way, even if the index still points to a row.
  // So neither an old completion nor the id of an old row is shown for the new text.
  const focused = getFocused(state);
  const activeId = focused && getLabelId(listId, focusedSuggestionIndex);
  return (
    <SearchField
      inputRef={inputRef}
      text={state.filterText}
      completion={focused && formatText(focused)}
      placeholder={search.placeholder}
      aria-label={search['aria-label']}
      list={search.suggestions ? { id: listId, isOpen, isBusy: fetching && loading, activeId } : undefined}
      onType={actions.type}
      onKeyDown={actions.pressKey}
      onAccept={actions.acceptCompletion}
    />
  );
}

/**
 * Null data, meaning no answer yet, gives undefined here and so doesn't count as fruitless; only
 * an answer with no rows does. A failed fetch counts too, since takeAnswer stores it as an empty
 * array.
 */
function isFruitless({ dropdownOpen, fetching, fetchedData }: SearchState): boolean {
  return dropdownOpen && !fetching && fetchedData?.length === 0;
}

/** Says why nothing is suggested. */
function describeNothing({ failed }: SearchState): string {
  return Translations.getTranslatedString(
    failed ? 'zq-zqListView.msgFetchFailed' : 'zq-zqInputSearch2.noSuggestionsFound',
  );
}

function SuggestionPart({ listId, search, state, actions, formatText }: SearchViewProps) {
  const { fetchedData, fetching, loading, filterText, focusedSuggestionIndex, fullScreenPopup } = state;
  const count = fetchedData?.length ?? 0;
  // Comes first, as old rows may still be in the state. Their number sets that of the skeletons:
  // after 5 suggestions count is 5, before the first answer it is 0.
  if (fetching && loading) return <SuggestionSkeletons id={listId} count={count} />;
  // Below a field nothing opens for that, but a panel would stay blank.
  if (fullScreenPopup && isFruitless(state)) {
    return <div class="zq-listbox-filter-message-text">{describeNothing(state)}</div>;
  }
  // While fetching has not yet taken long, the former rows pass this check and stay visible, which
  // avoids flicker between letters.
  if (!fetchedData || count === 0) return null;
  return (
    <SuggestionList
      id={listId}
      suggestions={fetchedData}
      searchText={filterText}
      focusedIndex={focusedSuggestionIndex}
      formatText={formatText}
      template={search.suggestionItemTemplate}
      onSelect={actions.select}
    />
  );
}

/** A press on a suggestion must not take the focus from the field. */
function keepFocus(event: MouseEvent): void {
  // The panel may contain the input itself. There the default must happen, or a press could
  // neither focus it nor place the caret.
  if (!(event.target instanceof HTMLInputElement)) event.preventDefault();
}
