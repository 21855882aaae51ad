import { getElementSlots } from 'zqs/zqbindslots';
import {
  type BaseComponent,
  Components,
  CustomElementBridge,
  type DefinitionalElementContext,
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
    const value = this.#props.value ?? '';
    for (const [child, slot] of getElementSlots(this.#element) as Map<HTMLElement, string>) {
      const isShown = slot === value;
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
}

declare global {
  interface TorvikComponents {
    /** Shows one of its slots, the one that its value names. */
    'zq-switcher': {
      props: SwitcherProps;
      methods: Pick<BaseComponent, 'getNodeBySubId' | 'getSubIdByNode' | 'refresh'>;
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
