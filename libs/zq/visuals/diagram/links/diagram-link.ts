/*
 * Draws one link of a diagram and answers what layout, keyboard and application ask about it. A
 * layout record comes in through place, which shifts the link into its container's space and hands
 * the route to setPoints. From there the route goes either to content that the application draws
 * or to a visible path, a wider path for the pointer, and marks at the ends. The stored points are
 * the shared state: the label's place, bounds, feedback and drop effect are all worked out from
 * them. The visible path has to exist before marks or feedback can be made, as both depend on it.
 */
import {
  ArrayUtils,
  CSSStyle,
  type DashProps,
  type Displayable,
  LumoKeyboardEvent as Keys,
  type LogicalObject,
  type LumoKeyboardEvent,
  type LumoKeyboardNavigable,
  type LumoMouseEvent,
  Path,
  PathUtils,
  Point,
  PolygonUtils,
  Rectangle,
  ResourceUtils,
  type Shape,
  Stroke,
} from 'zqs/zqlumo-toolkit';
import type { Diagram } from '../diagram';
import { DiagramObject } from '../diagram-object';
import type {
  DiagramContentContext,
  DiagramContentOptions,
  DiagramDataContext,
  DiagramLinkDefaults,
  DiagramLinkRecord,
  DiagramObjectRecord,
  DiagramObjectState,
} from '../diagram-options';
import { findNextFromLink } from '../interaction/navigation';
import type { LaidOutLink, LinkPoints, LumoDiagramLayoutContextLink } from '../layout/layout-records';
import { DiagramLabel } from '../nodes/diagram-label';
import type { LumoDiagramNode } from '../nodes/diagram-node';
import { END, LumoDiagramLinkConnectorUtils, START } from './connectors';
import { LumoDiagramLinkUtils } from './dashes';
import { LumoDiagramLinkUnderlay } from './link-underlay';
import { getStraightLine } from './straight-line';

/** In the application's drawing of a link, what has this class gets the path. */
const PATH_CLASS = 'zq-diagram-link-path';

/** Pixels by which a link is wider under the pointer. */
const FEEDBACK_WIDTH = 6;

