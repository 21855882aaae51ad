import type { Expression, Node, ObjectLiteralExpression } from 'typescript/ast';
import * as is from 'typescript/ast/is';
import { readLiteral } from '../read-literal';
import { TransformerError } from '../reports';
import { type ClassNode, type ComponentSource, type FunctionNode, isClass } from './components';
import type { PropertyRecord, PropertyRecords } from './metadata-records';

type PlainRecord = Record<string, unknown>;

/** A record may stand in assertions, such as `{ … } satisfies ButtonProps`. */
function unwrapRecord(node: Expression | undefined): ObjectLiteralExpression | undefined {
  if (!node) return undefined;
  if (is.isObjectLiteralExpression(node)) return node;
  const isWrapped =
    is.isSatisfiesExpression(node) || is.isAsExpression(node) || is.isParenthesizedExpression(node);
  return isWrapped ? unwrapRecord(node.expression) : undefined;
}

interface DefaultValue {
  name: string;
  expression: Expression;
}

function getPropertyName(name: Node): string {
  return is.isStringLiteral(name) ? name.text : name.getText();
}

/** The default values that a class names in its `defaultProps`. */
function listClassDefaults({ members }: ClassNode): DefaultValue[] {
  const field = members.find(
    (member) => is.isPropertyDeclaration(member) && member.name.getText() === 'defaultProps',
  );
  const record = field && is.isPropertyDeclaration(field) ? unwrapRecord(field.initializer) : undefined;
  return (record?.properties ?? []).flatMap((entry) =>
    is.isPropertyAssignment(entry)
      ? [{ name: getPropertyName(entry.name), expression: entry.initializer }]
      : [],
  );
}

/** The default values that a function names where it takes its props apart. */
function listFunctionDefaults({ parameters }: FunctionNode): DefaultValue[] {
  const pattern = parameters[0]?.name;
  if (!pattern || !is.isObjectBindingPattern(pattern)) return [];
  return pattern.elements.flatMap(({ propertyName, name, initializer }) => {
    const property = propertyName ?? name;
    return property && initializer ? [{ name: getPropertyName(property), expression: initializer }] : [];
  });
}

function isPlainRecord(value: unknown): value is PlainRecord {
  return typeof value === 'object' && value !== null && !Array.isArray(value);
}

/** Gives the default value of a property. What only the running page knows has none. */
function stringToJS(name: string, expression: Expression, componentName: string): unknown {
  const isWritten =
    is.isObjectLiteralExpression(expression) ||
    is.isArrayLiteralExpression(expression) ||
    /^[-\d]/.test(expression.getText());
  try {
    return readLiteral(expression.getText());
  } catch {
    if (isWritten) {
      const message = `Unable to convert the default value '${expression.getText()}' to JSON for property '${name}'.`;
      TransformerError.reportException('CANNOT_CONVERT_TO_JSON', componentName, message);
    }
    return undefined;
  }
}

/** Hands the members of a default record to the sub-properties that they are for. */
function updateComplexPropertyValues(
  properties: PropertyRecords,
  values: PlainRecord,
  componentName: string,
  node: Node,
): void {
  for (const [name, value] of Object.entries(values)) {
    const property = Object.hasOwn(properties, name) ? properties[name] : undefined;
    if (!property) continue;
    if (!property.properties || value === null) property.value = value;
    else if (isPlainRecord(value)) {
      updateComplexPropertyValues(property.properties, value, componentName, node);
    } else {
      const message = `Non-object default value '${value}' specified for object sub-property '${name}'.`;
      TransformerError.reportException('PROP_DEFAULT_NONOBJECT_VALUE', componentName, message, node);
    }
  }
}

/** Notes the default value of a property, and those that it has for the property's own ones. */
export function setDefault(
  property: PropertyRecord,
  value: unknown,
  componentName: string,
  node: Node,
): void {
  property.value = value;
  if (!property.properties || !isPlainRecord(value)) return;
  updateComplexPropertyValues(property.properties, value, componentName, node);
}

/** Default values stand in the code, where they take effect. What a comment says of them is left out. */
function dropAnnotatedDefaults(
  component: ComponentSource,
  properties: PropertyRecords,
  path: string[] = [],
): void {
  for (const [name, property] of Object.entries(properties)) {
    const fullPath = [...path, name];
    if (property.value !== undefined) {
      delete property.value;
      const message = _generateDefaultValueWarning(component, fullPath);
      TransformerError.reportException('IGNORED_DEFAULT_ANNOTATION', component.name, message);
    }
    if (property.properties) dropAnnotatedDefaults(component, property.properties, fullPath);
  }
}

function _generateDefaultValueWarning({ node }: ComponentSource, path: readonly string[]): string {
  const place = isClass(node)
    ? "in the component class's static 'defaultProps' field"
    : 'using an object binding pattern for the Props argument of the function component';
  return [
    `Property '${path.join('.') || '<unknown>'}' - ignored doc-comment annotation specifying a default value.`,
    `Specify the default value ${place}.`,
  ].join('\n');
}

/**
 * Adds the default values that a component names in its code to its properties.
 * @param observed global properties that the component takes as props
 */
export function updateDefaultsFromDefaultProps(
  component: ComponentSource,
  properties: PropertyRecords,
  observed: ReadonlySet<string>,
): void {
  const { node, name: componentName } = component;
  dropAnnotatedDefaults(component, properties);
  for (const { name, expression } of isClass(node) ? listClassDefaults(node) : listFunctionDefaults(node)) {
    if (Object.hasOwn(properties, name)) {
      const value = stringToJS(name, expression, componentName);
      if (value !== undefined) setDefault(properties[name], value, componentName, expression);
    } else if (!observed.has(name)) {
      const message = `The default value of '${name}' is for no property.`;
      TransformerError.reportException('UNKNOWN_DEFAULT', componentName, message, expression);
    }
  }
}
