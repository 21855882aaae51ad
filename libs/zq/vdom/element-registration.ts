import { Component, type ComponentClass, type FunctionComponent } from 'preact';
import { JSX_ATTR } from 'zqs/zqattributes';
import type { PlainRecord } from 'zqs/zqcore-base';
import type { MetadataFor, MethodsOf, PropsOf } from 'zqs/zqcustomelement';
import { registerElement as enterInRegistry } from 'zqs/zqcustomelement-registry';
import { AttributeUtils, awaitFocus, TorvikElementError, takeOverValues } from 'zqs/zqcustomelement-utils';
import { Logger } from 'zqs/zqlogger';
import { type ComponentMetadata, MetadataUtils } from 'zqs/zqmetadatautils';
import type { ComponentStatics, VComponentClass } from './component-class';
import type { TranslationBundles } from './component-texts';
import { extendMetadata } from './environment-metadata';
import { IntrinsicElement } from './intrinsic-element';
import { overrideRender } from './root';
import { type ElementHelper, HTMLTorvikElement } from './torvik-element';
import { valueBasedElement } from './value-based-element';
import { VComponentState } from './vcomponent-state';

type Method = (...args: unknown[]) => unknown;

/** The element of a virtual-DOM component. Each registered tag has a subclass of its own. */
export abstract class HTMLVComponentElement extends HTMLTorvikElement {
  static readonly metadata: ComponentMetadata;
  static readonly component: VComponentClass;
  /** The global properties that the component takes as props, and the attributes of these. */
  static readonly rootObservedProperties: ReadonlySet<string>;
  static readonly rootObservedAttrSet: ReadonlySet<string>;
  /** Frozen, and shared by all elements of the tag. */
  static readonly defaultProps: PlainRecord | null;
  static readonly translationBundleMap?: TranslationBundles;

  static get observedAttributes(): string[] {
    return [
      ...MetadataUtils.getFlattenedAttributes(this.metadata.properties ?? {}),
      ...this.rootObservedAttrSet,
    ];
  }

  constructor() {
    super();
    takeOverValues(this, this._getClass().metadata.properties);
  }

  /** Takes an attribute also from the component, which may have it in the element's place. */
  override removeAttribute(name: string): void {
    const hasMoved = !this.hasAttribute(name) && this._getClass().rootObservedAttrSet.has(name);
    super.removeAttribute(name);
    if (hasMoved) this.attributeChangedCallback(name, '', null);
  }

  _getClass(): VComponentElementClass {
    return this.constructor as VComponentElementClass;
  }

  override _createHelper(): ElementHelper {
    if (this.hasAttribute(JSX_ATTR)) return valueBasedElement;
    const { component, metadata, rootObservedProperties, defaultProps } = this._getClass();
    return new IntrinsicElement(this, component, metadata, rootObservedProperties, defaultProps);
  }
}

export type VComponentElementClass = typeof HTMLVComponentElement;

/** Gives the element class an accessor for each property. */
function addPropGetterSetters(elementClass: VComponentElementClass, names: string[]): void {
  for (const name of names) {
    Object.defineProperty(elementClass.prototype, name, {
      enumerable: true,
      configurable: true,
      get(this: HTMLVComponentElement) {
        return this.getProperty(name);
      },
      set(this: HTMLVComponentElement, value: unknown) {
        this.setProperty(name, value);
      },
    });
  }
}

/** Gives the element class a function for each public method of the component. */
function addMethods(elementClass: VComponentElementClass, names: string[]): void {
  for (const name of names) {
    const callComponent = function (this: HTMLVComponentElement, ...args: unknown[]): unknown {
      const helper = this._getHelper();
      if (!(helper instanceof IntrinsicElement)) {
        throw new TorvikElementError(
          this,
          'Cannot access element methods when rendered as a value based element.',
        );
      }
      const component = helper.ref.current as unknown as Record<string, Method> | null;
      if (component) return component[name](...args);
      if (name !== 'focus' || !this.isConnected) {
        throw new TorvikElementError(this, 'Cannot access methods before element is upgraded.');
      }
      // Its texts or templates may still be loading.
      awaitFocus(this, () => callComponent.apply(this, args));
      return undefined;
    };
    Object.defineProperty(elementClass.prototype, name, {
      value: callComponent,
      configurable: true,
      writable: true,
    });
  }
}

