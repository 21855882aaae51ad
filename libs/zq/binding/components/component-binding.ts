import ko, { type AllBindings, type BindingContext, type BindingHandler } from 'knockout';
import { type PlainRecord, registerLegacyNamespaceProp, ZqObject } from 'zqs/zqcore-base';
import { services } from 'zqs/zqservices';
import { OPTION_MAP, splitBindingValue } from '../expressions/split-accessor';
import { createLastingHandler } from '../observables/following';
import { toPlainValue } from '../observables/observed-values';
import { BindingProviderImpl } from '../provider/zqbindingprovider';
import { BoundComponent, removeDotNotationOptions } from './bound-component';
import { type ManagedAttributes, ManagedAttributesRegistry } from './managed-attributes';

export interface ComponentBindingOptions {
  /** The widget that the binding serves; without it, each binding's value names its own as `component`. */
  componentName?: string;
}

/**
 * Creates components from bindings in the markup: the members of the binding's value are the component's options.
 * What the user changes is written back to the expressions that gave the options.
 */
export class ComponentBinding extends ZqObject implements BindingHandler {
  /** Under this key an inline binding's record has the expression of each option. */
  static readonly _OPTION_MAP: typeof OPTION_MAP = OPTION_MAP;
  static readonly #defaultInstance = new ComponentBinding('zqComponent');

  readonly #options: ComponentBindingOptions;
  readonly #managedAttributes = new ManagedAttributesRegistry();
  readonly #components = new WeakMap<Element, BoundComponent>();

  /** @param names the bindings that the instance serves */
  constructor(names: string | string[], options: string | ComponentBindingOptions = {}) {
    super();
    this.#options = typeof options === 'string' ? { componentName: options } : options;
    const bindingNames = [names].flat();
    for (const name of bindingNames) ko.bindingHandlers[name] = createLastingHandler(this);
    BindingProviderImpl.addPostprocessor({
      getBindingAccessors(node, context, accessors, wrapped) {
        const name = accessors && bindingNames.find((bindingName) => bindingName in accessors);
        return name ? splitBindingValue(name, node, context, accessors, wrapped) : accessors;
      },
    });
  }

  /** The instance that serves the binding "zqComponent". */
  static getDefaultInstance(): ComponentBinding {
    return ComponentBinding.#defaultInstance;
  }

  static __getBindingLibraryVersion(): string {
    return ko.version;
  }

  static __removeDotNotationOptions = removeDotNotationOptions;
  static _toJS = toPlainValue;

  setupManagedAttributes(record: ManagedAttributes): void {
    this.#managedAttributes.register(record);
  }

  /** The component may change what it finds below its element, so that is bound before. */
  readonly init = (
    element: HTMLElement,
    _valueAccessor: () => unknown,
    _allBindings: AllBindings,
    _viewModel: unknown,
    context: BindingContext,
  ) => {
    // The page may have cleaned the element, and binds it anew.
    this.#components.get(element)?.removeFrame();
    this.#components.delete(element);
    ko.applyBindingsToDescendants(context, element);
    return { controlsDescendantBindings: true };
  };

  readonly update = (
    element: HTMLElement,
    valueAccessor: () => unknown,
    allBindings: AllBindings,
    _viewModel: unknown,
    context: BindingContext,
  ) => {
    const value = ko.unwrap(valueAccessor()) as PlainRecord;
    const widgetName = this.#options.componentName ?? (ko.unwrap(value.component) as string);
    ko.ignoreDependencies(() => {
      const current = this.#components.get(element);
      if (current?.widgetName === widgetName) {
        current.addOptions();
        return;
      }
      current?.destroy();
      const managed = this.#managedAttributes.find(widgetName);
      const component = new BoundComponent(widgetName, managed, element, valueAccessor, allBindings, context);
      this.#components.set(element, component);
    });
  };
}

ZqObject.createSubclass(ComponentBinding, ZqObject, 'zq.ComponentBinding');
services.getBindingLibraryVersion = ComponentBinding.__getBindingLibraryVersion;
registerLegacyNamespaceProp('ComponentBinding', ComponentBinding);
