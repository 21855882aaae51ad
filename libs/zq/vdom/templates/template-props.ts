import { isControlState, parseStyles, toAttributeValue } from 'zqs/zqbindmarkup';
import { BaseCustomElementBridge } from 'zqs/zqcustomelement';
import { getPropertiesForElementTag } from 'zqs/zqcustomelement-registry';
import { AttributeUtils, CustomElementUtils } from 'zqs/zqcustomelement-utils';
import type { ExpressionNode } from 'zqs/zqexpression';
import { MetadataUtils, type PropertiesMetadata, type PropertyMetadata } from 'zqs/zqmetadatautils';
import type { HTMLTorvikElement } from '../torvik-element';
import {
  _createExpressionEvaluator,
  _createExpressionNode,
  _postprocessClassNameValue,
  createListenerHandler,
  createTwoWayBinding,
  type EventHandler,
  readStyles,
} from './template-expressions';
import { _createCallNodeWithContext, list, literal, type Properties } from './template-nodes';

/** What no prop can say, and the element is told once it exists. */
interface ElementUpdate {
  value: ExpressionNode;
  apply(element: HTMLTorvikElement, value: unknown, oldValue: unknown): void;
}

/** What the attributes of an element in a template say. */
interface ElementMeaning {
  /** The props of its virtual node. */
  properties: Properties;
  /** The properties that the element is told of once it exists. */
  toldProperties: Properties;
}

/** Toolkit elements give themselves classes too, which stay. */
function patchClasses(element: Element, classes: unknown, oldClasses: unknown): void {
  const { getClassSet, getElementState } = CustomElementUtils;
  getElementState(element)?.PatchClasses(getClassSet(oldClasses as string), getClassSet(classes as string));
}

/** What the attributes of one element in a template mean for its virtual node. */
class ElementProps {
  readonly #properties: Properties = {};
  readonly #toldProperties: Properties = {};
  readonly #classes: ExpressionNode[] = [];
  readonly #styles: ExpressionNode[] = [];
  readonly #handlers = new Map<string, EventHandler[]>();
  readonly #updates: ElementUpdate[] = [];
  /** Absent for elements that are not the toolkit's. */
  readonly #metadata?: PropertiesMetadata;

  constructor(private readonly element: Element) {
    this.#metadata = getPropertiesForElementTag(element.localName);
  }

