import {
  type Animator,
  type Container,
  type Context,
  CustomAnimation,
  DataAnimationHandler,
  type Displayable,
  Point,
} from 'zqs/zqlumo-toolkit';
import type { NBoxDrawing } from './n-box-drawing';

const ORIGIN = new Point(0, 0);

interface LiftedContainer {
  container: Container;
  parent: Container;
  place: Point;
}

function getPlace(displayable: Displayable): Point {
  return new Point(displayable.getTranslateX(), displayable.getTranslateY());
}

/** Where the origin of something drawn lies in another container. */
export function getPlaceIn(container: Container, displayable: Displayable): Point {
  return container.stageToLocal(displayable.localToStage(ORIGIN));
}

/** Leads from what an n-box showed to what it shows now. */
export class LumoNBoxDataAnimationHandler extends DataAnimationHandler {
  // The phases.
  static readonly DELETE = 0;
  static readonly UPDATE = 1;
  static readonly INSERT = 2;

  #lifted: LiftedContainer[] = [];
  readonly #isArrangedAnew: boolean;

  constructor(
    context: Context,
    private readonly container: Container,
    private readonly oldNBox: NBoxDrawing,
    private readonly newNBox: NBoxDrawing,
    /** In seconds. */
    private readonly duration: number,
  ) {
    super(context, container);
    this.#isArrangedAnew = !oldNBox.isArrangedAs(newNBox);
  }

  getOldNBox(): NBoxDrawing {
    return this.oldNBox;
  }

  getNewNBox(): NBoxDrawing {
    return this.newNBox;
  }

  getAnimationDuration(): number {
    return this.duration;
  }

  /** The phase of what comes or goes: one by itself if the grid and the groups stay as they are. */
  getPhase(phase: number): number {
    return this.#isArrangedAnew ? LumoNBoxDataAnimationHandler.UPDATE : phase;
  }

  /** Adds the animations of all that is drawn. */
  animateUpdate(): void {
    const { oldNBox, newNBox } = this;
    // What they hold moves from cell to cell, and mustn't fade with them or go behind them.
    for (const cell of newNBox.cells) this.#lift(cell.getChildContainer());
    const [oldDrawer, newDrawer] = [oldNBox.drawer, newNBox.drawer];
    const isOtherDrawer = oldDrawer?.getId() !== newDrawer?.getId();
    // A list comes and goes with its nodes.
    const getItems = ({ drawer, categoryNodes, nodes }: NBoxDrawing) => [
      ...categoryNodes.values(),
      ...(drawer && isOtherDrawer ? [] : nodes.values()),
    ];
    this.constructAnimation(getItems(oldNBox), getItems(newNBox));
    this.constructAnimation(oldNBox.cells, newNBox.cells);
    if (isOtherDrawer) this.constructAnimation([oldDrawer], [newDrawer]);
  }

  /** Puts back what was taken out for the animation. */
  restore(): void {
    for (const { container, parent, place } of this.#lifted) {
      parent.addChild(container);
      container.setTranslate(place.x, place.y);
    }
    this.#lifted = [];
  }

  /** Adds what changes one displayable over the whole duration. */
  animate(displayable: Displayable, phase: number, addProps: (animator: Animator) => void): void {
    const animation = new CustomAnimation(this.context, displayable, this.duration);
    addProps(animation.getAnimator());
    this.add(animation, phase);
  }

  /** Keeps something in its place that stands in no drawing any more. */
  keepInPlace(displayable: Displayable, index = this.container.getNumChildren()): void {
    const { x, y } = getPlaceIn(this.container, displayable);
    this.container.addChildAt(displayable, index);
    displayable.setTranslate(x, y);
  }

  #lift(container: Container | null): void {
    const parent = container?.getParent();
    const top = parent?.getParent();
    if (!container || !parent || !top) return;
    this.#lifted.push({ container, parent, place: getPlace(container) });
    const { x, y } = getPlaceIn(top, container);
    const { drawer } = this.newNBox;
    top.addChildAt(container, drawer ? top.getChildIndex(drawer) : top.getNumChildren());
    container.setTranslate(x, y);
  }
}
