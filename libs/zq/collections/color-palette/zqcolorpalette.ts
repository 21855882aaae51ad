/** `zq-color-palette`: one of a few given colours. */

import { ArrayTableDataSource } from 'zqs/zqarraytabledatasource';
import { Color } from 'zqs/zqcolor';
import {
  __registerWidget,
  CustomElementBridge,
  type OptionChange,
  type OptionFlags,
  type PropertyChanged,
  type SubIdLocator,
} from 'zqs/zqcomponentcore';
import { Context } from 'zqs/zqcontext';
import { ColorConverter } from 'zqs/zqconverter-color';
import {
  ALIASED_PROPS,
  EDITABLE_VALUE_METHODS,
  EDITABLE_VALUE_PROPERTIES,
  type EditableValueMethods,
  type EditableValueProps,
  EditableValueWidget,
  InputlessWidget,
} from 'zqs/zqeditablevalue';
import $ from 'zqs/zqjquery';
import 'zqs/zqlistview';
import { Logger } from 'zqs/zqlogger';
import { getPressedKey } from 'zqs/zqpressedkey';
import { PaletteEntries, type PaletteEntry } from './palette-entries';
import { makeSwatch, type SwatchSize } from './swatch';

export type { PaletteEntry };

export interface ColorPaletteProps extends EditableValueProps {
  /** Default: black. */
  value?: Color | null;
  onValueChanged?: PropertyChanged<Color>;
  /** The colours to choose from, in their order. */
  palette?: PaletteEntry[];
  onPaletteChanged?: PropertyChanged<PaletteEntry[]>;
  /** Default: "lg". */
  swatchSize?: SwatchSize;
  /** Whether the colours show their names where there is room. Default: "auto". */
  labelDisplay?: 'auto' | 'off';
  /** Default: "grid", which the smallest colours always make. */
  layout?: 'grid' | 'list';
}

export interface ColorPaletteMethods extends EditableValueMethods {
  /** Offers another colour. */
  add(entry: Color | PaletteEntry): void;
  /** Takes a colour away, by its place or by itself. */
  remove(entry: number | Color | PaletteEntry): void;
}

/**
 * The options as a page may give them. Value and palette can be anything until they have been
 * checked.
 */
interface PaletteOptions {
  value: unknown;
  palette: unknown;
  swatchSize: string;
  labelDisplay: string;
  layout: string;
}

type List = { zqListView(...args: unknown[]): unknown };

/** The values that options may have; the first holds where another was given. */
const CHOICES: {
  swatchSize: SwatchSize[];
  labelDisplay: ('auto' | 'off')[];
  layout: ('grid' | 'list')[];
} = { swatchSize: ['lg', 'sm', 'xs'], labelDisplay: ['auto', 'off'], layout: ['grid', 'list'] };

/**
 * Shows the colours in a list view and keeps three holders of them in step: `_entries` changes
 * first, `_source` passes the change to the list, and the `palette` option follows once the list
 * is ready. A choice goes from the list through `_followList` into the value; a value set by code
 * comes back through `_SetDisplayValue`.
 */
class ColorPaletteWidget extends InputlessWidget {
  static override options: object = {
    value: Color.BLACK,
    palette: [],
    swatchSize: 'lg',
    labelDisplay: 'auto',
    layout: 'grid',
  };
  /**
   * What the palette holds now, which may be ahead of what the list shows.
   */
  declare _entries: PaletteEntries;
  /**
   * The rows of the list. They are the same objects as in `_entries`, with their ids as keys.
   */
  declare _source: ArrayTableDataSource<unknown, PaletteEntry>;
  declare _list: HTMLElement;
  declare _hex: ColorConverter;
  /** While colours come and go. */
  declare _endBusyState?: () => void;
  /** Counts what has been done to the colours, to know the last. */
  declare _changes: number;

