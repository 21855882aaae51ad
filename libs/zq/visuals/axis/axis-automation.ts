/*
 * Translates between the drawn children of an axis and textual ids. Both directions take the
 * parameters of a child from its logical object and build the id from them, so an id leads back to
 * the first child that yields the same one.
 */
import { Automation, type Displayable } from 'zqs/zqlumo-toolkit';
import type { LumoAxis } from './axis';
import type { AxisPartParams } from './axis-peer';

/** Leads tests to the parts of an axis: "title", and labels by their place among the categories, as "item[1][0]". */
export class LumoAxisAutomation extends Automation<LumoAxis> {
  override GetSubIdForDomElement(displayable: Displayable): string | null {
    const params = this.#getParams(displayable);
    return params && this.#getSubId(params);
  }

  override getDomElementForSubId(subId: string): Element | null {
    if (subId === Automation.TOOLTIP_SUBID) return super.getDomElementForSubId(subId);
    for (let i = 0; i < this._component.getNumChildren(); i++) {
      const child = this._component.getChildAt(i)!;
      const params = this.#getParams(child);
      if (params && this.#getSubId(params) === subId) return child.getElem();
    }
    return null;
  }

  #getParams(displayable: Displayable): AxisPartParams | null {
    const peer = this._component.getEventManager()?.GetLogicalObject(displayable);
    // Without a logical object, or with one that lacks getParams, the result is null. Taken out of
    // its object the method would lose its "this", hence call().
    const { getParams } = (peer ?? {}) as { getParams?(): AxisPartParams | null };
    return getParams?.call(peer) ?? null;
  }

  #getSubId({ type, index, level }: AxisPartParams): string | null {
    if (type === 'title') return 'title';
    // An index path of [1, 0] gives "item[1][0]".
    const path = index === null ? null : this._component.getInfo()?.getIndexPath(index, level ?? undefined);
    return path ? `item${path.map((position) => `[${position}]`).join('')}` : null;
  }
}
