/** `zq-indexer`: a strip of letters beside a list, which lead to its sections. */
import {
  __registerWidget,
  BaseComponent,
  type ComponentOptions,
  CustomElementBridge,
  type OptionFlags,
  type OwnProperties,
  type SubIdLocator,
} from 'zqs/zqcomponentcore';
import { Context } from 'zqs/zqcontext';
import { ElementUtils } from 'zqs/zqcustomelement-utils';
import { DomUtils } from 'zqs/zqdomutils';
import { IndexerModel, type IndexerSection } from 'zqs/zqindexermodeltreedataprovider';
import $ from 'zqs/zqjquery';
import { Logger } from 'zqs/zqlogger';
import { getPressedKey } from 'zqs/zqpressedkey';
import { foldSections, type StripItem } from './indexer/indexer-strip';

export { IndexerModel, type IndexerSection } from 'zqs/zqindexermodeltreedataprovider';
export { ListViewIndexerModel } from './indexer/list-view-indexer-model';

export interface IndexerTexts {
  /** The characters that have sections, separated by "|". Only for models that read them here. */
  indexerCharacters?: string;
  /** Shows for what begins with none of them. */
  indexerOthers?: string;
  /** Says what a dot stands for, from {first} to {second}. */
  ariaInBetweenText?: string;
  ariaOthersLabel?: string;
  ariaDisabledLabel?: string;
  ariaKeyboardInstructionText?: string;
  ariaTouchInstructionText?: string;
}

export interface IndexerProps {
  /** Knows the sections and scrolls the collection to them. */
  data?: IndexerModel | null;
  /** The indexer's own texts, in place of those that come with the page's language. */
  translations?: IndexerTexts;
}

export interface IndexerMethods {
  /** Reads the sections anew, such as after the collection has got other rows. */
  refresh(): void;
  /** A part of the strip by its name for tests: "zq-indexer-section" with a `section`. */
  getNodeBySubId(locator: SubIdLocator | null): Element | null;
  /** The name of the part that a node is. */
  getSubIdByNode(node: Node): SubIdLocator | null;
}

type IndexerOptions = ComponentOptions & OwnProperties<IndexerProps>;

const SUB_ID = 'zq-indexer-section';
const ATTRIBUTES = [
  'role',
  'aria-orientation',
  'aria-describedby',
  'aria-valuemin',
  'aria-valuemax',
  'aria-valuenow',
  'aria-valuetext',
];

const getLabel = (section: IndexerSection) => (typeof section === 'string' ? section : section.label);

class IndexerWidget extends BaseComponent implements IndexerMethods {
  static override options: Partial<IndexerOptions> = { data: null };
  declare options: IndexerOptions;
  declare _container: HTMLElement;
  /** What the items stand for, in their order. */
  declare _items: StripItem[];
  declare _current: number;
  /** The item that a pressed pointer has gone to; -1 before it moves. */
  declare _pointed: number;
  /** Counts the sections gone to, so that only the latest one moves the strip. */
  declare _move: number;
  /** Where the collection is while it has yet to get to another section. */
  declare _origin?: IndexerSection;
  declare _resized: () => void;

  override _ComponentCreate(): void {
    super._ComponentCreate();
    const [strip] = this.element;
    this._items = [];
    this._current = 0;
    this._pointed = -1;
    this._move = 0;
    this._resized = () => this._render();
    this._container = this.OuterWrapper ?? document.createElement('div');
    if (!this._container.contains(strip)) strip.replaceWith(this._container);
    this._container.prepend(strip);
    this._container.classList.add('zq-indexer', 'zq-component');
    strip.id ||= ElementUtils.getUniqueId();
    strip.tabIndex = 0;
    strip.setAttribute('role', 'slider');
    strip.setAttribute('aria-orientation', 'vertical');
    this._container.append(this._createInstructionText(strip));
    this._on(this.element, {
      click: this._handleClick,
      pointerdown: () => {
        this._pointed = -1;
      },
      pointermove: this._handlePointerMove,
      keydown: this._handleKeyDown,
      focus: this._showMissing,
      pointerenter: this._showMissing,
    });
    this._focusable({ element: this.element, applyHighlight: true });
  }

