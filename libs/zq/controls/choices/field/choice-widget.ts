import { ElementUtils } from 'zqs/zqcustomelement-utils';
import { type EditableValueWidget, isPromise, type MaybePromise, whenKnown } from 'zqs/zqeditablevalue';
import { Logger } from 'zqs/zqlogger';
import { Picker } from '../list/picker';
import type { ChoiceContext, RenderChoice } from '../list/result-content';
import { type Choice, findByLabel, isSame, type ValueOption } from '../sources/choices';
import type { ChoiceForm } from './choice-form';
import { FramedWidget } from './framed-widget';
import { TypedEntry } from './typed-entry';

type Answer = ReturnType<EditableValueWidget['_SetValue']>;

/** Lets the user choose from a list below a field. Its form decides how the field looks and is worked with. */
export abstract class ChoiceWidget extends FramedWidget {
  /** The last call to choose something by its value. */
  declare _selection?: Promise<unknown>;

  abstract _createForm(): ChoiceForm;

  // The parts of the control

  override _ComponentCreate(): void {
    super._ComponentCreate();
    this._createField();
    this._focusable({
      element: this.widget(),
      applyHighlight: true,
      afterToggle: () => this.picker.isOpen && this.widget().addClass('zq-focus'),
    });
  }

  _createField(): void {
    this._form = this._createForm();
    this._form.focusElement.id ||= ElementUtils.getUniqueId();
    this.picker = this._createPicker();
    const { element: list, status } = this.picker;
    if (this._form.searchElement) list.prepend(this._form.searchElement);
    this.widget().addClass(`${this._GetDefaultStyleClass()} zq-form-control zq-text-field zq-component`);
    this.widget()[0].prepend(this._form.frame, list, status.liveRegion);
  }

  _removeField(): void {
    this.picker.close();
    const [root] = this.widget();
    root.append(this.element[0]);
    for (const part of [this._form.frame, this.picker.element, this.picker.status.liveRegion]) part.remove();
  }

  override _AfterCreate(): void {
    this._followState();
    super._AfterCreate();
    this._form.handleNewChoices();
  }

  _createPicker(): Picker {
    const { options } = this;
    return new Picker({
      root: this._getRootElement(),
      frame: this._form.frame,
      isMany: this.multiple,
      closesWhenEmpty: this._form.closesWhenEmpty,
      offersFirst: this._form.offersFirst,
      header: this.element[0].querySelector('.zq-listbox-header'),
      getFocused: () => this._form.activeElement,
      getSource: () => this._source,
      getTyped: () => this._form.typed,
      mayOffer: () => this._mayOffer(),
      isLongEnough: (term) => this._isLongEnough(term),
      isChosen: (value) => this._chosen.some((chosen) => isSame(chosen, value)),
      getPlaceholder: () => this._getPlaceholderChoice(),
      pick: (choice, event) => this._pick(choice, event),
      allowsOpening: (event) =>
        this._isUsable() && this._trigger('beforeExpand', event, { component: this.element }),
      handleToggle: (isOpen) => this._showExpanded(isOpen),
      handleAllChoices: (count) => this._form.handleAllChoices(count),
      handleChoices: (choices) => this._labels.takeMissing(choices) && this._refreshLabels(),
      getRenderer: () => this._getRenderer(),
      addBusyState: (subject) => this._AddBusyState(subject),
      describeCount: (count) =>
        count === 0 ? options.formatNoMatches(this) : options.formatMoreMatches(this, count),
      describeNoMore: () => options.formatNoMoreResults(this),
    });
  }

  /** Fields that the user can empty need none. */
  _getPlaceholderChoice(): Choice | undefined {
    return undefined;
  }

  /** The page's own way to show a choice, if it has one. */
  _getRenderer(): RenderChoice | undefined {
    const { optionRenderer } = this.options;
    const complete = (context: ChoiceContext) => this._FixRendererContext({ ...context, component: this });
    return optionRenderer ? (context) => optionRenderer({ ...context, ...complete(context) }) : undefined;
  }

  override _ReleaseResources(): void {
    super._ReleaseResources();
    this.picker.close();
  }

  /** The list of a field that is only moved stays open. */
  override _VerifyConnectedForSetup(): boolean {
    return this.picker.isOpen && this.element[0].isConnected;
  }

  // What the user does

  _isUsable(): boolean {
    return !this.options.disabled && !this.options.readOnly;
  }

  /** Chooses something, as the user would. */
  _pick({ option, isPlaceholder }: Choice, event: Event): Answer {
    this._labels.remember([option]);
    const others = this.multiple ? this._chosen : [];
    const answer = this._take(isPlaceholder ? others : [...others, option.value], event);
    if (this.options.closeOnSelect) this.picker.close();
    return answer;
  }

  /** Takes a choice back. What is being typed stays. */
  _remove(value: unknown, event: Event): Answer {
    this._chosen = this._chosen.filter((chosen) => !isSame(chosen, value));
    this._labels.show(this._chosen);
    return this._SetValue(this._fromList(this._chosen), event);
  }

  /** Takes what was typed. */
  _enterText(event: Event): Answer {
    this.picker.close();
    const entry = this._GetEntry();
    const answer = this._SetValue(entry, event);
    if (this.multiple && isPromise(answer)) this._showReading(entry as unknown[]);
    return answer;
  }

  override _enterHeld(): void {
    if (this._getTyped()) this._form.leave(new Event('change'));
  }