/** A link between two nodes, or one that stands for those between nodes inside closed containers. */
export class LumoDiagramLink
  extends DiagramObject<DiagramLinkRecord & DiagramLinkDefaults, DiagramLinkRecord>
  implements LaidOutLink, LogicalObject
{
  /**
   * Either flat coordinates or path commands mixed with their numbers, so whoever wants
   * coordinates filters by type first. Empty until the link is placed, and also for a link without
   * two drawn ends.
   */
  #points: LinkPoints = [];
  /**
   * Doubles as the sign that the default drawing exists: marks and feedback are skipped while it
   * is null, and setPoints leaves it alone when the application draws the link.
   */
  #shape: Path | null = null;
  /** Takes the pointer beside the link. */
  #hitArea: Path | null = null;
  /** Shows what the user does with the link. */
  #underlay: LumoDiagramLinkUnderlay | null = null;
  /** Its color, and the pixels by which it is wider than the link. */
  #feedback: { color: string; widthOffset: number } | null = null;
  /**
   * Both marks are children of the visible path, are kept when the route changes and only get a
   * new transform.
   */
  #startConnector: Shape | null = null;
  #endConnector: Shape | null = null;

  /** @param groupId of the container that holds both ends, if any */
  constructor(
    diagram: Diagram,
    data: DiagramLinkRecord & DiagramLinkDefaults,
    source: DiagramLinkRecord,
    private readonly groupId: unknown,
    private readonly promoted: boolean,
  ) {
    super(diagram, data, source, 'linkContent');
  }

  getStartId(): unknown {
    return this.data.startNode;
  }

  getEndId(): unknown {
    return this.data.endNode;
  }

  getStartNode(): LumoDiagramNode | null {
    return this.diagram.getNodeById(this.data.startNode) ?? null;
  }

  getEndNode(): LumoDiagramNode | null {
    return this.diagram.getNodeById(this.data.endNode) ?? null;
  }

  /** Of the container that holds both ends. */
  getGroupId(): unknown {
    return this.groupId ?? null;
  }

  isPromoted(): boolean {
    return this.promoted;
  }

  getCategories(): readonly string[] {
    return this.data.categories ?? [];
  }

  getLayoutData(): unknown {
    // A promoted link answers with a list, one entry for each link that it stands for, and a plain
    // link with its single item.
    const { _links: links, _itemData } = this.data;
    if (!this.promoted) return _itemData;
    return this.diagram.isDataProviderMode() ? links?.map((link) => link._itemData) : links;
  }

  // Looks

  getLinkColor(): string {
    // A stroke color from the style comes before the color in the data, and the filled arrows take
    // theirs from here too.
    return this.#getStyleRecord().stroke?.toString() ?? this.data.color;
  }

  getLinkWidth(): number {
    return this.data.width;
  }

  /** With what a style of its own says. */
  GetAppliedLinkWidth(): number {
    const { strokeWidth } = this.#getStyleRecord();
    // A stroke width that is missing or comes out as 0 falls back to the width in the data.
    return CSSStyle.toNumber(strokeWidth) || this.data.width;
  }

  getLinkStyle(): DiagramLinkRecord['style'] {
    if (this.diagram.isDataProviderMode()) return this.data.svgStyle ?? {};
    return this.data.style ?? 'solid';
  }

  getStartConnectorType(): string | null | undefined {
    return this.data.startConnectorType;
  }

  getEndConnectorType(): string | null | undefined {
    return this.data.endConnectorType;
  }

  getStartConnectorOffset(): number {
    return this.#getConnectorOffset(this.getStartConnectorType());
  }

  getEndConnectorOffset(): number {
    return this.#getConnectorOffset(this.getEndConnectorType());
  }

  #getConnectorOffset(type?: string | null): number {
    // The width goes in twice because marks are outlined with the link's own stroke width. At
    // width 3 an arrow reaches 5 * (1 + 2 * 0.5) = 10 pixels and a circle 2 * 5 + 1.5 = 11.5,
    // which the straight line then leaves free.
    const width = this.GetAppliedLinkWidth();
    return LumoDiagramLinkConnectorUtils.getStandardConnectorOffset(type, width, width);
  }

  #getStyleRecord(): { [name: string]: string | number | undefined } {
    const { style, svgStyle, _style } = this.data;
    const own = this.diagram.isDataProviderMode() ? svgStyle : style;
    // The link's own entries come last and win one by one over those in _style. Outside data
    // provider mode the style may be a word such as "dash"; the type check then spreads false,
    // which adds nothing.
    return { ..._style, ...(typeof own === 'object' && own) };
  }

  /** The dashes of the link, or of what is drawn under it. */
  #getDashes(isUnderlay = false): DashProps | null {
    const { style } = this.data;
    // Stays null for "solid" and for a style object, which lets the custom dashes below have their
    // turn.
    const named = this.diagram.isDataProviderMode()
      ? null
      : LumoDiagramLinkUtils.GetStrokeDash(style, isUnderlay);
    const custom = this.#getStyleRecord().strokeDasharray?.toString();
    const own = LumoDiagramLinkUtils.processStrokeDashArray(custom);
    // Custom dashes have to be made even in number first, since the underlay lengthens dashes and
    // shortens gaps by their position. A single "5" becomes "5,5" and, under the link, "7, 3".
    const dashArray = named ?? (isUnderlay ? LumoDiagramLinkUtils.getCustomUnderlay(own) : own);
    return dashArray ? { dashArray } : null;
  }

  // Drawing

  override draw(): void {
    // Only the label can be made here. The paths wait for setPoints, as there is no route before
    // the layout has run.
    this.label = DiagramLabel.create(this, this.data.label, this.data.labelStyle);
  }

  protected override clearDrawing(): void {
    // The marks aren't listed because they hang on the visible path and leave with it.
    this.removeParts([this.#shape, this.#hitArea, this.#underlay, this.label?.text]);
    // With the shape gone, the next setPoints draws again even if the points are the same as
    // before.
    this.#shape = this.#hitArea = this.#underlay = this.#feedback = null;
    this.#startConnector = this.#endConnector = this.label = null;
    this.forgetMarks();
  }

  getPoints(): LinkPoints {
    return this.#points;
  }

  /** @param points x0, y0, x1, y1 and so on, or path commands, in the coordinates of the link */
  setPoints(points: LinkPoints): void {
    // Most links stay as they are when a few rows change.
    if (this.#shape && ArrayUtils.equals(points, this.#points)) return;
    // Has to come before any drawing, since the commands, the ends and the context for the
    // application's content are all read from this field.
    this.#points = points;
    const commands = this.#getCommands();
    // The application's renderer is run again with the new points, and none of the default shapes
    // are made or changed.
    if (this.content) {
      this.showContent('renderer');
      return;
    }
    this.#drawPath(commands);
    const ends = this.#getEnds();
    // Comes after the path is drawn, because a mark copies its stroke from there. A type without a
    // mark gives null and is simply tried again with the next route.
    this.#startConnector ??= this.CreateConnector(this.getStartConnectorType());
    this.#endConnector ??= this.CreateConnector(this.getEndConnectorType());
    if (this.#startConnector) {
      LumoDiagramLinkConnectorUtils.TransformConnector(this.#startConnector, ends, START);
    }
    if (this.#endConnector) LumoDiagramLinkConnectorUtils.TransformConnector(this.#endConnector, ends, END);
    // The feedback copies the route, so it would stay behind at the old place without this.
    this.#drawUnderlay();
  }

  #getCommands(): (number | string)[] {
    const points = this.#points;
    // Gives out a new array in both cases, so the stored points aren't shared with the shapes. The
    // points 0, 0, 10, 5 become M 0 0 L 10 5.
    return LumoDiagramLinkUtils.IsPath(points)
      ? [...points]
      : LumoDiagramLinkUtils.ConvertToPath(points as readonly number[]);
  }

  #drawPath(commands: (number | string)[]): void {
    // Later routes only exchange the commands, which keeps strokes, styles and marks. Both paths
    // must change together, or the pointer would find the link where it no longer is.
    if (this.#shape && this.#hitArea) {
      this.#shape.setCmds(commands);
      this.#hitArea.setCmds(commands);
      return;
    }
    this.#hitArea = new Path(this.context, commands);
    this.#hitArea.setStroke(this.#createHitStroke('transparent'));
    this.#shape = new Path(this.context, commands);
    this.#shape.setStroke(
      new Stroke(this.getLinkColor(), 1, this.GetAppliedLinkWidth(), false, this.#getDashes()),
    );
    this.#shape.setStyle(this.#getStyleRecord());
    this.#shape.setClassName(this.data.svgClassName);
    this.addChildAt(this.#hitArea, 0);
    this.addChildAt(this.#shape, 1);
  }

  /** As wide as what takes the pointer. */
  #createHitStroke(color: string): Stroke {
    const offset = CSSStyle.toNumber(this.data._hitDetectionOffset);
    return new Stroke(color, 1, this.GetAppliedLinkWidth() + offset, true);
  }

  /** The first two and the last two numbers, between which the path may be anything. */
  #getEnds(): number[] {
    const numbers = this.#points.filter((point) => typeof point === 'number');
    return numbers.length < 4 ? numbers : [...numbers.slice(0, 4), ...numbers.slice(-4)];
  }

  CreateConnector(type?: string | null): Shape | null {
    const stroke = this.#shape?.getStroke();
    if (!type || !stroke) return null;
    // Leaves out the dashes of the link, so that the outline of a mark is unbroken.
    const plain = new Stroke(stroke.getColor(), stroke.getAlpha(), stroke.getWidth());
    const connector = LumoDiagramLinkConnectorUtils.CreateConnectorShape(this.context, type, plain, this);
    if (connector) this.#shape?.addChild(connector);
    return connector;
  }

  // The layout

  place(record: LumoDiagramLayoutContextLink): void {
    const { LayoutContext: context } = record;
    const points = record.getPoints();
    const space = context.getInnerOffset(points ? record.getCoordinateSpace() : null);
    const pane = context.getInnerOffset(this.groupId);
    // The points count from one origin and the link sits in the pane of its container, so the
    // difference is made up here. With the points' space at 100, 40 and the pane at 80, 30, the
    // link moves by 20, 10.
    this.setTranslate(space.x - pane.x, space.y - pane.y);
    // Without a route from the layout the line is computed in top-level space, which is why the
    // offset above is then asked for null. The label comes afterwards, as its default place is
    // derived from the points set here.
    this.setPoints(points ?? getStraightLine(context, record));
    if (record.getLabelPosition()) this.label?.place(record._getLabelPlace(), new Point());
    else this.label?.place({ position: this.#getMiddle(), halign: 'center', valign: 'middle' }, new Point());
  }

  #getMiddle(): Point {
    const { x, y, w, h } = this.#getBox();
    return new Point(x + w / 2, y + h / 2);
  }

  /** Around all points, which may reach beyond a curve. */
  #getBox(): Rectangle {
    const numbers = this.#points.filter((point) => typeof point === 'number');
    // A link without points gets an empty rectangle instead of a computation over nothing.
    return numbers.length < 2 ? new Rectangle() : PolygonUtils.getDimensions(numbers);
  }

  /** All that is drawn of the link, in the space of the top level. */
  getExtent(): Rectangle {
    return this.ConvertCoordSpaceRect(this.#getBox(), this.diagram.getContentPane());
  }

  getLinkStart(): Point | null {
    const [x, y] = this.#getEnds();
    // Without any points the destructuring leaves y undefined, and the caller gets null.
    return y === undefined ? null : new Point(x, y);
  }

  getLinkEnd(): Point | null {
    const [x, y] = this.#getEnds().slice(-2);
    return y === undefined ? null : new Point(x, y);
  }

  // States

  protected override showDefault(_name: keyof DiagramObjectState): void {
    // Goes by the whole state and not by the one that has just changed. Selection decides the
    // color even under the pointer: selected alone adds 6 pixels, selected and hovered or focused
    // 8, and hovered or focused alone 6 in the hover color.
    const { hovered, selected, focused } = this.getState();
    const { hoverColor, selectionColor } = this.data;
    const isTouched = hovered || focused;
    if (selected) {
      this.#feedback = { color: selectionColor, widthOffset: FEEDBACK_WIDTH + (isTouched ? 2 : 0) };
    } else {
      this.#feedback = isTouched ? { color: hoverColor, widthOffset: FEEDBACK_WIDTH } : null;
    }
    this.#drawUnderlay();
  }

  /** Made anew for each place and zoom. Its dashes grow with those of the link, but not what is seen beside that. */
  #drawUnderlay(): void {
    this.#underlay?.removeFromParent();
    this.#underlay?.destroy();
    this.#underlay = null;
    if (!this.#feedback || !this.#shape) return;
    const { color, widthOffset } = this.#feedback;
    // Only the extra width is divided by the zoom. At zoom 2 a link of width 2 gets 2 + 6 / 2 = 5,
    // and the 3 beyond the link appear as 6 pixels on the screen.
    const width = this.GetAppliedLinkWidth() + widthOffset / this.diagram.getZoom();
    const stroke = new Stroke(color, 1, width, false, this.#getDashes(true));
    this.#underlay = new LumoDiagramLinkUnderlay(this.context, this.#getCommands(), stroke);
    const [start, end] = [this.getStartConnectorType(), this.getEndConnectorType()];
    if (start) this.#underlay.addUnderlayStart(this.#getEnds(), start, this);
    if (end) this.#underlay.addUnderlayEnd(this.#getEnds(), end, this);
    // Index 0 puts it before the pointer's path and the visible one, so that it lies beneath them.
    this.addChildAt(this.#underlay, 0);
  }

  rerenderOnZoom(): void {
    // Nothing else here is computed from the zoom, so a link without feedback has nothing to redo.
    if (this.#feedback) this.#drawUnderlay();
  }

  highlight(_isDimmed: boolean, alpha: number): void {
    this.setAlpha(alpha);
  }

  protected override makeContentContext(
    state: DiagramObjectState,
    previousState: DiagramObjectState,
  ): DiagramContentContext {
    return {
      ...super.makeContentContext(state, previousState),
      points: this.#points,
    } as DiagramContentContext;
  }

  protected override showContent(
    type: keyof DiagramContentOptions,
    previousState?: DiagramObjectState,
  ): void {
    super.showContent(type, previousState);
    // Has to follow the call above, which brings in the content whose path is to be filled.
    this._fixLinkPath();
  }

  /** The diagram has no marks of its own for what the application draws, which is asked for each state instead. */
  override _getCustomRenderer(type: keyof DiagramContentOptions): DiagramContentOptions['renderer'] {
    return super._getCustomRenderer(type) ?? super._getCustomRenderer('renderer');
  }

  _fixLinkPath(): void {
    // Fills just the first element with the class, and does nothing if there is no content or no
    // such element.
    const path = this.content?.getElem().querySelector(`.${PATH_CLASS}`);
    path?.setAttribute('d', PathUtils.getPathString(this.#getCommands()));
  }

  // What there is to say

  protected override describe(): DiagramDataContext {
    const { label, _itemData, _links: links = [] } = this.data;
    const isProvided = this.diagram.isDataProviderMode();
    const type = this.promoted ? 'promotedLink' : 'link';
    const itemData = this.promoted ? links.map((link) => link._itemData) : _itemData;
    const id = this.getId();
    if (!isProvided) return { id, type, label, data: this.promoted ? links : _itemData, itemData: null };
    // The first link speaks for all: if it is marked with _noTemplate, a promoted link passes the
    // bare items as its data, otherwise the link records.
    const isPlain = links[0]?._noTemplate;
    return { id, type, label, data: this.promoted ? (isPlain ? itemData : links) : this.data, itemData };
  }

  override getShortDesc(): DiagramObjectRecord['shortDesc'] {
    if (!this.promoted) return this.data.shortDesc;
    const { promotedLink, promotedLinks } = this.diagram.getOptions().translations ?? {};
    // The number of links stood for picks the singular or plural text and is also filled into it.
    const count = this.data._links?.length ?? 0;
    return ResourceUtils.format(count === 1 ? promotedLink : promotedLinks, [count]);
  }

  protected override getStateTexts(): string[] {
    const { promotedLinkAriaDesc } = this.diagram.getOptions().translations ?? {};
    return this.promoted ? [promotedLinkAriaDesc] : [];
  }

  // The keyboard

  getNextNavigable(event: LumoKeyboardEvent | LumoMouseEvent): LumoKeyboardNavigable | null {
    // A mouse event has no key code and stays with this link.
    return 'keyCode' in event ? findNextFromLink(this.diagram, this, event) : this;
  }

  /** Whether an arrow key leads to the start of the link. */
  _movingToStart(keyCode: number): boolean {
    const [start, end] = [this.getLinkStart(), this.getLinkEnd()];
    const leadsRight = (start?.x ?? 0) < (end?.x ?? 0);
    // Any key but the one pointing to the end counts as leading to the start. From x 0 to x 100,
    // the right arrow gives false and the left one true. With equal x, as in a vertical link, the
    // left arrow is the one that leads to the end.
    return keyCode !== (leadsRight ? Keys.RIGHT_ARROW : Keys.LEFT_ARROW);
  }

  getKeyboardBoundingBox(target?: Displayable | null): Rectangle {
    return this.ConvertCoordSpaceRect(this.#getBox(), target ?? this.context.getStage());
  }

  /** On the line, not at the middle of the box around it. */
  getKeyboardTooltipLocation(): Point {
    return this.localToStage(this.#getMiddle());
  }

  // Dropping

  protected override makeDropEffect(styleClass: string): Shape {
    const line = new Path(this.context, this.#getCommands());
    // Takes the same width as the area for the pointer, so the effect covers what can be hit.
    line.setStroke(this.#createHitStroke('#000000'));
    line.setClassName(`zq-diagram-link-drop ${styleClass}`);
    return line;
  }
}
