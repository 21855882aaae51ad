import type { Menu, SubIdLocator } from 'zqs/zqcomponentcore';
import { ZqObject } from 'zqs/zqcore-base';
import type { ContextMenuGesture } from 'zqs/zqgestureutils';
import $ from 'zqs/zqjquery';
import { LabelledByUtils } from 'zqs/zqlabelledbyutils';
import type { ChoiceItemWidget } from './choice-item';
import { ItemsWidget } from './set-items';

const DIRECTIONS = ['zq-choice-direction-column', 'zq-choice-direction-row'];

/** What takes the focus by itself where it is pressed, also inside a label. */
const OWN_FOCUS = 'a[href], button, input, select, textarea, [tabindex], [contenteditable]';

/** A field that shows all its choices. What its value is, the kinds of sets say. */
export abstract class ChoiceSetWidget extends ItemsWidget {
  /** The role of the set while it can be edited. */
  abstract get _role(): string;
  /** The choices that a value stands for. */
  abstract _findChosen(value: unknown): ChoiceItemWidget[];

  override _ComponentCreate(): void {
    super._ComponentCreate();
    const [{ classList }] = this.element;
    classList.add('zq-choice-set', 'zq-form-control', 'zq-component');
    if (!DIRECTIONS.some((name) => classList.contains(name))) classList.add(DIRECTIONS[0]);
    this._on($(this._wrapper), {
      mousedown: this._onPress,
      change: this._onChange,
      click: this._onClick,
    });
    this._updateReadonlyState();
  }

  // The value

  _showChosen(value: unknown): void {
    const chosen = new Set(this._findChosen(value));
    for (const item of this._items) {
      const isChosen = chosen.has(item);
      const isShown = item.input.checked === isChosen && item.options.checked === isChosen;
      if (!isShown) item.option('checked', isChosen);
    }
    this._showReadOnly();
  }

  /** The first choice with this very value, or else with one that is equal to it. */
  _findItem(value: unknown): ChoiceItemWidget | undefined {
    return (
      this._items.find((item) => this._GetOptionValue(item) === value) ??
      this._items.find((item) => ZqObject.compareValues(this._GetOptionValue(item), value))
    );
  }

  _onChange(event: JQuery.TriggeredEvent): void {
    if (this._isOfItem(event)) this._HandleChangeEvent(event);
  }

  /**
   * The choice of a pressed label takes the focus only with the click. Until then it stays with the one that has it:
   * a page that saves what is left would have the set only read, and the click would come to nothing.
   */
  _onPress(event: JQuery.TriggeredEvent): void {
    const pressed = (event.target as Element).closest(`label, ${OWN_FOCUS}`);
    const isLabel =
      pressed instanceof HTMLLabelElement && this._items.some(({ input }) => input === pressed.control);
    if (!isLabel || !this.__takesFocus(document.activeElement as HTMLElement)) return;
    event.preventDefault();
    // As any press does. Chromium passes no click of a label on while a text is marked anywhere.
    if (event.button === 0) getSelection()?.removeAllRanges();
  }

  /** A label turns its input also while that is hidden. */
  _onClick(event: JQuery.TriggeredEvent): void {
    if (this.options.readOnly && this._isOfItem(event)) event.preventDefault();
  }

  /** Options may hold fields of their own. */
  _isOfItem({ target }: JQuery.TriggeredEvent): boolean {
    return this._items.some(({ input }) => input === target);
  }

  override _HandleChangeEvent(event: unknown): void {
    for (const item of this._items) item.setSelectedClass(item.input.checked);
    super._HandleChangeEvent(event);
  }

  override _GetDisplayValue(): unknown {
    return this._GetElementValue();
  }

  override _SetDisplayValue(value: unknown): void {
    this._showChosen(value);
  }

  // What the field asks of its elements

  override _SetDisabledDom(): void {}

  override _GetContentElement(): JQuery {
    return $(this._items.map(({ input }) => input)) as JQuery;
  }

