import * as names from './attribute-names';
import { attributeToPropertyValue, coerceBooleanValue, coerceValue } from './attribute-values';
import * as globals from './global-attributes';

/** What an attribute's text says about its binding. Without `expr` the text is a plain value. */
export interface ExpressionInfo {
  /** The expression between the brackets. */
  expr?: string;
  /** The expression is read only: changes of the element are not written back. */
  downstreamOnly?: boolean;
}

const PLAIN_VALUE: ExpressionInfo = Object.freeze({});

/**
 * Recognises a binding expression: "[[expression]]" is read only, "{{expression}}" is written back too. Ask only
 * about markup as its author wrote it (`getAuthoredExpressions` of `ElementState`), never about later text.
 */
function getExpressionInfo(text: string | null | undefined): ExpressionInfo {
  const trimmed = text?.trim() ?? '';
  const downstreamOnly = trimmed.startsWith('[[') && trimmed.endsWith(']]');
  if (!downstreamOnly && !(trimmed.startsWith('{{') && trimmed.endsWith('}}'))) return PLAIN_VALUE;
  const expr = trimmed.slice(2, -2).trim();
  return expr ? { expr, downstreamOnly } : PLAIN_VALUE;
}

/** Names, values and expressions of attributes. */
export class AttributeUtils {
  static getTopLevelName = names.getTopLevelName;
  static attributeToPropertyName = names.attributeToPropertyName;
  static propertyNameToAttribute = names.propertyNameToAttribute;
  static propertyNameToChangeEventType = names.propertyNameToChangeEventType;
  static eventTypeToEventListenerProperty = names.eventTypeToEventListenerProperty;
  static eventListenerPropertyToEventType = names.eventListenerPropertyToEventType;
  static isEventListenerProperty = names.isEventListenerProperty;
  static propertyNameToChangedCallback = names.propertyNameToChangedCallback;

  static isGlobalOrData = globals.isGlobalOrData;
  static getGlobalAttrForProp = globals.getGlobalAttrForProp;
  static getGlobalPropForAttr = globals.getGlobalPropForAttr;
  static getGlobalValuePropForAttr = globals.getGlobalValuePropForAttr;

  static getExpressionInfo = getExpressionInfo;
  static attributeToPropertyValue = attributeToPropertyValue;
  static coerceValue = coerceValue;
  static coerceBooleanValue = coerceBooleanValue;
}
