import ko, { type BindingContext } from 'knockout';
import { isElementRegistered, isVComponent } from 'zqs/zqcustomelement-registry';
import {
  AttributeUtils,
  CustomElementUtils,
  type ExpressionInfo,
  noteAuthoredExpressions,
} from 'zqs/zqcustomelement-utils';
import { nameAccessor } from '../expressions/bindings-text';
import { bindContent } from '../markup/filled-elements';
import { keepContentSlots } from '../markup/zqbindslots';
import { followUntilCleaned } from '../observables/following';
import { endCleaning } from '../provider/node-cleaning';
import { _ObservableBindingProvider } from '../provider/observable-binding-provider';
import { BindingProviderImpl } from '../provider/zqbindingprovider';
import { type BindableElement, takesValuesAtOnce } from './bound-property';
import { ExpressionPropertyUpdater } from './expression-property-updater';
import { createChildContext, getPropertyBindings, PropertyPublisher } from './provided-values';

interface ElementBindingValue {
  /** Sets properties at once when their observables change. */
  skipThrottling: boolean;
  /** The expressions in the element's attributes, as its author wrote them. */
  expressions: ReadonlyMap<string, ExpressionInfo>;
}

/** Virtual-DOM elements report changes of their attributes by this event. */
const ATTRIBUTE_CHANGED = 'attribute-changed';

/** The binding of one custom element to its context: attributes, listeners, and what it takes from ancestors. */
class ElementBinding implements EventListenerObject {
  readonly #publisher?: PropertyPublisher;
  #updater?: ExpressionPropertyUpdater;

  constructor(
    private readonly element: BindableElement,
    private readonly context: BindingContext,
  ) {
    this.#publisher = PropertyPublisher.create(element);
    if (isVComponent(element.localName)) element.addEventListener(ATTRIBUTE_CHANGED, this);
  }

  /** Binds the element anew, for the view model that its context holds now. */
  bind({ skipThrottling, expressions }: ElementBindingValue): void {
    const state = CustomElementUtils.getElementState(this.element);
    state?.startApplyingBindings();
    this.#updater?.teardown();
    endCleaning(this.element);
    const publisher = this.#publisher;
    const onSet = publisher && ((path: string, value: unknown) => publisher.publish(path, value));
    const updater = new ExpressionPropertyUpdater(this.element, this.context, skipThrottling, onSet);
    this.#updater = updater;
    try {
      for (const [attribute, info] of expressions) {
        if (!attribute.startsWith(':')) updater.bindAttribute(attribute, info);
      }
      this.#consumeProvidedValues(updater);
    } catch (error) {
      // Nobody else would end the element's creation, which keeps the page busy.
      state?.rejectBindingProvider(error);
      throw error;
    }
    _ObservableBindingProvider.getInstance().__NotifyBindingsApplied(this.element);
  }

  /** From here on the attribute holds a plain value, whatever its text looks like. */
  handleEvent({ detail }: CustomEvent<{ attribute: string }>): void {
    this.#updater?.releaseAttribute(detail.attribute);
  }

  createChildContext(): BindingContext {
    return createChildContext(this.context, this.#publisher?.provideMap);
  }

  release(): void {
    this.#updater?.teardown();
    this.#publisher?.teardown();
    this.element.removeEventListener(ATTRIBUTE_CHANGED, this);
    _ObservableBindingProvider.getInstance().__NotifyBindingsDisposed(this.element);
  }

  /** Takes what ancestors provide, except where the element's own attribute says something. */
  #consumeProvidedValues(updater: ExpressionPropertyUpdater): void {
    const { $provided } = this.context;
    for (const [property, { consume }] of getPropertyBindings(this.element)) {
      if (!consume || !$provided || !Object.hasOwn($provided, consume.name)) continue;
      if (this.element.hasAttribute(AttributeUtils.propertyNameToAttribute(property))) continue;
      updater.bindProperty(property, () => $provided[consume.name]);
    }
  }
}

BindingProviderImpl.addPostprocessor({
  getBindingAccessors(node, _context, accessors) {
    if (!(node instanceof Element) || !node.localName.includes('-')) return accessors;
    if (!isElementRegistered(node.localName)) {
      noteAuthoredExpressions(node);
      return accessors;
    }
    const value = {
      skipThrottling: takesValuesAtOnce(node),
      // Read here, before other bindings write text into the attributes.
      expressions: CustomElementUtils.getElementState(node)?.getAuthoredExpressions(),
    };
    return { ...accessors, _zqCustomElement: nameAccessor(() => value, node) };
  },
});

ko.bindingHandlers._zqCustomElement = {
  after: ['attr'],
  init(element: BindableElement, valueAccessor, allBindings, _viewModel, context) {
    keepContentSlots(element);
    const binding = new ElementBinding(element, context);
    ko.utils.domNodeDisposal.addDisposeCallback(element, () => binding.release());
    // The accessor depends on the context's view model, so another one binds the element anew.
    followUntilCleaned(element, () => {
      const value: ElementBindingValue = valueAccessor();
      ko.ignoreDependencies(() => binding.bind(value));
    });

    const childContext = binding.createChildContext();
    // Read each time, since another view model brings others.
    const getContent = () => allBindings.get('_zqContent_');
    if (getContent()) bindContent(element, getContent, childContext);
    else if (childContext === context) return undefined;
    else ko.applyBindingsToDescendants(childContext, element);
    return { controlsDescendantBindings: true };
  },
};
