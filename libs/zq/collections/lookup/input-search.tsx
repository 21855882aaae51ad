/*
 * Shows a search field with suggestions in a drop-down and tells the page when the user wants to
 * look for a text. What the user does arrives through `#actions` and `#handleKey`, which mostly
 * just set the state, with the help of the functions in `search-state`. After a render,
 * `componentDidUpdate` compares the old state with the new one, and from the difference it reports
 * to the page and opens, places or closes the drop-down. Suggestions are fetched on the side and
 * come back into the state through callbacks.
 */
import { Component, createRef } from 'preact';
import { DropDown } from 'zqs/zqchoicecore';
import { Context } from 'zqs/zqcontext';
import { ElementUtils } from 'zqs/zqcustomelement-utils';
import type { KeyedItem } from 'zqs/zqdataproviderhandler';
import { getPressedKey, isComposingKey } from 'zqs/zqpressedkey';
import { customElement, type ObservedGlobalProps, Root } from 'zqs/zqvcomponent';
import { INPUT_SEARCH_METADATA, type InputSearchProps } from './input-search-props';
import * as search from './search-state';
import { type SearchActions, SearchView } from './search-view';
import { formatItemText, Suggestions } from './suggestions';

type Props = InputSearchProps & ObservedGlobalProps<'aria-label' | 'id'>;

/** A field for what the user looks for, which may suggest something. */
@customElement('zq-input-search')
export class InputSearch extends Component<Props, search.SearchState> {
  static override defaultProps = {
    suggestions: null,
    suggestionItemText: 'label',
    placeholder: '',
    value: null,
  } satisfies InputSearchProps;
  static _metadata = INPUT_SEARCH_METADATA;
  static _formatItemText = formatItemText;
  /**
   * Preact calls this before every render, after a `setState` as well as after new props, so it
   * also runs when the props are unchanged.
   */
  static override getDerivedStateFromProps = search.takeProps;

