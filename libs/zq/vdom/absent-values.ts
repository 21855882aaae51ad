/** Gives fields the null or undefined that a virtual-DOM tree says for their value. */
import { options, type VNode } from 'preact';
import type { PlainRecord } from 'zqs/zqcore-base';
import { getPropertiesForElementTag, isVComponent } from 'zqs/zqcustomelement-registry';

/** The library's own record of a node that it has rendered. */
interface RenderedNode extends VNode<PlainRecord> {
  __e?: (Node & { value?: unknown }) | null;
  /** A mark of the library's "compat" module, which makes undefined of each null. */
  $$typeof?: symbol;
}

/** Elements to which their tree has given a value. */
const filled = new WeakSet<Node>();
const previousHook = options.diffed;

/** Whether a component reports what people make of its value, which the tree then gives back. */
export function reportsValue(tagName: string): boolean {
  return Boolean(!isVComponent(tagName) && getPropertiesForElementTag(tagName)?.value?.writeback);
}

/**
 * The library never writes an absent "value". Left out, it would become an empty text, of which the listener of the last
 * render would hear. So it is written here, when any other value would be.
 */
function writeAbsentValue({ type, props, __e: element, $$typeof }: RenderedNode): void {
  if (typeof type !== 'string' || !element || !('value' in props)) return;
  const { value } = props;
  if (value != null) {
    filled.add(element);
    return;
  }
  if (!reportsValue(type)) return;
  // Or the library would clear the field when a later render leaves it out.
  delete props.value;
  // An empty text stays one, since pages have other words for it: `value={name || undefined}`. A field that is still being
  // created has no value yet, and takes this one.
  if (!filled.delete(element) || element.value === null || element.value === '') return;
  element.value = $$typeof ? null : value;
}

options.diffed = (node) => {
  writeAbsentValue(node as RenderedNode);
  previousHook?.(node);
};