  /**
   * Options are put right first, then the colours are held, then the list is built from them. The
   * base class comes after that because overridden methods such as `_SetDisabledDom` need `_list`
   * to exist.
   */
  override _ComponentCreate(): void {
    const options = this.options as unknown as PaletteOptions;
    for (const [name, choices] of Object.entries(CHOICES)) {
      const option = name as keyof typeof CHOICES;
      const given = String(options[option]).toLowerCase();
      // Case doesn't matter: "SM" becomes "sm", while "huge" or a missing size becomes "lg".
      options[option] = choices.find((choice) => choice === given) ?? choices[0];
    }
    if (!(options.value instanceof Color)) options.value = Color.BLACK;
    // The declared fields have no initial value. Counting up from undefined would give NaN, which
    // never equals itself, so `_change` would never end its busy state.
    this._changes = 0;
    this._hex = new ColorConverter({ format: 'hex' });
    this._holdPalette(options.palette);
    this._build();
    super._ComponentCreate();
    this.element.addClass('zq-colorpalette zq-form-control zq-component');
  }

  _build(): void {
    const container = document.createElement('div');
    container.className = 'zq-colorpalette-container zq-form-control-container';
    this._list = document.createElement('ul');
    this._list.setAttribute('data-zq-context', '');
    this._list.setAttribute('data-zq-internal', '');
    // The list shows what is selected in it before anybody can object.
    for (const type of ['click', 'keydown'])
      container.addEventListener(type, (event) => this._refuseChoice(event), true);
    container.append(this._list);
    this.element.append(container);
    this._showLayout();
    // Empty when the value isn't among the colours; then there is no key to scroll to either.
    const selection = this._getSelection(this.options.value);
    this._callList({
      data: this._source,
      item: { renderer: ({ key }: { key: unknown }) => this._makeSwatch(key) },
      selectionMode: 'single',
      selection,
      // With little room, the value is what should show.
      scrollPosition: { key: selection[0] },
      rootAttributes: { class: 'zq-colorpalette-listview-full' },
      translations: { msgNoData: '' },
      disabled: Boolean(this.options.disabled),
      optionChange: (event: JQuery.TriggeredEvent, change: OptionChange) => this._followList(event, change),
    });
  }

  /**
   * Runs in the capture phase on the container, so a refused event never gets to the list inside
   * it.
   */
  _refuseChoice(event: Event): void {
    // A click always counts as a choice, a key only when it is space or Enter. Arrow keys pass, so
    // that a disabled or read-only palette can still be moved through.
    const isChoice = !(event instanceof KeyboardEvent) || [' ', 'Enter'].includes(getPressedKey(event));
    if (!(this.options.disabled || this.options.readOnly) || !isChoice) return;
    event.preventDefault();
    event.stopPropagation();
  }

  _callList(...args: unknown[]): unknown {
    return ($(this._list) as unknown as List).zqListView(...args);
  }

  // The colours

  _holdPalette(palette: unknown): void {
    // Anything but an array makes an empty palette.
    this._entries = new PaletteEntries(Array.isArray(palette) ? palette : []);
    // The source gets an array of its own, so changes to the entries don't reach it by themselves:
    // `add` and `remove` have to tell both.
    this._source = new ArrayTableDataSource([...this._entries.list], { idAttribute: 'id' });
  }

  _makeSwatch(key: unknown): HTMLElement {
    const { swatchSize, labelDisplay, layout } = this.options as unknown as PaletteOptions;
    const entry = this._entries.findById(key) as PaletteEntry;
    const size = swatchSize === 'lg' || swatchSize === 'sm' ? swatchSize : 'xs';
    // With labels on "auto", a large swatch in a grid shows its name only if it has a label, a
    // small one never does, and a list shows names for both, using the hex text where there is no
    // label. The smallest size shows none anywhere.
    const hasRoom = layout === 'list' || (size === 'lg' && Boolean(entry.label));
    return makeSwatch(entry, {
      size,
      noneText: this.getTranslatedString('labelNone'),
      isDisabled: Boolean(this.options.disabled),
      isLabelled: size !== 'xs' && labelDisplay === 'auto' && hasRoom,
      format: ({ color }) => this._hex.format(color) ?? '',
    });
  }

  add(addition: unknown): void {
    // The entries come first because they give the new colour the id that the source uses as its
    // key. Without a colour nothing happens.
    const entry = this._entries.add(addition);
    if (!entry) return;
    const change = `The swatch add is being animated in the palette (id=${this._getId()}).`;
    this._change(change, () => this._source.add(entry));
  }

