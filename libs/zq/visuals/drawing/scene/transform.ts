/*
 * Gives a node a matrix, writes it to the page as a transform attribute, and carries points and
 * boxes between nodes by it. The setters for place and scale make a new matrix and hand it to
 * setMatrix, which keeps the field and the attribute in step. Points climb to the stage through
 * one parent after another and come down in the opposite order.
 */
import { Matrix } from '../geometry/matrix';
import { Point } from '../geometry/point';
import { Rectangle } from '../geometry/rectangle';
import { SvgNode } from './svg-node';

const IDENTITY = new Matrix();

/** A node with a place, a size and a rotation of its own inside its parent. */
export abstract class TransformedNode extends SvgNode {
  declare private matrix: Matrix;

  override Init(...args: Parameters<SvgNode['Init']>): void {
    super.Init(...args);
    this.matrix = IDENTITY;
  }

  getMatrix(): Matrix {
    return this.matrix;
  }

  setMatrix(matrix: Matrix): void {
    this.matrix = matrix;
    const body = this._getBodyElem();
    // A matrix without effect needs no attribute, so nodes moved back to where they were lose it
    // again.
    if (matrix.equals(IDENTITY)) body.removeAttribute('transform');
    else body.setAttribute('transform', matrix.toSvg());
  }

  _hasMatrix(): boolean {
    // Compares the object, not its numbers: only a node that still holds the shared constant
    // counts as having none.
    return this.matrix !== IDENTITY;
  }

  getTranslateX(): number {
    return this.matrix.getTx();
  }

  getTranslateY(): number {
    return this.matrix.getTy();
  }

  setTranslate(tx: number, ty: number): void {
    const { matrix } = this;
    if (tx === matrix.getTx() && ty === matrix.getTy()) return;
    // The other four numbers are passed on as they are, so rotation and scale survive a move
    // without being taken apart.
    this.setMatrix(new Matrix(matrix.getA(), matrix.getB(), matrix.getC(), matrix.getD(), tx, ty));
  }

  setTranslateX(tx: number): void {
    this.setTranslate(tx, this.matrix.getTy());
  }

  setTranslateY(ty: number): void {
    this.setTranslate(this.matrix.getTx(), ty);
  }

  getScaleX(): number {
    return this.matrix._getParts()[Matrix._DECOMP_SX];
  }

  getScaleY(): number {
    return this.matrix._getParts()[Matrix._DECOMP_SY];
  }

  setScale(sx: number, sy: number): void {
    this._modifyMatrix(sx, sy);
  }

  setScaleX(sx: number): void {
    this._modifyMatrix(sx);
  }

  setScaleY(sy: number): void {
    this._modifyMatrix(null, sy);
  }

  /** Replaces those parts of the transform that are given, and leaves the others as they are. */
  _modifyMatrix(
    sx?: number | null,
    sy?: number | null,
    tx?: number | null,
    ty?: number | null,
    rotation?: number | null,
  ): void {
    const parts = this.matrix._getParts();
    // The copy leaves the old parts untouched for the comparison below. Null and undefined keep a
    // part, while 0 replaces it.
    const changed = [...parts] as typeof parts;
    changed[Matrix._DECOMP_SX] = sx ?? changed[Matrix._DECOMP_SX];
    changed[Matrix._DECOMP_SY] = sy ?? changed[Matrix._DECOMP_SY];
    changed[Matrix._DECOMP_TX] = tx ?? changed[Matrix._DECOMP_TX];
    changed[Matrix._DECOMP_TY] = ty ?? changed[Matrix._DECOMP_TY];
    changed[Matrix._DECOMP_R] = rotation ?? changed[Matrix._DECOMP_R];
    if (changed.some((part, i) => part !== parts[i])) this.setMatrix(Matrix._recompose(changed));
  }

  /** The place on the stage of a point inside this transform. */
  localToStage(point: Point): Point {
    // The own matrix comes first, then the parent's. With a move by 10, 5 inside a parent that
    // moves by 100, 0, the point 1, 1 becomes 11, 6 and then 111, 6.
    const placed = this.matrix.transformPoint(point);
    return this.getParent()?.localToStage(placed) ?? placed;
  }

  stageToLocal(point: Point): Point {
    // Undoes localToStage, so the parents' transforms must be taken off before this node's own.
    const outside = this.getParent()?.stageToLocal(point) ?? point;
    return this.matrix.invert().transformPoint(outside);
  }

  /**
   * A box of this node in the coordinates of another. Under a rotation, the box that two opposite corners span.
   */
  ConvertCoordSpaceRect(rectangle: Rectangle, target?: TransformedNode | null): Rectangle {
    if (!target || target === this) return rectangle;
    const { x, y, w, h } = rectangle;
    // A mirrored node swaps the corners, hence the minimum and the absolute size below. Seen from
    // its parent, a box 0, 0, 10, 4 under a horizontal scale of -1 has corners 0, 0 and -10, 4,
    // which gives -10, 0, 10, 4.
    const [start, end] = [new Point(x, y), new Point(x + w, y + h)].map((corner) =>
      target.stageToLocal(this.localToStage(corner)),
    );
    return new Rectangle(
      Math.min(start.x, end.x),
      Math.min(start.y, end.y),
      Math.abs(end.x - start.x),
      Math.abs(end.y - start.y),
    );
  }
}