function registerElement(
  tagName: string,
  metadata: ComponentMetadata,
  component: VComponentClass,
  observedProperties: ReadonlySet<string>,
  observedAttributes: ReadonlySet<string>,
  translationBundleMap: TranslationBundles | undefined,
): void {
  class VComponentElement extends HTMLVComponentElement {
    static override readonly metadata = metadata;
    static override readonly component = component;
    static override readonly rootObservedProperties = observedProperties;
    static override readonly rootObservedAttrSet = observedAttributes;
    static override readonly defaultProps = MetadataUtils.deepFreeze(
      (component.defaultProps ?? null) as PlainRecord | null,
    );
    static override readonly translationBundleMap = translationBundleMap;
  }
  addPropGetterSetters(VComponentElement, Object.keys(metadata.properties ?? {}));
  addMethods(VComponentElement, Object.keys(metadata.methods ?? {}));
  const registration = {
    descriptor: { metadata },
    stateClass: VComponentState,
    vcomp: true,
    cache: { contexts: component._consumedContexts },
  };
  enterInRegistry(tagName, registration, VComponentElement);
}

/** A class whose props, methods and metadata agree with what the map of components says of the tag. */
type ClassFor<T extends string> = T extends keyof TorvikComponents
  ? VComponentClass & {
      new (props: PropsOf<TorvikComponents[T]>): MethodsOf<TorvikComponents[T]>;
      _metadata?: MetadataFor<T>;
    }
  : VComponentClass;

/** Hand-written metadata need not list once more what the component reports. */
function listReportedProperties({ properties = {} }: ComponentMetadata): string[] {
  return Object.keys(properties).filter((name) => properties[name].writeback);
}

// biome-ignore lint/suspicious/noExplicitAny: components outside the map take what they like
type PropsFor<T extends string, Others = any> = T extends keyof TorvikComponents
  ? PropsOf<TorvikComponents[T]>
  : Others;

/** What classes have as statics, functions have as members. */
type FunctionFor<T extends string> = FunctionComponent<PropsFor<T>> & ComponentStatics;

type OwnProps<F> = F extends (props: infer P) => unknown ? P : never;

interface Registration<T extends string> {
  /** The context is there where the decorators of the language itself are in use. */
  (componentClass: ClassFor<T>, context?: ClassDecoratorContext): void;
  /** Gives the component for use in TSX. */
  <F extends FunctionFor<T>>(component: F): ComponentClass<PropsFor<T, OwnProps<F>>>;
}

type AnyFunction = FunctionComponent & ComponentStatics;

function isClass(component: VComponentClass | AnyFunction): component is VComponentClass {
  return component.prototype?.render !== undefined;
}

/** Calls the function as its own render, so that hooks and the root find their component. */
function makeClass(component: AnyFunction): VComponentClass {
  class FunctionRoot extends Component {
    static override displayName = component.displayName ?? component.name;

    override render() {
      return component(this.props);
    }
  }
  return Object.assign(FunctionRoot, component);
}

/** Registers a virtual-DOM component, a class or a function, as the element of a tag. */
export function customElement<T extends string>(tagName: T): Registration<T> {
  const register = (component: VComponentClass | AnyFunction, context?: ClassDecoratorContext) => {
    if (isClass(component)) {
      // Such decorators get a class before it has its static members.
      if (context) context.addInitializer(() => registerClass(tagName, component));
      else registerClass(tagName, component);
      return undefined;
    }
    const componentClass = makeClass(component);
    registerClass(tagName, componentClass);
    return componentClass;
  };
  return register as Registration<T>;
}

function registerClass(tagName: string, componentClass: VComponentClass): void {
  const metadata = componentClass._metadata ?? componentClass.metadata ?? {};
  metadata.extension = { _WRITEBACK_PROPS: listReportedProperties(metadata), ...metadata.extension };
  extendMetadata(metadata);
  const observedProperties = new Set(metadata.extension?._OBSERVED_GLOBAL_PROPS);
  const observedAttributes = new Set(
    [...observedProperties].map((name) => AttributeUtils.getGlobalAttrForProp(name) ?? name),
  );
  overrideRender(tagName, componentClass, metadata, observedProperties);
  const bundles = componentClass._translationBundleMap ?? componentClass.translationBundleMap;
  registerElement(tagName, metadata, componentClass, observedProperties, observedAttributes, bundles);
  if (componentClass.metadata && !componentClass._metadata) {
    Logger.warn(`Component ${tagName} is compiled with Torvik version prior to 14.0.0`);
  }
}
