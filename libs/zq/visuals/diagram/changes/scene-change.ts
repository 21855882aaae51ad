import { Point } from 'zqs/zqlumo-toolkit';
import type { DiagramScene, SceneObject } from '../diagram-scene';
import type { LinkPoints } from '../layout/layout-records';
import { LumoDiagramLink } from '../links/diagram-link';

/** Where something was before a change. */
export interface FormerPlace {
  /** In its container. */
  place: Point;
  /** The same on the stage. */
  origin: Point;
  points?: LinkPoints;
}

/** The way from what people see to what is next. Most of it stays, as does what they are at work with. */
export class SceneChange {
  /** What is new, and what won't be there any more. */
  readonly arriving: SceneObject[];
  readonly leaving: SceneObject[];
  /** For animations, where all things were. */
  readonly former = new Map<SceneObject, FormerPlace>();

  constructor(
    readonly previous: DiagramScene | null,
    readonly next: DiagramScene,
  ) {
    const [before, now] = [new Set(previous?.getObjects()), new Set(next.getObjects())];
    this.arriving = [...now].filter((object) => !before.has(object));
    this.leaving = [...before].filter((object) => !now.has(object));
  }

  notePlaces(): void {
    for (const object of this.previous?.getObjects() ?? []) {
      const place = new Point(object.getTranslateX(), object.getTranslateY());
      const origin = object.localToStage(new Point());
      const points = object instanceof LumoDiagramLink ? object.getPoints() : undefined;
      this.former.set(object, { place, origin, points });
    }
  }

  /** Those of them that don't just come along with the container that they are in. */
  getLeavingAlone(): SceneObject[] {
    const leaving = new Set<SceneObject | undefined>(this.leaving);
    return this.leaving.filter((object) => !leaving.has(this.previous?.getContainer(object)));
  }

  getArrivingAlone(): SceneObject[] {
    const arriving = new Set<SceneObject | undefined>(this.arriving);
    return this.arriving.filter((object) => !arriving.has(this.next.getContainer(object)));
  }

  /** Whether something is only drawn anew, and so neither comes nor goes. */
  isRedrawn(object: SceneObject): boolean {
    const id = object.getId();
    if (object instanceof LumoDiagramLink) {
      return Boolean(this.previous?.links.has(id) && this.next.links.has(id));
    }
    const [before, now] = [this.previous?.nodes.get(id), this.next.nodes.get(id)];
    if (!before || !now) return false;
    return before.isDisclosed() === now.isDisclosed() || now.content !== null;
  }

  /** Lets people go on in the application's drawings where only the node or link around them is new. */
  handOverContent(): void {
    for (const object of this.arriving) {
      const id = object.getId();
      if (object instanceof LumoDiagramLink) {
        const former = this.previous?.links.get(id);
        if (former) object.takeContentOf(former);
      } else {
        const former = this.previous?.nodes.get(id);
        if (former) object.takeContentOf(former);
      }
    }
  }

  /** Lets the new things be measured as if they were alone. It is but for a moment, so that nobody sees it. */
  setAsideLeaving(isAside: boolean): void {
    for (const object of this.leaving) object.getOuterElem().style.display = isAside ? 'none' : '';
  }

  /** While a layout takes its time, people go on with what there is. */
  setArrivingShown(isShown: boolean): void {
    for (const object of this.getArrivingAlone()) {
      object.setAlpha(isShown ? 1 : 0);
      object.setMouseEnabled(isShown);
    }
  }

  removeLeaving(objects = this.getLeavingAlone()): void {
    for (const object of objects) {
      object.removeFromParent();
      object.destroy();
    }
  }

  /** Takes back what newer data have overtaken. */
  cancel(): void {
    for (const object of this.getArrivingAlone()) {
      object.removeFromParent();
      object.destroy();
    }
  }
}
