import ko, { type BindingContext } from 'knockout';
import { BINDING_PROVIDER_ATTR } from 'zqs/zqattributes';
import { CollectionUtils, type PlainRecord } from 'zqs/zqcore-base';
import { AttributeUtils } from 'zqs/zqcustomelement-utils';
import { Logger } from 'zqs/zqlogger';
import type { Evaluator } from '../expressions/expression-evaluators';
import { copyTemplate, stampTemplate } from '../markup/stamping';
import { _ObservableBindingProvider } from '../provider/observable-binding-provider';
import { BindingProviderImpl } from '../provider/zqbindingprovider';
import { TemplateEngineUtils } from './template-context';

/** The properties that a template sets on one element, followed as the template's expressions change. */
export interface ResolvedProperties {
  /** Throws while the template fails, unless it has given properties before: then these stay. */
  peek(): PlainRecord;
  subscribe(onChange: (properties: PlainRecord) => void): unknown;
  dispose(): void;
}

/** Checks one bound value, and throws where it doesn't fit. The path leads from a property into its record. */
export type PropertyValidator = (path: string[], value: unknown) => void;

/** Turns the templates that a component is given into live nodes and property values. */
export interface TemplateEngine {
  /**
   * The bound top-level nodes of a new copy of the template; the caller moves them where it wants them.
   * @param properties becomes `$current`, and is also known under the alias
   * @param reportBusy the element that is busy while the content is, until it has been moved
   */
  execute(
    componentElement: Element,
    templateElement: HTMLTemplateElement,
    properties?: unknown,
    alias?: string | null,
    reportBusy?: Element | null,
  ): Node[];
  /** Releases the bindings of a node that `execute` gave, or of all such nodes below an ancestor. */
  clean(node: Node): void;
  /**
   * Follows the properties that the template sets on its first element of a tag.
   * @param propertySet the top-level properties to resolve
   * @param alternateParent where the element is attached for a moment to read its static values
   */
  resolveProperties(
    componentElement: Element,
    templateElement: HTMLTemplateElement,
    elementTagName: string,
    propertySet: Set<string>,
    data?: unknown,
    alias?: string | null,
    propertyValidator?: PropertyValidator | null,
    alternateParent?: Element | null,
  ): ResolvedProperties;
  /** Defines a property whose readers in templates are evaluated again when it is assigned. */
  defineTrackableProperty(
    target: object,
    name: string,
    value?: unknown,
    onChange?: (value: unknown) => void,
  ): void;
}

/** What a template says about one of its elements, whatever data it is resolved for. */
interface PropertyContributors {
  /** The evaluators of bound attributes, each under the path of its property. */
  evalMap: Map<string[], Evaluator>;
  /** The values that come from static attributes and metadata defaults. */
  staticMap: PlainRecord;
}

function assertHasNoRenderFunction(componentElement: Element, template: HTMLTemplateElement): void {
  if (!(template as { render?: unknown }).render) return;
  throw new Error(`The render property is not expected on the template for component ${componentElement.id}`);
}

function getContext(
  componentElement: Element,
  template: Element,
  properties: unknown,
  alias?: string | null,
): BindingContext {
  const provider = _ObservableBindingProvider.getInstance();
  const templateAlias = template.getAttribute('data-zq-as');
  return TemplateEngineUtils.getContext(
    provider,
    componentElement,
    template,
    properties,
    alias,
    templateAlias,
  );
}

/** Only records that are the target's own are entered, never what all objects share. */
function setAtPath(target: PlainRecord, path: string[], value: unknown): void {
  let record = target;
  for (const name of path.slice(0, -1)) {
    if (!Object.hasOwn(record, name)) record[name] = {};
    record = record[name] as PlainRecord;
  }
  record[path[path.length - 1]] = value;
}

function findBoundProperties(
  element: Element,
  propertySet: Set<string>,
  context: BindingContext,
): PropertyContributors['evalMap'] {
  const evaluators: PropertyContributors['evalMap'] = new Map();
  for (const { name, value } of element.attributes) {
    const path = AttributeUtils.attributeToPropertyName(name).split('.');
    const { expr } = AttributeUtils.getExpressionInfo(value);
    if (expr && propertySet.has(path[0])) {
      evaluators.set(path, BindingProviderImpl.createBindingExpressionEvaluator(expr, context));
    }
  }
  return evaluators;
}

