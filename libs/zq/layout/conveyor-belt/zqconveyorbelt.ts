/** `zq-conveyor-belt`: a row or column of items that the user moves along where there are more than fit. */
import {
  __registerWidget,
  BaseComponent,
  type ComponentOptions,
  Components,
  CustomElementBridge,
  getOwnContent,
  type OptionFlags,
  type PropertyChanged,
  type SubIdLocator,
} from 'zqs/zqcomponentcore';
import { Context } from 'zqs/zqcontext';
import type { PlainRecord } from 'zqs/zqcore-base';
import $ from 'zqs/zqjquery';
import { Logger } from 'zqs/zqlogger';
import { ConveyorBeltCommon } from './conveyor-belt-common';

export interface ConveyorBeltProps {
  /** Whether the items stand in a row or in a column, which needs a height. Default: "horizontal". */
  orientation?: 'horizontal' | 'vertical';
  /**
   * Whether arrows show at the ends behind which there is more: always ("visible" and "auto") or never ("hidden").
   * Default: "auto".
   */
  arrowVisibility?: 'auto' | 'visible' | 'hidden';
  /** A selector for the element inside the belt that has the items as its children, if the belt itself hasn't. */
  containerParent?: string | null;
  /** Pixels from the start of the content to what shows first. Default: 0. */
  scrollPosition?: number;
  onScrollPositionChanged?: PropertyChanged<number>;
  /** Not supported. The belt only warns of it in the log. */
  disabled?: boolean;
  /** Texts for the belt: "tipPrevious" and "tipNext" for its arrows. */
  translations?: PlainRecord;
}

type Props = Omit<ConveyorBeltProps, 'onScrollPositionChanged'>;
type ConveyorBeltOptions = ComponentOptions & Required<Props>;

const INDICATOR_CLASS = 'zq-conveyorbelt-overflow-indicator';
const ENDS = ['start', 'end', 'top', 'bottom'];
const _WARNING_DISABLED_OPTION = "ConveyorBelt does not support the 'disabled' option.";

export class ConveyorBeltWidget extends BaseComponent {
  static override options: Partial<ConveyorBeltOptions> = {
    orientation: 'horizontal',
    arrowVisibility: 'auto',
    containerParent: null,
    scrollPosition: 0,
  };
  declare options: ConveyorBeltOptions;
  declare _cbCommon: ConveyorBeltCommon;

  override _ComponentCreate(): void {
    super._ComponentCreate();
    if (this.options.disabled) Logger.warn(_WARNING_DISABLED_OPTION);
    this.element.addClass('zq-conveyorbelt zq-component');
    this._build(getOwnContent(this.element[0]));
  }

  _build(content: Node[]): void {
    const [root] = this.element;
    const { orientation, arrowVisibility, scrollPosition } = this.options;
    const isHorizontal = orientation === 'horizontal';
    this.element
      .toggleClass('zq-conveyorbelt-vertical', !isHorizontal)
      .toggleClass('zq-conveyorbelt-bare', arrowVisibility === 'hidden');
    this._cbCommon = new ConveyorBeltCommon(root, {
      isHorizontal,
      content,
      previousButton: this._createButton(isHorizontal ? 'start' : 'top', 'tipPrevious'),
      nextButton: this._createButton(isHorizontal ? 'end' : 'bottom', 'tipNext'),
      findItemParent: () => this._findItemParent(),
      setScrollPosition: (position) => this._storePosition(position),
      addBusyState: (description) => this._addBusyState(description),
    });
    Components.subtreeAttached(this._cbCommon.contentContainer);
    this._cbCommon.setScroll(scrollPosition);
  }

  /** Screen readers and keyboards reach the items without the arrows. */
  _createButton(end: string, tip: string): HTMLElement {
    const button = document.createElement('div');
    button.className = `${INDICATOR_CLASS} zq-${end} zq-default`;
    button.setAttribute('aria-hidden', 'true');
    button.append(this._createIcon(`zq-conveyorbelt-${end}-icon`, this.getTranslatedString(tip)));
    this._setupButtonMouseStyles(button);
    return button;
  }

  _createIcon(iconClass: string, tip: string): HTMLElement {
    const icon = document.createElement('div');
    icon.className = 'zq-conveyorbelt-overflow-button';
    icon.setAttribute('role', 'button');
    icon.title = tip;
    const image = document.createElement('span');
    image.className = `zq-component-icon zq-icon-directional ${iconClass}`;
    icon.append(image);
    return icon;
  }

  _setupButtonMouseStyles(button: HTMLElement): void {
    const element = $(button);
    const afterToggle = () => element.toggleClass('zq-default', !element.is('.zq-hover, .zq-active'));
    this._AddHoverable({ element, afterToggle });
    this._AddActiveable({ element, afterToggle });
  }

