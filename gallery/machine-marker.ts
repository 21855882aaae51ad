/*
 * Draws one machine as a coloured circle and answers what the map's event manager and the toolkit
 * ask about it: its hall as category, its label, its tooltip, what is dragged with it and where
 * the focus goes next. For anything that concerns other machines it turns to the map, which holds
 * all markers and the view. Getting the focus can therefore move the map before the ring is drawn.
 */
import {
  Displayable,
  HtmlTooltipManager,
  KeyboardHandler,
  type LumoKeyboardEvent,
  type LumoKeyboardNavigable,
  type LumoMouseEvent,
  type Rectangle,
  RingKeeper,
  SimpleMarker,
} from 'zqs/zqlumo-toolkit';
import type { MachineMap } from './machine-map';

export interface Machine {
  id: string;
  hall: string;
  /** Parts of the map's width and height. */
  x: number;
  y: number;
  load: number;
}

const COLORS = new Map([
  ['Press', '#0a6aa1'],
  ['Paint', '#c8590f'],
  ['Assembly', '#00745a'],
]);

/** A machine on the map, as the user sees and reaches it. */
export class MachineMarker extends SimpleMarker implements LumoKeyboardNavigable {
  readonly #ring = new RingKeeper();

  constructor(
    private readonly map: MachineMap,
    readonly machine: Machine,
  ) {
    super(map.getCtx(), SimpleMarker.CIRCLE, 0, 0, 20, 20, null, true, true, machine.id);
    // A hall that COLORS doesn't know gets grey. The same colour is kept as data colour, which
    // getDatatipColor hands to the tooltip.
    const color = COLORS.get(machine.hall) ?? '#4d5a64';
    this.setDataColor(color);
    this.setSolidFill(color);
    this.setSelectable(true);
    this.setAriaRole('img');
  }

  getCategories(): string[] {
    return [this.machine.hall];
  }

  getDisplayables(): Displayable[] {
    return [this];
  }

  getAriaLabel(): string {
    const states = this.isSelected() ? ['selected'] : [];
    return Displayable.generateAriaLabel(`${this.machine.id}, ${this.machine.load} %`, states);
  }

  getDatatip(): Node {
    const { createElement } = HtmlTooltipManager;
    const { id, hall, load } = this.machine;
    const rows = Object.entries({ Machine: id, Hall: hall, Load: `${load} %` }).map(([label, value]) =>
      createElement('tr', null, [
        createElement('td', null, label, ['zq-lumo-datatip-label']),
        createElement('td', null, value, ['zq-lumo-datatip-value']),
      ]),
    );
    return createElement('table', null, rows, ['zq-lumo-datatip-table']);
  }

  getDatatipColor(): string {
    return this.getDataColor();
  }

  getDragTransferable(): unknown {
    return this.machine.id;
  }

  getDragFeedback(): readonly Displayable[] {
    // The same markers whose ids the event manager gives as drag data, so the picture and the data
    // agree.
    return this.map.getDragged(this);
  }

  getNextNavigable(event: LumoKeyboardEvent | LumoMouseEvent): LumoKeyboardNavigable | null {
    // A mouse event has no keyCode, and then this marker itself is the target. For a key without a
    // next marker the focus stays here as well.
    if (!('keyCode' in event)) return this;
    return KeyboardHandler.getNextNavigable<LumoKeyboardNavigable>(this, event, this.map.markers) ?? this;
  }

  getKeyboardBoundingBox(): Rectangle {
    return this.getDimensions(this.getCtx().getStage());
  }

  getTargetElem(): Element {
    return this.getElem();
  }

  showKeyboardFocusEffect(): void {
    this.map.bringIntoView(this.machine);
    const item = this.getParent();
    // Inside the item, the ring moves along when the map does.
    if (item) this.#ring.show(item, this.getDimensions(item), 6);
  }

  hideKeyboardFocusEffect(): void {
    this.#ring.hide();
  }

  isShowingKeyboardFocusEffect(): boolean {
    return this.#ring.isShown();
  }
}
