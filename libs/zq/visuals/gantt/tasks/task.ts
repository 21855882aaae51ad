/*
 * Keeps the shapes of one task by type and brings them in line with a new geometry on each render.
 * The baseline comes first and then the bar, because the clip of the inner parts, the label and
 * the handles are all measured on the bar. The rings come and go by calls from outside, between
 * renders. Whatever changes the bar's box goes through setMainDimensions, also while it is
 * animated, so that rings, content and clip stay with it.
 */
import { Agent, Container, type Displayable } from 'zqs/zqlumo-toolkit';
import type { Gantt } from '../gantt';
import type { PartLook } from '../gantt-options';
import { isMilestone } from '../layout/row-layout';
import { LumoGanttTaskContent } from './task-content';
import type { PartBox, TaskGeometry } from './task-geometry';
import type { LumoGanttTaskNode } from './task-node';
import { LumoGanttTaskShape, type TaskFill, type TaskShapeType } from './task-shape';

/** The rings around a bar, by what they show. */
const EFFECTS = { selected: 'mainSelection', hover: 'mainHover', focus: 'mainFocus' } as const;

export type TaskEffect = keyof typeof EFFECTS;

/** Parts that lie in the bar and are cut to its outline. */
const INNER_PARTS = ['overtime', 'downtime', 'attribute'] as const;

/** How far the places where people take the end of a bar reach out of it and into it. Fingers need more. */
const HANDLE = { outside: 5, inside: 5, touch: 14 };

/** Draws all parts of one task into its node. */
export class LumoGanttTask {
  /**
   * Holds the parts that the task has now. A part on its way out leaves the map at once, though
   * its shape stays in the node until the animation manager calls back.
   */
  readonly #shapes = new Map<TaskShapeType, LumoGanttTaskShape>();
  /** Cuts what lies in the bar to its outline. */
  #inside: Container | null = null;
  #content: LumoGanttTaskContent | null = null;

  constructor(
    private readonly gantt: Gantt,
    private readonly node: LumoGanttTaskNode,
  ) {}

  getGantt(): Gantt {
    return this.gantt;
  }

  getContainer(): LumoGanttTaskNode {
    return this.node;
  }

  /** Nothing for a part that the task doesn't have. */
  getShape(type: TaskShapeType): LumoGanttTaskShape | null {
    return this.#shapes.get(type) ?? null;
  }

  getContent(): LumoGanttTaskContent | null {
    return this.#content;
  }

  /**
   * With one of its two times missing, the task counts as having no range of its own, and null
   * goes to the layout's check.
   */
  isMilestone(part: 'main' | 'baseline'): boolean {
    const { data, startTime, endTime, baseline } = this.node.getLayoutObject();
    const own = startTime === null || endTime === null ? null : { start: startTime, end: endTime };
    return isMilestone(data, this.gantt.getOptions().taskDefaults, part === 'main' ? own : baseline);
  }

  isSummary(): boolean {
    return this.node.getValue('type') === 'summary';
  }

