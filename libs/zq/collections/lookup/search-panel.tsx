/** What a search field with suggestions shows on phones: a panel to write in, and what opens it. */
import type { ComponentChildren } from 'preact';
import { Translations } from 'zqs/zqtranslation';

interface ClosedFieldProps {
  'aria-label'?: string;
  value?: string | null;
  placeholder?: string;
  listId: string;
  isOpen: boolean;
  onOpen(): void;
}

/** Shows what was looked for. Nobody can write in it. */
export function ClosedField({ value, placeholder, listId, isOpen, onOpen, ...props }: ClosedFieldProps) {
  // A div doesn't turn Enter or Space into a click as a button does, so both open the panel here.
  // Without preventDefault, Space would also scroll the page. Other keys, such as Tab, keep their
  // usual effect.
  const handleKey = (event: KeyboardEvent) => {
    if (event.key !== 'Enter' && event.key !== ' ') return;
    event.preventDefault();
    onOpen();
  };
  // An empty value counts as none: with '' and the placeholder 'Find', the field shows 'Find' and
  // gets the placeholder class. The remaining props come first, so the attributes after them win.
  return (
    <div class="zq-text-field-middle">
      <div
        {...props}
        role="combobox"
        aria-haspopup="dialog"
        aria-expanded={isOpen}
        aria-controls={listId}
        tabIndex={0}
        class={`zq-inputsearch-input zq-inputsearch-input-displayonly zq-text-field-input${value ? '' : ' zq-inputsearch-placeholder'}`}
        onKeyDown={handleKey}
      >
        {value || placeholder}
      </div>
    </div>
  );
}

interface PanelHeaderProps {
  /** The field to write in. */
  children: ComponentChildren;
  /**
   * True leaves out the clear icon, as there is nothing to clear.
   */
  isEmpty: boolean;
  onBack(): void;
  onClear(): void;
}

/**
 * The clear icon is hidden from screen readers and takes no focus, so it serves the pointer only;
 * the back button has a label and can be reached by keyboard.
 */
export function PanelHeader({ children, isEmpty, onBack, onClear }: PanelHeaderProps) {
  return (
    <div class="zq-listbox-search-wrapper">
      <button
        type="button"
        class="zq-listbox-back-button zq-inputsearch-back-button"
        aria-label={Translations.getTranslatedString('zq-zqInputSearch2.cancel')}
        onClick={onBack}
      >
        <span class="zq-component-icon zq-listbox-back-icon zq-icon-directional" />
      </button>
      <div class="zq-text-field">
        <div class="zq-text-field-container zq-text-field-has-end-slot">
          {children}
          {!isEmpty && (
            <span class="zq-text-field-end zq-inputsearch-clear-button" aria-hidden="true" onClick={onClear}>
              <span class="zq-component-icon zq-inputsearch-clear-icon" />
            </span>
          )}
        </div>
      </div>
    </div>
  );
}
