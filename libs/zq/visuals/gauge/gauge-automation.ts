/*
 * Translates between the ids that tests use and the items of a rating gauge, and reads the value
 * and its formatted text from the component's options.
 */
import { Automation, type Displayable } from 'zqs/zqlumo-toolkit';
import type { LumoGauge } from './gauge';
import { getFormattedMetricLabel } from './gauge-texts';

/** Leads tests to the parts of a gauge by names such as "item[2]", and back. */
export class LumoGaugeAutomation extends Automation<LumoGauge> {
  override getDomElementForSubId(subId: string): Element | null {
    // "item[2]" gives the string "2". "item[0]" gives "0", which is truthy and so passes the check
    // below; an id that doesn't match leaves index undefined and goes to the base class.
    const [, index] = /^item[^[]*\[(\d+)\]/.exec(subId) ?? [];
    if (!index) return super.getDomElementForSubId(subId);
    return this._component.__getRatingGaugeItem(Number(index))?.getElem() ?? null;
  }

  override GetSubIdForDomElement(displayable: Displayable): string | null {
    let index = 0;
    let item = this._component.__getRatingGaugeItem(index);
    // Ends at the first index without an item, so items have to be numbered from 0 without gaps.
    while (item && item !== displayable) {
      index += 1;
      item = this._component.__getRatingGaugeItem(index);
    }
    return item ? `item[${index}]` : null;
  }

  getValue(): number | null | undefined {
    return this._component.getOptions().value;
  }

  getMetricLabel(): string {
    const value = this.getValue();
    return value == null ? '' : getFormattedMetricLabel(value, this._component);
  }
}