  remove(which: unknown): void {
    // Returns the very object that was held, which is also the row to take out of the source. A
    // colour that isn't found leaves the list alone.
    const entry = this._entries.remove(which, this._getId());
    if (!entry) return;
    const change = `The removed swatch is being animated in the palette (id=${this._getId()}).`;
    this._change(change, () => this._source.remove(entry));
  }

  _replacePalette(palette: PaletteEntry[]): void {
    // Has to come before the selection is looked up, since ids belong to the entries and the same
    // colour may have another one in the new palette.
    this._holdPalette(palette);
    const change = `The palette (id=${this._getId()}) option change in progress.`;
    this._change(change, () => {
      // Both go in one call, so that the list isn't given the new data with a key from the old, or
      // the reverse.
      this._callList('option', { selection: this._getSelection(this.options.value), data: this._source });
    });
  }

  /** Lets others wait until the list shows a change, and then tells them of the new palette. */
  async _change(description: string, change: () => unknown): Promise<void> {
    // Changes that overlap share one busy state, which the last of them ends.
    this._endBusyState ??= Context.getContext(this.element[0]).getBusyContext().addBusyState({ description });
    // Two quick additions count 1 and 2. When the first is through, the counter already says 2, so
    // it leaves publishing and ending to the second.
    const count = ++this._changes;
    try {
      await change();
      // Waits on the list's context. The palette's own holds the busy state from above, which ends
      // only after this wait, so waiting there would never finish.
      await Context.getContext(this._list).getBusyContext().whenReady();
      if (count === this._changes) this._publishPalette();
    } finally {
      // Done even when the change fails, or those who wait for the palette would wait forever.
      if (count === this._changes) this._endChange();
    }
  }

  _publishPalette(): void {
    const { palette } = this.options as unknown as PaletteOptions;
    // After the page has set a palette itself, the option already matches and there is nothing to
    // tell.
    if (Array.isArray(palette) && this._entries.isEqual(palette)) return;
    // A copy, so that later additions and removals don't alter the array that the page was given.
    const change = { palette: [...this._entries.list] };
    this.option(change as object, { changed: true, _context: { internalSet: true, writeback: true } });
  }

  _endChange(): void {
    this._endBusyState?.();
    // Lets the next change take a new busy state, and makes a second call do nothing.
    this._endBusyState = undefined;
  }

  override _destroy(): void {
    // A change that is still waiting no longer finds its own count, so it won't publish to a
    // destroyed widget. Its busy state is therefore ended here.
    this._changes++;
    this._endChange();
    this._callList('destroy');
    this.element.children('.zq-colorpalette-container').remove();
    super._destroy();
  }

  _getId(): string {
    return this.element.attr('id') ?? '';
  }

  // The chosen one

  _getSelection(color: unknown): unknown[] {
    // The list wants keys, not colours. An empty array clears its selection, as for a value that
    // the palette doesn't offer.
    const entry = this._entries.find(color);
    return entry ? [entry.id] : [];
  }

  /** Only the user's own choice counts. Whoever takes it back keeps the last colour. */
  _followList({ originalEvent }: JQuery.TriggeredEvent, { option, value }: OptionChange): void {
    // Selections made by code, as in `_SetDisplayValue`, carry no original event and must not set
    // the value again.
    if (option !== 'selection' || !originalEvent) return;
    // When the selection is taken back the array is empty. No entry has an undefined id, so none
    // is found and the value stays.
    const entry = this._entries.findById((value as unknown[])[0]);
    if (!entry) return;
    this._SetRawValue(entry.color, originalEvent);
    this._SetValue(entry.color, originalEvent, { doValueChangeCheck: false });
  }

  override _GetDisplayValue(): unknown {
    return this.options.value;
  }

  override _SetDisplayValue(value: unknown): void {
    if (!value) {
      const substitution = 'Substituting Color.BLACK since display value is not defined.';
      Logger.warn(`Torvik Color Palette (id='${this._getId()}'): ${substitution}`);
    }
    // Text is parsed as a colour, and a missing value selects black if the palette has it.
    const color = typeof value === 'string' && value ? new Color(value) : value || Color.BLACK;
    this._callList('option', 'selection', this._getSelection(color));
  }

  // Options