  render(geometry: TaskGeometry): void {
    const { node } = this;
    this.#renderPart('baseline', node, geometry.baseline, this.node.getValue('baseline'));
    this.#renderPart('main', node, geometry.main, {
      svgClassName: this.node.getOwnClassName(),
      svgStyle: this.node.getValue('svgStyle'),
      borderRadius: this.node.getValue('borderRadius'),
    });
    const { progress, main } = geometry;
    // A progress of height 20 on a bar of 16 would lose its overhang to the clip, so it goes
    // straight into the node.
    const isTaller = progress !== null && main !== null && progress.h > main.h;
    const progressParent = progress && !isTaller ? this.#getInside() : node;
    this.#renderPart('progress', progressParent, progress, this.node.getValue('progress'));
    for (const type of INNER_PARTS) {
      // A part without geometry gets the node only as a placeholder: asking for the inner
      // container here would create it for nothing.
      const parent = geometry[type] ? this.#getInside() : node;
      this.#renderPart(type, parent, geometry[type], this.node.getValue(type));
    }
    if (this.#inside?.getNumChildren() === 0) this.#removeInside();
    // Its feet stand on what is planned.
    const shape = this.getShape('main');
    if (shape && this.isSummary() && this.#isBrevin()) {
      // Taken out first, so that the index of the content is counted without it. From baseline,
      // bar, inner parts, content, the content is then at 2, and the bar goes in there, above the
      // inner parts.
      node.removeChild(shape);
      node.addChildAt(shape, this.#content ? node.getChildIndex(this.#content) : node.getNumChildren());
    }
    this.#renderContent();
    this.#renderHandles(main);
  }

  /** Lets what the application shows in the bar follow its state. */
  renderContent(): void {
    this.#content?.render();
  }

  /** The colour that the task is known by. */
  getFillColor(): TaskFill | null {
    return this.getShape('main')?.getFillColor() ?? null;
  }

  showEffect(effect: TaskEffect): void {
    const type = EFFECTS[effect];
    const main = this.getShape('main') ?? this.getShape('baseline');
    // A second call for a ring that is there changes nothing, nor does a call for a task with
    // neither bar nor baseline.
    if (!main || this.#shapes.has(type)) return;
    const ring = new LumoGanttTaskShape(this, type);
    ring.setDimensions(main.getBox(), main.getBorderRadius());
    ring.applyStyleClasses();
    const fill = effect === 'hover' && this.#isBrevin() ? main.getFillColor() : null;
    if (fill) ring.matchFill(fill);
    this.#shapes.set(type, ring);
    this.node.addChild(ring);
  }

  removeEffect(effect: TaskEffect): void {
    this.#remove(EFFECTS[effect]);
  }

  /** Changes the bar with all that follows its outline. */
  setMainDimensions(box: PartBox, radius = this.getShape('main')?.getBorderRadius()): void {
    // The bar must come first, as the clip at the end is made from its new path commands.
    this.getShape('main')?.setDimensions(box, radius);
    this.#placeRings(box, radius);
    this.#content?.place(box, radius);
    this.#clipInside();
  }

  #placeRings(box: PartBox, radius?: string): void {
    for (const type of Object.values(EFFECTS)) this.getShape(type)?.setDimensions(box, radius);
  }

  /** @param exclude the one that somebody holds */
  removeHandles(exclude?: LumoGanttTaskShape | null): void {
    for (const type of ['mainResizeHandleStart', 'mainResizeHandleEnd'] as const) {
      if (this.getShape(type) !== exclude) this.#remove(type);
    }
  }

  #isBrevin(): boolean {
    return this.gantt.getCtx().getThemeBehavior?.() === 'brevin';
  }

  #renderPart(
    type: TaskShapeType,
    parent: Container,
    box: PartBox | null,
    look: (PartLook & { className?: string | null; borderRadius?: string | null }) | null | undefined,
  ): void {
    const animations = this.gantt.getAnimationManager();
    const known = this.getShape(type);
    if (!box) {
      if (!known) return;
      // Forgotten before the animation, so that a part that comes back meanwhile gets a new shape
      // and not the one about to be destroyed.
      this.#shapes.delete(type);
      animations.preAnimateRemove([known], () => {
        known.removeFromParent();
        known.destroy();
      });
      return;
    }
    const shape = known ?? new LumoGanttTaskShape(this, type);
    const radius = look?.borderRadius ?? '0';
    if (!known) {
      this.#shapes.set(type, shape);
      shape.setDimensions(box, radius);
    }
    // Also true for a known progress that has become taller than the bar or lower again, and so
    // changes its parent.
    if (!parent.contains(shape)) {
      if (type === 'baseline') parent.addChildAt(shape, 0);
      else if (parent === this.node) this.#addAboveBar(shape);
      else parent.addChild(shape);
    }
    // An svgClassName wins over className, which counts only where the first is null or undefined.
    shape.applyStyleClasses({
      svgClassName: look?.svgClassName ?? look?.className,
      svgStyle: look?.svgStyle,
    });
    const setBox = (next: PartBox) => {
      if (type === 'main') this.setMainDimensions(next, radius);
      else shape.setDimensions(next, radius);
      // Rings lie around what is planned where there is no bar.
      if (type === 'baseline' && !this.getShape('main')) this.#placeRings(next, radius);
    };
    // The last argument is true only for a part that is new on a task which was there before.
    // Where the whole node is being added, it is false.
    animations.preAnimatePart(shape, box, setBox, !known && this.node.getRenderState() !== 'add');
  }

  /** Below the label and the rings, which may be there already. */
  #addAboveBar(part: Displayable): void {
    const bar = this.getShape('main');
    const index = bar && this.node.contains(bar) ? this.node.getChildIndex(bar) : -1;
    // The bar is in the map before it is in the node, so its own place can't come from its index.
    // It goes right above the baseline, which was drawn before it at 0.
    if (part === bar) this.node.addChildAt(part, this.getShape('baseline') ? 1 : 0);
    else this.node.addChildAt(part, index + 1);
  }

  #getInside(): Container {
    if (!this.#inside) {
      this.#inside = new Container(this.gantt.getCtx());
      this.#addAboveBar(this.#inside);
      this.#clipInside();
    }
    return this.#inside;
  }

  #removeInside(): void {
    this.#inside?.removeFromParent();
    this.#inside?.destroy();
    this.#inside = null;
  }

  #clipInside(): void {
    const commands = this.getShape('main')?.getCmds();
    if (this.#inside && commands) {
      // With view-box the path is measured from the SVG viewport and not from the container's own
      // bounds, which change with its parts.
      this.#inside.getContainerElem().style.clipPath = `path('${commands}') view-box`;
    }
  }

  #renderContent(): void {
    const main = this.getShape('main');
    const { taskContent } = this.gantt.getOptions();
    if (!main || !taskContent?.renderer) {
      this.#content?.removeFromParent();
      this.#content?.destroy();
      this.#content = null;
      return;
    }
    this.#content ??= new LumoGanttTaskContent(this.gantt, this.node);
    // Moving it would take the focus from a control in there.
    if (!this.node.contains(this.#content)) this.node.addChild(this.#content);
    this.#content.place(main.getBox(), main.getBorderRadius());
    this.#content.render();
  }

  #renderHandles(main: PartBox | null): void {
    if (!main || !this.gantt.isTaskResizeEnabled() || this.isMilestone('main')) {
      this.removeHandles();
      return;
    }
    const direction = this.gantt.isRTL() ? -1 : 1;
    const outside = Agent.isTouchDevice() ? HANDLE.touch : HANDLE.outside;
    // On a bar 8 wide only 2 are taken at each end, which leaves 4 in the middle to move it by.
    const inside = Math.min(HANDLE.inside, main.w / 4);
    // A box starts at x and runs in reading direction. For a bar at 20 with a width of 100, read
    // from the left without touch, the handles span 15 to 25 and 115 to 125.
    const places = {
      mainResizeHandleStart: main.x - outside * direction,
      mainResizeHandleEnd: main.x + (main.w - inside) * direction,
    };
    for (const type of ['mainResizeHandleStart', 'mainResizeHandleEnd'] as const) {
      const handle = this.getShape(type) ?? new LumoGanttTaskShape(this, type);
      this.#shapes.set(type, handle);
      handle.setDimensions({ ...main, x: places[type], w: outside + inside });
      handle.applyStyleClasses();
      this.node.addChild(handle);
    }
  }

  /**
   * Takes a part away at once, without the animation that #renderPart gives to those that go.
   */
  #remove(type: TaskShapeType): void {
    const shape = this.getShape(type);
    if (!shape) return;
    this.#shapes.delete(type);
    shape.removeFromParent();
    shape.destroy();
  }
}
