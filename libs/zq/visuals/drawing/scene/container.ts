import type { Rectangle } from '../geometry/rectangle';
import { Agent } from '../page/agent';
import { createElement } from '../page/svg-elements';
import { transferAttributes } from './clipping';
import { uniteDescendantBounds } from './container-bounds';
import { Displayable } from './displayable';
import { setOwner } from './element-owner';
import { getSvgDimensions } from './measuring';
import type { LumoContext } from './rendering-context';

/** What must hold for a shape and its children together. */
const GROUP_ATTRIBUTES = [
  'transform',
  'opacity',
  'visibility',
  'pointer-events',
  'cursor',
  'clip-path',
  'mask',
  'filter',
];

/** Holds other displayables and draws them in their order, later ones over earlier ones. */
export class Container extends Displayable {
  declare private children: Displayable[];
  /** Whether the element is a shape. It can't hold elements, so a group takes its place while there are children. */
  declare private isShape: boolean;
  declare private childGroup: SVGElement | null;

  override Init(context: LumoContext, type = 'g', id?: unknown, isShape = false): void {
    super.Init(context, type, id);
    this.children = [];
    this.isShape = isShape;
    this.childGroup = null;
  }

  override _getBodyElem(): SVGElement {
    return this.childGroup ?? this.element;
  }

  /** The element in which those of the children stand. */
  getContainerElem(): SVGElement {
    return this._getBodyElem();
  }

  override getNumChildren(): number {
    return this.children.length;
  }

  getChildAt(index: number): Displayable | undefined {
    return this.children[index];
  }

  /** -1 for what is no child. */
  getChildIndex(displayable: Displayable): number {
    const last = this.children.length - 1;
    return this.children[last] === displayable ? last : this.children.indexOf(displayable);
  }

  getChildAfter(displayable: Displayable): Displayable | undefined {
    return this.contains(displayable) ? this.children[this.getChildIndex(displayable) + 1] : undefined;
  }

  contains(displayable: Displayable): boolean {
    return (displayable.getParent() as Container | null) === this;
  }

  /** Draws a displayable over all others here. It leaves the container that held it. */
  addChild(displayable?: Displayable | null): void {
    this.addChildAt(displayable, this.children.length);
  }

  /** @param index how many children are drawn below it */
  addChildAt(displayable: Displayable | null | undefined, index: number): void {
    if (!displayable) return;
    displayable.removeFromParent();
    displayable.setParent(this);
    if (this.isShape) this.CreateChildGroupElem();
    const next = this.children[index];
    this._getBodyElem().insertBefore(displayable.getOuterElem(), next?.getOuterElem() ?? null);
    if (next) this.children.splice(index, 0, displayable);
    else this.children.push(displayable);
  }

  /** For a shape's own parts. */
  AddChildAt(displayable: Displayable, index: number): void {
    this.addChildAt(displayable, index);
  }

  /** Takes a child out. It can be added again; destroy what won't be. */
  removeChild(displayable: Displayable): void {
    if (!this.contains(displayable)) return;
    this.removeChildImpl(displayable);
    this.children.splice(this.getChildIndex(displayable), 1);
    displayable.setParent(null);
  }

  removeChildAt(index: number): void {
    const child = this.children[index];
    if (child) this.removeChild(child);
  }

  removeChildren(): void {
    while (this.children.length > 0) this.removeChildAt(this.children.length - 1);
  }

  /** The page's side of a removal, while the child still counts. */
  removeChildImpl(displayable: Displayable): void {
    displayable.getOuterElem().remove();
    if (this.children.length === 1) this.dissolveChildGroup();
  }

  /**
   * Puts a group around a shape that is to hold its first child.
   * @param removeChildren also leaves the shape itself out of the group
   * @param forced makes the group although there are children
   */
  CreateChildGroupElem(removeChildren = false, forced = false): void {
    const { element } = this;
    if (this.childGroup || (this.children.length > 0 && !forced)) {
      if (removeChildren) this.removeChildren();
      return;
    }
    const group = createElement('g', Displayable.SET_ID_ON_DOM ? this._makeElementId('_g') : null);
    element.replaceWith(group);
    if (!removeChildren) group.append(element);
    transferAttributes(element, group, this.GetAttributesTransferableToGroup());
    setOwner(group, this);
    this.childGroup = group;
    this._followBodyElem(element);
  }

  GetAttributesTransferableToGroup(): readonly string[] {
    return GROUP_ATTRIBUTES;
  }

  private dissolveChildGroup(): void {
    const group = this.childGroup;
    if (!group) return;
    transferAttributes(group, this.element, this.GetAttributesTransferableToGroup());
    group.replaceWith(this.element);
    this.childGroup = null;
    this._followBodyElem(group);
  }

  override getDimensions(target?: Displayable | null): Rectangle {
    const isMeasured = !Agent.isEnvironmentTest() || !this.CanOptimizeDimensions();
    const inside = isMeasured ? null : uniteDescendantBounds(this);
    if (!inside) return super.getDimensions(target);
    const bounds = this.isShape ? inside.getUnion(getSvgDimensions(this.element)) : inside;
    return this.ConvertCoordSpaceRect(bounds, target);
  }

  /** Whether the box can be made from those of the children, where the page can't measure. */
  CanOptimizeDimensions(): boolean {
    return true;
  }

  /** The box around the children with their strokes; nothing without children. */
  getDimensionsWithStroke(): Rectangle | null {
    let bounds: Rectangle | null = null;
    for (const child of this.children) {
      const own =
        child instanceof Container ? child.getDimensionsWithStroke() : child.GetElemDimensionsWithStroke();
      const inside = own && child.ConvertCoordSpaceRect(own, this);
      bounds = bounds ? bounds.getUnion(inside) : inside;
    }
    return bounds;
  }

  override _release(): void {
    for (const child of this.children) child.destroy();
    super._release();
  }
}