  /** The choices have names of their own. */
  override _SetAriaLabel(name: string | null): void {
    this.element.attr('aria-label', name);
    if (this.options.readOnly) $(this._wrapper).attr('aria-label', name);
  }

  override _GetMessagingLauncherElement(): JQuery {
    return this.element;
  }

  override _ShowHelpHints(): 'always' {
    return 'always';
  }

  override _GetReadonlyFocusElement(): HTMLElement {
    return this._wrapper;
  }

  override GetFocusElement(): HTMLElement {
    return (!this.options.readOnly && this._findEntrance()) || this._wrapper;
  }

  /** The input at which the keyboard enters the set. */
  _findEntrance(): HTMLInputElement | undefined {
    const enabled = this._items.map(({ input }) => input).filter(({ disabled }) => !disabled);
    const checked = this._type === 'radio' ? enabled.find((input) => input.checked) : undefined;
    return checked ?? enabled[0];
  }

  override _NotifyContextMenuGesture(_menu: Menu, event: Event, gesture: ContextMenuGesture): void {
    const focused = this._items.find(({ input }) => input === document.activeElement)?.input;
    this._OpenContextMenu(event, gesture, { launcher: focused ?? this.GetFocusElement() });
  }

  // While it is only read, the set is the text of its chosen options.

  _updateReadonlyState(): void {
    const readOnly = Boolean(this.options.readOnly);
    const { element } = this;
    const wrapper = $(this._wrapper);
    element.attr('role', readOnly ? null : this._role);
    // What takes the focus says what it is.
    wrapper.attr({
      role: readOnly ? this._role : null,
      'aria-label': (readOnly && element.attr('aria-label')) || null,
      tabindex: readOnly ? (element.attr('tabindex') ?? '0') : null,
      'aria-readonly': readOnly && this._type === 'radio' ? 'true' : null,
    });
    (readOnly ? element : wrapper).removeAttr('aria-labelledby');
    this._moveLabels(null, this.options.labelledBy);
    this._showReadOnly();
  }

  _showReadOnly(): void {
    const readOnly = Boolean(this.options.readOnly);
    for (const { input, _choiceItem: item } of this._items) {
      item.toggleClass('zq-helper-hidden', readOnly && !input.checked);
      input.parentElement?.classList.toggle('zq-helper-hidden', readOnly);
      // Radios say it once for all.
      const isMarked = readOnly && input.checked && this._type === 'checkbox';
      item.attr('aria-readonly', isMarked ? 'true' : null);
    }
  }

  _moveLabels(previous?: string | null, labelledBy?: string | null): void {
    const { element, options } = this;
    const named = options.readOnly ? $(this._wrapper) : element;
    LabelledByUtils._labelledByUpdatedForSet.call(this, element[0].id, previous, labelledBy, named);
  }

  override _AfterSetOption(...change: Parameters<ItemsWidget['_AfterSetOption']>): void {
    super._AfterSetOption(...change);
    const [option, previousValue] = change;
    if (option === 'readOnly') this._updateReadonlyState();
    if (option === 'labelledBy') this._moveLabels(previousValue as string | null, this.options.labelledBy);
  }

  // Parts for tests and automation

  override getNodeBySubId(locator: { subId: `${string}set-inputs` }): HTMLInputElement[];
  override getNodeBySubId(locator?: SubIdLocator | null): Element | null;
  override getNodeBySubId(locator?: SubIdLocator | null): Element | HTMLInputElement[] | null {
    if (locator?.subId === `${this._stem}-inputs`) return this._items.map(({ input }) => input);
    if (locator?.subId !== `${this._stem}-${this._type}`) return super.getNodeBySubId(locator);
    return locator.value === undefined ? null : (this._findItem(locator.value)?.input ?? null);
  }

  override getSubIdByNode(node: Node): SubIdLocator | null {
    const item = this._items.find(({ _choiceItem, _labels }) =>
      [..._choiceItem, ..._labels].some((part) => part.contains(node)),
    );
    if (!item) return super.getSubIdByNode(node);
    return { subId: `${this._stem}-${this._type}`, value: this._GetOptionValue(item) };
  }
}
