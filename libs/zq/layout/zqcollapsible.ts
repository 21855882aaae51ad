/** `zq-collapsible`: a section whose content opens and closes below its header. */
import { collapse, expand } from 'zqs/zqanimation';
import { getRuns, getSlotName } from 'zqs/zqbindslots';
import {
  __registerWidget,
  type Action,
  BaseComponent,
  type CancelableAction,
  type ComponentOptions,
  Components,
  CustomElementBridge,
  type Menu,
  type OptionFlags,
  type PropertyChanged,
  type SubIdLocator,
} from 'zqs/zqcomponentcore';
import { Context } from 'zqs/zqcontext';
import { CustomElementUtils } from 'zqs/zqcustomelement-utils';
import { DataCollectionUtils } from 'zqs/zqdatacollection-common';
import { DomUtils } from 'zqs/zqdomutils';
import type { ContextMenuGesture } from 'zqs/zqgestureutils';
import $ from 'zqs/zqjquery';
import { getPressedKey } from 'zqs/zqpressedkey';

/** The two parts of the section that a change is about. */
export interface CollapsibleDetail {
  header: HTMLElement;
  content: HTMLElement;
}

export interface CollapsibleProps {
  /** Whether the content shows. What is set while the section is disabled counts once it no longer is. Default: false. */
  expanded?: boolean;
  onExpandedChanged?: PropertyChanged<boolean>;
  /** Whether the user can neither open nor close the section. Default: false. */
  disabled?: boolean;
  /** The names of the events that open and close the section, separated by blanks. Default: "click". */
  expandOn?: string;
  /** Where these events count: on the whole header, or on its icon alone. Default: "header". */
  expandArea?: 'header' | 'disclosureIcon';
  /** Raised before the section opens. A listener that cancels it keeps the section closed. */
  onZqBeforeExpand?: CancelableAction<CollapsibleDetail>;
  /** Raised when the section is open. */
  onZqExpand?: Action<CollapsibleDetail>;
  /** Raised before the section closes. A listener that cancels it keeps the section open. */
  onZqBeforeCollapse?: CancelableAction<CollapsibleDetail>;
  /** Raised when the section is closed. */
  onZqCollapse?: Action<CollapsibleDetail>;
}

type CollapsibleOptions = ComponentOptions &
  Required<Pick<CollapsibleProps, 'expanded' | 'expandOn' | 'expandArea'>>;

type TriggeringEvent = NonNullable<OptionFlags['_context']>['originalEvent'];

const CONTENT_CLASS = 'zq-collapsible-content';
const HEADER_CLASS = 'zq-collapsible-header';
const ICON_CLASS = 'zq-collapsible-header-icon';
const DISCLOSURE = 'zq-collapsible-disclosure';
const OPEN_ICON = 'zq-collapsible-open-icon';
const CLOSE_ICON = 'zq-collapsible-close-icon';
const BORDER_CLASS = 'zq-header-border';
/** What listens for the events that open and close the section. */
const AREA_CLASS = 'zq-collapsible-expand-area';
/** What the section has made around several nodes of the page. */
const GATHERED_CLASS = 'zq-collapsible-gathered';

/** All sections without an id are counted together. */
let lastId = 0;

export class CollapsibleWidget extends BaseComponent {
  static override options: Partial<CollapsibleOptions> = {
    expanded: false,
    disabled: false,
    expandOn: 'click',
    expandArea: 'header',
  };
  declare options: CollapsibleOptions;
  declare header: HTMLElement;
  declare headerWrapper: HTMLElement;
  declare content: HTMLElement;
  /** Around the content: its height changes while the section opens and closes. */
  declare wrapper: HTMLElement;
  declare collapsibleId: string;
  declare _icon: HTMLElement;
  /** What got its id from the section. */
  declare _namedElements: Element[];
  /** Ends the busy state of the change that is under way. */
  declare _endChange?: () => void;
  /** What was set while the section was disabled. */
  declare _awaitedExpanded?: boolean;

