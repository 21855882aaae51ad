import {
  type Environment,
  EnvironmentContext,
  RootEnvironmentProvider,
  type User,
} from '@kestavo/kestavotorvik-vdom/UNSAFE_Environment';
import { LayerContext, type LayerHost } from '@kestavo/kestavotorvik-vdom/UNSAFE_Layer';
import { h, type JSX, type Ref, render } from 'preact';
import { Config } from 'zqs/zqconfig';
import type { PlainRecord } from 'zqs/zqcore-base';
import {
  AttributeUtils,
  type BindingProviderMarks,
  CHILD_BINDING_PROVIDER,
  CustomElementUtils,
  endAwaitedFocus,
  relocatingSlots,
} from 'zqs/zqcustomelement-utils';
import { DomUtils } from 'zqs/zqdomutils';
import type { ComponentMetadata } from 'zqs/zqmetadatautils';
import { services } from 'zqs/zqservices';
import { createBatch } from './batches';
import type { VComponentClass } from './component-class';
import { ElementSlots } from './element-slots';
import type { ContextMap } from './environment-wrapper';
import { diffProps, diffStyles, type Styles } from './host-props';
import { createHostRoot } from './host-root';
import { applyRef, ELEMENT_HOST, type ElementHost, type HostNode } from './root';
import { _debounce } from './scheduling';
import type { ElementHelper } from './torvik-element';

/** The direction is only named where it isn't the usual one. */
function getUser(): User {
  const locale = Config.getLocale();
  return DomUtils.getReadingDirection() === 'rtl' ? { locale, direction: 'rtl' } : { locale };
}

/** What a component can have besides the library's own hooks. */
export interface MovableComponent {
  /** Its element stands elsewhere in the page. Browsers have put what scrolls in it back to the top. */
  componentDidMove?(): void;
}

type Connection = 'connect' | 'disconnect';

const renderLater = createBatch(_debounce);
const verifyLater = createBatch(queueMicrotask);