  /** @param name without the colon that marks bound attributes of plain elements */
  addAttribute(name: string, text: string): void {
    const { expr } = AttributeUtils.getExpressionInfo(text);
    const path = AttributeUtils.attributeToPropertyName(name);
    const { prop } = MetadataUtils.getComplexPropertyMetadata(path, this.#metadata);
    const isNativeListener = !prop && name.startsWith('on') && name in this.element;
    if (isNativeListener || AttributeUtils.isEventListenerProperty(path)) {
      // Any other text would be a script.
      if (expr) {
        this.#addHandler(AttributeUtils.eventListenerPropertyToEventType(path), createListenerHandler(expr));
      }
    } else if (prop) {
      this.#addProperty(name, text, path, prop);
    } else if (name === 'style') {
      // What is bound stands over what is fixed, whichever is written first.
      if (expr) this.#styles.push(_createExpressionEvaluator(expr, readStyles));
      else this.#styles.unshift(literal(text));
    } else if (name !== 'class') {
      // The library would take it for a listener. In capitals it is still the same attribute.
      const attribute = name.startsWith('on') ? name.toUpperCase() : name;
      if (expr) this.#bindAttribute(attribute, expr);
      else this.#properties[attribute] = literal(this.#readAttribute(name, text));
    } else if (expr && this.#metadata) {
      const value = _createExpressionEvaluator(expr, _postprocessClassNameValue);
      this.#updates.push({ value, apply: patchClasses });
    } else {
      this.#classes.push(_createExpressionNode(text, _postprocessClassNameValue));
    }
  }

  getMeaning(): ElementMeaning {
    const properties = { ...this.#properties };
    if (this.#classes.length > 0) {
      const join = (_context: unknown, classes: unknown[]) => classes.join(' ');
      properties.class = _createCallNodeWithContext(join, list(this.#classes));
    }
    if (this.#styles.length === 1) [properties.style] = this.#styles;
    if (this.#styles.length > 1) {
      const merge = (_context: unknown, styles: unknown[]) => Object.assign({}, ...styles.map(parseStyles));
      properties.style = _createCallNodeWithContext(merge, list(this.#styles));
    }
    for (const [eventType, handlers] of this.#handlers) {
      properties[`on${eventType}`] = _createCallNodeWithContext((context) => (event: CustomEvent) => {
        for (const handle of handlers) handle(event, context);
      });
    }
    if (this.#updates.length > 0) properties.ref = this.#createRefProperty();
    return { properties, toldProperties: this.#toldProperties };
  }

  #addProperty(attribute: string, text: string, path: string, metadata: PropertyMetadata): void {
    const { expr, downstreamOnly } = AttributeUtils.getExpressionInfo(text);
    if (expr && !downstreamOnly) {
      this.#bindBothWays(path, expr, metadata);
    } else if (metadata.readOnly) {
      return;
    } else if (!path.includes('.')) {
      this.#properties[path] = expr
        ? _createExpressionEvaluator(expr)
        : literal(BaseCustomElementBridge.__ParseAttrValue(this.element, attribute, path, text, metadata));
    } else if (expr) {
      const value = _createExpressionEvaluator(expr);
      this.#updates.push({ value, apply: (element, current) => element.setProperty(path, current) });
    } else {
      this.#properties[attribute] = literal(text);
    }
  }

  #bindBothWays(path: string, expression: string, { readOnly }: PropertyMetadata): void {
    const { evaluate, give, handleChange } = createTwoWayBinding(path, expression);
    const property = AttributeUtils.getTopLevelName(path);
    // Before the page's own handlers, which read the view model.
    const eventType = AttributeUtils.propertyNameToChangeEventType(property);
    this.#handlers.set(eventType, [handleChange, ...(this.#handlers.get(eventType) ?? [])]);
    if (readOnly) return;
    this.#updates.push({ value: evaluate, apply: give });
    this.#toldProperties[path] = evaluate;
  }

  #addHandler(eventType: string, handler: EventHandler): void {
    this.#handlers.set(eventType, [...(this.#handlers.get(eventType) ?? []), handler]);
  }

  /**
   * The library sets DOM properties where there are any, and these know no absent text: an image would load "null". A
   * name in capitals is no property, and still the same attribute.
   */
  #bindAttribute(name: string, expression: string): void {
    const { element } = this;
    const isForeign = element.localName.includes('-') && !this.#metadata;
    if (isControlState(element, name)) {
      this.#properties[name] = _createExpressionEvaluator(expression, (value) => value ?? '');
    } else if (isForeign || !(element instanceof HTMLElement) || /^(value|selected|muted)$/.test(name)) {
      this.#properties[name] = _createExpressionEvaluator(expression);
    } else {
      const toValue = (value: unknown) => toAttributeValue(name, value);
      this.#properties[name.toUpperCase()] = _createExpressionEvaluator(expression, toValue);
    }
  }

  /** The library sets DOM properties, where the text of a switch such as "disabled" would mean the opposite. */
  #readAttribute(name: string, text: string): unknown {
    const value = (this.element as unknown as Record<string, unknown>)[name];
    return typeof value === 'boolean' ? value : text;
  }

  /** Tells the element only what has changed since the last render, as the library does with props. */
  #createRefProperty(): ExpressionNode {
    const updates = this.#updates;
    const toldValues = new WeakMap<Element, unknown[]>();
    return _createCallNodeWithContext(
      (_context, values: unknown[]) => (element: HTMLTorvikElement | null) => {
        if (!element) return;
        const oldValues = toldValues.get(element) ?? [];
        toldValues.set(element, values);
        for (const [index, { apply }] of updates.entries()) {
          if (values[index] !== oldValues[index]) apply(element, values[index], oldValues[index]);
        }
      },
      list(updates.map(({ value }) => value)),
    );
  }
}

/** Reads all attributes of an element. */
export function readElement(element: Element): ElementMeaning {
  const props = new ElementProps(element);
  for (const { name, value } of element.attributes) props.addAttribute(name.replace(/^:/, ''), value);
  return props.getMeaning();
}

/** The props alone, for elements that aren't the toolkit's. */
export function _getElementProps(element: Element): Properties {
  return readElement(element).properties;
}
