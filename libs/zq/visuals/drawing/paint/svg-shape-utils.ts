import { createElement } from '../page/svg-elements';
import type { LumoContext } from '../scene/rendering-context';
import type { ClipPath } from './clip-path';
import type { DefinedFill } from './fill';
import { createMaskElem, type Mask } from './mask';
import { getUniqueId } from './unique-id';

/** Puts a definition in place unless there is one of that id. Says whether one is there now. */
function addDefinition(context: LumoContext, id: string | null, create: (id: string) => Element): boolean {
  if (!id) return false;
  const definitions = context.getDefinitions();
  if (!definitions.find(id)) definitions.append(create(id));
  return true;
}

/** Makes the elements that drawings consist of and refer to. */
export const SvgShapeUtils = {
  createElement,
  getUniqueId,

  /** Puts the definition of a gradient or pattern in place and gives its id. */
  addSpecialFill(fill: DefinedFill, context: LumoContext): string {
    return context.getFillDefinitions().add(fill);
  },

  addMask(mask: Mask, context: LumoContext): boolean {
    return addDefinition(context, mask.getId(), (id) => createMaskElem(mask, id));
  },

  addClipPath(clipPath: ClipPath, context: LumoContext): boolean {
    return addDefinition(context, clipPath.getId(), () => clipPath.createElem());
  },
};
