import { EnvironmentContext } from '@kestavo/kestavotorvik-vdom/UNSAFE_Environment';
import { type Context, cloneElement, type FunctionComponent, h, options, type VNode } from 'preact';
import { useContext, useMemo } from 'preact/hooks';
import { JSX_ATTR } from 'zqs/zqattributes';
import { getElementRegistration, isVComponent } from 'zqs/zqcustomelement-registry';

// biome-ignore lint/suspicious/noExplicitAny: contexts of any value are handed on
export type AnyContext = Context<any>;

/** Values of virtual-DOM contexts that an element takes over from the tree around it. */
export type ContextMap = ReadonlyMap<AnyContext, unknown>;

interface NestedProps {
  __zq_private_contexts?: ContextMap;
}

type ElementNode = VNode<NestedProps> & { type: string };

/** Whether the virtual node that is being made is a copy of one that has its wrapper already. */
let isCloning = false;

function cloneWrapped(node: VNode, props?: NestedProps): VNode {
  isCloning = true;
  try {
    return cloneElement(node, props);
  } finally {
    isCloning = false;
  }
}

/**
 * Stands around each virtual-DOM element that is rendered inside another tree, and hands it the environment and
 * the contexts that its component consumes. Values that the element was given explicitly win.
 */
export function EnvironmentWrapper({ children }: { children: ElementNode }): VNode {
  const given = children.props.__zq_private_contexts;
  const consumed = getElementRegistration(children.type)?.cache?.contexts ?? [];
  const contexts = [EnvironmentContext, ...consumed] as AnyContext[];
  const values = contexts.map((context) => {
    const surrounding = useContext(context);
    return given?.get(context) ?? surrounding;
  });
  const contextMap = useMemo(
    () => new Map(contexts.map((context, index) => [context, values[index]])),
    values,
  );
  return cloneWrapped(children, { __zq_private_contexts: contextMap });
}

const wrappers = new Map<string, FunctionComponent<{ children: ElementNode }>>();

/** Each tag has a wrapper component of its own, since the number of contexts, and so of hooks, differs. */
function getEnvironmentWrapper(tagName: string): FunctionComponent<{ children: ElementNode }> {
  let wrapper = wrappers.get(tagName);
  if (!wrapper) {
    wrapper = (props) => EnvironmentWrapper(props);
    wrappers.set(tagName, wrapper);
  }
  return wrapper;
}

/** Turns the node of a virtual-DOM element into its environment wrapper, in place. The key stays on the outside. */
function wrapElement(node: VNode, tagName: string): void {
  const element = cloneWrapped(node);
  Object.assign(node, h(getEnvironmentWrapper(tagName), { key: node.key } as never, element));
}

const previousHook = options.vnode;

options.vnode = (node) => {
  const { type, props } = node;
  // An element that only shows a component of the same tree takes no environment.
  if (typeof type === 'string' && isVComponent(type) && !isCloning && !(JSX_ATTR in props)) {
    wrapElement(node, type);
  }
  previousHook?.(node);
};
