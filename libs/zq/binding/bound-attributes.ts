/*
 * Turns attributes in the markup into Knockout bindings: a leading colon binds a class, a style or
 * a plain attribute, and "on-" adds a listener. A postprocessor of the binding provider collects
 * them for each element and merges them with the accessors it was handed. Evaluators are created
 * at that point but run only when a binding reads its accessor, so the observables they read
 * become dependencies of that binding. Listeners have a handler of their own, which tears them
 * down when Knockout cleans the element.
 */
import ko, { type BindingAccessors, type BindingContext } from 'knockout';
import { isElementRegistered } from 'zqs/zqcustomelement-registry';
import { AttributeUtils } from 'zqs/zqcustomelement-utils';
import { BoundListeners } from './bound-listeners';
import { followUntilCleaned } from './following';
import { BindingProviderImpl } from './zqbindingprovider';

type Evaluate = () => unknown;

/** Gives the value of a bound attribute: that of its expression, or its own text read as the type. */
function createAttributeEvaluator(
  element: Element,
  { name, value: text }: Attr,
  context: BindingContext,
  type?: 'object' | 'any',
): Evaluate {
  const { expr } = AttributeUtils.getExpressionInfo(text);
  if (expr) {
    const evaluate = BindingProviderImpl.createEvaluator(expr, context);
    // Unwrapping lets an expression yield either a plain value or an observable, and reading the
    // observable here makes it a dependency.
    return () => ko.unwrap(evaluate(context, element));
  }
  // Literal text is converted once, outside the returned function, so every evaluation gives the
  // same value. Without a type it stays a string: "5" is not read as a number.
  const value = type ? AttributeUtils.coerceValue(element, name, text, type) : text;
  return () => value;
}

/**
 * An array becomes one text, so ['a', 'b'] gives "a b" and an empty array gives "". Strings,
 * objects and other values reach the css binding as they are.
 */
function createClassEvaluator(element: Element, attribute: Attr, context: BindingContext): Evaluate {
  const evaluate = createAttributeEvaluator(element, attribute, context, 'any');
  return () => {
    const classes = evaluate();
    return Array.isArray(classes) ? classes.join(' ') : classes;
  };
}

/** The states that these attributes tell are texts, "false" included; elsewhere false takes the attribute away. */
function toAttributeValue(name: string, value: unknown): unknown {
  // Only booleans are turned into text. A null for aria-label stays null, and the attr binding
  // then removes the attribute.
  return typeof value === 'boolean' && /^(aria|data)-/.test(name) ? String(value) : value;
}

/** The accessors that an element's attributes add: those with a leading colon are bound, "on-" adds listeners. */
function createAccessors(element: Element, context: BindingContext): BindingAccessors {
  const accessors: BindingAccessors = {};
  const attributes: [name: string, evaluate: Evaluate][] = [];
  const listeners: [eventType: string, evaluate: Evaluate][] = [];
  for (const attribute of element.attributes) {
    const { name } = attribute;
    // The two special names must be tested before the general colon case, which would otherwise
    // treat them as plain attributes and write over the whole class or style.
    if (name === ':class') {
      accessors.css = createClassEvaluator(element, attribute, context);
    } else if (name === ':style') {
      accessors.style = createAttributeEvaluator(element, attribute, context, 'object');
    } else if (name.startsWith(':')) {
      attributes.push([name.slice(1), createAttributeEvaluator(element, attribute, context)]);
    } else if (name.startsWith('on-') && !isElementRegistered(element.localName)) {
      const property = AttributeUtils.attributeToPropertyName(name);
      const eventType = AttributeUtils.eventListenerPropertyToEventType(property);
      listeners.push([eventType, createAttributeEvaluator(element, attribute, context)]);
    }
  }
  if (attributes.length > 0) {
    // One accessor serves all plain attributes, so a change in any of their expressions evaluates
    // every one of them again.
    accessors.attr = () =>
      Object.fromEntries(attributes.map(([name, evaluate]) => [name, toAttributeValue(name, evaluate())]));
  }
  // The accessor hands over the evaluators without running them; the handler does that while it is
  // following.
  if (listeners.length > 0) accessors._zqListeners_ = () => listeners;
  return accessors;
}

BindingProviderImpl.addPostprocessor({
  getBindingAccessors(node, context, accessors) {
    if (!(node instanceof Element)) return accessors;
    const added = createAccessors(node, context);
    // The library has nothing to follow on elements without bindings, which are most of a page.
    if (Object.keys(added).length === 0) return accessors;
    const authored = accessors?.attr;
    if (added.attr && authored) {
      // The original function is kept in a constant because `added.attr` is replaced next; reading
      // it from `added` inside the new function would make that call itself without end.
      const { attr } = added;
      // The colon attributes win over the authored binding: { title: 'a', lang: 'b' } with a bound
      // title of 'c' gives { title: 'c', lang: 'b' }.
      added.attr = () => ({ ...ko.unwrap(authored()), ...attr() });
    }
    return { ...accessors, ...added };
  },
});

ko.bindingHandlers._zqListeners_ = {
  init(element: Element, valueAccessor: () => [string, Evaluate][], _allBindings, _viewModel, context) {
    const listeners = new BoundListeners(element, context);
    followUntilCleaned(element, () => {
      // Evaluating inside the followed function ties the listeners to the observables that their
      // expressions read.
      for (const [eventType, evaluate] of valueAccessor()) listeners.setListener(eventType, evaluate());
    });
    ko.utils.domNodeDisposal.addDisposeCallback(element, () => listeners.teardown());
  },
};