  /** Browsers leave it alone, so what it has never heard of is still being typed. */
  override _settleSilentEntry(): void {}

  /** Shows a text among what is chosen while it is being read, so that the user can go on with the next one. */
  _showReading(entry: readonly unknown[]): void {
    const typed = entry.filter((member) => member instanceof TypedEntry);
    this._labels.remember(typed.map((value) => ({ value, label: value.text })));
    this._chosen = entry;
    this._dropTyped();
    this._labels.show(entry);
  }

  /**
   * A text that reads like one of the choices stands for that. Of several such, the present one goes first, unless it is
   * no longer offered.
   */
  override _readTyped(text: string): unknown {
    const term = text.trim();
    const options = this.multiple || term === '' ? [] : this._labels.getChoices(this._chosen);
    return whenKnown(this._findTyped(term), (found) => {
      const present = options.filter((option) => !found || !this._labels.isGone(option));
      const choices = present.map((option): Choice => ({ option, item: option.data }));
      const choice = findByLabel(found ? [...choices, found] : choices, term);
      if (!choice) return super._readTyped(term);
      this._labels.remember([choice.option]);
      return choice.option.value;
    });
  }

  /** Choices that are elsewhere are only asked for texts that they are there for. */
  _findTyped(text: string): MaybePromise<Choice | undefined> {
    const isAsked = text !== '' && this._isLongEnough(text);
    if (!isAsked && !this._source?.findByLabel) return undefined;
    const found = this.picker.findByLabel(text);
    if (!isPromise(found)) return found;
    return found.catch((error) => {
      Logger.warn('Whether a typed text is one of the choices could not be found out: %o', error);
      return undefined;
    });
  }

  /** The user is typing: the page hears of it, and the choices follow. */
  _reportTyping(text: string, event: Event): void {
    // A text that is still being read mustn't take the place of this one.
    if (!this.multiple) this._field.abandonEntry();
    this._SetRawValue(this._GetDisplayValue(), event);
    this.picker.search(text.trim());
  }

  /** Whether there is anything to open. Without choices, a field to write into is a plain one. */
  _mayOffer(): boolean {
    return this._source !== undefined;
  }

  /** Whether choices are looked for that fit a text. Too many may fit a short one. */
  _isLongEnough(text: string): boolean {
    return text.length >= (this.options.minLength ?? 0);
  }

  /**
   * Chooses values as the user would. What isn't offered is taken as typed, where that is possible. Several calls count
   * in their order, however long each takes.
   * @returns whether the values were taken
   */
  _selectItemByValue(value: unknown): Promise<boolean> {
    const values = Array.isArray(value) ? value : [value];
    const found = Promise.all([this._source?.find(values) ?? [], this._selection]);
    const selection = found.then(([options]) => this._selectOptions(values, options));
    this._selection = selection.catch(() => {});
    return selection;
  }

  async _selectOptions(values: readonly unknown[], found: readonly ValueOption[]): Promise<boolean> {
    this._labels.remember(found);
    const isOffered = (value: unknown) => found.some((option) => isSame(option.value, value));
    const accepted = values.filter((value) => isOffered(value) || this._describeOther(value));
    if (accepted.length === 0) return false;
    return this._take(this.multiple ? [...this._chosen, ...accepted] : [accepted[0]], new Event('change'));
  }

  /** Gives up what was typed and closes the choices. */
  _cancelEntry(): void {
    this.picker.close();
    if (this._getTyped()) this.reset();
  }

  override _isAwaited(): boolean {
    return this.picker.isAwaited;
  }

  override _stopWaiting(): void {
    this.picker.close();
  }

  override _getTyped(): TypedEntry | undefined {
    const text = this._form.typed;
    return text === undefined ? undefined : new TypedEntry(text);
  }

  override _dropTyped(): void {
    this._form.dropTyped();
  }

  // What shows

  override _GetDisplayValue(): unknown {
    return this._form.getDisplayValue();
  }

  override _showOptions(options: readonly ValueOption[]): void {
    this._form.show(options);
    this.picker.followChosen();
  }

  override _startLoading(): () => void {
    const ends = [this._loadingIndicator.start(), this._AddBusyState('the labels of what is chosen')];
    return () => {
      for (const end of ends) end();
    };
  }

  _showExpanded(isOpen: boolean): void {
    this.widget().toggleClass('zq-listbox-dropdown-open', isOpen);
    this._form.showExpanded(isOpen);
    const hasFocus = this.widget()[0].contains(document.activeElement);
    if (!isOpen && !hasFocus) this.widget().removeClass('zq-focus zq-focus-highlight');
  }

  override _SetPlaceholder(text?: string | null): void {
    this._form.setPlaceholder(text ?? null);
  }

  _followState(): void {
    const { disabled, readOnly } = this.options;
    this.widget().toggleClass('zq-choice-none', !this._mayOffer());
    this._form.followState({ disabled: Boolean(disabled), readOnly: Boolean(readOnly) });
  }

  override _AfterSetOption(...change: Parameters<EditableValueWidget['_AfterSetOption']>): void {
    super._AfterSetOption(...change);
    const [option] = change;
    if (option === 'labelHint' || option === 'labelEdge') this._nameList();
    if (option !== 'disabled' && option !== 'readOnly') return;
    this.picker.close();
    this._followState();
    this._refreshLabels();
  }

  override _handleNewChoices(): void {
    super._handleNewChoices();
    this._form.handleNewChoices();
    this._followState();
    this.picker.refresh();
  }
}
