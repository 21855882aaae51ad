/** `zq-switch`: turns something on and off. */
import {
  __registerWidget,
  CustomElementBridge,
  type PropertyChanged,
  type SubIdLocator,
} from 'zqs/zqcomponentcore';
import {
  ALIASED_PROPS,
  EDITABLE_VALUE_METHODS,
  EDITABLE_VALUE_PROPERTIES,
  type EditableValueMethods,
  type EditableValueProps,
  EditableValueUtils,
  EditableValueWidget,
} from 'zqs/zqeditablevalue';

export interface SwitchProps extends EditableValueProps {
  /** Whether the switch is on. Default: false. */
  value?: boolean | null;
  onValueChanged?: PropertyChanged<boolean | null>;
}

const PARTS = ['zq-switch-track', 'zq-switch-thumb'];

export class SwitchWidget extends EditableValueWidget {
  static override options: object = { value: false };
  /** Around the input, where an application has made the switch of its own one. */
  declare _container: HTMLElement;

  override _ComponentCreate(): void {
    const [input] = this.element;
    this._container = document.createElement('div');
    this._container.className = 'zq-switch';
    input.before(this._container);
    const track = document.createElement('div');
    track.className = PARTS[0];
    const thumb = document.createElement('div');
    thumb.className = PARTS[1];
    track.append(thumb);
    this._container.append(input, track);
    input.setAttribute('type', 'checkbox');
    input.setAttribute('role', 'switch');
    const root = this._getRootElement();
    input.id ||= root.id ? `${root.id}|input` : `zq-switch-${this.uuid}`;
    super._ComponentCreate();
    this.widget().addClass('zq-form-control zq-component');
    this._on(this.element, { change: (event) => this._HandleChangeEvent(event) });
    this._focusable({ element: this.element, applyHighlight: true });
    this._followReadOnly();
  }

  override _GetElementValue(): boolean {
    return Boolean(this.element.prop('checked'));
  }

  override _SetDisplayValue(value: unknown): void {
    this.element.prop('checked', value === true);
  }

  override _labelledByUpdated(labelledBy?: string | null): void {
    super._labelledByUpdated(labelledBy);
    EditableValueUtils._labelledByUpdatedForInputComp.call(this, labelledBy, this.element[0].id);
  }

  /** Boxes can't be made read-only, but they can refuse to turn. */
  _followReadOnly(): void {
    this._off(this.element, 'click');
    if (this.options.readOnly) this._on(this.element, { click: (event) => event.preventDefault() });
    this.element.attr('aria-readonly', this.options.readOnly ? 'true' : null);
  }

  override _AfterSetOption(...change: Parameters<EditableValueWidget['_AfterSetOption']>): void {
    super._AfterSetOption(...change);
    if (change[0] === 'disabled') this._SetDisabledDom(this.element);
    if (change[0] === 'readOnly') this._followReadOnly();
  }

  override getNodeBySubId(locator?: SubIdLocator | null): Element | null {
    if (!locator?.subId) return this._getRootElement();
    const isPart = PARTS.includes(locator.subId);
    return (
      super.getNodeBySubId(locator) ?? (isPart ? this._container.querySelector(`.${locator.subId}`) : null)
    );
  }

  override getSubIdByNode(node: Node): SubIdLocator | null {
    const subId = PARTS.find((part) => node instanceof Element && node.classList.contains(part));
    return subId && this._container.contains(node) ? { subId } : super.getSubIdByNode(node);
  }
}

__registerWidget('zq.zqSwitch', EditableValueWidget, SwitchWidget);

declare global {
  interface TorvikComponents {
    'zq-switch': { props: SwitchProps; methods: EditableValueMethods };
  }
}

CustomElementBridge.register('zq-switch', {
  metadata: {
    properties: {
      ...EDITABLE_VALUE_PROPERTIES,
      value: { type: 'boolean|null', writeback: true, value: false },
    },
    methods: EDITABLE_VALUE_METHODS,
    slots: { contextMenu: {} },
    extension: {
      _WIDGET_NAME: 'zqSwitch',
      _INNER_ELEM: 'input',
      _ALIASED_PROPS: ALIASED_PROPS,
      _GLOBAL_TRANSFER_ATTRS: ['accesskey', 'aria-label', 'tabindex'],
    },
  },
});
