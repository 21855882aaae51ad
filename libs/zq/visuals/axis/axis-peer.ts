import {
  Agent,
  Displayable,
  KeyboardHandler,
  type LogicalObject,
  type LumoKeyboardEvent,
  type LumoKeyboardNavigable,
  type LumoMouseEvent,
  type Rectangle,
  RingedObject,
  type RingKeeper,
  SelectionEffectUtils,
} from 'zqs/zqlumo-toolkit';
import type { LumoAxis } from './axis';
import type { AxisLabel } from './axis-info';

/** Tells which part of an axis is drawn there. */
export interface AxisPartParams {
  type: 'title' | 'tickLabel';
  text: string;
  index: number | null;
  level: number | null;
}

/** What a label of an axis stands for. */
export class LumoAxisObjPeer extends RingedObject implements LogicalObject, LumoKeyboardNavigable {
  /**
   * @param group the key of a category
   * @param tooltip the whole text, for a label that shows only a part of it
   * @param datatip what there is to say of the category beyond its name
   */
  constructor(
    private readonly axis: LumoAxis,
    private readonly label: AxisLabel,
    private readonly group: unknown,
    private readonly drillable: boolean,
    private readonly tooltip: string | null,
    private readonly datatip: string | null,
    private readonly params: AxisPartParams,
  ) {
    super();
    // Other labels are left to what is said of the data.
    if (!drillable && !datatip) return;
    label.setAriaProperty('hidden', null, true);
    if (!drillable) {
      // The keyboard never comes here, so nothing can wait for that.
      label.setAriaRole('img', true);
      label.setAriaProperty('label', this.getAriaLabel(), true);
      return;
    }
    label.setAriaRole('button');
    if (!Agent.deferAriaCreation()) label.setAriaProperty('label', this.getAriaLabel());
    label.setCursor(SelectionEffectUtils.getSelectingCursor());
    axis.__registerObject(this);
  }

  getId(): unknown {
    return this.group;
  }

  getGroup(): unknown {
    return this.group;
  }

  getLabel(): AxisLabel {
    return this.label;
  }

  getParams(): AxisPartParams {
    return this.params;
  }

  isDrillable(): boolean {
    return this.drillable;
  }

  getDisplayable(): Displayable {
    return this.label;
  }

  getTooltip(): string | null {
    return this.label.isTruncated() ? this.tooltip : null;
  }

  getDatatip(): string | null {
    return this.datatip;
  }

  getDatatipColor(): null {
    return null;
  }

  getAriaLabel(): string | null {
    const { translations = {} } = this.axis.getOptions();
    const states = this.drillable ? [translations.stateDrillable] : null;
    return Displayable.generateAriaLabel(this.datatip ?? this.tooltip, states);
  }

  getDragTransferable(): unknown {
    return this.axis.getInfo()?.isGroupAxis() ? this.group : null;
  }

  getDragFeedback(): Displayable {
    return this.label;
  }

  // The keyboard

  getNextNavigable(event: LumoKeyboardEvent | LumoMouseEvent): LumoKeyboardNavigable {
    if (!('keyCode' in event)) return this;
    return (
      KeyboardHandler.getNextNavigable<LumoKeyboardNavigable>(
        this,
        event,
        this.axis.__getKeyboardObjects(),
      ) ?? this
    );
  }

  getKeyboardBoundingBox(target?: Displayable | null): Rectangle {
    return this.label.getDimensions(target ?? this.axis.getCtx().getStage());
  }

  getTargetElem(): Element {
    return this.label.getElem();
  }

  protected override showRing(ring: RingKeeper): void {
    ring.show(this.axis, this.label.getDimensions(this.axis));
  }
}
