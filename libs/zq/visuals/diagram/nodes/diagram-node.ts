/*
 * Draws a node, closed or as an open container, and keeps its box, label, button and marks in step
 * with the layout. A closed node is complete after draw(), while an open container gets its size
 * later, when the layout passes in a record that knows the bounds of the nodes inside. Drawing and
 * measuring leave their results in the box, the padding and the label place, which place() and the
 * marks then read. So the order is draw, then measure, then place, and a new drawing drops the old
 * box first.
 */
import {
  Agent,
  type Displayable,
  DisplayableUtils,
  type IconButton,
  type ImageMarker,
  type LogicalObject,
  type LumoKeyboardEvent,
  type LumoKeyboardNavigable,
  type LumoMouseEvent,
  Point,
  Rect,
  Rectangle,
  type Shape,
  SimpleMarker,
} from 'zqs/zqlumo-toolkit';
import type { Diagram } from '../diagram';
import { DiagramFocusRing, DiagramObject } from '../diagram-object';
import type {
  DiagramContentContext,
  DiagramContentOptions,
  DiagramDataContext,
  DiagramNodeDefaults,
  DiagramNodeRecord,
  DiagramNodeState,
  DiagramObjectState,
} from '../diagram-options';
import { findNextFromNode } from '../interaction/navigation';
import { moveBox, type Padding } from '../layout/geometry';
import type { LaidOutNode, LumoDiagramLayoutContextNode } from '../layout/layout-records';
import { placeNode } from '../layout/placing';
import { ChildPane } from './child-pane';
import { DiagramLabel } from './diagram-label';
import { getLabelBox, type LabelPlace } from './label-place';
import {
  _addHoverSelectionDefaultStrokes,
  createDisclosureButton,
  drawContainer,
  drawNode,
  getContainerStyle,
  readPadding,
} from './node-drawing';

/** In the drawing of an open container, the nodes inside come to stand behind this element. */
const CHILD_CONTENT = 'zq-diagram-child-content';

const NO_PADDING: Padding = { top: 0, right: 0, bottom: 0, left: 0 };

/** Pixels from the edge of a container to the middle of its button, and behind that to the label. */
const BUTTON_MIDDLE = 18;
const BEHIND_BUTTON = 16;

/**
 * Compares exactly, with no tolerance, so the slightest change of a number counts as another box
 * and leads to a new drawing.
 */
function isSameBox(box: Rectangle, other: Rectangle): boolean {
  return box.x === other.x && box.y === other.y && box.w === other.w && box.h === other.h;
}