  override _ComponentCreate(): void {
    super._ComponentCreate();
    const [root] = this.element;
    this.element.addClass('zq-collapsible zq-component').toggleClass('zq-disabled', this._isDisabled());
    this._arrange();
    this.collapsibleId = `zq-collapsible-${root.id || ++lastId}`;
    this._namedElements = [];
    this._giveId(this.header, 'header');
    this._giveId(this.content, 'content');
    setAttributes(this._icon, { 'aria-labelledby': this.header.id, 'aria-controls': this.content.id });
    this._focusable({ element: $(this._icon), applyHighlight: true });
    this._on({ keydown: this._handleKey, zqfocus: this._handleFocus, zqfocusout: this._handleFocus });
    this._listen();
    this._showDisabled();
    this._showIcon();
    this._settle();
  }

  /** Puts the header and the content into wrappers, whatever the page has made them of. */
  _arrange(): void {
    const [root] = this.element;
    this.headerWrapper = make('div', 'zq-collapsible-header-wrapper');
    // A press gives it the focus, so that browsers draw no ring when that goes on to the icon.
    this.headerWrapper.tabIndex = -1;
    this.wrapper = make('div', 'zq-collapsible-wrapper');
    if (this._IsCustomElement()) {
      this.header = gather(root, 'header', 'span');
      this.content = gather(root, '', 'div');
    } else {
      const [header = make('span'), content = make('div')] = root.children as Iterable<HTMLElement>;
      Object.assign(this, { header, content });
    }
    this.header.classList.add(HEADER_CLASS);
    this.content.classList.add(CONTENT_CLASS, 'zq-component-content');
    this.headerWrapper.classList.toggle(BORDER_CLASS, this.header.classList.contains(BORDER_CLASS));
    this._icon = make('a', `zq-component-icon zq-icon-directional zq-clickable-icon-nocontext ${ICON_CLASS}`);
    setAttributes(this._icon, { role: 'button', tabindex: '0' });

    if (this.content.isConnected) this.content.before(this.wrapper);
    else root.append(this.wrapper);
    this.wrapper.append(this.content);
    root.prepend(this.headerWrapper);
    this.headerWrapper.append(this._icon, this.header);
  }

  _giveId(element: Element, part: string): void {
    if (element.id) return;
    element.id = `${this.collapsibleId}-${part}`;
    this._namedElements.push(element);
  }

  override __getContentElement(child: Node): Element | undefined {
    const slot = child instanceof Element ? child.slot : '';
    return new Map([
      ['', isGathered(this.content) ? this.content : this.wrapper],
      ['header', isGathered(this.header) ? this.header : this.headerWrapper],
    ]).get(slot);
  }

  override GetFocusElement(): HTMLElement {
    return this._icon;
  }

  _isDisabled(): boolean {
    return Boolean(this.options.disabled);
  }

  // What the user does

  _getExpandArea(): JQuery {
    return $(this.options.expandArea === 'disclosureIcon' ? this._icon : this.headerWrapper);
  }

  _getExpandEvents(): string[] {
    return this.options.expandOn.split(/\s+/).filter((name) => DomUtils.isValidIdentifier(name));
  }

  _listen(): void {
    const area = this._getExpandArea().addClass(AREA_CLASS);
    this._on(area, Object.fromEntries(this._getExpandEvents().map((name) => [name, this._toggle])));
    this._AddHoverable(area);
    this._AddActiveable(area);
  }

  _stopListening(): void {
    const area = this._getExpandArea().removeClass([AREA_CLASS, 'zq-hover', 'zq-active', 'zq-disabled']);
    this._off(area, this._getExpandEvents().join(' '));
    this._RemoveHoverable(area);
    this._RemoveActiveable(area);
  }

  _toggle(event: JQuery.TriggeredEvent): void {
    if (this._isDisabled() || event.isDefaultPrevented() || this._isForControl(event)) return;
    this._request(!this.options.expanded, { _context: { originalEvent: event, writeback: true } });
    event.preventDefault();
    event.stopPropagation();
    this._icon.focus();
  }

  /** Whether the event is for something in the header that acts by itself: a checkbox there can be ticked. */
  _isForControl({ target }: JQuery.TriggeredEvent): boolean {
    const isOutside = (element: Element) =>
      [this._icon, this.header, this.headerWrapper].includes(element as HTMLElement);
    return (
      DataCollectionUtils.isEventClickthroughDisabled({ target } as unknown as Event, this.headerWrapper) ||
      DataCollectionUtils.isElementOrAncestorFocusable(target, isOutside) ||
      Boolean(target.closest('label')?.control)
    );
  }

  _handleKey(event: JQuery.TriggeredEvent): void {
    const key = getPressedKey(event as unknown as KeyboardEvent);
    if (event.target === this._icon && (key === 'Enter' || key === ' ')) this._toggle(event);
  }