  override state = search.INITIAL_STATE;
  readonly #root = createRef<HTMLElement>();
  readonly #frame = createRef<HTMLDivElement>();
  readonly #input = createRef<HTMLInputElement>();
  readonly #panel = createRef<HTMLDivElement>();
  readonly #listId = ElementUtils.getUniqueId();
  /**
   * Made in `componentDidMount`, as it needs the rendered elements. Calls before that do nothing
   * because of the `?.`.
   */
  #dropDown?: DropDown;
  /** What the page has been told to look for, until it answers with its props. */
  #reported?: string;
  readonly #suggestions = new Suggestions({
    addBusyState: (subject) => this.#addBusyState(subject),
    handleStart: () => this.setState({ fetching: true }),
    setLoading: (loading) => this.setState({ loading }),
    // An answer comes some time after its question, so it is merged into the state of that moment
    // and not into the one that asked.
    show: (items) => this.setState((state) => search.takeAnswer(state, items, this.#formatText)),
  });
  readonly #actions: SearchActions = {
    type: (event) => {
      const { value } = event.currentTarget;
      // Shortening "tea" to "te" passes false to `takeTyped`, as do an empty field and text that
      // is still being composed. An event without an `inputType` counts as typing.
      const isDeleting = event.inputType?.startsWith('delete');
      // Input methods lose their place when the text changes under them.
      this.setState(search.takeTyped(value, value !== '' && !event.isComposing && !isDeleting));
      this.#suggestions.find(value, true);
    },
    pressKey: (event) => this.#handleKey(event),
    press: (event) => {
      // Only the main button opens the list. A press beside the input would take the focus from
      // it, so the default is prevented and the focus set by hand.
      if (event.button !== 0) return;
      if (event.target !== this.#input.current) {
        event.preventDefault();
        this.focus();
      }
      this.#open();
    },
    openPanel: () => {
      // Phones show their keyboard only for a field that gets the focus right when the user acts.
      this.#dropDown?.open();
      this.#open();
      this.#input.current?.focus();
    },
    leavePanel: () => this.setState(search.leave),
    clear: () => {
      this.setState(search.takeTyped('', false));
      this.#suggestions.find('');
      this.#input.current?.focus();
    },
    // The list may have moved under a pointer that rests.
    point: ({ movementX, movementY }) => {
      if (movementX !== 0 || movementY !== 0) this.#noteInput('mouse');
    },
    leaveSuggestions: () => this.#noteInput(undefined),
    acceptCompletion: () => this.setState((state) => search.acceptCompletion(state, this.#formatText)),
    select: (item) => this.setState(search.submit(this.#formatText(item), item)),
  };

  override componentDidMount(): void {
    const { suggestions, value, onRawValueChanged } = this.props;
    // Read through a getter, so that the drop-down sees the present state each time, although it
    // is made only once.
    const isFullScreen = () => this.state.fullScreenPopup;
    this.#dropDown = new DropDown(this.#panel.current!, {
      root: this.#root.current!,
      frame: this.#frame.current!,
      get isFullScreen() {
        return isFullScreen();
      },
      handleClose: () => this.#handleClose(),
    });
    this.#suggestions.follow(suggestions);
    // `componentDidUpdate` doesn't run for the first render, so a value that is there from the
    // start is reported here.
    if (value != null) onRawValueChanged?.(value);
  }

  /**
   * The order counts: `#takeAnswer` clears `#reported`, so it must run before `#report` notes a
   * new text, or that note would be lost at once. Submissions are compared by identity, so a new
   * object counts even when its text is the same.
   */
  override componentDidUpdate(previous: Props, { filterText, submission }: search.SearchState): void {
    const { props, state } = this;
    if (previous.suggestions !== props.suggestions) this.#suggestions.follow(props.suggestions);
    if (previous !== props) this.#takeAnswer(previous);
    if (filterText !== state.filterText) props.onRawValueChanged?.(state.filterText);
    if (state.submission && submission !== state.submission) this.#report(state.submission);
    // Runs after each update with a closed list, which also cancels a search for suggestions that
    // nobody would see.
    if (!state.dropdownOpen) this.#close();
    else if (this.#dropDown?.isOpen) this.#dropDown.place();
    else this.#dropDown?.open();
  }

  override componentWillUnmount(): void {
    this.#close();
    this.#suggestions.follow(null);
  }

  override render(props: Props, state: search.SearchState) {
    const classes = ['zq-inputsearch zq-form-control zq-text-field zq-component'];
    if (state.focus || state.dropdownOpen) classes.push('zq-focus');
    if (state.dropdownOpen) classes.push('zq-listbox-dropdown-open');
    if (state.fullScreenPopup) classes.push('zq-inputsearch-mobile');
    return (
      <Root
        class={classes.join(' ')}
        ref={this.#root}
        onFocusIn={() => this.setState({ focus: true })}
        onFocusOut={() => this.setState({ focus: false })}
      >
        <SearchView
          listId={this.#listId}
          frameRef={this.#frame}
          inputRef={this.#input}
          panelRef={this.#panel}
          search={props}
          state={state}
          actions={this.#actions}
          formatText={this.#formatText}
        />
      </Root>
    );
  }

  /**
   * Reads the props at each call, so a changed `suggestionItemText` counts at once. The fallback
   * is for null, which `defaultProps` doesn't replace.
   */
  readonly #formatText = (item: KeyedItem) => formatItemText(this.props.suggestionItemText ?? 'label', item);

  /** The pointer tells of each pixel. */
  #noteInput(lastEventType: search.SearchState['lastEventType']): void {
    if (lastEventType !== this.state.lastEventType) this.setState({ lastEventType });
  }

  #handleKey(event: KeyboardEvent): void {
    // An Enter that ends a composition belongs to the input method and must not start a search.
    if (isComposingKey(event)) return;
    // Taken before any change, so that the check at the end goes by what the key found: the Escape
    // that closes the list is kept here, and the next one goes on to the surroundings.
    const { dropdownOpen, fullScreenPopup } = this.state;
    const key = getPressedKey(event);
    this.#noteInput('keyboard');
    if (key === 'ArrowDown' || key === 'ArrowUp') {
      event.preventDefault();
      // With a closed list, the first arrow key only opens it; moving begins with the second.
      if (dropdownOpen) this.setState((state) => search.moveFocus(state, key === 'ArrowDown' ? 1 : -1));
      else this.#open();
    } else if (key === 'Enter') {
      this.setState((state) => search.submitShown(state, this.#formatText));
    } else if (key === 'Escape' && dropdownOpen) {
      // Outside of full screen this changes nothing but the list, and what was typed stays.
      this.setState(fullScreenPopup ? search.leave : { dropdownOpen: false });
    } else if (key === 'Tab' && !fullScreenPopup) {
      // The default isn't prevented, so the focus moves on as usual.
      this.setState({ dropdownOpen: false });
    }
    if (!dropdownOpen || (key !== 'Enter' && key !== 'Escape')) return;
    // What is around the field must not take these for the end of its own work.
    event.preventDefault();
    event.stopPropagation();
  }

  #open(): void {
    // An open list has asked for its suggestions already.
    if (this.state.dropdownOpen) return;
    this.setState({ dropdownOpen: true });
    this.#suggestions.find(this.state.filterText);
  }

  #close(): void {
    this.#suggestions.cancel();
    this.#dropDown?.close();
  }

  #handleClose(): void {
    // Focus that has gone to another element stays there; only focus that fell back to the body is
    // brought home.
    this.setState({ dropdownOpen: false });
    // The panel has taken the focus with it.
    if (document.activeElement === document.body) this.focus();
  }

  /** The page learns the value first, and then that the user wants to look for it. */
  #report({ text, item }: search.Submission): void {
    // Taken before the callbacks run, so `previousValue` is the value from before this search.
    const { value: previousValue = null, onValueChanged, onZqValueAction } = this.props;
    onValueChanged?.(text);
    onZqValueAction?.({ value: text, itemContext: item, previousValue });
    this.#reported = text;
  }

  /** A page that empties the field at once gives the value that it had before, which looks like no change. */
  #takeAnswer({ value: previousValue }: Props): void {
    const { value } = this.props;
    // With a value of null, a search for "tea" and null again from the page, this is true and
    // `search.leave` runs. Searching for "tea" when the value is "tea" already gives false. Once
    // `#reported` is cleared, later renders of the page have no effect.
    const isTakenBack = value === previousValue && value !== this.#reported;
    if (this.#reported !== undefined && isTakenBack) this.setState(search.leave);
    this.#reported = undefined;
  }

  #addBusyState(subject: string): () => void {
    const root = this.#root.current!;
    const description = `The component identified by "${root.id}" awaits ${subject}.`;
    return Context.getContext(root).getBusyContext().addBusyState({ description });
  }

  /** Puts the focus into the field. */
  focus(): void {
    this.#frame.current?.querySelector<HTMLElement>('input, [tabindex]')?.focus({ preventScroll: true });
  }

  /** Takes the focus away. */
  blur(): void {
    this.#frame.current?.querySelector<HTMLElement>(':focus')?.blur();
  }

  /** Looks for a text as if the user had entered it. */
  _testChangeValue(value: string): Promise<void> {
    // Resolves once the state is rendered, so whoever awaits it goes on after the page has been
    // told.
    return new Promise((resolve) => this.setState(search.submit(value), resolve));
  }

  /** Looks for a suggestion as if the user had chosen it. */
  async _testChangeValueByKey(key: unknown): Promise<void> {
    // When the key can't be found and this rejects, nothing has been submitted. The item goes
    // along, so the page gets it as `itemContext`.
    const item = await this.#suggestions.findByKey(key);
    await new Promise<void>((resolve) => this.setState(search.submit(this.#formatText(item), item), resolve));
  }
}
