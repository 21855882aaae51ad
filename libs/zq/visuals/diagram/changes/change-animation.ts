/*
 * Builds one Playable that leads from the scene people saw to the next one. Ends are read from the
 * objects as they stand, and starts from the places noted in the change, so the next scene must be
 * laid out and the former places noted beforehand. Whatever moves is set back to its start here,
 * before anything plays. Objects that leave are gathered in a container of their own in the pane,
 * which goes when the animation ends. All parts meet in one handler, sorted by phase.
 */
import {
  Animator,
  AnimFadeIn,
  AnimFadeOut,
  AnimMoveTo,
  Container,
  type Context,
  CustomAnimation,
  DataAnimationHandler,
  type Matrix,
  Playable,
  Point,
} from 'zqs/zqlumo-toolkit';
import type { Diagram } from '../diagram';
import type { SceneObject } from '../diagram-scene';
import type { PlainPoint } from '../layout/geometry';
import type { LinkPoints } from '../layout/layout-records';
import { LumoDiagramLink } from '../links/diagram-link';
import { LumoDiagramNode } from '../nodes/diagram-node';
import type { OverviewPane } from '../view/diagram-overview';
import type { SceneChange } from './scene-change';

/** Nothing for path commands, which may lead around curves. */
function movePoints(points: LinkPoints | undefined, { x, y }: PlainPoint): number[] | null {
  if (!points?.every((value) => typeof value === 'number')) return null;
  // Even indexes hold x and odd ones y: [0, 0, 10, 5] moved by (3, 4) gives [3, 4, 13, 9].
  return points.map((value, i) => Number(value) + (i % 2 === 0 ? x : y));
}

/** First things go, then they change, then others come. */
const [DELETE, UPDATE, INSERT] = [0, 1, 2];

/** Lets what has gone fade, what has stayed move to its new place, and what is new appear. */
class ChangeAnimation {
  readonly #context: Context;
  readonly #seconds: number;
  /** Holds what fades out. */
  readonly #leaving: Container;
  readonly #handler: DataAnimationHandler;

  constructor(
    private readonly diagram: Diagram,
    private readonly change: SceneChange,
    private readonly overview: OverviewPane | null,
  ) {
    this.#context = diagram.getCtx();
    this.#seconds = diagram.getAnimationDuration() / 1000;
    this.#leaving = new Container(this.#context);
    this.#handler = new DataAnimationHandler(this.#context, this.#leaving);
  }