  override _SetupResources(): void {
    super._SetupResources();
    DomUtils.addResizeListener(this._container, this._resized, 0, true);
    this._render();
    // The collection may still be waiting for its rows.
    Context.getPageContext()
      .getBusyContext()
      .whenReady()
      .then(() => this._showMissing());
  }

  override _ReleaseResources(): void {
    super._ReleaseResources();
    DomUtils.removeResizeListener(this._container, this._resized);
    this._move++;
  }

  override _destroy(): void {
    const [strip] = this.element;
    for (const name of ATTRIBUTES) strip.removeAttribute(name);
    strip.style.marginBlockEnd = '';
    strip.replaceChildren();
    DomUtils.unwrap(this.element, $(this._container));
    super._destroy();
  }

  override widget(): JQuery<HTMLElement> {
    return this._container ? $(this._container) : super.widget();
  }

  override _setOption(name: string, value: unknown, flags?: OptionFlags): this {
    super._setOption(name, value, flags);
    if (name === 'data' || name === 'translations') this._render();
    return this;
  }

  override refresh(): void {
    super.refresh();
    this._render();
  }

  override getNodeBySubId(locator: SubIdLocator | null): Element | null {
    if (!locator) return this.element[0];
    const place = locator.subId === SUB_ID ? this._findPlace(locator.section as IndexerSection) : -1;
    return this.element[0].children[place] ?? null;
  }

  override getSubIdByNode(node: Node): SubIdLocator | null {
    const item = this._items[this._getPlace(node)];
    return item ? { subId: SUB_ID, section: item.section } : null;
  }

  /** Shows as many sections as the strip has room for. */
  _render(): void {
    const [strip] = this.element;
    const current = this._items[this._current]?.section;
    const sections = this.options.data?.getIndexableSections() ?? [];
    this._show(foldSections(sections, sections.length));
    const [first] = strip.children;
    const height = first?.getBoundingClientRect().height ?? 0;
    // The letters grow until they fill the strip, and browsers round their height to a fraction of a pixel.
    const stripHeight = strip.getBoundingClientRect().height;
    // Where the page only limits its height, the strip reaches below the indexer.
    const ownHeight = this._container.getBoundingClientRect().height;
    const room = height > 0 ? Math.floor(Math.min(stripHeight, ownHeight) / height + 0.05) : sections.length;
    if (room < sections.length) this._show(foldSections(sections, room));
    // It goes on asking for room for all, and so hears of more.
    const folded = stripHeight - strip.getBoundingClientRect().height;
    strip.style.marginBlockEnd = stripHeight > ownHeight ? `${folded}px` : '';
    strip.setAttribute('aria-valuemin', '0');
    strip.setAttribute('aria-valuemax', String(Math.max(this._items.length - 1, 0)));
    this._showMissing();
    this._moveTo(Math.max(current === undefined ? 0 : this._findPlace(current), 0));
  }

  _show(items: StripItem[]): void {
    this._items = items;
    this.element[0].replaceChildren(
      ...items.map(({ section, run }) => {
        const element = document.createElement('li');
        element.setAttribute('role', 'presentation');
        if (run) element.className = 'zq-indexer-ellipsis';
        else element.textContent = this._getText(section);
        return element;
      }),
    );
  }

  /** The rows of the collection may have changed since the strip was made. */
  _showMissing(): void {
    const missing = new Set(this.options.data?.getMissingSections());
    this._items.forEach(({ section, run }, i) => {
      this.element[0].children[i].classList.toggle('zq-disabled', !run && missing.has(section));
    });
    this._updateAriaProperties();
  }

  _getText(section: IndexerSection): string {
    return section === IndexerModel.SECTION_OTHERS
      ? this.getTranslatedString('indexerOthers')
      : getLabel(section);
  }

  _moveTo(place: number): void {
    const { children } = this.element[0];
    children[this._current]?.classList.remove('zq-selected');
    this._current = place;
    children[place]?.classList.add('zq-selected');
    this._updateAriaProperties();
  }

  _updateAriaProperties(): void {
    const [strip] = this.element;
    const item = this._items[this._current];
    if (!item) return;
    const { section, run } = item;
    let text =
      section === IndexerModel.SECTION_OTHERS
        ? this.getTranslatedString('ariaOthersLabel')
        : getLabel(section);
    if (run) {
      const [first, second] = [run[0], run[run.length - 1]].map(getLabel);
      text = this.getTranslatedString('ariaInBetweenText', { first, second });
    }
    if (strip.children[this._current].classList.contains('zq-disabled')) {
      text += `. ${this.getTranslatedString('ariaDisabledLabel')}`;
    }
    strip.setAttribute('aria-valuetext', text);
    strip.setAttribute('aria-valuenow', String(this._current));
  }