  /** A container around several sections leads the focus among them by these events. */
  _handleFocus(event: JQuery.TriggeredEvent): void {
    if (this._isDisabled()) return;
    const isCalled = event.type === 'zqfocus';
    this._icon.tabIndex = isCalled ? 0 : -1;
    if (isCalled) this._icon.focus();
    event.preventDefault();
    event.stopPropagation();
  }

  override _NotifyContextMenuGesture(_menu: Menu, event: Event, gesture: ContextMenuGesture): void {
    this._OpenContextMenu(event, gesture, { launcher: this._icon });
  }

  // Opening and closing

  /** @param isVetoable whether the page is asked first */
  expand(isVetoable = false, event?: Event): void {
    this._request(true, { _context: { originalEvent: event, writeback: true } }, isVetoable);
  }

  /** @param isVetoable whether the page is asked first */
  collapse(isVetoable = false, event?: Event): void {
    this._request(false, { _context: { originalEvent: event, writeback: true } }, isVetoable);
  }

  _request(isExpanded: boolean, flags: OptionFlags, isVetoable = true): void {
    if (this._isDisabled() || isExpanded === this.options.expanded) return;
    const event = flags._context?.originalEvent;
    const question = isExpanded ? 'beforeExpand' : 'beforeCollapse';
    if (isVetoable && !this._trigger(question, event, this._getDetail())) return;
    super._setOption('expanded', isExpanded, flags);
    this._animate(event);
  }

  _getDetail(): CollapsibleDetail {
    return { header: this.header, content: this.content };
  }

  async _animate(event: TriggeringEvent): Promise<void> {
    const { wrapper } = this;
    const { expanded } = this.options;
    // One that is reversed halfway goes back from where it is, and reports nothing any more.
    this._endChange?.();
    const endChange = this._addBusyState(expanded ? 'expanding' : 'collapsing');
    this._endChange = endChange;
    this._showIcon();
    const startMaxHeight = `${wrapper.offsetHeight}px`;
    wrapper.style.display = '';
    await (expanded
      ? expand(wrapper, { startMaxHeight, endMaxHeight: `${wrapper.scrollHeight}px` })
      : collapse(wrapper, { startMaxHeight }));
    if (this._endChange !== endChange) return;
    this._settle();
    this._trigger(expanded ? 'expand' : 'collapse', event, this._getDetail());
  }

  _addBusyState(reason: string): () => void {
    const [root] = this.element;
    const description = `zq-collapsible (id='${root.id}'): ${reason}`;
    return Context.getContext(root).getBusyContext().addBusyState({ description });
  }

  _showIcon(): void {
    this._icon.classList.toggle(OPEN_ICON, this.options.expanded);
    this._icon.classList.toggle(CLOSE_ICON, !this.options.expanded);
  }

  /** Brings everything to rest in the present state. */
  _settle(): void {
    const { expanded } = this.options;
    this.element.toggleClass('zq-expanded', expanded).toggleClass('zq-collapsed', !expanded);
    if (!expanded && this.wrapper.contains(document.activeElement)) this._icon.focus();
    this.wrapper.style.display = expanded ? '' : 'none';
    if (expanded) Components.subtreeShown(this.wrapper);
    else Components.subtreeHidden(this.wrapper);
    if (expanded) this.content.removeAttribute('aria-hidden');
    else this.content.setAttribute('aria-hidden', 'true');
    this._icon.setAttribute('aria-expanded', String(expanded));
    this._endChange?.();
    this._endChange = undefined;
  }

  // Options

  override _setOption(name: string, value: unknown, flags: OptionFlags = {}): this {
    if (name === 'expanded') {
      // Bound values arrive in any order.
      if (this._isDisabled()) this._awaitedExpanded = Boolean(value);
      else this._request(Boolean(value), flags);
      return this;
    }
    const isListening = name === 'expandOn' || name === 'expandArea';
    if (isListening) this._stopListening();
    super._setOption(name, value, flags);
    if (isListening) {
      this._listen();
      this._showDisabled();
    }
    if (name === 'disabled') this.refresh();
    return this;
  }

  override refresh(): void {
    super.refresh();
    this._showDisabled();
    if (this._isDisabled()) {
      if (this._endChange) this._settle();
      return;
    }
    const awaited = this._awaitedExpanded;
    this._awaitedExpanded = undefined;
    if (awaited !== undefined) this._request(awaited, {});
  }