/** A node. When it is a container that is open, it holds the nodes inside. */
export class LumoDiagramNode
  extends DiagramObject<DiagramNodeRecord & DiagramNodeDefaults, DiagramNodeRecord>
  implements LaidOutNode, LogicalObject
{
  /** Gets the nodes inside, and the links between them. */
  readonly childPane: ChildPane | null = null;
  #icon: SimpleMarker | ImageMarker | null = null;
  #background: Rect | null = null;
  #container: Rect | null = null;
  #button: IconButton | null = null;
  /**
   * Bears the strokes for hover and selection. It may be the same object as the container,
   * background or icon, or a ring made just for this.
   */
  #selectionShape: Shape | null = null;
  #ring: DiagramFocusRing | null = null;
  /** All that is drawn without the label, in its own coordinates. */
  #box: Rectangle | null = null;
  /** For which the application has drawn last. */
  #zoom = this.diagram.getZoom();
  /**
   * Read from the style when the container is drawn here, measured when the application draws it.
   * Null until one of the two has happened.
   */
  #padding: Padding | null = null;
  /** What the nodes inside took when the application drew the container last. */
  #drawnAround: Rectangle | null = null;
  /**
   * In the node's own coordinates, and used when the layout gives the label no position.
   */
  #labelPlace: LabelPlace = {};

  /** Whether it had a button when it was drawn. */
  #wasContainer = false;

  /** @param groupId of the container that it is in, if any */
  constructor(
    diagram: Diagram,
    data: DiagramNodeRecord & DiagramNodeDefaults,
    source: DiagramNodeRecord,
    private readonly groupId: unknown,
    private readonly disclosed: boolean,
  ) {
    super(diagram, data, source, 'nodeContent');
    if (!disclosed) return;
    this.childPane = new ChildPane(this.context);
    // The pane goes in before this class draws its parts. Grounds inserted at index 0 then come to
    // lie under the nodes inside, and the button, which is appended, above them.
    this.addChild(this.childPane);
  }

  getGroupId(): unknown {
    return this.groupId ?? null;
  }

  isDisclosed(): boolean {
    return this.disclosed;
  }

  isContainer(): boolean {
    return this.diagram.isContainer(this.source);
  }

  /**
   * A node without categories, or with an empty list, is its own category: the id 7 gives ["7"].
   */
  getCategories(): readonly string[] {
    return this.data.categories?.length ? this.data.categories : [String(this.getId())];
  }

  GetIcon(): SimpleMarker | ImageMarker | null {
    return this.#icon;
  }

  // Drawing

  override isDrawnFrom(source: DiagramNodeRecord): boolean {
    // The same data isn't enough: a node can gain or lose its nodes inside while its own record
    // stays as it is, and then its button has to come or go.
    return super.isDrawnFrom(source) && this.isContainer() === this.#wasContainer;
  }

  override draw(): void {
    this.#box = null;
    // Without this, an open container whose nodes take the same room as before would skip its new
    // drawing.
    this.#drawnAround = null;
    if (!this.content) this.#drawParts();
    // A container is drawn when it is known what it has to go around.
    else if (!this.disclosed) this.#drawContent();
    this.#wasContainer = this.isContainer();
    if (this.#wasContainer) this.#drawButton();
    this.#markDraggable();
  }

  protected override clearDrawing(): void {
    this.processDefaultFocusEffect(false);
    this.removeParts([
      this.#selectionShape,
      this.#icon,
      this.#background,
      this.#container,
      this.#button,
      this.label?.text,
    ]);
    // With the selection shape forgotten too, the next mark picks its shape from the new parts and
    // not from one that was removed.
    this.#selectionShape = this.#icon = this.#background = this.#container = this.#button = this.label = null;
    this.forgetMarks();
  }

  #drawContent(): void {
    this.showContent('renderer');
    // A renderer that asks for marks has them drawn around what was there before.
    this.#box = null;
    // The ring may have been made during the call, through the default effects that the renderer
    // gets in its context, so it is fitted again to the finished drawing.
    if (this.#selectionShape instanceof Rect) this.#selectionShape._setBox(this.#getBox());
  }

  #drawParts(): void {
    // The label comes first, because drawNode() sizes the ground by its bounds. The ground and
    // icon are then inserted at the bottom, so the label stays on top.
    this.label = DiagramLabel.create(this, this.data.label, this.data.labelStyle);
    if (this.disclosed) {
      // Has no size yet; #closeAround() gives it one when the node is placed.
      this.#container = drawContainer(this, this.data);
      this.#padding = readPadding(getContainerStyle(this.data));
      return;
    }
    const { icon, background, box, labelPlace } = drawNode(this, this.data, this.label);
    this.#icon = icon;
    this.#background = background;
    this.#box = box;
    this.#labelPlace = labelPlace;
  }

  #drawButton(): void {
    if (this.data.showDisclosure === 'off') return;
    const { _resources: icons, translations = {} } = this.diagram.getOptions();
    const icon = icons?.[this.disclosed ? 'collapse' : 'expand'];
    if (!icon) return;
    const text = this.disclosed ? translations.labelCollapse : translations.labelExpand;
    this.#button = createDisclosureButton(
      this,
      icon.width,
      this.diagram.look.getIconStyle(icon.icon),
      text,
      () => this.diagram.toggle(this),
    );
  }

  protected override showContent(
    type: keyof DiagramContentOptions,
    previousState?: DiagramObjectState,
  ): void {
    // The application may measure the pane while it draws, so the buttons are out of the way
    // during the whole call.
    this.#measureInside(() => super.showContent(type, previousState));
    const place = this.content?.getElem().querySelector(CHILD_CONTENT);
    const pane = this.childPane?.getElem();
    // Moves just the DOM element; in the toolkit's tree the pane stays a child of this node. That
    // is why it needs setOffset() to convert coordinates. A pane that is already in its place
    // isn't moved again.
    if (place && pane && place.nextSibling !== pane) place.after(pane);
  }

  override takeContentOf(previous: LumoDiagramNode): void {
    // The nodes inside are not part of the drawing around them.
    for (const node of [this, previous]) {
      // Each pane goes back directly under its own node first. Otherwise it would travel along
      // with the drawing that changes hands, and the nodes inside with it.
      if (node.content && node.childPane) node.getElem().append(node.childPane.getElem());
    }
    super.takeContentOf(previous);
  }

  // Sizes

  getContentBounds(record: LumoDiagramLayoutContextNode): Rectangle {
    if (!this.disclosed) return this.#getBox();
    // Has to come before the layout reads the padding, which this drawing measures anew if the
    // room inside has changed.
    if (this.content) this.#drawAround(record);
    return record.getChildBounds() ?? new Rectangle();
  }

  getContainerPadding(record?: LumoDiagramLayoutContextNode): Padding | null {
    if (!this.disclosed) return null;
    // A first call may come before getContentBounds(), so the drawing is made here if no padding
    // is known. Without a record it can't be made, and the padding counts as zero.
    if (this.content && !this.#padding && record) this.#drawAround(record);
    return this.#padding ?? NO_PADDING;
  }

  getDefaultLabelBox(): Rectangle | null {
    const bounds = this.getLabelBounds();
    return bounds && !this.disclosed ? getLabelBox(this.#labelPlace, bounds) : null;
  }

  getLayoutData(): unknown {
    return this.data._itemData;
  }

  #getBox(): Rectangle {
    // Kept until the next drawing, since measuring SVG is costly. An empty result isn't kept, so a
    // later call measures again.
    if (this.#box) return this.#box;
    const box = this.content
      ? DisplayableUtils.getSvgDimensions(this.content.getContainerElem())
      : new Rectangle();
    // Nothing is there yet.
    if (box.w > 0 || box.h > 0) this.#box = box;
    return box;
  }

  /** Lets the buttons at the corners of closed nodes not count, which would make their container wider on one side. */
  #measureInside<T>(measure: () => T): T {
    const { childPane: pane } = this;
    const nodes = Array.from({ length: pane?.getNumChildren() ?? 0 }, (_, i) => pane!.getChildAt(i));
    const buttons = nodes.flatMap(
      (node) => (node instanceof LumoDiagramNode && node.#button?.getElem()) || [],
    );
    // An element with display "none" adds nothing to the SVG bounding box. Removing the elements
    // instead would disturb their order.
    for (const button of buttons) button.style.display = 'none';
    const result = measure();
    for (const button of buttons) button.style.display = '';
    return result;
  }

  /** Has the application draw a container around what is in it, which only then tells how much room it takes. */
  #drawAround(record: LumoDiagramLayoutContextNode): void {
    const { childPane: pane, content } = this;
    if (!pane || !content) return;
    const inside = record.getChildBounds() ?? new Rectangle();
    // Layout and placing both come through here, so the renderer runs again only if the nodes
    // inside take another box than last time.
    if (this.#drawnAround && isSameBox(this.#drawnAround, inside)) return;
    this.#drawnAround = inside;
    // The nodes inside must stand at their places before the renderer runs, as it and the
    // measuring below go by where they are.
    for (const child of record.getChildNodes()) placeNode(child);
    this.showContent('renderer');
    const element = content.getContainerElem() as SVGGraphicsElement;
    const toContent = element.getScreenCTM()?.inverse();
    const paneMatrix = (pane.getElem() as SVGGraphicsElement).getScreenCTM();
    if (!toContent || !paneMatrix) return;
    // Where the origin of the pane lies in the coordinates of the drawing. Going through the
    // screen takes in whatever groups the application has put around it.
    const { e: x, f: y } = toContent.multiply(paneMatrix);
    const outer = this.#measureInside(() => DisplayableUtils.getSvgDimensions(element));
    const inner = moveBox(inside, { x, y });
    // What the drawing reaches beyond the nodes on each side, and never less than zero. With the
    // pane at (10, 30), nodes in (0, 0, 100, 50) and a drawing of (5, 20, 110, 80), that is left
    // 5, top 10, right 5 and bottom 20.
    this.#padding = {
      left: Math.max(inner.x - outer.x, 0),
      top: Math.max(inner.y - outer.y, 0),
      right: Math.max(outer.x + outer.w - inner.x - inner.w, 0),
      bottom: Math.max(outer.y + outer.h - inner.y - inner.h, 0),
    };
    const { left, top } = this.#padding;
    // Brings the origin of the pane to (left, top) in the node, where a container drawn here has
    // it too. In the example the drawing moves by (-5, -20), so its corner comes to (0, 0) and the
    // pane to (5, 10).
    content.setTranslate(left - x, top - y);
    pane.setOffset({ x: left, y: top });
  }

  // The layout

  /** Takes its place, with those inside. */
  place(record: LumoDiagramLayoutContextNode): void {
    const { x, y } = record.getPosition() ?? new Point();
    this.setTranslate(x, y);
    // Must precede the button and the label, which go by the box and label place set here.
    if (this.disclosed) this.#closeAround(record);
    this.#placeButton();
    const isPlaced = record.getLabelPosition() !== null;
    // The layout's position lies outside the node's coordinates, so the label takes off the node's
    // own: (120, 90) in a node at (100, 50) becomes (20, 40). The node's own label place needs no
    // such step.
    if (isPlaced) this.label?.place(record._getLabelPlace(), { x, y });
    else this.label?.place(this.#labelPlace, new Point());
  }

  #closeAround(record: LumoDiagramLayoutContextNode): void {
    // May draw the application's content again and change the padding, so the padding is read
    // after it.
    const inner = this.getContentBounds(record);
    const { left, right, top, bottom } = this.#padding ?? NO_PADDING;
    this.#box = new Rectangle(inner.x, inner.y, inner.w + left + right, inner.h + top + bottom);
    // The ring was made for the old box and doesn't grow with it, so a new one takes its place.
    if (this.#ring) this.processDefaultFocusEffect(true);
    if (this.content) {
      if (this.#selectionShape instanceof Rect) this.#selectionShape._setBox(this.#box);
      return;
    }
    this.childPane?.setTranslate(left, top);
    this.#container?._setBox(this.#box);
    const isRtl = Agent.isRightToLeft(this.context);
    // With a button the label starts 18 + 16 = 34 pixels from the edge, otherwise at the padding.
    const room = this.#button ? BUTTON_MIDDLE + BEHIND_BUTTON : left;
    const labelX = isRtl ? this.#box.x + this.#box.w - room : this.#box.x + room;
    const position = { x: labelX, y: this.#box.y + top / 2 };
    this.#labelPlace = { position, halign: isRtl ? 'right' : 'left', valign: 'middle' };
  }

  #placeButton(): void {
    const button = this.#button;
    if (!button) return;
    const { x, y, w } = this.#getBox();
    const isRtl = Agent.isRightToLeft(this.context);
    const size = this.diagram.getOptions()._resources?.expand?.width ?? 0;
    const top = this.#padding?.top ?? 0;
    const inset = this.disclosed ? BUTTON_MIDDLE : 0;
    // An open container has its button at the start of the reading direction, a closed one at the
    // end: left and right for left-to-right text, the reverse for right-to-left.
    const isLeft = this.disclosed !== isRtl;
    const middle = isLeft ? x + inset : x + w - inset;
    // The button's origin is its top left corner, hence half the size off. For a closed node of
    // 100 by 40 at (0, 0) and a size of 16, left to right, it goes to (92, -8), centred on the top
    // right corner.
    button.setTranslate(middle - size / 2, y + (this.disclosed ? top / 2 : 0) - size / 2);
  }

  // States

  getSelectionShape(): Shape | null {
    if (this.#selectionShape) return this.#selectionShape;
    const own = this.#container ?? this.#background ?? this.#icon;
    // A picture can't show the strokes along its own outline here, so it gets a ring, as does the
    // application's drawing. While the box is empty there is no ring, and the next call tries
    // again.
    const shape = own instanceof Rect || own instanceof SimpleMarker ? own : this.#createRing();
    const isThin = this.context.getThemeBehavior?.() === 'tamsel';
    if (shape) _addHoverSelectionDefaultStrokes(shape, this.data, isThin);
    this.#selectionShape = shape;
    return shape;
  }

  /** Lies under the application's drawing, or under a picture. */
  #createRing(): Shape | null {
    const { x, y, w, h } = this.#getBox();
    if (w === 0 || h === 0) return null;
    const shape = new Rect(this.context, x, y, w, h).setStrokeAlignment('outer');
    shape.setInvisibleFill();
    this.addChildAt(shape, 0);
    return shape;
  }

  protected override showDefault(name: keyof DiagramObjectState, isOn: boolean): void {
    if (name === 'hovered') this.processDefaultHoverEffect(isOn);
    else if (name === 'selected') this.processDefaultSelectionEffect(isOn);
    else this.processDefaultFocusEffect(isOn);
  }

  processDefaultHoverEffect(isOn: boolean): void {
    if (isOn) this.getSelectionShape()?.showHoverEffect();
    else this.getSelectionShape()?.hideHoverEffect();
  }

  processDefaultSelectionEffect(isOn: boolean): void {
    this.getSelectionShape()?.setSelected(isOn);
  }

  processDefaultFocusEffect(isOn: boolean): void {
    this.#ring?.hide();
    this.#ring = null;
    if (!isOn) return;
    const { x, y, w, h } = this.#getBox();
    // Four pixels out on each side: a box of (0, 0, 100, 40) gets a ring of (-4, -4, 108, 48).
    this.#ring = new DiagramFocusRing(this.context, this, new Rectangle(x - 4, y - 4, w + 8, h + 8));
    this.#ring.show();
  }

  /** Dims the frame of an open container, but not what is in it. */
  highlight(_isDimmed: boolean, alpha: number): void {
    const parts = this.#container ? [this.#container, this.#button, this.label?.text] : [this];
    for (const part of parts) part?.setAlpha(alpha);
  }

  /** The keyboard has come to the controls in the node, or has left them. */
  followControls(): void {
    this.showContent('focusRenderer');
  }

  rerenderOnZoom(): void {
    const previous = this.getFullState(this.getState());
    // The state is the current one except for the zoom, which is that of the last drawing. It may
    // be replaced only after the renderer has seen it.
    this.showContent('zoomRenderer', { ...previous, zoom: this.#zoom } as DiagramNodeState);
    this.#zoom = previous.zoom;
  }

  protected override getFullState(state: DiagramObjectState): DiagramNodeState {
    const inActionableMode = this.diagram.isAtControlsOf(this);
    return { ...state, zoom: this.diagram.getZoom(), expanded: this.disclosed, inActionableMode };
  }

  protected override makeContentContext(
    state: DiagramObjectState,
    previousState: DiagramObjectState,
  ): DiagramContentContext {
    const context = super.makeContentContext(state, previousState);
    // Outside a custom element this is false or undefined, and spreading it adds nothing. The
    // callbacks read the state when they are called, not when the context is made.
    const defaults = this.context.isCustomElement?.() && {
      renderDefaultHover: () => this.processDefaultHoverEffect(this.getState().hovered),
      renderDefaultSelection: () => this.processDefaultSelectionEffect(this.getState().selected),
      renderDefaultFocus: () => this.processDefaultFocusEffect(this.getState().focused),
    };
    return { ...context, ...defaults, content: this.childPane?.getElem() ?? null };
  }

  // What there is to say

  protected override describe(): DiagramDataContext {
    const { label, _itemData: itemData } = this.data;
    const isProvided = this.diagram.isDataProviderMode();
    return {
      id: this.getId(),
      type: 'node',
      label,
      data: isProvided && !this.source._noTemplate ? this.data : itemData,
      itemData: isProvided ? itemData : null,
    };
  }

  protected override hasControls(): boolean {
    // Controls in the nodes inside belong to those nodes, so a container with none of its own
    // answers no.
    return this.findControls().some((control) => !this.childPane?.getElem().contains(control));
  }

  protected override isGroup(): boolean {
    return this.disclosed || super.isGroup();
  }

  protected override getStateTexts(): string[] {
    const { stateExpanded, stateCollapsed } = this.diagram.getOptions().translations ?? {};
    return this.isContainer() ? [this.disclosed ? stateExpanded : stateCollapsed] : [];
  }

  // The keyboard

  getNextNavigable(event: LumoKeyboardEvent | LumoMouseEvent): LumoKeyboardNavigable | null {
    // Tells a key from the mouse by its keyCode; a mouse event leads to this node itself.
    return 'keyCode' in event ? findNextFromNode(this.diagram, this, event) : this;
  }

  getKeyboardBoundingBox(target?: Displayable | null): Rectangle {
    return this.ConvertCoordSpaceRect(this.#getBox(), target ?? this.context.getStage());
  }

  // Dragging

  getDragTransferable(): unknown[] {
    return this.diagram.getDragged(this).map((object) => object.getId());
  }

  getDragFeedback(): readonly Displayable[] | null {
    return this.diagram.getDragFeedback(this);
  }

  #markDraggable(): void {
    if (!this.diagram.areNodesDraggable()) return;
    // Goes to the outermost part drawn here, and to the whole node when the application has drawn
    // it.
    (this.#container ?? this.#background ?? this.#icon ?? this).addClassName('zq-draggable');
  }

  protected override makeDropEffect(styleClass: string): Shape {
    const { x, y, w, h } = this.#getBox();
    // An icon without a ground lends its own outline to the effect. Other nodes get a rectangle
    // over their box, with the corners of the container or background if there is one.
    const isSymbol = !this.#background && this.#icon instanceof SimpleMarker;
    const shape = isSymbol ? this.#icon!.copyShape() : new Rect(this.context, x, y, w, h);
    const cornerOwner = this.#container ?? this.#background;
    if (shape instanceof Rect && cornerOwner) shape.setRx(cornerOwner.getRx()).setRy(cornerOwner.getRy());
    shape.setInvisibleFill();
    shape.setClassName(styleClass);
    return shape;
  }
}
