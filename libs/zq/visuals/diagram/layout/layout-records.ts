import type { Rectangle } from 'zqs/zqlumo-toolkit';
import { getLabelBox, type LabelPlace } from '../nodes/label-place';
import {
  LumoDiagramLayoutUtils,
  LumoDiagramPoint,
  LumoDiagramRectangle,
  moveBox,
  type Padding,
  type PlainPoint,
  uniteBoxes,
} from './geometry';
import type { LumoDiagramLayoutContext } from './layout-context';

const { convertPointToDiagramPoint: toPoint, convertRectToDiagramRect: toRect } = LumoDiagramLayoutUtils;

/** What a layout learns of anything that is drawn. */
export interface LaidOutObject {
  getId(): unknown;
  isSelected(): boolean;
  getLabelBounds(): Rectangle | null;
  /** The application's own record. */
  getLayoutData(): unknown;
}

export interface LaidOutNode extends LaidOutObject {
  getGroupId(): unknown;
  isDisclosed(): boolean;
  /** Without the label, in its own coordinates. Of an open container, this is without its padding. */
  getContentBounds(record: LumoDiagramLayoutContextNode): Rectangle;
  getContainerPadding(record: LumoDiagramLayoutContextNode): Padding | null;
  /** Where the label stands as long as no layout places it, in the node's own coordinates. */
  getDefaultLabelBox(): Rectangle | null;
  place(record: LumoDiagramLayoutContextNode): void;
}

export interface LaidOutLink extends LaidOutObject {
  getStartId(): unknown;
  getEndId(): unknown;
  getStartConnectorOffset(): number;
  getEndConnectorOffset(): number;
  getLinkWidth(): number;
  isPromoted(): boolean;
  place(record: LumoDiagramLayoutContextLink): void;
}

/** What nodes and links have in common for a layout: a label, which it can place. */
abstract class LayoutRecord<T extends LaidOutObject> {
  readonly #label: LabelPlace = {};

  constructor(
    protected readonly source: T,
    readonly LayoutContext: LumoDiagramLayoutContext,
  ) {}

  getId(): unknown {
    return this.source.getId();
  }

  /** The application's own record; for a promoted link the list of those that it stands for. */
  getData(): unknown {
    return this.source.getLayoutData();
  }

  getLayoutAttributes(): unknown {
    return this.getData();
  }

  getSelected(): boolean {
    return this.source.isSelected();
  }

  /** The size of the label, in its own coordinates. Null without a label. */
  getLabelBounds(): LumoDiagramRectangle | null {
    return toRect(this.source.getLabelBounds());
  }

  /** Null where the diagram places the label itself. */
  getLabelPosition(): LumoDiagramPoint | null {
    return this.#label.position ?? null;
  }

  /** @param position in the same space as the position of the node or the points of the link */
  setLabelPosition(position?: PlainPoint | null): void {
    this.#label.position = toPoint(position);
  }

  getLabelRotationAngle(): number | null {
    return this.#label.rotationAngle ?? null;
  }

  /** @param angle radians, clockwise */
  setLabelRotationAngle(angle?: number | null): void {
    this.#label.rotationAngle = Number.isFinite(angle) ? angle : null;
  }

  getLabelRotationPoint(): LumoDiagramPoint | null {
    return this.#label.rotationPoint ?? null;
  }

  /** @param point that the label turns about, in its own coordinates */
  setLabelRotationPoint(point?: PlainPoint | null): void {
    this.#label.rotationPoint = toPoint(point);
  }

  getLabelHalign(): string | null {
    return this.#label.halign ?? null;
  }

  /** @param halign "left", "center" or "right" */
  setLabelHalign(halign?: string | null): void {
    this.#label.halign = halign;
  }

  getLabelValign(): string | null {
    return this.#label.valign ?? null;
  }

  /** @param valign "top", "middle", "bottom" or "baseline" */
  setLabelValign(valign?: string | null): void {
    this.#label.valign = valign;
  }

  /** All that was said of the label. */
  _getLabelPlace(): LabelPlace {
    return this.#label;
  }

  /** Takes over what an earlier layout has said of the same object. */
  copyFrom(previous?: LayoutRecord<T> | null): void {
    if (previous) Object.assign(this.#label, previous.#label);
  }
}

/** A node for a layout, which gives it a position. */
export class LumoDiagramLayoutContextNode extends LayoutRecord<LaidOutNode> {
  #position: LumoDiagramPoint | null = null;
  #isInRow = false;
  #children: LumoDiagramLayoutContextNode[] = [];

  /**
   * All that the node takes, in its own coordinates. Of an open container it is what its children take: its padding
   * comes on top of that.
   */
  getBounds(): LumoDiagramRectangle {
    return this.getContentBounds();
  }

  /** The same without the label, which the layout places. */
  getContentBounds(): LumoDiagramRectangle {
    return toRect(this.source.getContentBounds(this)) ?? new LumoDiagramRectangle();
  }