/** The object behind each element of a virtual-DOM component, which renders the component into the element. */
export class IntrinsicElement extends ElementSlots implements ElementHelper, ElementHost {
  /** The tree last rendered; none before the first render, and while the element is out of the page. */
  _vdom?: JSX.Element;
  #verifying?: Connection;
  #isRenderQueued = false;
  #environment?: Environment;
  #providedEnvironment?: Environment;
  #rootRef?: Ref<HTMLElement>;
  readonly #hostRoot = createHostRoot(this.element);
  readonly #layerHost: LayerHost = {
    getHost: () => services.popups?.getLayerHost(this.element) ?? document.body,
    owner: this.element,
  };

  constructor(
    element: HTMLElement,
    private readonly componentClass: VComponentClass,
    metadata: ComponentMetadata,
    controlledProperties: ReadonlySet<string>,
    defaultProps: PlainRecord | null,
  ) {
    super(element, metadata, controlledProperties, defaultProps);
  }

  connectedCallback(): void {
    this._verifyConnectDisconnect('connect');
  }

  disconnectedCallback(): void {
    this._verifyConnectDisconnect('disconnect');
  }

  /** Acts a microtask later, and only if the element then is where it was first said to be: moves cost nothing. */
  _verifyConnectDisconnect(connection: Connection): void {
    if (!this.#verifying) {
      verifyLater(() => {
        const isConfirmed = this.#verifying === connection;
        const hasMoved = !isConfirmed && connection === 'disconnect';
        this.#verifying = undefined;
        if (hasMoved) (this.ref.current as MovableComponent | null)?.componentDidMove?.();
        if (!isConfirmed) return;
        if (connection === 'connect') this._verifiedConnect();
        else this._verifiedDisconnect();
      });
    }
    this.#verifying = connection;
  }

  _verifiedConnect(): void {
    if (this.state.isComplete()) {
      this.#create();
      return;
    }
    this.state.startCreationCycle();
    if (!this.state.isCreating()) return;
    this.state.setBindingsDisposedCallback(() => this._handleBindingsDisposed());
    this.state.setCreateCallback(() => this.#create());
  }

  _verifiedDisconnect(): void {
    if (!this.state.isComplete()) {
      endAwaitedFocus(this.element);
      this.state.pauseCreationCycle();
      return;
    }
    this.state.resetCreationCycle();
    render(null, this.#hostRoot);
    this._disconnectSlots();
    this._applyRef(this.#rootRef, null);
    this.#rootRef = undefined;
    this._vdom = undefined;
  }

  /** Not in a microtask: those run while an event is still on its way to the element and its new listeners. */
  _queueRender(): void {
    if (this.#isRenderQueued) return;
    this.#isRenderQueued = true;
    renderLater(() => {
      const isDue = this.#isRenderQueued;
      // Cleared first: what the render itself asks for is a render of its own.
      this.#isRenderQueued = false;
      if (isDue && this._vdom) this._render();
    });
  }

  _render(): void {
    if (!this._vdom) this.#initializeProps();
    // This render answers whatever has been asked for.
    this.#isRenderQueued = false;
    this._updateSlotProps();
    this._setupEnvironmentContextObj();
    const component = h(this.componentClass, this._props);
    // Not enumerable, so that a component doesn't hand it on with its props.
    Object.defineProperty(component.props, ELEMENT_HOST, { value: this });
    let tree: JSX.Element = component;
    for (const [context, value] of this.#contexts ?? []) {
      if (context !== EnvironmentContext) tree = h(context.Provider, { value }, tree);
    }
    // Called, not rendered: every element would pay for one more component.
    tree = RootEnvironmentProvider({ environment: this.#environment as Environment, children: tree });
    this._vdom = h(LayerContext.Provider, { value: this.#layerHost }, tree);
    this.#whilePatching(() => render(this._vdom as JSX.Element, this.#hostRoot));
  }

  /** Brings the environment up to date, and keeps its identity while nothing in it has changed. */
  _setupEnvironmentContextObj(): void {
    const surrounding = this.#contexts?.get(EnvironmentContext) as Environment | undefined;
    // Trees that provide no environment have an empty one, which all of them share.
    const provided = surrounding && Object.keys(surrounding).length > 0 ? surrounding : undefined;
    if (!this.#environment || (provided && provided !== this.#providedEnvironment)) {
      this.#providedEnvironment = provided;
      this.#environment = provided ?? { user: getUser() };
      this.extendTranslationBundleMap();
    }
    const { colorScheme, scale } = this.#environment;
    const ownScheme = (this._props.__zq_private_color_scheme as string) || colorScheme;
    const ownScale = (this._props.__zq_private_scale as string) || scale;
    if (ownScheme !== colorScheme || ownScale !== scale) {
      this.#environment = { ...this.#environment, colorScheme: ownScheme, scale: ownScale };
    }
  }

  /** Adds the component's texts to the environment, for the whole tree that shares it. */
  extendTranslationBundleMap(): void {
    const environment = this.#environment as Environment;
    const bundles = this.state.getTranslationBundleMap();
    environment.translations ??= bundles;
    for (const [id, bundle] of Object.entries(bundles)) environment.translations[id] ||= bundle;
  }

  /** Writes what the component's root says about the element to it. */
  _patchRootElement({ props, ref }: HostNode): void {
    this.#whilePatching(() => {
      const oldProps = { ...this.rootProps, ...this._getInitialRootProps() };
      diffProps(this.element, props, oldProps, false, false, (element, name, value, oldValue) =>
        this._setPropertyOverrides(element, name, value, oldValue),
      );
    });
    this.rootProps = props;
    if (ref === this.#rootRef) return;
    this._applyRef(this.#rootRef, null);
    this._applyRef(ref, this.element);
    this.#rootRef = ref;
  }

  /**
   * The global attributes that the page has set and the component takes as props. They leave the element, unless the
   * root puts them there again, so that no two elements claim one role or label. The id stays: others look the
   * element up by it.
   */
  _getInitialRootProps(): PlainRecord {
    const taken = [...this.controlledProperties].filter((name) => {
      const text = this.element.getAttribute(AttributeUtils.getGlobalAttrForProp(name) ?? name);
      return name !== 'id' && text !== null && !this.isFromRoot(name, text);
    });
    return Object.fromEntries(taken.map((name) => [name, this._props[name]]));
  }

  /** Classes and styles that others gave the element stay. */
  _setPropertyOverrides(element: HTMLElement, name: string, value: unknown, oldValue: unknown): boolean {
    if (name === 'class' || name === 'className') {
      const { getClassSet } = CustomElementUtils;
      // A condition that doesn't hold gives false in place of a class.
      const oldClasses = getClassSet((oldValue || '') as string);
      this.state.PatchClasses(oldClasses, getClassSet((value || '') as string));
      return true;
    }
    if (name !== 'style' || typeof value === 'string' || typeof oldValue === 'string') return false;
    diffStyles(element.style, (value ?? {}) as Styles, (oldValue ?? {}) as Styles);
    return true;
  }

  _applyRef(ref: Ref<HTMLElement> | undefined, element: HTMLElement | null): void {
    applyRef(ref, element);
  }

  get #contexts(): ContextMap | undefined {
    return this._props.__zq_private_contexts as ContextMap | undefined;
  }

  /** Renders the component for the first time since the element came into the page. */
  #create(): void {
    // An element that has left meanwhile is created when it comes back.
    if (!this.element.isConnected) return;
    const slotMap = this.state.getSlotMap();
    if (slotMap) this._reconnectSlots(slotMap);
    else Object.assign(this._props, this._removeAndConvertSlotsToProps());
    (this.element as BindingProviderMarks)[CHILD_BINDING_PROVIDER] = 'vdom';
    this._render();
    this._parkUnrenderedNodes();
    endAwaitedFocus(this.element);
  }

  #initializeProps(): void {
    const { events, extension } = this.metadata;
    this._initializePropsFromDom();
    if (events) this._initializeActionCallbacks(events);
    if (extension?._WRITEBACK_PROPS) this._initializeWritebackCallbacks(extension._WRITEBACK_PROPS);
    this._playbackEarlyPropertySets();
  }

  #whilePatching(write: () => void): void {
    const wasPatching = this.patching;
    this.patching = true;
    try {
      relocatingSlots(write);
    } finally {
      this.patching = wasPatching;
    }
  }
}
