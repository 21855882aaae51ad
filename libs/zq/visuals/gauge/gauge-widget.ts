import { Components, type SubIdLocator } from 'zqs/zqcomponentcore';
import type { PlainRecord } from 'zqs/zqcore-base';
import { ElementUtils } from 'zqs/zqcustomelement-utils';
import { LabelledByUtils } from 'zqs/zqlabelledbyutils';
import { LumoBaseComponent, makeItemLocators, type VisualEvent } from 'zqs/zqlumo-base';
import type { LumoGauge } from './gauge';

/** What the elements of all gauges have in common. */
export abstract class GaugeWidget extends LumoBaseComponent {
  static override options: object = {};
  declare options: LumoBaseComponent['options'] & {
    value?: number | null;
    /** The value while the user is choosing it. */
    rawValue?: number | null;
    readonly?: boolean;
    disabled?: boolean;
    labelledBy?: string;
  };
  /** What names the gauge now. */
  declare _labelIds: string;

  /** As it stands in style classes and locators, such as "ledgauge". */
  abstract _getGaugeName(): string;

  override _ComponentCreate(): void {
    this._labelIds = '';
    super._ComponentCreate();
  }

  override _AfterCreate(): void {
    this._nameElement();
    super._AfterCreate();
  }

  override _GetComponentStyleClasses(): string[] {
    return [...super._GetComponentStyleClasses(), 'zq-gauge', `zq-${this._getGaugeName()}`];
  }

  override _GetComponentRendererOptions() {
    return [{ path: 'tooltip/renderer', slot: 'tooltipTemplate' }];
  }

  override _OptionChangeHandler(options: PlainRecord, isByUser: boolean): void {
    super._OptionChangeHandler(options, isByUser);
    if ('labelledBy' in options) this._nameElement();
  }

  override _RenderComponent(options: PlainRecord, isResize?: boolean): void {
    const { readonly, disabled } = this.options;
    const [element] = this.element;
    const _widgetConstructor = Components.__GetWidgetConstructor(element);
    super._RenderComponent({ ...options, readOnly: readonly || disabled, _widgetConstructor }, isResize);
  }

  override _HandleEvent(event: VisualEvent): void {
    if (event.type !== 'valueChange') {
      super._HandleEvent(event);
      return;
    }
    this._UserOptionChange('rawValue', event.newValue);
    if (event.complete) this._UserOptionChange('value', event.newValue);
  }

  /** Lets the label name the gauge together with what that says of itself, which holds the value. */
  _nameElement(): void {
    const [element] = this.element;
    const labelIds = LabelledByUtils.getLabelElementIds(this.options.labelledBy);
    if (labelIds === this._labelIds) return;
    this._labelIds = labelIds;
    element.id = ElementUtils.getUniqueId(element.id);
    if (labelIds) element.setAttribute('aria-labelledby', `${labelIds} ${element.id}`);
    else element.removeAttribute('aria-labelledby');
    this._component?.setAriaProperty('labelledby', labelIds, true);
  }

  override _ConvertLocatorToSubId(locator: SubIdLocator): string {
    return makeItemLocators(this._getGaugeName()).toSubId(locator);
  }

  override _ConvertSubIdToLocator(subId: string): Partial<SubIdLocator> {
    return makeItemLocators(this._getGaugeName()).toLocator(subId);
  }
}

/** Of gauges whose value people can change. */
export abstract class EditableGaugeWidget extends GaugeWidget {
  static override options: object = {};
  declare _component: LumoGauge | null;

  override _AfterCreate(): void {
    super._AfterCreate();
    this._followValue();
  }

  override _OptionChangeHandler(options: PlainRecord, isByUser: boolean): void {
    super._OptionChangeHandler(options, isByUser);
    // Who may not change the value any more has not chosen another one.
    if ('value' in options || 'readonly' in options || 'disabled' in options) this._followValue();
  }

  /** A finger that rests asks for the menu, if there is one, open or not. It doesn't choose a value as well. */
  override _HandleEvent(event: VisualEvent): void {
    const asksForMenu = event.type === 'touchHoldRelease' && this._contextMenuGestureInit;
    if (!asksForMenu || this._component?.__dismissRestingFinger()) super._HandleEvent(event);
  }

  /** It is drawn already, or not for the application to choose. */
  override _GetOptimizedOptions(): string[] {
    return [...super._GetOptimizedOptions(), 'rawValue', 'labelledBy'];
  }

  _followValue(): void {
    const { value, rawValue } = this.options;
    if (value !== rawValue) this._UserOptionChange('rawValue', value);
  }
}
