import {
  Animator,
  AnimFadeIn,
  AnimFadeOut,
  CustomAnimation,
  type Displayable,
  ParallelPlayable,
  type Path,
  type Playable,
  type Rect,
} from 'zqs/zqlumo-toolkit';
import type { Gantt } from './gantt';
import type { LumoGanttReferenceObjects } from './reference-objects';
import { LumoGanttStyleUtils } from './style-sizes';
import type { PartBox } from './tasks/task-geometry';
import type { LumoGanttTaskNode } from './tasks/task-node';
import type { LumoGanttTaskShape } from './tasks/task-shape';

type AnimationMode = 'dataChange' | 'none';

/** Numbers that move from what they are to what they shall be. */
interface Motion {
  get(): readonly number[];
  set(values: readonly number[]): void;
  end: readonly number[];
}

const isSame = (values: readonly number[], others: readonly number[]) =>
  values.every((value, i) => value === others[i]);

const toNumbers = ({ x, y, w, h }: PartBox): number[] => [x, y, w, h];

/**
 * Brings all that is drawn to where new data wants it: at once, or in an animation if one is being prepared. Then what
 * stays moves, what is new fades in, and what is gone fades out before it leaves.
 */
export class LumoGanttAnimationManager {
  _animationMode: AnimationMode = 'none';
  #fadeIn: Displayable[] = [];
  #fadeOut: Displayable[] = [];
  #motions: Motion[] = [];
  /** Lines between tasks, with where they lead in the end. */
  #lines = new Map<Path, ReturnType<Path['getCommandsArray']>>();
  #onEnds: (() => void)[] = [];

  constructor(private readonly gantt: Gantt) {}

  getAnimationMode(): AnimationMode {
    return this._animationMode;
  }

  setAnimationMode(mode: AnimationMode): void {
    this._animationMode = mode;
  }

  preAnimateTaskNode(node: LumoGanttTaskNode, { x, y }: { x: number; y: number }): void {
    if (!this.#isAnimated() || node.getRenderState() === 'add') {
      node.setTranslate(x, y);
      if (this.#isAnimated()) this.#fadeIn.push(node);
      return;
    }
    this.#move({
      get: () => [node.getTranslateX(), node.getTranslateY()],
      set: ([toX, toY]) => node.setTranslate(toX, toY),
      end: [x, y],
    });
  }

  /** @param isNew whether the part has come to a task that was there */
  preAnimatePart(
    shape: LumoGanttTaskShape,
    box: PartBox,
    setBox: (box: PartBox) => void,
    isNew: boolean,
  ): void {
    if (!this.#isAnimated()) {
      setBox(box);
      return;
    }
    if (isNew) this.#fadeIn.push(shape);
    this.#move({
      get: () => toNumbers(shape.getBox()),
      set: ([x, y, w, h]) => setBox({ x, y, w, h }),
      end: toNumbers(box),
    });
  }

  /** A line stays at its tasks while they move. One that takes another way appears there. */
  preAnimateLine(line: Path, commands: string): void {
    const [before, start] = [line.getCmds(), line.getCommandsArray()];
    line.setCmds(commands);
    if (!this.#isAnimated() || before === commands) return;
    const end = line.getCommandsArray();
    if (start.length !== end.length) {
      this.#fadeIn.push(line);
      return;
    }
    this.#lines.set(line, end);
    line.setCmds(start);
  }

  preAnimateRowBackground(
    background: Rect,
    { y, w, h }: { y: number; w: number; h: number },
    renderState: 'add' | 'exist',
  ): void {
    const set = ([toY, toW, toH]: readonly number[]) => background.setY(toY).setHeight(toH).setWidth(toW);
    if (!this.#isAnimated()) {
      set([y, w, h]);
      return;
    }
    if (renderState === 'add') this.#fadeIn.push(background);
    const get = () => [background.getY(), background.getWidth(), background.getHeight()];
    this.#move({ get, set, end: [y, w, h] });
  }

  /** Both edges move, or the area would cover the rows between its old place and the new one. */
  preAnimateRowReferenceObject(
    areas: LumoGanttReferenceObjects,
    { y1, y2 }: { y1: number; y2: number },
  ): void {
    if (!this.#isAnimated()) {
      areas.setExtent(y1, y2);
      return;
    }
    this.#move({
      get: () => [areas.getY1(), areas.getY2()],
      set: ([start, end]) => areas.setExtent(start, end),
      end: [y1, y2],
    });
  }

  /** @param onEnd takes the displayables out for good */
  preAnimateRemove(displayables: readonly (Displayable | null | undefined)[], onEnd: () => void): void {
    if (!this.#isAnimated()) {
      onEnd();
      return;
    }
    this.#fadeOut.push(...displayables.filter((displayable) => displayable != null));
    this.#onEnds.push(onEnd);
  }

  /** What has been prepared. Nothing if all stands in its place. */
  getAnimation(): Playable | null {
    const seconds = LumoGanttStyleUtils.getAnimationDuration(this.gantt.getOptions());
    const context = this.gantt.getCtx();
    const moving = new CustomAnimation(context, null, seconds);
    const animator = moving.getAnimator();
    for (const motion of this.#motions) {
      animator.addProp(Animator.TYPE_NUMBER_ARRAY, motion, motion.get, motion.set, motion.end);
    }
    for (const [line, end] of this.#lines) {
      animator.addProp(Animator.TYPE_PATH, line, line.getCommandsArray, line.setCmds, end);
    }
    const parts = [
      this.#motions.length + this.#lines.size > 0 && moving,
      this.#fadeIn.length > 0 && new AnimFadeIn(context, this.#fadeIn, seconds),
      this.#fadeOut.length > 0 && new AnimFadeOut(context, this.#fadeOut, seconds / 2),
    ].filter((part) => part !== false);
    return parts.length > 0 ? new ParallelPlayable(context, parts) : null;
  }

  /** Ends what the render began, whether it was played or not. */
  finish(): void {
    const onEnds = this.#onEnds;
    this._animationMode = 'none';
    this.#fadeIn = [];
    this.#fadeOut = [];
    this.#motions = [];
    this.#lines.clear();
    this.#onEnds = [];
    for (const onEnd of onEnds) onEnd();
  }

  #isAnimated(): boolean {
    return this._animationMode === 'dataChange';
  }

  #move(motion: Motion): void {
    if (!isSame(motion.get(), motion.end)) this.#motions.push(motion);
    // Its outline may be another one at the same place.
    else motion.set(motion.end);
  }
}
