import type { JSX, RefObject } from 'preact';
import { useLayoutEffect } from 'preact/hooks';
import { startsWith } from './search-state';

interface SuggestingList {
  id: string;
  isOpen: boolean;
  isBusy: boolean;
  /** The id of the suggestion that the keyboard is at. */
  activeId?: string;
}

interface SearchFieldProps extends Pick<JSX.HTMLAttributes<HTMLInputElement>, 'aria-label'> {
  inputRef: RefObject<HTMLInputElement>;
  /** What the user has typed. */
  text: string;
  /** The whole text of the suggestion that completes it. */
  completion?: string;
  placeholder?: string;
  /** What suggests something, where there is that. */
  list?: SuggestingList;
  onType(event: JSX.TargetedInputEvent<HTMLInputElement>): void;
  onKeyDown(event: KeyboardEvent): void;
  /** The user has pressed the field, and so agrees with what completes the text. */
  onAccept(): void;
}

/** An input whose text may be completed: right in it, with the new part selected, or behind it. */
export function SearchField(props: SearchFieldProps) {
  const { inputRef, text, completion, placeholder, list, onType, onKeyDown, onAccept } = props;
  const isInline = completion !== undefined && startsWith(completion, text);
  const shownText = isInline ? text + completion.slice(text.length) : text;
  useLayoutEffect(() => {
    const { current: input } = inputRef;
    // Whatever is typed next takes the place of the completion.
    if (isInline && input === document.activeElement) input?.setSelectionRange(text.length, shownText.length);
  }, [inputRef, isInline, text, shownText]);
  return (
    <div class="zq-text-field-middle">
      <input
        ref={inputRef}
        class="zq-inputsearch-input zq-inputsearch-filter zq-text-field-input"
        value={shownText}
        placeholder={placeholder}
        enterkeyhint="search"
        autocomplete="off"
        dir="auto"
        autocapitalize="off"
        autoCorrect="off"
        spellcheck={false}
        aria-label={props['aria-label']}
        {...(list && getComboboxProps(list))}
        onInput={onType}
        onKeyDown={onKeyDown}
        onMouseDown={onAccept}
      />
      {completion !== undefined && !isInline && (
        <div class="zq-inputsearch-autocomplete-floating-container" aria-hidden="true">
          <span class="zq-inputsearch-typed">{text}</span>
          <span class="zq-inputsearch-autocomplete-floating-text">{`\u00a0\u2014\u00a0${completion}`}</span>
        </div>
      )}
    </div>
  );
}

/** Tells screen readers of the list while the focus stays in the field. */
function getComboboxProps({ id, isOpen, isBusy, activeId }: SuggestingList) {
  return {
    role: 'combobox',
    'aria-autocomplete': 'both',
    'aria-haspopup': 'listbox',
    'aria-expanded': isOpen,
    'aria-controls': id,
    'aria-busy': isBusy,
    'aria-activedescendant': activeId,
  } as const;
}
