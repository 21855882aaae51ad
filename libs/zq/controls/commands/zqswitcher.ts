import { Components, CustomElementBridge, type DefinitionalElementContext } from 'zqs/zqcomponentcore';

export interface SwitcherProps {
  /** The slot whose content is shown. Everything else stays in the page, hidden. */
  value?: string;
}

/** Shows one of the groups of elements that the page put into its slots. */
export class zqSwitcher {
  readonly #element: HTMLElement;
  readonly #props: DefinitionalElementContext<SwitcherProps>['props'];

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
}

declare global {
  interface TorvikComponents {
    'zq-switcher': { props: SwitcherProps; methods: { refresh(): void } };
  }
}

CustomElementBridge.register('zq-switcher', {
  metadata: {
    properties: { value: { type: 'string', value: '' } },
    methods: { refresh: {} },
    extension: { _CONSTRUCTOR: zqSwitcher, _CONTROLS_SUBTREE_HIDDEN: true },
  },
});
