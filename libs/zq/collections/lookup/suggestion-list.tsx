// biome-ignore-all lint/a11y: the focus stays in the field, which handles the keys and names the active suggestion
import type { ComponentChildren } from 'preact';
import { useLayoutEffect, useRef } from 'preact/hooks';
import type { KeyedItem } from 'zqs/zqdataproviderhandler';
import { splitAtMatches } from 'zqs/zqtextmatches';

interface SuggestionListProps {
  id: string;
  suggestions: readonly KeyedItem[];
  /** Marked in the suggestions. */
  searchText: string;
  /** The suggestion that the keyboard is at; -1 for none. */
  focusedIndex: number;
  formatText(item: KeyedItem): string;
  /** The page's own way to show a suggestion. */
  template?: ((context: KeyedItem & { searchText: string }) => ComponentChildren) | null;
  onSelect(item: KeyedItem): void;
}

/** The id of what screen readers read for a suggestion. */
export function getLabelId(listId: string, index: number): string {
  return `${listId}-${index}`;
}

function markText(text: string, searchText: string): ComponentChildren {
  return splitAtMatches(text, searchText).map((part, i) =>
    i % 2 === 0 ? part : <mark class="zq-highlight-text-match">{part}</mark>,
  );
}

export function SuggestionList(props: SuggestionListProps) {
  const { id, suggestions, searchText, focusedIndex, formatText, template, onSelect } = props;
  const list = useRef<HTMLUListElement>(null);
  useLayoutEffect(() => {
    list.current?.children[focusedIndex]?.scrollIntoView({ block: 'nearest' });
  }, [focusedIndex]);
  return (
    <ul ref={list} id={id} role="listbox" class="zq-listbox-results zq-inputsearch-results">
      {suggestions.map((item, i) => (
        <li
          key={item.key}
          role="presentation"
          class={`zq-listbox-result zq-listbox-result-selectable${i === focusedIndex ? ' zq-hover' : ''}`}
          onClick={() => onSelect(item)}
        >
          <div
            id={getLabelId(id, i)}
            role="option"
            aria-selected={i === focusedIndex}
            class="zq-listbox-result-label"
          >
            {template?.({ ...item, searchText }) ?? markText(formatText(item), searchText)}
          </div>
        </li>
      ))}
    </ul>
  );
}

/** Stands for suggestions that are still to come, as many as there were before. */
export function SuggestionSkeletons({ id, count }: { id: string; count: number }) {
  return (
    <ul id={id} role="listbox" aria-busy="true" class="zq-listbox-results zq-inputsearch-results">
      {Array.from({ length: Math.max(count, 1) }, (_, i) => (
        <li key={i} role="presentation" class="zq-listbox-result">
          <div class="zq-listbox-result-label zq-listbox-skeleton-line-height">
            <div class="zq-animation-skeleton" />
          </div>
        </li>
      ))}
    </ul>
  );
}