/** Attaches the element for a moment, so that it is upgraded and reads its attributes. */
function readStaticProperties(element: HTMLElement, propertySet: Set<string>, parent: Element): PlainRecord {
  Object.assign(element.style, { display: 'none', position: 'absolute' });
  element.setAttribute(BINDING_PROVIDER_ATTR, 'none');
  parent.append(element);
  try {
    const values = [...propertySet].map((name) => [name, (element as unknown as PlainRecord)[name]]);
    return Object.fromEntries(values.filter(([, value]) => value !== undefined));
  } finally {
    element.remove();
  }
}

/** The template engine of all elements under the observable binding. */
export class TorvikTemplateEngine implements TemplateEngine {
  readonly #contributors = new WeakMap<Element, PropertyContributors>();

  execute(
    componentElement: Element,
    templateElement: HTMLTemplateElement,
    properties?: unknown,
    alias?: string | null,
    reportBusy?: Element | null,
  ): Node[] {
    const context = getContext(componentElement, templateElement, properties, alias);
    assertHasNoRenderFunction(componentElement, templateElement);
    return stampTemplate(templateElement, context, reportBusy);
  }

  clean(node: Node): void {
    ko.cleanNode(node);
    // What a binding shows after a comment may have come since the comment was given.
    if (node instanceof Comment)
      for (const inside of ko.virtualElements.childNodes(node)) ko.cleanNode(inside);
  }

  resolveProperties(
    componentElement: Element,
    templateElement: HTMLTemplateElement,
    elementTagName: string,
    propertySet: Set<string>,
    data?: unknown,
    alias?: string | null,
    propertyValidator?: PropertyValidator | null,
    alternateParent?: Element | null,
  ): ResolvedProperties {
    assertHasNoRenderFunction(componentElement, templateElement);
    const context = getContext(componentElement, templateElement, data, alias);
    let contributors = this.#contributors.get(templateElement);
    if (!contributors) {
      const [element] = copyTemplate(templateElement).getElementsByTagName(elementTagName);
      contributors = {
        evalMap: element ? findBoundProperties(element, propertySet, context) : new Map(),
        staticMap: element
          ? readStaticProperties(element as HTMLElement, propertySet, alternateParent ?? componentElement)
          : {},
      };
      this.#contributors.set(templateElement, contributors);
    }
    const { evalMap, staticMap } = contributors;

    let properties: PlainRecord | undefined;
    let failure: unknown;
    const resolved = ko.pureComputed(() => {
      try {
        const bound: PlainRecord = {};
        for (const [path, evaluate] of evalMap) {
          const value = ko.unwrap(evaluate(context));
          propertyValidator?.(path, value);
          setAtPath(bound, path, value);
        }
        const fixed = CollectionUtils.copyInto<PlainRecord>({}, staticMap, null, true);
        properties = CollectionUtils.copyInto(fixed, bound, null, true);
      } catch (error) {
        // What is missing may be on its way. What was there stays until then.
        failure = error;
        if (properties) Logger.error(error);
      }
      return properties;
    });
    // Nobody is told of what stays.
    resolved.equalityComparer = Object.is;
    return {
      peek() {
        const current = resolved.peek();
        if (!current) throw failure;
        return current;
      },
      subscribe: (onChange) => resolved.subscribe((current) => onChange(current!)),
      dispose: () => resolved.dispose(),
    };
  }

  defineTrackableProperty(
    target: object,
    name: string,
    value?: unknown,
    onChange?: (value: unknown) => void,
  ): void {
    const observable = ko.observable(value);
    if (onChange) observable.subscribe(onChange);
    Object.defineProperty(target, name, {
      get: () => observable(),
      set: (newValue) => {
        observable(newValue);
      },
      enumerable: true,
      configurable: true,
    });
  }
}