  _showDisabled(): void {
    // What is disabled doesn't light up under the pointer.
    const area = this._getExpandArea().toggleClass('zq-disabled', this._isDisabled());
    if (this._isDisabled()) {
      area.removeClass(['zq-hover', 'zq-active']);
      DataCollectionUtils.disableAllFocusableElements(this.headerWrapper);
      this._icon.setAttribute('aria-disabled', 'true');
    } else {
      DataCollectionUtils.enableAllFocusableElements(this.headerWrapper);
      this._icon.removeAttribute('aria-disabled');
    }
  }

  // Parts by their names

  override getNodeBySubId(locator?: SubIdLocator | null): Element | null {
    if (!locator) return super.getNodeBySubId(locator);
    if (locator.subId === ICON_CLASS) return this._icon;
    return this._getParts().find(([subId]) => subId === locator.subId)?.[1] ?? null;
  }

  /** Names the part that a node belongs to. */
  override getSubIdByNode(node: Node): SubIdLocator | null {
    const part = this._getParts().find(([, element]) => element.contains(node));
    return part ? { subId: part[0] } : null;
  }

  _getParts(): [subId: string, element: Element][] {
    return [
      [CONTENT_CLASS, this.content],
      [HEADER_CLASS, this.header],
      [DISCLOSURE, this._icon],
    ];
  }

  override _destroy(): void {
    this._endChange?.();
    this._endChange = undefined;
    DataCollectionUtils.enableAllFocusableElements(this.headerWrapper);
    $(this._icon).remove();
    DomUtils.unwrap($(this.header), $(this.headerWrapper));
    DomUtils.unwrap($(this.content), $(this.wrapper));
    this.header.classList.remove(HEADER_CLASS);
    this.content.classList.remove(CONTENT_CLASS, 'zq-component-content');
    this.content.removeAttribute('aria-hidden');
    for (const element of this._namedElements) element.removeAttribute('id');
  }
}

function make(tag: string, className = ''): HTMLElement {
  const element = document.createElement(tag);
  element.className = className;
  return element;
}

function isGathered(element: Element): boolean {
  return element.classList.contains(GATHERED_CLASS);
}

function setAttributes(element: Element, attributes: Record<string, string>): void {
  for (const [name, value] of Object.entries(attributes)) element.setAttribute(name, value);
}

/** The one element that the page has put into a slot, or a new one around all that it, or a binding, puts there. */
function gather(root: Element, slot: string, tag: string): HTMLElement {
  const runs = getRuns(root.childNodes).filter((run) => getSlotName(run) === slot);
  const filled = runs.filter((run) => run.length > 1 || CustomElementUtils.isSlotable(run[0]));
  const [[only] = []] = filled;
  if (filled.length === 1 && filled[0].length === 1 && only instanceof HTMLElement) return only;
  const element = make(tag, GATHERED_CLASS);
  element.append(...runs.flat());
  return element;
}

__registerWidget('zq.zqCollapsible', BaseComponent, CollapsibleWidget);

declare global {
  interface TorvikComponents {
    /** A section that opens and closes under its header. */
    'zq-collapsible': {
      props: CollapsibleProps;
      methods: Pick<CollapsibleWidget, 'getNodeBySubId' | 'getSubIdByNode' | 'refresh'>;
    };
  }
}

CustomElementBridge.register('zq-collapsible', {
  metadata: {
    properties: {
      expanded: { type: 'boolean', writeback: true },
      disabled: { type: 'boolean' },
      expandOn: { type: 'string' },
      expandArea: { type: 'string', enumValues: ['header', 'disclosureIcon'] },
    },
    events: {
      zqBeforeExpand: { cancelable: true },
      zqExpand: {},
      zqBeforeCollapse: { cancelable: true },
      zqCollapse: {},
    },
    methods: { getNodeBySubId: {}, getSubIdByNode: {}, refresh: {} },
    slots: {
      /** What opens and closes. */
      '': {},
      /** What stands above the content all the time, and opens it. */
      header: {},
      contextMenu: {},
    },
    extension: { _WIDGET_NAME: 'zqCollapsible', _CONTROLS_SUBTREE_HIDDEN: true, _TAKES_IN_CHILDREN: true },
  },
});
