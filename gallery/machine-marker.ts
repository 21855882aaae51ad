import {
  Displayable,
  HtmlTooltipManager,
  KeyboardFocusEffect,
  KeyboardHandler,
  type LumoKeyboardEvent,
  type LumoKeyboardNavigable,
  type LumoMouseEvent,
  Rectangle,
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
  #ring: KeyboardFocusEffect | null = null;

  constructor(
    private readonly map: MachineMap,
    readonly machine: Machine,
  ) {
    super(map.getCtx(), SimpleMarker.CIRCLE, 0, 0, 20, 20, null, true, true, machine.id);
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
    return this.map.getDragged(this);
  }

  getNextNavigable(event: LumoKeyboardEvent | LumoMouseEvent): LumoKeyboardNavigable | null {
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
    if (!item) return;
    const { x, y, w, h } = this.getDimensions(item);
    // Inside the item, it moves along when the map does.
    this.#ring ??= new KeyboardFocusEffect(this.getCtx(), item, new Rectangle(x - 6, y - 6, w + 12, h + 12));
    this.#ring.show();
  }

  hideKeyboardFocusEffect(): void {
    this.#ring?.hide();
    this.#ring = null;
  }

  isShowingKeyboardFocusEffect(): boolean {
    return this.#ring !== null;
  }
}
