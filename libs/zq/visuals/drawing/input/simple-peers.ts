import type { Displayable } from '../scene/displayable';
import type { HtmlTooltipManager, TipDataContext, TipRenderer } from '../tooltips/html-tooltip';
import type { TipContent } from '../tooltips/tip-content';
import type { LogicalObject } from './logical-object';

/** What a displayable without an object of its own has to say. */
export class SimpleObjPeer<P extends object = object> implements LogicalObject {
  /**
   * @param datatip the values, in place of the tooltip
   * @param datatipColor of the tip's border
   * @param params tell others what the displayable is, such as `{ type: 'plotArea' }`
   */
  constructor(
    protected readonly _tooltip?: string | null,
    protected readonly _datatip?: TipContent | null,
    protected readonly _datatipColor?: string | null,
    protected readonly _params?: P | null,
  ) {}

  getTooltip(_target?: Displayable | null, _x?: number, _y?: number): string | null {
    return this._tooltip ?? null;
  }

  getDatatip(_target?: Displayable | null, _x?: number, _y?: number): TipContent | true | null {
    return this._datatip ?? null;
  }

  getDatatipColor(): string | null {
    return this._datatipColor ?? null;
  }

  getParams(): P | null {
    return this._params ?? null;
  }
}

/** Has a tip that an application's renderer makes. */
export class CustomDatatipPeer<C extends TipDataContext> implements LogicalObject {
  constructor(
    private readonly _tooltipManager: HtmlTooltipManager,
    private readonly _tooltipFunc: TipRenderer<C>,
    private readonly _datatipColor: string | null,
    private readonly _dataContext: C,
  ) {}

  getDatatip(): TipContent | true | null {
    return this._tooltipManager.getCustomTooltip(this._tooltipFunc, this._dataContext) ?? null;
  }

  getDatatipColor(): string | null {
    return this._datatipColor;
  }
}
