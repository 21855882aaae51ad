import {
  Animator,
  type Container,
  type Context,
  CustomAnimation,
  DataAnimationHandler,
  type Matrix,
} from 'zqs/zqlumo-toolkit';
import type { LumoTreeNode } from './tree-node';

/** Nobody sees a smaller difference, in pixels, radians or shares of a colour. */
const TOLERANCE = 1e-3;

/** Moves many nodes from where they were to where they are drawn, by one clock. */
export class NodeMoves extends CustomAnimation {
  readonly #nodes: LumoTreeNode[] = [];

  constructor(context: Context, seconds: number) {
    super(context, null, seconds);
  }

  /** @param start where the node comes from */
  add(node: LumoTreeNode, start: readonly number[]): void {
    const end = node.GetAnimParams();
    if (start.every((value, i) => Math.abs(value - end[i]) < TOLERANCE)) return;
    const { GetAnimParams, SetAnimParams } = node;
    this.getAnimator().addProp(Animator.TYPE_NUMBER_ARRAY, node, GetAnimParams, SetAnimParams, end);
    node.SetAnimParams(start);
    this.#nodes.push(node);
  }

  protected override OnAnimEnd(): void {
    for (const node of this.#nodes) node.endMove();
    super.OnAnimEnd();
  }
}

/** Collects what nodes do when the tree changes or people go to another part of it. */
export class LumoTreeAnimationHandler extends DataAnimationHandler {
  readonly DELETE = 0;
  readonly UPDATE: number;
  readonly INSERT: number;
  #moves: NodeMoves | null = null;

  /** @param isDrill whether people go somewhere else, and want all of it to happen at once */
  constructor(
    context: Context,
    deleteContainer: Container,
    private readonly seconds: number,
    isDrill: boolean,
  ) {
    super(context, deleteContainer);
    this.UPDATE = isDrill ? 0 : 1;
    this.INSERT = isDrill ? 0 : 2;
  }

  getDeleteContainer(): Container {
    return this.deleteContainer;
  }

  /** Moves all of a drawing at once, and fades it. @param alpha at the end */
  zoom(drawing: Container, start: Matrix, end: Matrix, alpha: number): void {
    const animation = new CustomAnimation(this.context, null, this.seconds);
    const { getMatrix, setMatrix, getAlpha, setAlpha } = drawing;
    animation.getAnimator().addProp(Animator.TYPE_MATRIX, drawing, getMatrix, setMatrix, end);
    animation.getAnimator().addProp(Animator.TYPE_NUMBER, drawing, getAlpha, setAlpha, alpha);
    drawing.setMatrix(start);
    drawing.setAlpha(1 - alpha);
    this.add(animation, this.UPDATE);
  }

  /** Lets a node start where it was drawn before. */
  move(node: LumoTreeNode, before: LumoTreeNode): void {
    if (!node.getDisplayable() || !before.getDisplayable()) return;
    if (!this.#moves) {
      this.#moves = new NodeMoves(this.context, this.seconds);
      this.add(this.#moves, this.UPDATE);
    }
    this.#moves.add(node, before.GetAnimParams(node.GetAnimParams()));
  }
}
