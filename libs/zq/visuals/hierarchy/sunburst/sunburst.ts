import {
  Circle,
  ClipPath,
  type ComponentCallback,
  Container,
  type Context,
  type Displayable,
  EventFactory,
  Matrix,
  type Playable,
  Rectangle,
} from 'zqs/zqlumo-toolkit';
import { NodeContents } from '../tree/node-contents';
import { NodeMoves } from '../tree/tree-animation';
import { LumoTreeEventManager } from '../tree/tree-events';
import { LumoTreeNode } from '../tree/tree-node';
import { LumoTreeView } from '../tree/tree-view';
import { getAllNodes } from '../tree/tree-walks';
import { LumoSunburstDefaults } from './sunburst-defaults';
import { layoutRings, normalizeAngle } from './sunburst-layout';
import { LumoSunburstNode } from './sunburst-node';
import type { SunburstNodeOptions, SunburstOptions } from './sunburst-options';
import { followRotation } from './sunburst-rotation';

/** Pixels around the rings: more for larger ones, and at least some. */
const BUFFER_SPACE = 3 / 400;
const MIN_BUFFER_SPACE = 2;
/** How far beyond the rings they can be taken to turn them, in pixels. */
const ROTATION_SHAPE_RADIUS = 60;

/** Degrees against the clock as radians in its direction, and back. */
function toRadians(degrees: number): number {
  return normalizeAngle(((360 - degrees) * Math.PI) / 180);
}

function toDegrees(radians: number): number {
  return 360 - Math.round((radians * 180) / Math.PI);
}

/** Draws the levels as rings around a root, which people turn, open and close. */
export class Sunburst extends LumoTreeView<LumoSunburstNode, SunburstOptions> {
  /** In radians, in the direction of the clock. */
  #startAngle = 0;
  /** How far the rings have been turned since they were drawn. */
  #turn = 0;
  #isTurning = false;
  #rings: Container | null = null;
  #handle: Circle | null = null;
  #nodeCount = 0;
  readonly #contents = new NodeContents(this.context);
  readonly #listening = new AbortController();

  constructor(context: Context, callback?: ComponentCallback | null, callbackObj?: unknown) {
    super(context, callback, callbackObj);
    this.Defaults = new LumoSunburstDefaults(context);
    followRotation(context.getContainer(), this, this.#listening.signal);
  }

  override SetOptions(options?: Partial<SunburstOptions> | null): void {
    super.SetOptions(options);
    // New data must not turn the rings back under the hand.
    if (!this.#isTurning) this.#startAngle = toRadians(this.Options.startAngle);
  }

  override OnAnimationEnd(): void {
    this.#contents.show();
    super.OnAnimationEnd();
  }

  __getNodeCount(): number {
    return this.#nodeCount;
  }

  /** Shows what the application has for the root. False if that is nothing. */
  drawContent(node: LumoSunburstNode): boolean {
    const renderer = node === this.getRootNode() && this.Options.rootNodeContent?.renderer;
    if (!renderer) return false;
    // The largest square in the circle.
    const half = node.getWedge().outerRadius / Math.SQRT2;
    const { x, y } = this.#getCenter();
    return this.#contents.add(renderer, node, new Rectangle(x - half, y - half, 2 * half, 2 * half));
  }

  override _release(): void {
    this.#listening.abort();
    this.#contents.release();
    super._release();
  }

  protected override CreateNode(record: SunburstNodeOptions, index: number): LumoSunburstNode {
    return new LumoSunburstNode(this, record, index);
  }

  protected override CreateEventManager(): LumoTreeEventManager<Sunburst> {
    return new LumoTreeEventManager(this);
  }

  protected override MakeTree(): LumoSunburstNode | null {
    this.#contents.hide();
    // Where they are seen is where they move from.
    for (const node of this.getObjects()) node.turn(this.#turn);
    this.#turn = 0;
    return super.MakeTree();
  }

  protected override CreateStage(space: Rectangle): Container {
    const { x, y } = space.getCenter();
    this.#rings = new Container(this.context);
    this.#rings.setTranslate(x, y);
    this.#handle = new Circle(this.context, 0, 0, getTotalRadius(space) + ROTATION_SHAPE_RADIUS);
    this.#handle.setInvisibleFill();
    this.#handle.setClassName('zq-sunburst-handle');
    // What stands above and below the rings is not for turning.
    const clipPath = new ClipPath();
    clipPath.addRect(-space.w / 2, -space.h / 2, space.w, space.h);
    this.#handle.setClipPath(clipPath);
    if (this.Options.rotation === 'on') this.#rings.addChild(this.#handle);
    return this.#rings;
  }

  protected override LayoutNodes(root: LumoSunburstNode, space: Rectangle): void {
    this.#nodeCount = getAllNodes(root).length;
    layoutRings(root, getTotalRadius(space), this.#startAngle, this.Options.sorting === 'on');
  }

  protected override GetInitialFocusedItem(): LumoTreeNode | null {
    return this.getObjects()[0] ?? null;
  }

  /** Lets the rings open as a fan. */
  protected override GetDisplayAnimation(type: string, content: Container): Playable | null {
    if (type !== 'auto') return super.GetDisplayAnimation(type, content);
    const moves = new NodeMoves(this.context, this.getSeconds());
    for (const node of this.getObjects()) {
      const [inner, outer, , , ...color] = node.GetAnimParams();
      moves.add(node, [inner, outer, this.#startAngle, 0, ...color]);
    }
    return this.getObjects().length > 0 ? moves : null;
  }

  // Opening and closing

  /** Asks the host to open a node, or to close it. */
  expandCollapseNode(id: unknown): void {
    const node = LumoTreeNode.getNodeById(this.getRootNode(), id);
    if (!node) return;
    const type = node.isDisclosed() ? 'collapse' : 'expand';
    const { expanded } = this.Options;
    const next = type === 'expand' ? expanded?.add([id]) : expanded?.delete([id]);
    this.dispatchEvent(EventFactory.newExpandCollapseEvent(type, id, node.getOptions(), null, next));
  }

  // Turning

  isHandle(displayable: Displayable | null): boolean {
    return displayable !== null && displayable === this.#handle;
  }

  getCenterOnPage(): { x: number; y: number } {
    const { x, y } = this.#getCenter();
    return this.context.stageToPageCoords(x, y);
  }

  #getCenter(): { x: number; y: number } {
    return { x: this.#rings?.getTranslateX() ?? 0, y: this.#rings?.getTranslateY() ?? 0 };
  }

  /** Turns what is drawn, without drawing any of it anew. @param change in radians */
  __rotate(change: number): void {
    this.#isTurning = true;
    this.#turn += change;
    this.#startAngle = normalizeAngle(this.#startAngle + change);
    const { x, y } = this.#getCenter();
    this.#rings?.setMatrix(new Matrix().rotate(this.#turn).translate(x, y));
    this.#report(false);
  }

  /** Lets labels be read again that have come to stand on their heads. */
  __endRotation(): void {
    this.#report(false);
    this.#report(true);
    this.#isTurning = false;
    this.RequestRender();
  }

  #report(isComplete: boolean): void {
    this.dispatchEvent(EventFactory.newSunburstRotationEvent(toDegrees(this.#startAngle), isComplete));
  }
}

function getTotalRadius({ w, h }: Rectangle): number {
  const side = Math.min(w, h);
  return Math.max(Math.floor(side / 2 - Math.max(Math.ceil(side * BUFFER_SPACE), MIN_BUFFER_SPACE)), 0);
}