  /** Null until a layout has placed the node. */
  getPosition(): LumoDiagramPoint | null {
    return this.#position;
  }

  /** @param position inside the padding of its container, if it is in one */
  setPosition(position?: PlainPoint | null): void {
    this.#position = toPoint(position);
    this.#isInRow = false;
  }

  /** Whether it is a container whose children are shown. */
  isDisclosed(): boolean {
    return this.source.isDisclosed();
  }

  /** Null for all but open containers. */
  getContainerPadding(): Padding | null {
    return this.isDisclosed() ? this.source.getContainerPadding(this) : null;
  }

  /** Null at the top level. */
  getContainerId(): unknown {
    return this.source.getGroupId() ?? null;
  }

  getParentNode(): LumoDiagramLayoutContextNode | null {
    return this.LayoutContext.getNodeById(this.getContainerId()) ?? null;
  }

  /** The nodes in an open container. */
  getChildNodes(): readonly LumoDiagramLayoutContextNode[] {
    return this.#children;
  }

  setChildNodes(children: LumoDiagramLayoutContextNode[]): void {
    this.#children = children;
  }

  /** What the children take, in the coordinates inside the padding. Nothing without children. */
  getChildBounds(): Rectangle | null {
    return this.#children.reduce<Rectangle | null>((box, child) => uniteBoxes(box, child.getExtent()), null);
  }

  /** All that is drawn of the node with its label, where it stands in its container. */
  getExtent(): Rectangle {
    const position = this.#position ?? new LumoDiagramPoint();
    const { x, y, w, h } = this.source.getContentBounds(this);
    const { left = 0, right = 0, top = 0, bottom = 0 } = this.getContainerPadding() ?? {};
    const box = new LumoDiagramRectangle(x, y, w + left + right, h + top + bottom);
    const content = moveBox(LumoDiagramLayoutUtils.convertDiagramRectToRect(box)!, position);
    return uniteBoxes(content, this._getLabelBox()) ?? content;
  }

  /** The label, where it stands in the container of the node. */
  _getLabelBox(): Rectangle | null {
    const bounds = this.source.getLabelBounds();
    if (bounds && this.getLabelPosition()) return getLabelBox(this._getLabelPlace(), bounds);
    const box = this.source.getDefaultLabelBox();
    return box && moveBox(box, this.#position ?? new LumoDiagramPoint());
  }

  override copyFrom(previous?: LumoDiagramLayoutContextNode | null): void {
    super.copyFrom(previous);
    if (previous && !previous.#isInRow) this.#position = previous.#position;
  }

  /** Whether the layout leaves it to the diagram to find a place. */
  _isUnplaced(): boolean {
    return this.#position === null || this.#isInRow;
  }

  /** Gives it a place that counts only until a layout has another one. */
  _putInRow(position: PlainPoint): void {
    this.setPosition(position);
    this.#isInRow = true;
  }

  /** Brings the node to its place in the drawing. */
  _place(): void {
    this.source.place(this);
  }
}

/** x0, y0, x1, y1 and so on, or the letters and numbers of path commands. */
export type LinkPoints = readonly (number | string)[];

/** A link for a layout, which gives it a path. */
export class LumoDiagramLayoutContextLink extends LayoutRecord<LaidOutLink> {
  #points: LinkPoints | null = null;
  #coordinateSpace: unknown = null;

  getStartId(): unknown {
    return this.source.getStartId();
  }

  getEndId(): unknown {
    return this.source.getEndId();
  }

  /** How far the mark at the start reaches beyond the path. */
  getStartConnectorOffset(): number {
    return this.source.getStartConnectorOffset();
  }

  getEndConnectorOffset(): number {
    return this.source.getEndConnectorOffset();
  }

  getLinkWidth(): number {
    return this.source.getLinkWidth();
  }

  /** Whether it stands for links between nodes inside closed containers. */
  isPromoted(): boolean {
    return this.source.isPromoted();
  }

  /** Null where the diagram draws a straight line. */
  getPoints(): LinkPoints | null {
    return this.#points;
  }

  /** @param points a path with a number that isn't finite is none */
  setPoints(points?: LinkPoints | null): void {
    const isSound = points?.every((point) => typeof point === 'string' || Number.isFinite(point));
    this.#points = points?.length && isSound ? points : null;
  }

  /** The id of the container inside whose padding the points count. Null for those of the top level. */
  getCoordinateSpace(): unknown {
    return this.#coordinateSpace;
  }

  setCoordinateSpace(containerId?: unknown): void {
    this.#coordinateSpace = containerId ?? null;
  }

  override copyFrom(previous?: LumoDiagramLayoutContextLink | null): void {
    super.copyFrom(previous);
    if (!previous) return;
    this.#points = previous.#points;
    this.#coordinateSpace = previous.#coordinateSpace;
  }

  _place(): void {
    this.source.place(this);
  }
}
