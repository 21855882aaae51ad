/*
 * Translates both ways by matching records by identity, so the number in a name is a position in
 * the option `items`, not in the drawing order.
 */
import { Automation, type Displayable } from 'zqs/zqlumo-toolkit';
import type { ItemComponent, ItemObject } from './item-component';

/** Leads tests to items by names such as "item[2]", and back. */
export class ItemAutomation extends Automation<ItemComponent> {
  override GetSubIdForDomElement(displayable: Displayable): string | null {
    const object = this._component.getEventManager()?.GetLogicalObject(displayable);
    const item = (object as Partial<ItemObject> | undefined)?.getItem?.();
    const index = item ? (this._component.getOptions().items?.indexOf(item) ?? -1) : -1;
    return index < 0 ? null : `item[${index}]`;
  }

  override getDomElementForSubId(subId: string): Element | null {
    const [, index] = /^item\[(\d+)\]$/.exec(subId) ?? [];
    // A name of another form, such as "item[x]", is left to the base class.
    if (index === undefined) return super.getDomElementForSubId(subId);
    const item = this._component.getOptions()?.items?.[Number(index)];
    // Without the check for undefined, an index past the end would match the first object that has
    // no getItem, as both sides would be undefined.
    const isMeant = (object: Partial<ItemObject>) => item !== undefined && object.getItem?.() === item;
    const object = this._component.getObjects().find(isMeant);
    return object?.getDisplayable?.()?.getElem() ?? null;
  }
}
