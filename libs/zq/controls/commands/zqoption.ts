import { getSlotNodes } from 'zqs/zqbindslots';
import { CustomElementBridge, type DefinitionalElementContext } from 'zqs/zqcomponentcore';
import type { Action } from 'zqs/zqcustomelement';

export interface OptionProps {
  /** What the option stands for; its parent compares it with its own value. */
  value?: unknown;
  /** An option that is disabled can't be chosen. */
  disabled?: boolean;
  /** It has been chosen in a menu or among swipe actions. */
  onZqAction?: Action<{ originalEvent?: Event }>;
}

/** In the order in which the option keeps them. */
const SLOTS = {
  /** An icon before the text. */
  startIcon: {},
  /** What the option says. */
  '': {},
  /** An icon after the text. */
  endIcon: {},
};

export type OptionElement = HTMLElementTagNameMap['zq-option'];

/** A choice inside a list-like control. It draws nothing of its own: its parent shows it. */
export class zqOption {
  readonly element: HTMLElement & { customOptionRenderer?: unknown };

  constructor({ element }: DefinitionalElementContext) {
    this.element = element;
  }

  updateDOM(): void {
    const { element } = this;
    const ordered = Object.keys(SLOTS).flatMap((slot) => getSlotNodes(element, slot));
    for (const node of [...element.childNodes]) if (!ordered.includes(node)) node.remove();

    // Nodes that stand in their order already stay: moving them would take the focus from them.
    if (ordered.some((node, i) => node !== element.childNodes[i])) element.append(...ordered);

    const { customOptionRenderer } = element;
    if (typeof customOptionRenderer === 'function') customOptionRenderer(element);
  }
}

declare global {
  interface TorvikComponents {
    /** A choice: in a menu, a set of buttons or another set. */
    'zq-option': {
      props: OptionProps;
      methods: {
        /** Shows the option anew. */
        refresh(): void;
      };
    };
  }
}

CustomElementBridge.register('zq-option', {
  metadata: {
    properties: { value: { type: 'any' }, disabled: { type: 'boolean' } },
    events: { zqAction: { bubbles: true } },
    methods: { refresh: {} },
    slots: SLOTS,
    extension: { _CONSTRUCTOR: zqOption },
  },
});