  _findItemParent(): Element | null {
    const { containerParent } = this.options;
    if (!containerParent) return null;
    try {
      return this._cbCommon.contentContainer.querySelector(containerParent);
    } catch {
      Logger.error(`The container parent of a conveyor belt is no selector: ${containerParent}`);
      return null;
    }
  }

  _storePosition(position: number): void {
    super._setOption('scrollPosition', position, { _context: { internalSet: true, writeback: true } });
  }

  _addBusyState(reason: string): () => void {
    const [root] = this.element;
    const description = `ConveyorBelt (id='${root.id}'): ${reason}`;
    return Context.getContext(root).getBusyContext().addBusyState({ description });
  }

  override _SetupResources(): void {
    super._SetupResources();
    this._cbCommon.observe();
  }

  override _ReleaseResources(): void {
    super._ReleaseResources();
    this._cbCommon.stopObserving();
  }

  override __getContentElement({ slot }: Element): Element | undefined {
    return slot ? undefined : this._cbCommon.contentContainer;
  }

  override _NotifyShown(): void {
    super._NotifyShown();
    this._cbCommon.handleResize();
  }

  /**
   * Takes in another reading direction, and what the page has written anew by "innerHTML" and the like. Items that come
   * and go are noticed without it.
   */
  override refresh(): void {
    super.refresh();
    const [root] = this.element;
    if (root.contains(this._cbCommon.contentContainer)) this._cbCommon.setScroll(this._cbCommon.getScroll());
    else this._rebuild(getOwnContent(root));
  }

  override _setOption(name: string, value: unknown, flags?: OptionFlags): this {
    if (name === 'scrollPosition') {
      // The belt tells how far it has come.
      if (value !== this.options.scrollPosition) this._cbCommon.setScroll(Number(value) || 0);
      return this;
    }
    if (name === 'disabled') Logger.warn(_WARNING_DISABLED_OPTION);
    const isNewBelt = (name === 'orientation' || name === 'arrowVisibility') && value !== this.option(name);
    super._setOption(name, value, flags);
    if (isNewBelt) this._rebuild();
    return this;
  }

  _rebuild(content: Node[] = [...this._cbCommon.contentContainer.childNodes]): void {
    this._destroyCBCommon();
    this._build(content);
    if (this.element[0].isConnected) this._cbCommon.observe();
  }

  _destroyCBCommon(): void {
    for (const button of this.element.children(`.${INDICATOR_CLASS}`)) this._UnregisterChildNode(button);
    this._cbCommon.destroy();
  }

  override getNodeBySubId(locator?: SubIdLocator | null): Element | null {
    if (!locator) return super.getNodeBySubId(locator);
    const end = ENDS.find((name) => locator.subId === toSubId(name));
    return end ? this.element[0].querySelector(`:scope > .${INDICATOR_CLASS}.zq-${end}`) : null;
  }

  /** Names the part that a node belongs to. */
  override getSubIdByNode(node: Node): SubIdLocator | null {
    const subIds = ENDS.map((end) => ({ subId: toSubId(end) }));
    return subIds.find((locator) => this.getNodeBySubId(locator)?.contains(node)) ?? null;
  }

  override _destroy(): void {
    this._destroyCBCommon();
  }
}

function toSubId(end: string): string {
  return `zq-conveyorbelt-${end}-overflow-indicator`;
}

__registerWidget('zq.zqConveyorBelt', BaseComponent, ConveyorBeltWidget);

declare global {
  interface TorvikComponents {
    /** Lets people scroll what has no room, by buttons, wheel, swipe and keys. */
    'zq-conveyor-belt': {
      props: ConveyorBeltProps;
      methods: Pick<ConveyorBeltWidget, 'getNodeBySubId' | 'getSubIdByNode' | 'refresh'>;
    };
  }
}

CustomElementBridge.register('zq-conveyor-belt', {
  metadata: {
    properties: {
      orientation: { type: 'string', enumValues: ['horizontal', 'vertical'] },
      arrowVisibility: { type: 'string', enumValues: ['auto', 'visible', 'hidden'] },
      containerParent: { type: 'string|null' },
      scrollPosition: { type: 'number', writeback: true },
      disabled: { type: 'boolean' },
      translations: { type: 'object', value: {} },
    },
    methods: { getNodeBySubId: {}, getSubIdByNode: {}, refresh: {} },
    slots: {
      /** The items of the belt. */
      '': {},
      contextMenu: {},
    },
    extension: { _WIDGET_NAME: 'zqConveyorBelt', _TAKES_IN_CHILDREN: true },
  },
});