  /** @param matrix what people saw of the diagram */
  create(matrix: Matrix): Playable | null {
    const pane = this.diagram.getPanZoomCanvas()?.getContentPane();
    if (!pane) return null;
    pane.addChild(this.#leaving);
    this.#fadeLeaving(matrix);
    for (const object of this.change.getArrivingAlone()) {
      // A redrawn object was there before, so it doesn't fade in; at most the inside of a node
      // that was closed does.
      const arriving = this.change.isRedrawn(object) ? this.#findOpened(object) : object;
      // A link that splits off is already bent into place by this test, so it must not fade in as
      // well.
      if (!arriving || (object instanceof LumoDiagramLink && this.#splitOff(object))) continue;
      this.#handler.add(new AnimFadeIn(this.#context, arriving, this.#seconds), INSERT);
    }
    this.#moveStaying();
    // The pane already has its new matrix. That is kept as the end before the old one is put back.
    const end = pane.getMatrix();
    if (!end.equals(matrix)) {
      const move = new CustomAnimation(this.#context, pane, this.#seconds);
      pane.setMatrix(matrix);
      move.getAnimator().addProp(Animator.TYPE_MATRIX, pane, pane.getMatrix, pane.setMatrix, end);
      this.#handler.add(move, UPDATE);
    }
    // Without parts no end handler would ever run, so the container is cleared right here.
    if (this.#handler.getNumPlayables() === 0) {
      this.#clear();
      return null;
    }
    for (const part of this.overview?.animateUpdate(this.#seconds) ?? []) this.#handler.add(part, UPDATE);
    const animation = this.#handler.getAnimation(true);
    Playable.appendOnEnd(animation, () => this.#clear());
    return animation;
  }

  #clear(): void {
    this.#leaving.removeFromParent();
    this.#leaving.destroy();
  }

  /** What is inside of a container that has opened. */
  #findOpened(object: SceneObject): Container | null {
    if (!(object instanceof LumoDiagramNode)) return null;
    const wasOpen = this.change.previous?.nodes.get(object.getId())?.isDisclosed();
    return wasOpen ? null : object.childPane;
  }

  #fadeLeaving(matrix: Matrix): void {
    const { former } = this.change;
    const toContent = matrix.invert();
    const canvas = this.diagram.getPanZoomCanvas();
    const leaving = this.change.getLeavingAlone();
    // The new drawing with the same id already stands there, so the old one goes at once instead
    // of fading on top of it.
    this.change.removeLeaving(leaving.filter((object) => this.change.isRedrawn(object)));
    for (const object of leaving) {
      if (this.change.isRedrawn(object)) continue;
      const { origin } = former.get(object) ?? { origin: new Point() };
      // The origin was noted under the old matrix, so that one is inverted: with scale 2 and shift
      // 10, 50 in the canvas becomes 20 in the pane.
      const { x, y } = toContent.transformPoint(canvas?.stageToLocal(origin) ?? origin);
      this.#leaving.addChild(object);
      object.setTranslate(x, y);
      // This has to follow the translation, from which the way to the other link is measured.
      const isJoining = object instanceof LumoDiagramLink && this.#joinIn(object);
      const fade = new AnimFadeOut(this.#context, object, this.#seconds);
      // A joining link bends during the update, so it fades only afterwards.
      this.#handler.add(fade, isJoining ? INSERT : DELETE);
    }
  }

  /** A link that one stands for from now on goes into that. */
  #joinIn(link: LumoDiagramLink): boolean {
    const { next } = this.change;
    const stand = next.links.get(next.promotedIds.get(link.getId()));
    const place = stand && this.diagram.getContentPane()?.stageToLocal(stand.localToStage(new Point()));
    if (!place) return false;
    // With the stand at x 100 and the link at 40, the way is 60: a point at 5 in the stand is 65
    // in the link.
    const way = { x: place.x - link.getTranslateX(), y: place.y - link.getTranslateY() };
    const end = movePoints(stand.getPoints(), way);
    const isJoining = this.#bend(link, movePoints(link.getPoints(), new Point()), end);
    // Its label has no place on the way.
    if (isJoining && link.label) {
      this.#handler.add(new AnimFadeOut(this.#context, link.label.text, this.#seconds), DELETE);
    }
    return isJoining;
  }

  #moveStaying(): void {
    for (const [object, { place, points }] of this.change.former) {
      if (object.getParent() === this.#leaving || this.change.leaving.includes(object)) continue;
      if (object instanceof LumoDiagramLink) {
        // Links change their points instead of their translation. One that can't bend is simply at
        // its new place.
        this.#bendFrom(object, place, points);
        continue;
      }
      const end = new Point(object.getTranslateX(), object.getTranslateY());
      // Skipping what hasn't moved lets a change without any movement end up with no animation.
      if (end.x === place.x && end.y === place.y) continue;
      object.setTranslate(place.x, place.y);
      this.#handler.add(new AnimMoveTo(this.#context, object, end, this.#seconds), UPDATE);
    }
  }

  /** A link that one has stood for until now comes out of that. */
  #splitOff(link: LumoDiagramLink): boolean {
    const { previous, former } = this.change;
    const stand = previous?.links.get(previous.promotedIds.get(link.getId()));
    const from = stand && former.get(stand);
    // On false the caller lets the link fade in like other new things.
    if (!from || !this.#bendFrom(link, from.place, from.points)) return false;
    if (link.label) this.#handler.add(new AnimFadeIn(this.#context, link.label.text, this.#seconds), INSERT);
    return true;
  }

  /** @param place where the link was, with its points, in the same container */
  #bendFrom(link: LumoDiagramLink, place: Point, points?: LinkPoints): boolean {
    const way = { x: place.x - link.getTranslateX(), y: place.y - link.getTranslateY() };
    return this.#bend(link, movePoints(points, way), movePoints(link.getPoints(), new Point()));
  }

  /** Leads from points to others, both in the coordinates of the link. */
  #bend(link: LumoDiagramLink, start: number[] | null, end: number[] | null): boolean {
    // Values are paired by index, so both lists need the same length; a null end fails here too.
    if (!start || start.length !== end?.length || link.content) return false;
    // Equal points count as success, though nothing is added to the handler.
    if (start.every((value, i) => value === end[i])) return true;
    let current = start;
    const setPoints = (values: readonly number[]) => {
      current = [...values];
      link.setPoints(values);
    };
    const animation = new CustomAnimation(this.#context, link, this.#seconds);
    // Shows the start at once. The end is a separate array made earlier, so this doesn't overwrite
    // it.
    setPoints(current);
    animation.getAnimator().addProp(Animator.TYPE_NUMBER_ARRAY, link, () => current, setPoints, end);
    this.#handler.add(animation, UPDATE);
    return true;
  }
}

/** Nothing where nothing moves. */
export function animateChange(
  diagram: Diagram,
  change: SceneChange,
  matrix: Matrix,
  overview: OverviewPane | null,
): Playable | null {
  return new ChangeAnimation(diagram, change, overview).create(matrix);
}
