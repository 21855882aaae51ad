/*
 * Turns attributes with a leading colon or "on-" into Knockout accessors when the binding provider
 * processes an element. Names are checked first, so elements without such attributes cost little;
 * for the others, evaluators are created once and run when a binding reads them. Classes and
 * styles pass through their own converters, while other attributes share one accessor that is
 * merged with an authored attr binding. Form controls get a second accessor that writes the same
 * values to their properties, and listeners are held by a handler that tears them down when the
 * element is cleaned.
 */
import ko, { type BindingAccessors, type BindingContext } from 'knockout';
import { isElementRegistered } from 'zqs/zqcustomelement-registry';
import { AttributeUtils } from 'zqs/zqcustomelement-utils';
import { nameAccessor } from '../expressions/bindings-text';
import { createLastingHandler, followUntilCleaned } from '../observables/following';
import { BindingProviderImpl } from '../provider/zqbindingprovider';
import { isControlState, toAttributeValue } from './attribute-texts';
import { BoundListeners } from './bound-listeners';
import { toClassRecord, toStyleRecord } from './classes-and-styles';

type Evaluate = () => unknown;
type BoundAttribute = [name: string, evaluate: Evaluate];

/** Gives the value of a bound attribute: that of its expression, or its own text, which may be read as JSON. */
function createAttributeEvaluator(
  element: Element,
  { name, value: text }: Attr,
  context: BindingContext,
  isJson = false,
): Evaluate {
  // An expression is evaluated anew on each read and its result unwrapped, so an observable it
  // yields is followed. Literal text is converted at most once, here, and then stays fixed.
  const { expr } = AttributeUtils.getExpressionInfo(text);
  if (expr) {
    const evaluate = BindingProviderImpl.createEvaluator(expr, context);
    return () => ko.unwrap(evaluate(context, element));
  }
  const value = isJson ? AttributeUtils.coerceValue(element, name, text, 'any') : text;
  return () => value;
}

function createAttributeAccessors(element: Element, attributes: BoundAttribute[]): BindingAccessors {
  if (attributes.length === 0) return {};
  const accessors: BindingAccessors = {
    attr: () =>
      Object.fromEntries(attributes.map(([name, evaluate]) => [name, toAttributeValue(name, evaluate())])),
  };
  // These names stay in `attr` as well, so for an input a bound value is written both as attribute
  // and as property.
  const states = attributes.filter(([name]) => isControlState(element, name));
  if (states.length > 0) {
    // Null and undefined become an empty text, because assigning undefined to an input's value
    // would show the word "undefined". For `checked` the empty text counts as false.
    accessors._zqState_ = () =>
      Object.fromEntries(states.map(([name, evaluate]) => [name, evaluate() ?? '']));
  }
  return accessors;
}

/**
 * Looks at the name alone, so it also accepts "on-" attributes of registered elements, which
 * createAccessors then passes over.
 */
function isBound(attribute: string): boolean {
  return attribute.startsWith(':') || attribute.startsWith('on-');
}

/** The accessors that an element's attributes add: those with a leading colon are bound, "on-" adds listeners. */
function createAccessors(element: Element, context: BindingContext): BindingAccessors {
  const accessors: BindingAccessors = {};
  const attributes: BoundAttribute[] = [];
  const listeners: [eventType: string, evaluate: Evaluate][] = [];
  for (const attribute of element.attributes) {
    const { name } = attribute;
    // Class and style come before the general colon case, which would otherwise take them as plain
    // attributes.
    if (name === ':class') {
      const evaluate = createAttributeEvaluator(element, attribute, context, true);
      accessors.css = () => toClassRecord(element, evaluate());
    } else if (name === ':style') {
      const evaluate = createAttributeEvaluator(element, attribute, context, true);
      accessors.style = () => toStyleRecord(element, evaluate());
    } else if (name.startsWith(':')) {
      // The colon is cut off, so ":title" sets the attribute "title".
      attributes.push([name.slice(1), createAttributeEvaluator(element, attribute, context)]);
    } else if (name.startsWith('on-') && !isElementRegistered(element.localName)) {
      const property = AttributeUtils.attributeToPropertyName(name);
      const eventType = AttributeUtils.eventListenerPropertyToEventType(property);
      listeners.push([eventType, createAttributeEvaluator(element, attribute, context)]);
    }
  }
  // Only the evaluators are passed on here; they run in the handler, where their dependencies are
  // followed.
  if (listeners.length > 0) accessors._zqListeners_ = () => listeners;
  return { ...accessors, ...createAttributeAccessors(element, attributes) };
}

BindingProviderImpl.addPostprocessor({
  getBindingAccessors(node, context, accessors) {
    // The library has nothing to follow on elements without bindings, which are most of a page.
    if (!(node instanceof Element && node.getAttributeNames().some(isBound))) return accessors;
    const added = createAccessors(node, context);
    // Still needed after the check of names: an element whose only match is an "on-" attribute
    // that was passed over adds nothing, and its accessors are returned untouched.
    if (Object.keys(added).length === 0) return accessors;
    const authored = accessors?.attr;
    if (added.attr && authored) {
      // Taken out before `added.attr` is replaced, since the new function would otherwise call
      // itself. On equal names the colon attribute wins over the authored one.
      const { attr } = added;
      added.attr = () => ({ ...ko.unwrap(authored()), ...attr() });
    }
    // This comes after the merge, so that the final attr accessor is the one that gets named.
    for (const accessor of Object.values(added)) nameAccessor(accessor, node);
    // Apart from attr, which is merged above, an added accessor takes the place of an authored one
    // with the same name.
    return { ...accessors, ...added };
  },
});

ko.bindingHandlers._zqState_ = createLastingHandler({
  // Sets properties rather than attributes: { value: 'x' } becomes element.value = 'x', which
  // takes effect even after the user has typed.
  update: (element, valueAccessor) => Object.assign(element, valueAccessor()),
});

ko.bindingHandlers._zqListeners_ = {
  init(element: Element, valueAccessor: () => [string, Evaluate][], _allBindings, _viewModel, context) {
    const listeners = new BoundListeners(element, context);
    // Each run evaluates all listener expressions and sets each result for its event type on the
    // same BoundListeners, which lasts as long as the binding.
    followUntilCleaned(element, () => {
      for (const [eventType, evaluate] of valueAccessor()) listeners.setListener(eventType, evaluate());
    });
    ko.utils.domNodeDisposal.addDisposeCallback(element, () => listeners.teardown());
  },
};
