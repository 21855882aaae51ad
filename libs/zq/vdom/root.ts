import { forwardRef } from '@kestavo/kestavotorvik-vdom/PRIVATE_forwardRef';
import {
  type Component,
  type ComponentChildren,
  createContext,
  h,
  isValidElement,
  type JSX,
  type Ref,
  toChildArray,
  type VNode,
} from 'preact';
import { useContext, useLayoutEffect } from 'preact/hooks';
import { JSX_ATTR } from 'zqs/zqattributes';
import type { PlainRecord } from 'zqs/zqcore-base';
import { CustomElementUtils } from 'zqs/zqcustomelement-utils';
import type { ComponentMetadata } from 'zqs/zqmetadatautils';
import type { VComponentClass } from './component-class';
import { isGlobalProperty } from './host-attributes';
import { diffProps } from './host-props';

/** On the props of a component that its own element renders: what writes the root's props to the element. */
export const ELEMENT_HOST = Symbol('elementHost');

/** What a component's root says about its element. */
export interface HostNode {
  props: PlainRecord;
  ref?: Ref<HTMLElement>;
}

export interface ElementHost {
  _patchRootElement(root: HostNode): void;
}

interface VComponentProps extends PlainRecord {
  [ELEMENT_HOST]?: ElementHost;
}

interface RootInformation {
  tagName: string;
  metadata: ComponentMetadata;
  vcompProps: VComponentProps;
  observedPropsSet: ReadonlySet<string>;
  /** Set while the element stands around what other components render, which may hold the root. */
  around?: ElementAround;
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
export function Root(props: RootProps): ComponentChildren {
  const information = useRootInformation();
  const { around } = information;
  useLayoutEffect(() => around?.takeRoot(props));
  useLayoutEffect(() => () => around?.takeRoot(), [around]);
  return around ? props.children : renderRoot(information, props);
}
forwardRef(Root);

function renderRoot(information: RootInformation, { ref, ...props }: RootProps): ComponentChildren {
  const host = information.vcompProps[ELEMENT_HOST];
  if (!host) return h(information.tagName, { ...getHostProps(information, props), ref });
  host._patchRootElement({ props, ref });
  return props.children;
}

/** The props of an element that a tree renders around a component of its own. */
function getHostProps(information: RootInformation, props: PlainRecord): PlainRecord {
  const { vcompProps, observedPropsSet } = information;
  const inherited = Object.entries(getGlobalProps(information)).filter(
    ([name]) => !observedPropsSet.has(name),
  );
  const hostProps: PlainRecord = { [JSX_ATTR]: '', ...Object.fromEntries(inherited), ...props };
  if (isRecord(vcompProps.style) && isRecord(props.style)) {
    hostProps.style = { ...vcompProps.style, ...props.style };
  }
  if (vcompProps.class) hostProps.class = `${vcompProps.class} ${props.class || ''}`;
  return hostProps;
}

export function applyRef(ref: Ref<HTMLElement> | undefined, element: HTMLElement | null): void {
  if (typeof ref === 'function') ref(element);
  else if (ref) ref.current = element;
}

function isRecord(value: unknown): value is PlainRecord {
  return typeof value === 'object' && value !== null;
}

function markInstance(element: HTMLElement, props: VComponentProps): void {
  Object.assign(element, { [CustomElementUtils.VCOMP_INSTANCE]: { props } });
}

/** The element around the output of a component that renders no root of its own. */
function renderAround(information: RootInformation, children: ComponentChildren): ComponentChildren {
  const { tagName, vcompProps } = information;
  if (vcompProps[ELEMENT_HOST]) return children;
  const ref = (element: HTMLElement | null) => element && markInstance(element, vcompProps);
  return h(tagName, { [JSX_ATTR]: '', ...getGlobalProps(information), ref }, children);
}

/** An element around other components, one of which may say more about it in a root. */
class ElementAround {
  #root?: RootProps;
  #element: HTMLElement | null = null;
  #written: PlainRecord = {};
  #ref?: Ref<HTMLElement>;

  constructor(private readonly information: RootInformation) {}

  readonly ref = (element: HTMLElement | null) => {
    this.#element = element;
    if (!element) this.#setRef(undefined);
  };

  /** @param root none when it has gone */
  takeRoot(root?: RootProps): void {
    this.#root = root;
    this.write();
  }

  write(): void {
    if (!this.#element) return;
    const { ref, ...props } = this.#root ?? {};
    const { vcompProps } = this.information;
    const written = this.#root ? getHostProps(this.information, props) : getGlobalProps(this.information);
    if (!this.#root) markInstance(this.#element, vcompProps);
    diffProps(this.#element, written, this.#written, false, false, () => false);
    this.#written = written;
    this.#setRef(ref);
  }

  #setRef(ref?: Ref<HTMLElement>): void {
    if (ref === this.#ref) return;
    applyRef(this.#ref, null);
    applyRef(ref, this.#element);
    this.#ref = ref;
  }
}

function SurroundedComponents(props: { information: RootInformation; children?: ComponentChildren }) {
  const { information, children } = props;
  information.around ??= new ElementAround(information);
  const { around } = information;
  useLayoutEffect(() => around.write());
  const element = h(information.tagName, { [JSX_ATTR]: '', ref: around.ref }, children);
  return h(RootContext.Provider, { value: information }, element);
}

function isRoot(output: ComponentChildren): output is VNode<RootProps> {
  return isValidElement(output) && output.type === Root;
}

/** Whether a component's root stands somewhere in its output, as inside contexts that the component provides. */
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
  ): ComponentChildren {
    const output = render.apply(this, args);
    const vcompProps: VComponentProps = this.props;
    // One record for the component's life: a new one would have its root rendered twice.
    this[INFORMATION] ??= {
      tagName,
      metadata,
      vcompProps,
      observedPropsSet,
    };
    const information = this[INFORMATION];
    information.vcompProps = vcompProps;
    // The root nearly always stands at the top, where it needs no context to be reached.
    if (isRoot(output)) return renderRoot(information, output.props);
    if (!isValidElement(output) || typeof output.type !== 'function')
      return renderAround(information, output);
    if (vcompProps[ELEMENT_HOST] || hasRoot(output)) {
      information.around = undefined;
      return h(RootContext.Provider, { value: information }, output);
    }
    return h(SurroundedComponents, { information }, output);
  };
}
