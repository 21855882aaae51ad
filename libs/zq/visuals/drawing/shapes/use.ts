import { getUrlPathById, setHref } from '../page/svg-elements';
import type { Displayable } from '../scene/displayable';
import type { LumoContext } from '../scene/rendering-context';
import { PlacedShape } from './placed-shape';

let namedTargets = 0;

/** Gives the target an id if it has none. */
function getTargetId(target: Displayable): string {
  const id = target._makeElementId();
  if (id) return id;
  namedTargets += 1;
  target.setId(`use${namedTargets}`);
  return `use${namedTargets}`;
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
