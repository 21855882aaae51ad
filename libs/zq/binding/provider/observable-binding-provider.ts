import ko, { type BindingContext, type Computed } from 'knockout';
import { CustomElementUtils } from 'zqs/zqcustomelement-utils';
import { BindingProviderImpl } from './zqbindingprovider';

/** The binding provider that elements keep once their bindings are applied, and that template engines work with. */
export class _ObservableBindingProvider {
  static readonly #instance = new _ObservableBindingProvider();

  static getInstance(): _ObservableBindingProvider {
    return _ObservableBindingProvider.#instance;
  }

  __NotifyBindingsApplied(element: Element): void {
    CustomElementUtils.getElementState(element)?.resolveBindingProvider(this);
  }

  __NotifyBindingsDisposed(element: Element): void {
    CustomElementUtils.getElementState(element)?.disposeBindingProvider();
  }

  __ContextFor(node: Node): BindingContext | undefined {
    return ko.contextFor(node);
  }

  __ExtendBindingContext(
    context: BindingContext | null | undefined,
    properties: unknown,
    alias: string | null | undefined,
    templateAlias: string | null | undefined,
    componentElement: Element,
  ): BindingContext {
    return BindingProviderImpl.extendBindingContext(
      context,
      properties,
      alias,
      templateAlias,
      componentElement,
    );
  }

  /** Releases the bindings of a node and of everything below it. */
  __CleanNode(node: Node): void {
    ko.cleanNode(node);
  }

  /** Evaluates the function, and again when an observable that it read has changed. Dispose of the result. */
  __ObservableComputed<T>(evaluate: () => T): Computed<T> {
    return ko.computed(evaluate);
  }

  /** Whether the computed value that is being evaluated runs for the first time. */
  __ObservableIsInitial(): boolean {
    return ko.computedContext.isInitial();
  }
}
