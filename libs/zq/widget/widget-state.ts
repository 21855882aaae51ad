import { CustomElementUtils, ElementState } from 'zqs/zqcustomelement-utils';
import type { CustomElementBridge } from './widget-element-bridge';

/** The state of an element that a widget backs. It knows the attributes that have moved to the inner element. */
export class WidgetState extends ElementState {
  override IsTransferAttribute(attribute: string): boolean {
    return Boolean(this.#widgetElement && this.#bridge?._transfersAttribute(attribute));
  }

  override GetDescriptiveTransferAttributeValue(attribute: string): unknown {
    return this.#widgetElement?.getAttribute(attribute);
  }

  get #bridge(): CustomElementBridge | null {
    return CustomElementUtils.getElementBridge<CustomElementBridge>(this.Element);
  }

  get #widgetElement(): HTMLElement | undefined {
    return this.#bridge?._WIDGET_ELEM;
  }
}
