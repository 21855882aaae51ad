import { BaseEvent } from '../events/event-wrappers';
import type { Displayable } from '../scene/displayable';

/** Leads automated tests from the parts of a visualization to their names and back. Each component has its own. */
export class Automation<C extends Displayable = Displayable> {
  static readonly TOOLTIP_SUBID = 'tooltip';

  constructor(protected readonly _component: C) {}

  getComponent(): C {
    return this._component;
  }

  /** The name of the part that an element belongs to; nothing for an element of elsewhere. */
  getSubIdForDomElement(element?: Element | null): string | null {
    const displayable = this._findDisplayable(element);
    if (displayable) return this.GetSubIdForDomElement(displayable);
    return this.IsTooltipElement(element) ? Automation.TOOLTIP_SUBID : null;
  }

  GetSubIdForDomElement(_displayable: Displayable): string | null {
    return null;
  }

  getDomElementForSubId(subId: string): Element | null {
    return subId === Automation.TOOLTIP_SUBID ? this.GetTooltipElement(this._component) : null;
  }

  GetTooltipElement(component: Displayable): HTMLElement {
    return component.getCtx().getTooltipManager().getTooltipElem();
  }

  IsTooltipElement(element?: Element | null): boolean {
    return Boolean(element && this.GetTooltipElement(this._component).contains(element));
  }

  _findDisplayable(element?: Element | null): Displayable | null {
    const displayable = BaseEvent.FindDisplayable(element);
    return displayable?.getCtx() === this._component.getCtx() ? displayable : null;
  }
}
