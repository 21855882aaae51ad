import {
  Agent,
  Container,
  type Displayable,
  type LumoKeyboardEvent,
  type LumoKeyboardNavigable,
  type LumoMouseEvent,
  type Rectangle,
  RingKeeper,
  SimpleScrollableContainer,
} from 'zqs/zqlumo-toolkit';
import type { NBox } from './n-box';

export type NBoxType = 'cell' | 'node' | 'overflow' | 'categoryNode' | 'drawer';

/** A key, or a click on the object. */
export type NavigationEvent = LumoKeyboardEvent | LumoMouseEvent;

/** A part of an n-box that the keyboard can be at. */
export abstract class NBoxObject extends Container implements LumoKeyboardNavigable {
  abstract readonly nboxType: NBoxType;
  /** Pixels between the object and the ring that shows where the keyboard is. */
  protected readonly ringDistance: number = 1;
  readonly #ring = new RingKeeper();

  constructor(
    protected readonly nbox: NBox,
    id: unknown,
  ) {
    super(nbox.getCtx(), 'g', id);
    nbox.getEventManager()?.associate(this, this);
  }

  /** What the object covers, in its own coordinates. */
  abstract getBox(): Rectangle;

  /** What a screen reader says. */
  abstract getAriaLabel(): string;

  /** Where a key leads from here; the object itself where it leads nowhere. */
  abstract findNext(event: LumoKeyboardEvent): NBoxObject | null;

  /** What the keyboard goes to when all has been drawn anew. */
  abstract getKeyboardFocusDisplayable(): NBoxObject | null;

  /** Whether the key has done something here. */
  HandleKeyboardEvent(_event: LumoKeyboardEvent): boolean {
    return false;
  }

  /** Whether a click has opened something. */
  handleClick(): boolean {
    return false;
  }

  handleDoubleClick(): void {}

  getDisplayable(): Displayable {
    return this;
  }

  getDisplayables(): readonly Displayable[] {
    return [this];
  }

  getNextNavigable(event: NavigationEvent): NBoxObject | null {
    const handler = this.nbox.getEventManager()?.getKeyboardHandler();
    return 'keyCode' in event && !handler?.isMultiSelectEvent(event) ? this.findNext(event) : this;
  }

  getKeyboardBoundingBox(target?: Displayable | null): Rectangle {
    return this.ConvertCoordSpaceRect(this.getBox(), target ?? this.context.getStage());
  }

  getTargetElem(): Element {
    return this.getElem();
  }

  showKeyboardFocusEffect(): void {
    this.#ring.show(this, this.getBox(), this.ringDistance);
  }

  hideKeyboardFocusEffect(): void {
    this.#ring.hide();
  }

  isShowingKeyboardFocusEffect(): boolean {
    return this.#ring.isShown();
  }

  /** With a mouse or a keyboard, the label is written when somebody gets here. */
  UpdateAccessibilityAttr(): void {
    if (!Agent.deferAriaCreation()) this.getAriaTarget().setAriaProperty('label', this.getAriaLabel());
  }

  /** What assistive technology finds with a finger. */
  protected getAriaTarget(): Displayable {
    return this;
  }
}

/** The parts that a container holds, in their order. */
export function getContent(container: Container | null): NBoxObject[] {
  const pane = container instanceof SimpleScrollableContainer ? container.getScrollingPane() : container;
  const children = Array.from({ length: pane?.getNumChildren() ?? 0 }, (_, i) => pane?.getChildAt(i));
  return children.filter((child) => child instanceof NBoxObject);
}

/** One that holds others. A finger finds its ground, since those would be hidden from it otherwise. */
export abstract class NBoxHolder extends NBoxObject {
  abstract getGround(): Displayable;

  /** Whether the point lies in it or on its edge, in the coordinates of its parent. */
  containsPoint(x: number, y: number): boolean {
    return this.getBox().containsPoint(x - this.getTranslateX(), y - this.getTranslateY());
  }

  protected override getAriaTarget(): Displayable {
    return Agent.isTouchDevice() ? this.getGround() : this;
  }

  protected setRole(): void {
    this.getAriaTarget().setAriaRole(Agent.isTouchDevice() ? 'img' : 'group');
    this.UpdateAccessibilityAttr();
  }
}
