import { BINDING_PROVIDER_ATTR } from 'zqs/zqattributes';
import { DomUtils } from 'zqs/zqdomutils';
import { type MaybePromise, whenKnown } from 'zqs/zqeditablevalue';
import { afterMousePress } from 'zqs/zqmousepress';
import 'zqs/zqprogress-circle';
import { Translations } from 'zqs/zqtranslation';
import { type Choice, findByLabel, findChoice, type QueryResult } from '../sources/choices';
import { DropDown } from './drop-down';
import { Highlight } from './highlight';
import type { PickerOwner } from './picker-owner';
import { PickerStatus } from './picker-status';
import { fillWithChoice, markTerm } from './result-content';
import { ResultHeader } from './result-header';
import { ResultList } from './result-list';
import { TypedQuery } from './typed-query';

const NOTHING: QueryResult = { choices: [] };

/** Offers choices below a field, finds those that fit what is typed, and lets the user go through them. */
export class Picker {
  /** Floats while it is open. Otherwise it is a hidden part of the field. */
  readonly element = document.createElement('div');
  readonly status: PickerStatus;
  readonly highlight: Highlight;
  readonly #list: ResultList;
  readonly #query: TypedQuery<QueryResult>;
  readonly #dropDown: DropDown;
  #shownTerm = '';
  /** Absent when the choices could not be had. */
  #result?: QueryResult;
  /** Whether the next answer is only a newer one to what shows already. */
  #isRenewing = false;
  /** Whether the list begins at what is chosen. Where the user looks for something, Enter would bring that back. */
  #beginsAtChosen = false;
  /** Whether the user has asked for choices that the page has yet to give. */
  #isDue = false;

