import { Overview, type OverviewEvent } from 'zqs/zqlumo-overview';
import {
  Agent,
  Animator,
  AnimFadeIn,
  AnimFadeOut,
  ClipPath,
  Container,
  CSSStyle,
  CustomAnimation,
  Matrix,
  type Playable,
  Point,
  Rect,
  Rectangle,
  SimpleMarker,
} from 'zqs/zqlumo-toolkit';
import type { Diagram } from '../diagram';
import type { LumoDiagramNode } from '../nodes/diagram-node';
import { getPanLimits, type PanLimits } from './pan-limits';

/** A small map of the diagram, with a window over the part that people see. They drag that to see another one. */
export class LumoDiagramOverview extends Overview {
  /** Holds a shape for each node. Its transform leads from the space of the layout to the map. */
  #content: Container | null = null;
  /** What the last change has taken the place of, until that is over. */
  #former: { content: Container; range: number[] } | null = null;
  /** What the window is over: x1, x2, y1 and y2 on the map. */
  #range: number[] = [];
  /** Whether the window moves the diagram now, and not the other way round. */
  #isLeading = false;

  constructor(private readonly diagram: Diagram) {
    super(diagram.getCtx(), (event) => this.#followWindow(event as OverviewEvent), diagram);
  }

  /** @param width at most, as is the height */
  draw(width: number, height: number): void {
    const { overview, viewport } = this.diagram.getOptions().styleDefaults._overviewStyles;
    const { borderColor } = viewport;
    const style = {
      overviewBackgroundColor: overview.backgroundColor,
      windowBackgroundColor: viewport.backgroundColor,
      windowBorderTopColor: borderColor,
      windowBorderRightColor: borderColor,
      windowBorderBottomColor: borderColor,
      windowBorderLeftColor: borderColor,
      timeAxisBarColor: 'transparent',
    };
    const range = { xMin: 0, xMax: width, yMin: 0, yMax: height, x1: 0, x2: width, y1: 0, y2: height };
    this.render({ ...range, style, animationOnClick: 'off', featuresOff: 'zoom' }, width, height);
    this.setMouseEnabled(this.diagram.IsPanningEnabled());
  }

  override renderData(): void {
    this.#addContent(this.getNumChildren());
  }

  /** @param index how many parts of the map lie below it */
  #addContent(index: number): Container {
    this.#content = new Container(this.context);
    this.#content.setMouseEnabled(false);
    this.addChildAt(this.#content, index);
    return this.#content;
  }

  /** Shows the nodes where they are now. What was shown before stays above that until the update has ended. */
  drawNodes(): void {
    this.endUpdate();
    const former = this.#content;
    if (!former) return;
    this.#former = { content: former, range: this.#range };
    const content = this.#addContent(this.getChildIndex(former));
    for (const node of this.diagram.scene?.nodes.values() ?? []) content.addChild(this.#createShape(node));
    this.#fit(content);
    this.UpdateViewport();
    if (this.isDragged()) this.continueDrag();
  }

  /** Animations by which the map changes together with the diagram. */
  animateUpdate(seconds: number): Playable[] {
    const { content, range } = this.#former ?? {};
    if (!content || !this.#content || range?.length !== this.#range.length) return [];
    const slide = new CustomAnimation(this.context, this, seconds);
    const end = this.#range;
    this.#setRange(range);
    const setRange = (values: readonly number[]) => this.#setRange(values);
    slide.getAnimator().addProp(Animator.TYPE_NUMBER_ARRAY, this, () => this.#range, setRange, end);
    const appear = new AnimFadeIn(this.context, this.#content, seconds);
    return [slide, appear, new AnimFadeOut(this.context, content, seconds)];
  }

  endUpdate(): void {
    if (!this.#former) return;
    this.#former.content.removeFromParent();
    this.#former.content.destroy();
    this.#former = null;
    this.UpdateViewport();
  }

  /** Brings the window over the part that people see. */
  UpdateViewport(): void {
    const canvas = this.diagram.getPanZoomCanvas();
    if (this.#isLeading || !canvas || !this.#content) return;
    const { x, y, w, h } = canvas.getViewport();
    const [start, end] = [this.#toMap(x, y), this.#toMap(x + w, y + h)];
    this.#limitWindow();
    this.#setRange([start.x, end.x, start.y, end.y]);
  }

  #setRange(range: readonly number[]): void {
    this.#range = [...range];
    const [x1, x2, y1, y2] = range;
    this.setViewportRange(x1, x2, y1, y2);
  }

  #createShape(node: LumoDiagramNode): SimpleMarker {
    const { icon, overview } = node.getData();
    const look = { ...this.diagram.getOptions().styleDefaults._overviewStyles.node, ...overview?.icon };
    const { x, y, w, h } = node.getKeyboardBoundingBox(this.diagram.getContentPane());
    const isBox = node.isDisclosed() || (look.shape === 'inherit' && !node.GetIcon());
    const type = isBox ? 'rectangle' : look.shape === 'inherit' ? icon.shape : look.shape;
    const shape = new SimpleMarker(this.context, type, x + w / 2, y + h / 2, w, h, '0');
    if (icon.color) shape.setSolidFill(icon.color);
    const kind = node.isDisclosed() ? 'container-node' : 'node';
    shape.setClassName(`zq-diagram-overview-${kind} ${look.svgClassName ?? ''}`.trim());
    if (look.svgStyle) shape.setStyle(look.svgStyle);
    return shape;
  }

  /** Has all that people can see, or all nodes, fill the map. */
  #fit(content: Container): void {
    const { overview, styleDefaults } = this.diagram.getOptions();
    const padding = 2 * CSSStyle.toNumber(styleDefaults._overviewStyles.overviewContent.padding);
    const { x, y, w, h } = overview.fitArea === 'canvas' ? this.#getReach() : this.diagram.view.bounds;
    const scale = Math.min((this.Width - padding) / w, (this.Height - padding) / h);
    if (!Number.isFinite(scale) || scale <= 0) return;
    const [left, top] = [(this.Width - w * scale) / 2, (this.Height - h * scale) / 2];
    content.setMatrix(new Matrix(scale, 0, 0, scale, left - x * scale, top - y * scale));
  }

  #getLimits(zoom: number): PanLimits | null {
    const canvas = this.diagram.getPanZoomCanvas();
    const { panning } = this.diagram.getOptions();
    return canvas && getPanLimits(panning, canvas, this.diagram.view.bounds, zoom);
  }

  /** What can come into view at a zoom, in the space of the layout. */
  #getReach(zoom = this.diagram.getPanZoomCanvas()?.getMinZoom() || 1): Rectangle {
    const { minX, maxX, minY, maxY } = this.#getLimits(zoom) ?? { minX: 0, maxX: 0, minY: 0, maxY: 0 };
    const { width = 0, height = 0 } = this.diagram.getPanZoomCanvas()?.getSize() ?? {};
    return new Rectangle(
      -maxX / zoom,
      -maxY / zoom,
      (width - minX + maxX) / zoom,
      (height - minY + maxY) / zoom,
    );
  }

  #limitWindow(): void {
    const { x, y, w, h } = this.#getReach(this.diagram.getZoom());
    const [start, end] = [this.#toMap(x, y), this.#toMap(x + w, y + h)];
    this._viewportConstraints = { xMin: start.x, xMax: end.x, yMin: start.y, yMax: end.y };
  }

  #toMap(x: number, y: number): Point {
    return this.#content?.getMatrix().transformPoint(new Point(x, y)) ?? new Point();
  }

  #followWindow({ subtype, newX1, newY1 }: OverviewEvent): void {
    const canvas = this.diagram.getPanZoomCanvas();
    if (!canvas || !this.#content) return;
    if (subtype === 'scrollEnd') {
      canvas.writebackPan();
      return;
    }
    if (newX1 == null || newY1 == null) return;
    const { x, y } = this.#content.getMatrix().invert().transformPoint(new Point(newX1, newY1));
    const zoom = canvas.getZoom();
    this.#isLeading = true;
    canvas.panTo(-x * zoom, -y * zoom, null, null, true);
    this.#isLeading = false;
  }
}

/** The place of the small map in the diagram, with its edges. */
export class OverviewPane extends Container {
  readonly #overview: LumoDiagramOverview;

  private constructor(
    private readonly diagram: Diagram,
    box: Rectangle,
    private readonly look: string,
  ) {
    super(diagram.getCtx());
    const { x, y, w, h } = box;
    this.#overview = new LumoDiagramOverview(diagram);
    this.addChild(this.#overview);
    this.#overview.draw(w, h);
    const edges = new ClipPath();
    edges.addRect(0, 0, w, h);
    this.#overview.setClipPath(edges);
    const boundary = new Rect(this.context, 0, 0, w, h);
    boundary.setClassName('zq-diagram-overview-boundary');
    boundary.setMouseEnabled(false);
    this.addChild(boundary);
    this.setTranslate(x, y);
    this.setVisible(false);
  }

  /**
   * Brings the map up to date with the diagram. The same one stays as long as it has its place and its look, so that
   * whoever drags its window goes on with that.
   */
  static update(diagram: Diagram, current: OverviewPane | null): OverviewPane | null {
    const { overview, styleDefaults } = diagram.getOptions();
    const isShown = overview.rendered === 'on' && (diagram.scene?.nodes.size ?? 0) > 0;
    const box = getPlace(diagram);
    const look = JSON.stringify([box, styleDefaults._overviewStyles, diagram.IsPanningEnabled()]);
    let pane = current;
    if (current && (!isShown || current.look !== look)) {
      current.removeFromParent();
      current.destroy();
      pane = null;
    }
    if (!isShown) return null;
    pane ??= new OverviewPane(diagram, box, look);
    diagram.addChild(pane);
    pane.#overview.drawNodes();
    pane.followView();
    return pane;
  }

  animateUpdate(seconds: number): Playable[] {
    return this.#overview.animateUpdate(seconds);
  }

  endUpdate(): void {
    this.#overview.endUpdate();
  }

  followView(): void {
    this.#overview.UpdateViewport();
    if (!this.#overview.isDragged()) this.#show(!this.diagram.view.isAllInView());
  }

  /** A map that isn't there must not have the keyboard. */
  #show(isShown: boolean): void {
    if (isShown === this.getVisible()) return;
    const [manager, part] = [this.diagram.getEventManager(), this.#overview.EventManager];
    this.setVisible(isShown);
    if (isShown && part) manager?.addComponentKeyboardHandlerAt(part, 1);
    else manager?.removeComponentKeyboardHandler(part);
  }

  override _release(): void {
    this.#show(false);
    super._release();
  }
}

function getPlace(diagram: Diagram): Rectangle {
  const { overview, styleDefaults } = diagram.getOptions();
  const [width, height] = [diagram.getWidth(), diagram.getHeight()];
  const [w, h] = [Math.min(width, overview.width), Math.min(height, overview.height)];
  const padding = CSSStyle.toNumber(styleDefaults._overviewStyles.overview.padding);
  const isRtl = Agent.isRightToLeft(diagram.getCtx());
  const isRight = overview.halign === 'right' || overview.halign === (isRtl ? 'start' : 'end');
  const x = overview.halign === 'center' ? (width - w) / 2 : isRight ? width - w - padding : padding;
  const isBottom = overview.valign === 'bottom';
  const y = overview.valign === 'middle' ? (height - h) / 2 : isBottom ? height - h - padding : padding;
  return new Rectangle(x, y, w, h);
}