  override _setOption(name: string, value: unknown, flags: OptionFlags = {}): this {
    // Comes first, because the layout and the swatches drawn below read the new values from
    // `this.options`.
    super._setOption(name, value, flags);
    if (name === 'palette') {
      // The palette that `_publishPalette` sets also arrives here. It equals the entries, so the
      // list isn't built anew for it.
      if (Array.isArray(value) && !this._entries.isEqual(value)) this._replacePalette(value);
    } else if (name === 'disabled' || name === 'readOnly') {
      this._SetDisabledDom();
      // Swatches turn grey when disabled and have to be drawn again; being read-only doesn't
      // change their look.
      if (name === 'disabled') this._callList('refresh');
    } else if (Object.hasOwn(CHOICES, name)) {
      this._showLayout();
      this._callList('refresh');
    }
    return this;
  }

  _showLayout(): void {
    const options = this.options as unknown as PaletteOptions;
    // The smallest swatches make a grid even where a list was asked for.
    const isList = options.layout === 'list' && options.swatchSize !== 'xs';
    this._list.classList.toggle('zq-colorpalette-list', isList);
    this._list.classList.toggle('zq-colorpalette-grid', !isList);
    this._list.classList.toggle('zq-listview-card-layout', !isList);
  }

  override _ResetComponentState(): void {
    super._ResetComponentState();
    this._callList('refresh');
  }

  /**
   * The list itself is only told of `disabled`. Being read-only is announced by the attribute and
   * enforced by `_refuseChoice`. A null removes its attribute.
   */
  override _SetDisabledDom(): void {
    const { disabled, readOnly } = this.options;
    this._callList('option', 'disabled', Boolean(disabled));
    $(this._list).attr({
      'aria-disabled': disabled ? 'true' : null,
      'aria-readonly': readOnly ? 'true' : null,
    });
  }

  override _GetContentElement(): JQuery {
    return $(this._list) as JQuery;
  }

  override getNodeBySubId(locator?: (SubIdLocator & { index?: number }) | null): Element | null {
    // Other ids are left to the base class. Without an index the first swatch is meant; one beyond
    // the last gives null.
    if (locator?.subId !== 'zq-palette-entry') return super.getNodeBySubId(locator ?? null);
    return this._getItems()[locator.index ?? 0] ?? null;
  }

  override getSubIdByNode(node: Node): SubIdLocator | null {
    // The reverse of `getNodeBySubId`: a node anywhere inside an item gives that item's place, and
    // one outside them all goes to the base class.
    const index = this._getItems().findIndex((item) => item.contains(node));
    if (index < 0) return super.getSubIdByNode(node);
    return { subId: 'zq-palette-entry', index } as SubIdLocator;
  }

  _getItems(): Element[] {
    // Read from the page at each call, since the list's items change with the colours.
    return [...this._list.querySelectorAll('.zq-listview-item')];
  }
}

__registerWidget('zq.zqColorPalette', EditableValueWidget, ColorPaletteWidget);

declare global {
  interface TorvikComponents {
    /** Sets one of the colours that the page offers. */
    'zq-color-palette': { props: ColorPaletteProps; methods: ColorPaletteMethods };
  }
}

// The choices are the same arrays that creation checks against. Value and palette are written
// back, which brings the user's choice and the effect of `add` and `remove` to the page's own
// data.
CustomElementBridge.register('zq-color-palette', {
  metadata: {
    properties: {
      ...EDITABLE_VALUE_PROPERTIES,
      value: { type: 'object', writeback: true },
      palette: { type: 'Array<object>', writeback: true },
      swatchSize: { type: 'string', enumValues: CHOICES.swatchSize, value: 'lg' },
      labelDisplay: { type: 'string', enumValues: CHOICES.labelDisplay, value: 'auto' },
      layout: { type: 'string', enumValues: CHOICES.layout, value: 'grid' },
    },
    methods: { ...EDITABLE_VALUE_METHODS, add: {}, remove: {} },
    slots: { contextMenu: {} },
    extension: {
      _WIDGET_NAME: 'zqColorPalette',
      _ALIASED_PROPS: ALIASED_PROPS,
      _WATCHED_ATTRS: ['aria-label'],
    },
  },
});
