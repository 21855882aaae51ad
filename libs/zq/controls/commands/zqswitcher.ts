import {
  Components,
  CustomElementBridge,
  type DefinitionalElementContext,
  type SubIdLocator,
} from 'zqs/zqcomponentcore';

export interface SwitcherProps {
  /** The slot whose content is shown. Everything else stays in the page, hidden. */
  value?: string;
}

/** Shows one of the groups of elements that the page put into its slots. */
export class zqSwitcher {
  readonly #element: HTMLElement;
  readonly #props: DefinitionalElementContext<SwitcherProps>['props'];
  /** The page's bindings bring and remove content at any time. */
  readonly #observer = new MutationObserver(() => this.updateDOM());

  constructor({ element, props }: DefinitionalElementContext<SwitcherProps>) {
    this.#element = element;
    this.#props = props;
  }

  updateDOM(): void {
    for (const child of this.#element.children as HTMLCollectionOf<HTMLElement>) {
      const isShown = child.slot === (this.#props.value ?? '');
      if (child.hidden !== isShown) continue;
      child.hidden = !isShown;
      if (isShown) Components.subtreeShown(child);
      else Components.subtreeHidden(child);
    }
  }

  connected(): void {
    this.#observer.observe(this.#element, { childList: true });
    this.updateDOM();
  }

  disconnected(): void {
    this.#observer.disconnect();
  }

  /** The switcher has no parts of its own: only a locator of none finds something. */
  getNodeBySubId(locator?: SubIdLocator | null): Node | null {
    return locator ? null : this.#element;
  }

  /** Names the part that a node belongs to. */
  getSubIdByNode(_node: Node): SubIdLocator | null {
    return null;
  }
}

declare global {
  interface TorvikComponents {
    /** Shows one of its slots, the one that its value names. */
    'zq-switcher': {
      props: SwitcherProps;
      methods: Pick<zqSwitcher, 'getNodeBySubId' | 'getSubIdByNode'> & { refresh(): void };
    };
  }
}

CustomElementBridge.register('zq-switcher', {
  metadata: {
    properties: { value: { type: 'string', value: '' } },
    methods: { getNodeBySubId: {}, getSubIdByNode: {}, refresh: {} },
    extension: { _CONSTRUCTOR: zqSwitcher, _CONTROLS_SUBTREE_HIDDEN: true },
  },
});