  constructor(private readonly owner: PickerOwner) {
    this.#list = new ResultList({
      isMany: owner.isMany,
      isChosen: (value) => owner.isChosen(value),
      fillItem: (label, choice, term) => {
        fillWithChoice(label, choice, choice.isPlaceholder ? undefined : owner.getRenderer());
        if (term !== '') markTerm(label, term);
      },
      waitFor: (answer) => this.#query.waitFor(answer),
      handleMore: (result) => {
        this.#result = result;
        owner.handleChoices(result.choices);
        this.#followRest();
      },
    });
    const { element: list } = this.#list;
    this.status = new PickerStatus(list);
    this.#query = new TypedQuery({
      ask: (text) => owner.getSource()?.query(text) ?? NOTHING,
      addBusyState: (subject) => owner.addBusyState(subject),
      startLoading: () => this.status.startLoading(),
      show: (result, term) => this.#show(result, term),
    });
    this.#dropDown = new DropDown(this.element, {
      root: owner.root,
      frame: owner.frame,
      handleClose: () => this.#handleClose(),
    });
    this.element.className = `zq-listbox-drop zq-floating${owner.isMany ? ' zq-listbox-drop-multi' : ''}`;
    this.element.setAttribute('role', 'presentation');
    this.element.setAttribute(BINDING_PROVIDER_ATTR, 'none');
    this.element.append(this.status.element, list);
    const header = owner.header ? new ResultHeader(owner.header, list) : undefined;
    this.highlight = new Highlight(this.#list, header, () => owner.getFocused());
    this.#listen();
  }

  get isOpen(): boolean {
    return this.#dropDown.isOpen;
  }

  /** Whether the user is in the field or its choices. */
  get hasFocus(): boolean {
    return DomUtils.isLogicalAncestorOrSelf(this.owner.root, document.activeElement ?? document.body);
  }

  /** The id of the list, for those who refer to it. */
  get listId(): string {
    return this.#list.element.id;
  }

  /**
   * Offers the choices that fit what the user has typed, or all of them. Answers whether they may show.
   * @param typed may be empty, when the user has deleted what was chosen
   */
  open(event?: Event, typed?: string): boolean {
    if (this.isOpen) return true;
    const term = typed ?? '';
    if (!this.owner.isLongEnough(term)) return false;
    if (this.#shownTerm !== term) this.#list.show(NOTHING, '');
    if (!this.#open(event)) return false;
    this.#beginsAtChosen = typed === undefined && !this.owner.isMany;
    this.#query.run(term);
    return true;
  }

  close(): void {
    this.#isDue = false;
    this.#query.cancel();
    this.#dropDown.close();
  }

  /** Choices that the page gives after the user has left the field don't open when they come back. */
  dropRequest(): void {
    this.#isDue = false;
  }

  /** Finds what fits a text, once the user has stopped typing. */
  search(term: string): void {
    // Where the user was before has nothing to do with the new text.
    this.highlight.clear();
    this.#isRenewing = false;
    this.#beginsAtChosen = false;
    this.#isDue = false;
    if (!this.owner.isLongEnough(term)) this.close();
    else if (this.owner.mayOffer()) this.#query.runAfterPause(term);
  }

  /** Whether what fits the typed text is still to be found. */
  get isSearching(): boolean {
    return this.#query.isPending;
  }

  /** Whether keys have been pressed that are for choices still to come. */
  get isAwaited(): boolean {
    return this.#query.isAwaited;
  }

  /** Does something once the choices that fit what was typed show. */
  whenFound(action: () => void): void {
    this.#query.whenAnswered(action);
  }

  /** The choice that a text stands for. */
  findByLabel(text: string): MaybePromise<Choice | undefined> {
    const source = this.owner.getSource();
    if (!source || source.findByLabel) return source?.findByLabel?.(text);
    return whenKnown(this.#query.ask(text), ({ choices }) => findByLabel(choices, text));
  }

  /** Brings the list up to date with what is chosen now, which may have changed the size of the field. */
  followChosen(): void {
    this.#list.markChosen();
    if (!this.isOpen) return;
    this.#followRest();
    this.#dropDown.place();
  }

  /** The user may have chosen the last one that was left, or given one back. */
  #followRest(): void {
    if (!this.owner.isMany || !this.isOpen || this.isSearching) return;
    const problem = this.#describeProblem();
    if (this.#closesFor(problem)) this.close();
    else this.status.showMessage(problem);
  }

  /** Has the choices read anew after they have changed. */
  refresh(): void {
    if (this.isOpen) {
      // The user is nowhere yet in a list that has been empty from the start.
      const isSomewhere = this.highlight.isMissing || Boolean(this.#result?.choices.length);
      this.#isRenewing ||= !this.isSearching && isSomewhere;
      this.#query.repeat();
    } else {
      this.#query.forget();
      this.#list.show(NOTHING, '');
      // The press that asks for choices brings the focus only after them.
      if (this.#isDue) afterMousePress(this.#openDue);
    }
  }

  /** @param labelIds the elements that name the field, separated by blanks */
  setName(labelIds: string, text: string | null): void {
    const { element } = this.#list;
    if (labelIds) element.setAttribute('aria-labelledby', labelIds);
    else element.removeAttribute('aria-labelledby');
    if (!labelIds && text) element.setAttribute('aria-label', text);
    else element.removeAttribute('aria-label');
  }

  /** The choice that a node of the list shows. */
  getChoice(node: Node): Choice | undefined {
    const item = this.#list.findItem(node);
    return item && this.#list.getChoice(item);
  }

  readonly #openDue = () => {
    if (this.#isDue && this.hasFocus) this.open(undefined, this.owner.getTyped());
  };

  #open(event?: Event): boolean {
    if (this.isOpen) return true;
    // The page may give the choices only once it hears that somebody asks for them. It needn't hear that twice.
    const isAllowed = (this.#isDue && !event) || this.owner.allowsOpening(event);
    this.#isDue = isAllowed && !this.owner.mayOffer();
    if (!isAllowed || this.#isDue) return false;
    this.#dropDown.open();
    this.owner.handleToggle(true);
    return true;
  }

  #handleClose(): void {
    // Choices that nobody has asked for any more would open by themselves. Keys that wait for them still act.
    if (this.isAwaited) this.whenFound(() => !this.hasFocus && this.close());
    else this.#query.cancel();
    this.#isRenewing = false;
    this.highlight.clear();
    this.owner.handleToggle(false);
  }

  #show(result: QueryResult | undefined, term: string): void {
    const { choices } = result ?? NOTHING;
    const isRenewed = this.#isRenewing;
    this.#isRenewing = false;
    this.#shownTerm = term;
    this.#result = result;
    this.#fillList({ ...result, choices }, isRenewed);
    this.owner.handleChoices(choices);
    const problem = this.#describeProblem();
    if (this.#closesFor(problem) || !this.#open()) {
      this.status.announce(problem);
      this.close();
      return;
    }
    const count = result?.readMore ? Number.POSITIVE_INFINITY : countLeaves(choices);
    this.status.showMessage(problem);
    if (!problem && Number.isFinite(count)) this.status.announce(this.owner.describeCount(count));
    if (term === '') this.owner.handleAllChoices(count);
    this.#dropDown.place();
    this.#list.fill();
    if (isRenewed) this.highlight.renew();
    else this.#highlightStart();
  }

  #fillList(result: QueryResult, isRenewed: boolean): void {
    const term = this.#shownTerm;
    const placeholder = term === '' && result.choices.length > 0 ? this.owner.getPlaceholder() : undefined;
    const shown = placeholder ? { ...result, choices: [placeholder, ...result.choices] } : result;
    const isChosen = ({ option }: Choice) => this.owner.isChosen(option.value);
    if (isRenewed) this.#list.renew(shown, term);
    else this.#list.show(shown, term, this.#beginsAtChosen ? isChosen : undefined);
  }

  /** So that Enter alone keeps what is chosen, or takes what was looked for. */
  #highlightStart(): void {
    const [first] = this.#shownTerm !== '' && this.owner.offersFirst ? this.#list.getSelectable() : [];
    const start = this.#beginsAtChosen ? this.#list.getChosen() : first;
    if (start) this.highlight.set(start, true);
  }

  /** Says why there is nothing to choose; the empty text when there is something. */
  #describeProblem(): string {
    if (!this.#result) return Translations.getTranslatedString('zq-zqListView.msgFetchFailed');
    const { choices, readMore } = this.#result;
    if (choices.length === 0) return this.owner.describeCount(0);
    const isLeft = ({ option }: Choice) => !this.owner.isChosen(option.value);
    const isAnyLeft = !this.owner.isMany || readMore || findChoice(choices, isLeft);
    return isAnyLeft ? '' : this.owner.describeNoMore();
  }

  /** An empty list is of no use where the user may enter something else. */
  #closesFor(problem: string): boolean {
    return problem !== '' && this.#result !== undefined && this.owner.closesWhenEmpty;
  }

  #listen(): void {
    const { element, highlight } = this;
    // The focus stays in the field, or in what the user writes into here.
    element.addEventListener('mousedown', (event) => {
      if (!(event.target as Element).closest('input, textarea')) event.preventDefault();
    });
    element.addEventListener('mousemove', (event) => {
      // The list may have moved under a pointer that rests.
      if (event.movementX !== 0 || event.movementY !== 0) this.#highlightUnder(event);
    });
    element.addEventListener('mouseleave', () => highlight.clear());
    element.addEventListener('touchstart', (event) => this.#highlightUnder(event), { passive: true });
    element.addEventListener('click', (event) => {
      const choice = this.getChoice(event.target as Node);
      if (choice && !choice.isDisabled) this.owner.pick(choice, event);
    });
  }

  #highlightUnder({ target }: Event): void {
    const item = this.#list.findItem(target);
    if (item && this.#list.getSelectable().includes(item)) this.highlight.set(item, false);
    else this.highlight.clear();
  }
}

function countLeaves(choices: readonly Choice[]): number {
  return choices.reduce((count, { children }) => count + (children ? countLeaves(children) : 1), 0);
}
