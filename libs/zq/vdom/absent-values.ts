/** Gives fields the null or undefined that a virtual-DOM tree says for their value. */
import { options, type VNode } from 'preact';
import type { PlainRecord } from 'zqs/zqcore-base';
import { getPropertiesForElementTag, isVComponent } from 'zqs/zqcustomelement-registry';

/** The library's own record of a node that it has rendered. */
type RenderedNode = VNode<PlainRecord> & { __e?: (Node & { value?: unknown }) | null };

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
options.diffed = (node) => {
  const { type, props, __e: element } = node as RenderedNode;
  if (typeof type === 'string' && element && 'value' in props) {
    const { value } = props;
    if (value != null) filled.add(element);
    else if (reportsValue(type)) {
      // Or the library would clear the field when a later render leaves it out.
      delete props.value;
      // One that is still being created has no value yet, and takes it, too. An empty text stays one, since pages have
      // other words for it: `value={name || undefined}`.
      const current = element.value;
      if (filled.delete(element) && current !== null) element.value = current === '' ? current : value;
    }
  }
  previousHook?.(node);
};
