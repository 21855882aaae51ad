import { REPORT_BUSY } from 'zqs/zqattributes';
import type { PropertyValidator, ResolvedProperties } from 'zqs/zqbindmarkup';
import type { PlainRecord } from 'zqs/zqcore-base';
import { getPropertiesForElementTag } from 'zqs/zqcustomelement-registry';
import { Logger } from 'zqs/zqlogger';
import { MetadataUtils } from 'zqs/zqmetadatautils';
import type { ObservableProperty } from './observable-property';
import type { TemplateRow } from './template-rows';
import { type RenderFunction, VDomTemplate, type VDomTemplateElement } from './vdom-template';

/** The result of a function call, for as long as somebody follows what the function read. */
export interface Evaluation<T> {
  value: T;
  dispose(): void;
}

function getRenderer(componentElement: Element, template: VDomTemplateElement): RenderFunction {
  if (template.render) return template.render;
  throw new Error(`The render property is missing on the template for component ${componentElement.id}`);
}

function getDefaults(tagName: string, propertySet: Set<string>): PlainRecord {
  const properties = Object.entries(getPropertiesForElementTag(tagName) ?? {});
  const resolved = properties.filter(([name]) => propertySet.has(name));
  return MetadataUtils.getDefaultValues(Object.fromEntries(resolved)) ?? {};
}

/** Leaves a failure to whoever asks for the result, so that what was read until then is followed, too. */
function attempt<T>(read: () => T): () => T {
  try {
    const value = read();
    return () => value;
  } catch (error) {
    return () => {
      throw error;
    };
  }
}

/**
 * The template engine of elements inside virtual-DOM components. Their templates are functions of the enclosing
 * component, which gives new ones whenever it renders again.
 */
export class VDomTemplateEngine {
  /**
   * The rendered top-level nodes, which follow the template's render function; the caller may move them.
   * @param properties the context that the template is rendered with
   * @param reportBusy the element that is busy while the content is, until it has been moved
   */
  execute(
    componentElement: Element,
    templateElement: HTMLTemplateElement,
    properties?: unknown,
    _alias?: string | null,
    reportBusy?: Element | null,
  ): Node[] {
    const template: VDomTemplateElement = templateElement;
    const renderer = getRenderer(componentElement, template);
    const rows = VDomTemplate.extendTemplate(template, VDomTemplate._ROW_CACHE_FACTORY, (newRenderer) => {
      for (const row of rows) this.#renderRow(row, newRenderer);
    });
    const parentStub = document.createElement('div');
    if (reportBusy) Object.assign(parentStub, { [REPORT_BUSY]: reportBusy });
    const row: TemplateRow = { template, parentStub, nodes: [], properties };
    this.#renderRow(row, renderer);
    VDomTemplate.addRow(row);
    return row.nodes;
  }

  /** Ends the rendering behind all rendered nodes of a subtree, and leaves the nodes where they are. */
  clean(node: Node): void {
    for (const root of VDomTemplate.findTemplateRoots(node)) VDomTemplate.clean(root);
  }

  resolveProperties(
    componentElement: Element,
    templateElement: HTMLTemplateElement,
    elementTagName: string,
    propertySet: Set<string>,
    data?: unknown,
    _alias?: string | null,
    propertyValidator?: PropertyValidator | null,
  ): ResolvedProperties {
    let evaluation: Evaluation<() => PlainRecord> | undefined;
    const recalculate = () => {
      try {
        property.recalculateValue(getRenderer(componentElement, templateElement));
      } catch (error) {
        // It is no fault of whoever has changed what the template reads.
        Logger.error(error);
      }
    };
    const property: ObservableProperty = VDomTemplate.resolveVDomTemplateProps(
      templateElement,
      getRenderer(componentElement, templateElement),
      elementTagName,
      propertySet,
      data,
      getDefaults(elementTagName, propertySet),
      propertyValidator,
      (calculation) => {
        evaluation?.dispose();
        evaluation = this._evaluate(() => attempt(calculation), recalculate);
        return evaluation.value();
      },
    );
    return {
      peek: () => property.peek(),
      subscribe: (onChange) => property.subscribe(onChange),
      dispose: () => {
        evaluation?.dispose();
        property.dispose();
      },
    };
  }

  /** Calls the function. Engines that follow observables call back once when one that it read has changed. */
  _evaluate<T>(read: () => T, _onChange: () => void): Evaluation<T> {
    return { value: read(), dispose() {} };
  }

  #renderRow(row: TemplateRow, renderer: RenderFunction): void {
    row.computedVNode?.dispose();
    const evaluation = this._evaluate(
      () => renderer(row.properties),
      () => this.#renderRow(row, renderer),
    );
    row.computedVNode = evaluation;
    VDomTemplate.renderNodes(evaluation.value, row);
  }
}
