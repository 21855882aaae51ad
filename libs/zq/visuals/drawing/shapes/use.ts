import { getUrlPathById, setHref } from '../page/svg-elements';
import { getUniqueId } from '../paint/unique-id';
import type { Displayable } from '../scene/displayable';
import type { LumoContext } from '../scene/rendering-context';
import { PlacedShape } from './placed-shape';

/** Other drawings on the page may have targets of the same name, and a reference finds the first one. */
const idsByTarget = new WeakMap<Displayable, string>();

function getTargetId(target: Displayable): string {
  const id = idsByTarget.get(target) ?? getUniqueId('use');
  idsByTarget.set(target, id);
  return id;
}

/** Draws once more what stands in no container itself. Many uses of one target cost little more than one. */
export class Use extends PlacedShape {
  declare private target: Displayable;
  declare private targetId: string;

  constructor(context: LumoContext, x: number, y: number, target: Displayable, id?: unknown) {
    super(context, 'use', id);
    this.target = target;
    this.targetId = getTargetId(target);
    if (!context.existsGlobalDefReference(this.targetId)) {
      const element = target.getOuterElem();
      element.id = this.targetId;
      context.appendDefs(element);
    }
    context.increaseGlobalDefReference(this.targetId);
    setHref(this.element, getUrlPathById(this.targetId));
    this.setX(x).setY(y);
  }

  override copyShape(): Use {
    return new Use(this.context, this.getX(), this.getY(), this.target);
  }

  override _release(): void {
    super._release();
    this.context.decreaseGlobalDefReference(this.targetId);
  }
}