  _findPlace(section: IndexerSection): number {
    return this._items.findIndex((item) => item.section === section || item.run?.includes(section));
  }

  _getPlace(node: Node): number {
    return [...this.element[0].children].findIndex((item) => item.contains(node));
  }

  _handleClick({ target }: JQuery.TriggeredEvent): void {
    this._setCurrent(this._getPlace(target));
  }

  /** The list follows a finger or pressed pointer that moves along the letters. */
  _handlePointerMove({ originalEvent }: JQuery.TriggeredEvent): void {
    const { buttons, clientY } = originalEvent as PointerEvent;
    if (buttons === 0) return;
    const place = [...this.element[0].children].findIndex(
      (item) => item.getBoundingClientRect().bottom >= clientY,
    );
    // The strip may show another section, since this one has no rows.
    if (place === this._pointed) return;
    this._pointed = place;
    this._setCurrent(place);
  }

  _handleKeyDown({ originalEvent }: JQuery.TriggeredEvent): void {
    const event = originalEvent as KeyboardEvent;
    const key = getPressedKey(event);
    const place = this._current + (key === 'ArrowDown' ? 1 : key === 'ArrowUp' ? -1 : 0);
    if (key === 'Enter') this._setCurrent(place);
    else if (place !== this._current && this._items[place]) this._moveTo(place);
    else return;
    event.preventDefault();
  }

  _setCurrent(place: number): void {
    const item = this._items[place];
    if (!item) return;
    this._origin ??= this._items[this._current]?.section;
    this._moveTo(place);
    this._setCurrentSection(item.section);
  }

  /** Goes to a section. The strip then shows the one that the collection has got to. */
  async _setCurrentSection(section: IndexerSection): Promise<void> {
    const move = ++this._move;
    const busyContext = Context.getContext(this.element[0]).getBusyContext();
    const endTask = busyContext.addBusyState({ description: 'setCurrentSection' });
    try {
      this._origin = (await this.options.data?.setSection(section)) ?? this._origin;
    } catch (error) {
      Logger.error('The collection of an indexer could not go to a section: %o', error);
    } finally {
      if (move === this._move) this._moveToOrigin();
      endTask();
    }
  }

  _moveToOrigin(): void {
    const place = this._origin === undefined ? -1 : this._findPlace(this._origin);
    if (place >= 0) this._moveTo(place);
    this._origin = undefined;
  }

  _createInstructionText(strip: HTMLElement): HTMLElement {
    const text = document.createElement('div');
    text.id = `${strip.id}:desc`;
    text.className = 'zq-helper-hidden-accessible';
    const key = DomUtils.isTouchSupported() ? 'ariaTouchInstructionText' : 'ariaKeyboardInstructionText';
    text.textContent = this.getTranslatedString(key);
    strip.setAttribute('aria-describedby', text.id);
    return text;
  }
}

declare global {
  interface TorvikComponents {
    /** The letters beside a list, which lead to its sections. */
    'zq-indexer': { props: IndexerProps; methods: IndexerMethods };
  }
}

__registerWidget('zq.zqIndexer', BaseComponent, IndexerWidget);
CustomElementBridge.register('zq-indexer', {
  metadata: {
    properties: {
      data: { type: 'object' },
      translations: {
        type: 'object',
        properties: {
          indexerCharacters: { type: 'string' },
          indexerOthers: { type: 'string' },
          ariaInBetweenText: { type: 'string' },
          ariaOthersLabel: { type: 'string' },
          ariaDisabledLabel: { type: 'string' },
          ariaKeyboardInstructionText: { type: 'string' },
          ariaTouchInstructionText: { type: 'string' },
        },
      },
    },
    methods: { refresh: {}, getNodeBySubId: {}, getSubIdByNode: {} },
    extension: {
      _WIDGET_NAME: 'zqIndexer',
      _INNER_ELEM: 'ul',
      _GLOBAL_TRANSFER_ATTRS: ['aria-label', 'aria-labelledby'],
    },
  },
});
