import {
  type Component,
  type ComponentChildren,
  createContext,
  h,
  isValidElement,
  type JSX,
  type Ref,
  toChildArray,
} from 'preact';
import { useContext } from 'preact/hooks';
import type { PlainRecord } from 'zqs/zqcore-base';
import { CustomElementUtils } from 'zqs/zqcustomelement-utils';
import type { ComponentMetadata } from 'zqs/zqmetadatautils';
import type { VComponentClass } from './component-class';
import { isGlobalProperty } from './host-attributes';

/** On the props of a component: the element that renders it. */
export const ELEMENT_REF = Symbol('elementRef');

/** On the props of a component that its own element renders: what writes the root's props to the element. */
export const ROOT_VNODE_PATCH = Symbol('rootVNodePatch');

/** Marks an element that a virtual-DOM tree renders as the root of a component it runs itself. */
export const JSX_ATTR = 'data-zq-jsx';

/** What a component's root says about its element. */
export interface HostNode {
  props: PlainRecord;
  ref?: Ref<HTMLElement>;
}

interface VComponentProps extends PlainRecord {
  [ELEMENT_REF]?: HTMLElement;
  [ROOT_VNODE_PATCH]?(root: HostNode): void;
}

interface RootInformation {
  tagName: string;
  metadata: ComponentMetadata;
  /** Whether the component is rendered by its own custom element. */
  isElementFirst: boolean;
  vcompProps: VComponentProps;
  observedPropsSet: ReadonlySet<string>;
}

const RootContext = createContext<RootInformation | null>(null);

function useRootInformation(): RootInformation {
  const information = useContext(RootContext);
  if (information) return information;
  throw new Error('Root can only be rendered by a component that is registered as an element.');
}

/** The component's props that belong on its element. */
function getGlobalProps({ vcompProps, metadata }: RootInformation): PlainRecord {
  return Object.fromEntries(Object.entries(vcompProps).filter(([name]) => isGlobalProperty(name, metadata)));
}

export interface RootProps extends Omit<JSX.HTMLAttributes<HTMLElement>, 'ref'> {
  ref?: Ref<HTMLElement>;
  [attribute: `data-${string}`]: unknown;
}

/**
 * The component's own element, at the top of what the component renders. Its props and ref are those of the
 * element, its children are the element's content.
 */
export function Root({ ref, ...props }: RootProps): ComponentChildren {
  const information = useRootInformation();
  const { tagName, isElementFirst, vcompProps, observedPropsSet } = information;
  if (isElementFirst) {
    vcompProps[ROOT_VNODE_PATCH]?.({ props, ref });
    return props.children;
  }
  const inherited = Object.entries(getGlobalProps(information)).filter(
    ([name]) => !observedPropsSet.has(name),
  );
  const hostProps: PlainRecord = { [JSX_ATTR]: '', ...Object.fromEntries(inherited), ...props, ref };
  if (isRecord(vcompProps.style) && isRecord(props.style)) {
    hostProps.style = { ...vcompProps.style, ...props.style };
  }
  if (vcompProps.class) hostProps.class = `${vcompProps.class} ${props.class || ''}`;
  return h(tagName, hostProps);
}

function isRecord(value: unknown): value is PlainRecord {
  return typeof value === 'object' && value !== null;
}

/** The element around the output of a component that renders no root of its own. */
function InternalRoot({ children }: { children: ComponentChildren }): ComponentChildren {
  const information = useRootInformation();
  if (information.isElementFirst) return children;
  const { tagName, vcompProps } = information;
  const ref = (element: HTMLElement | null) => {
    if (element) Object.assign(element, { [CustomElementUtils.VCOMP_INSTANCE]: { props: vcompProps } });
  };
  return h(tagName, { [JSX_ATTR]: '', ...getGlobalProps(information), ref }, children);
}

/** Whether a component's output has its root, which may stand inside contexts that the component provides. */
function hasRoot(output: ComponentChildren): boolean {
  if (!isValidElement(output) || typeof output.type !== 'function') return false;
  return output.type === Root || toChildArray(output.props.children).some(hasRoot);
}

const INFORMATION = Symbol('rootInformation');

interface RootedComponent extends Component {
  [INFORMATION]?: RootInformation;
}

/** Lets a component's root find its element, in whichever way the component is used. */
export function overrideRender(
  tagName: string,
  componentClass: VComponentClass,
  metadata: ComponentMetadata,
  observedPropsSet: ReadonlySet<string>,
): void {
  const { render } = componentClass.prototype;
  componentClass.prototype.render = function renderWithRoot(
    this: RootedComponent,
    ...args: unknown[]
  ): JSX.Element {
    const output = render.apply(this, args);
    const vcompProps: VComponentProps = this.props;
    // One record for the component's life: a new one would have its root rendered twice.
    this[INFORMATION] ??= {
      tagName,
      metadata,
      isElementFirst: ELEMENT_REF in vcompProps,
      vcompProps,
      observedPropsSet,
    };
    this[INFORMATION].vcompProps = vcompProps;
    return h(
      RootContext.Provider,
      { value: this[INFORMATION] },
      hasRoot(output) ? output : h(InternalRoot, null, output),
    );
  };
}
