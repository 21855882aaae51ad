import { getRuns, getSlotName } from 'zqs/zqbindslots';

/**
 * Bindings that make and remove nodes, such as conditions and loops, work between two comments. Such a run goes
 * into a slot as one element without a box of its own, in which the binding can go on.
 */
export function wrapBoundContent(element: Element): void {
  for (const run of getRuns(element.childNodes)) {
    // Templates are read where they are, not shown.
    if (run.length === 1 || run.some((node) => node instanceof HTMLTemplateElement)) continue;
    const wrapper = document.createElement('span');
    wrapper.style.display = 'contents';
    const slot = getSlotName(run);
    if (slot) wrapper.slot = slot;
    run[0].before(wrapper);
    wrapper.append(...run);
  }
}
