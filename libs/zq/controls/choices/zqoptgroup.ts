/** `zq-optgroup` names a group of the options of a select or combobox. It draws nothing of its own. */
import { CustomElementBridge, type DefinitionalElementContext } from 'zqs/zqcomponentcore';

export interface OptgroupProps {
  /** The name of the group, where it has no text of its own. */
  label?: string;
}

class zqOptGroup {
  readonly element: HTMLElement & { customOptgroupRenderer?: unknown };

  constructor({ element }: DefinitionalElementContext<OptgroupProps>) {
    this.element = element;
  }

  /** Tells the control around the group, where that wants to know. */
  updateDOM(): void {
    const { customOptgroupRenderer } = this.element;
    if (typeof customOptgroupRenderer === 'function') customOptgroupRenderer(this.element);
  }
}

declare global {
  interface TorvikComponents {
    /** A group of options under a label. */
    'zq-optgroup': { props: OptgroupProps };
  }
}

CustomElementBridge.register('zq-optgroup', {
  metadata: {
    properties: { label: { type: 'string' } },
    slots: {
      /** The choices of the group, each a `zq-option`. */
      '': {},
    },
    extension: { _CONSTRUCTOR: zqOptGroup },
  },
});
