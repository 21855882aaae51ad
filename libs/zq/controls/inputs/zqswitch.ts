/** `zq-switch`: turns something on and off. */
import {
  __registerWidget,
  CustomElementBridge,
  type PropertyChanged,
  type SubIdLocator,
} from 'zqs/zqcomponentcore';
import type { PlainRecord } from 'zqs/zqcore-base';
import { DomUtils } from 'zqs/zqdomutils';
import {
  ALIASED_PROPS,
  EDITABLE_VALUE_METHODS,
  EDITABLE_VALUE_PROPERTIES,
  type EditableValueMethods,
  type EditableValueProps,
  EditableValueUtils,
  EditableValueWidget,
} from 'zqs/zqeditablevalue';
import $ from 'zqs/zqjquery';
import { followPushes } from './switch-push';

export interface SwitchProps extends EditableValueProps {
  /** Whether the switch is on. Default: false. */
  value?: boolean | null;
  onValueChanged?: PropertyChanged<boolean>;
}

const TRACK_CLASS = 'zq-switch-track';
const THUMB_CLASS = 'zq-switch-thumb';

/** The options that an application's own input gives by its attributes. */
const DOM_OPTIONS = ['disabled', 'required'].map((attribute) => ({
  attribute,
  validateOption: true,
  coerceDomValue: true,
}));

/** Made of a box to check, which brings the keyboard and screen readers along, under a drawing of a switch. */
export class SwitchWidget extends EditableValueWidget {
  static override options: object = { value: false };
  /** Around the drawing and an application's own input. Elements are there already. */
  declare _wrapper?: HTMLElement;
  /** Holds the input and its drawing. */
  declare _switch: HTMLElement;

  get _input(): HTMLInputElement {
    return this.element[0] as HTMLInputElement;
  }

  override _InitOptions(originalDefaults: PlainRecord, constructorOptions: PlainRecord): void {
    super._InitOptions(originalDefaults, constructorOptions);
    // An application's own input is the only one whose attributes count as options; a custom
    // element stops here.
    if (this._IsCustomElement()) return;
    EditableValueUtils.initializeOptionsFromDom(DOM_OPTIONS, constructorOptions, this);
    // Only a missing value is read from the box. A null that the application gives stays, and
    // shows as off through _SetDisplayValue.
    if (constructorOptions.value === undefined) this.options.value = this._input.checked;
  }

  /**
   * _draw comes first because it sets _wrapper, which decides what widget() returns to the calls
   * below.
   */
  override _ComponentCreate(): void {
    this._draw();
    this.element.attr({ type: 'checkbox', role: 'switch' });
    const { id } = this._getRootElement();
    // An id that the input already has is kept. Otherwise a root element with the id "wifi" gives
    // "wifi|input", and without one the uuid makes the name.
    this._input.id ||= id ? `${id}|input` : `zq-switch-${this.uuid}`;
    super._ComponentCreate();
    this.widget().addClass('zq-form-control zq-component');
    this._on(this.element, { change: this._HandleChangeEvent, click: this._onClick });
    this._focusable(this.widget());
    // canTurn reads the options whenever it is called, so a switch that is disabled later counts
    // as disabled. Turning ends in the same handler as the box's change event.
    followPushes(this._input, {
      canTurn: () => !this.options.disabled && !this.options.readOnly,
      turn: (event) => this._HandleChangeEvent(event),
    });
    this._showReadOnly();
  }

  _draw(): void {
    this._switch = makePart('zq-switch');
    const track = makePart(TRACK_CLASS);
    track.append(makePart(THUMB_CLASS));
    // The empty part takes its place in the page before the input moves into it. The other way
    // round, it would have to go before its own child, which the DOM refuses.
    this.element.before(this._switch);
    this._switch.append(this._input, track);
    if (this._IsCustomElement()) return;
    this._wrapper = document.createElement('div');
    this._switch.before(this._wrapper);
    this._wrapper.append(this._switch);
  }

  override widget(): JQuery<HTMLElement> {
    return this._wrapper ? $(this._wrapper) : super.widget();
  }

  override _GetElementValue(): boolean {
    return this._input.checked;
  }

  override _SetDisplayValue(value: unknown): void {
    this._input.checked = Boolean(value);
  }

  override _labelledByUpdated(labelledBy?: string | null): void {
    super._labelledByUpdated(labelledBy);
    EditableValueUtils._labelledByUpdatedForInputComp.call(this, labelledBy, this._input.id);
  }

  /** Boxes can't be made read-only, but they can refuse to turn. */
  _onClick(event: JQuery.TriggeredEvent): void {
    // Cancelling the click makes the browser put the box back as it was and send no change event,
    // so _HandleChangeEvent doesn't run for it. The space key comes as a click, too.
    if (this.options.readOnly) event.preventDefault();
  }

  _showReadOnly(): void {
    this.element.attr('aria-readonly', this.options.readOnly ? 'true' : null);
  }

  override _AfterSetOption(...change: Parameters<EditableValueWidget['_AfterSetOption']>): void {
    super._AfterSetOption(...change);
    if (change[0] === 'disabled') this._SetDisabledDom(this.element);
    if (change[0] === 'readOnly') this._showReadOnly();
  }

  override getNodeBySubId(locator?: SubIdLocator | null): Element | null {
    if (!locator?.subId) return this._getRootElement();
    // Only the two known names get into the selector below. The base class is asked first, and a
    // name that neither knows gives null.
    const isPart = [TRACK_CLASS, THUMB_CLASS].includes(locator.subId);
    return super.getNodeBySubId(locator) ?? (isPart ? this._switch.querySelector(`.${locator.subId}`) : null);
  }

  override getSubIdByNode(node: Node): SubIdLocator | null {
    // The node itself has to carry the class and to lie in this switch. A thumb of another switch
    // goes to the base class instead.
    const subId = [TRACK_CLASS, THUMB_CLASS].find(
      (part) => node instanceof Element && node.classList.contains(part),
    );
    return subId && this._switch.contains(node) ? { subId } : super.getSubIdByNode(node);
  }

  override _destroy(): void {
    super._destroy();
    // Undoes what _draw put around an application's own input. Clearing _wrapper then sends
    // widget() back to the base class.
    if (this._wrapper) DomUtils.unwrap(this.element, $(this._wrapper));
    this._wrapper = undefined;
  }
}

function makePart(className: string): HTMLElement {
  const part = document.createElement('div');
  part.className = className;
  return part;
}

__registerWidget('zq.zqSwitch', EditableValueWidget, SwitchWidget);

declare global {
  interface TorvikComponents {
    /** Turns something on and off. */
    'zq-switch': { props: SwitchProps; methods: EditableValueMethods };
  }
}

// _WIDGET_NAME has to agree with the last part of the name given to __registerWidget above.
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
