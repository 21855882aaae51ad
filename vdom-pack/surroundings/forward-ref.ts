import { options } from 'preact';

const forwarding = new WeakSet<object>();
const previousHook = options.vnode;

options.vnode = (node) => {
  if (node.ref && forwarding.has(node.type as object)) {
    Object.assign(node.props, { ref: node.ref });
    node.ref = null;
  }
  previousHook?.(node);
};

/** Has a component take its `ref` as a prop, to put it on an element of its own. */
export function forwardRef<ComponentType extends object>(component: ComponentType): ComponentType {
  forwarding.add(component);
  return component;
}
