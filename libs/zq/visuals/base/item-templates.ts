import { Config } from 'zqs/zqconfig';
import type { PlainRecord } from 'zqs/zqcore-base';
import { AttributeUtils, CustomElementUtils } from 'zqs/zqcustomelement-utils';
import { Logger } from 'zqs/zqlogger';
import type { TemplateEngine } from 'zqs/zqtemplateengine-utils';
import type { DataProviderConfig, DataProviderConfigs } from './provider-config';
import type { FetchedData } from './provider-rows';
import type { PlacedValues } from './render-pass';
import { makeRecords, type RowContext } from './row-records';
import { TemplateRecords } from './template-records';

/** What the handler wants to know of its element. */
export interface TemplateHost {
  _getRootElement(): HTMLElement;
  _GetSimpleDataProviderConfigs(): DataProviderConfigs;
  _NeedsTrackableProperties(): boolean;
  _RequestRender(): void;
}

/** Makes the component's records of rows, with the templates that the page has put into the element. */
export class TemplateHandler {
  /** The engine once it is there. */
  engine?: TemplateEngine;
  #enginePromise?: Promise<TemplateEngine>;
  readonly #results = new Map<string, PlacedValues>();
  readonly #componentResults = new Map<string, unknown>();
  readonly #records: TemplateRecords;

  constructor(private readonly host: TemplateHost) {
    this.#records = new TemplateRecords(host._getRootElement(), (slot) => this.#followTemplate(slot));
  }

  getTemplateEngine(): Promise<TemplateEngine> {
    this.#enginePromise ??= this.#loadEngine();
    return this.#enginePromise;
  }

  /** The first template in a slot. */
  getTemplate(templateName: string): HTMLTemplateElement | undefined {
    const [template] = CustomElementUtils.getSlotMap(this.host._getRootElement())[templateName] ?? [];
    return template as HTMLTemplateElement | undefined;
  }

  /** @param attribute such as "zq-default-hover" for "data-zq-default-hover" */
  getDataSetBoolean(templateName: string, attribute: string): boolean {
    const template = this.getTemplate(templateName);
    const value = template?.dataset[AttributeUtils.attributeToPropertyName(attribute)];
    if (!template || value === undefined) return false;
    return AttributeUtils.coerceBooleanValue(template, attribute, value, 'Boolean') === true;
  }

  /** Whether records of the option's rows are made with templates, which needs the engine. */
  hasTemplates(dataProperty: string): boolean {
    return this.#getSlots(dataProperty).some((slot) => this.getTemplate(slot));
  }

  /**
   * Makes the records of some rows.
   * @param engine is absent only when the rows have no template
   * @param isRoot whether these are all rows, from the first level on
   * @param updateChildren whether the rows have just come to those that were there
   */
  processTemplates(
    dataProperty: string,
    data: FetchedData,
    engine: TemplateEngine | null,
    isTreeData: boolean,
    parentKey: unknown = null,
    isRoot = true,
    updateChildren = false,
  ): PlacedValues {
    const known = isRoot && this.#results.get(dataProperty);
    if (known) return known;
    // The next pass goes through all rows again, and finds the new ones among them.
    if (updateChildren) this.clear(dataProperty);
    if (isRoot) this.#records.startRound(this.#getSlots(dataProperty));
    const make = (context: RowContext) => this.#makeRecord(dataProperty, engine, context);
    const { resultPath, templateName } = this.#getConfig(dataProperty);
    const level = { parentKey, parentData: [], isTreeData, resultPath };
    const componentElement = this.host._getRootElement();
    const results = { paths: [resultPath], values: [makeRecords(data, level, componentElement, make)] };
    if (isRoot) {
      if (templateName) this.#records.endRound(templateName);
      this.#results.set(dataProperty, results);
    }
    return results;
  }

  /**
   * The record that a template makes of a context. The caller may change it. A template that fails is logged and gives
   * none, so that it costs the drawing only what it stands for.
   * @param nodeKey tells the contexts of a template apart
   */
  processNodeTemplate(
    dataProperty: string,
    engine: TemplateEngine,
    template: HTMLTemplateElement,
    elementName: string,
    context: PlainRecord,
    nodeKey: unknown,
  ): PlainRecord | null {
    const aliases = this.#getConfig(dataProperty).getAliasedPropertyNames?.(elementName) ?? {};
    try {
      const record = this.#records.resolve(engine, template, elementName, context, nodeKey);
      for (const [name, alias] of Object.entries(aliases)) {
        record[alias] = record[name];
        record[name] = undefined;
      }
      return record;
    } catch (error) {
      Logger.error('The template "%s" has failed for %o: %o', template.slot, nodeKey, error);
      return null;
    }
  }

  /** What an element has made of the records itself. It holds as long as they do. */
  getComponentResults(dataProperty: string): unknown {
    return this.#componentResults.get(dataProperty) ?? null;
  }

  setComponentResults(dataProperty: string, results: unknown): void {
    this.#componentResults.set(dataProperty, results);
  }

  /** Lets the records be made anew. */
  clear(dataProperty: string): void {
    this.#results.delete(dataProperty);
    this.#componentResults.delete(dataProperty);
  }

  /** Has templates evaluated anew though their rows are the same objects: some rows, or all when absent. */
  doubt(dataProperty: string, rows?: ReadonlySet<unknown>): void {
    this.#records.doubt(this.#getSlots(dataProperty), rows);
  }

  /** Ends the templates' work. Without an option, that for all of them. */
  release(dataProperty?: string): void {
    const names = Object.keys(this.host._GetSimpleDataProviderConfigs());
    for (const name of dataProperty === undefined ? names : [dataProperty]) {
      this.#records.release(this.#getSlots(name));
      this.clear(name);
    }
  }

  async #loadEngine(): Promise<TemplateEngine> {
    const options = {
      customElement: this.host._getRootElement(),
      needsTrackableProperties: this.host._NeedsTrackableProperties(),
    };
    try {
      this.engine = (await Config.__getTemplateEngine(options)) as TemplateEngine;
      return this.engine;
    } catch (error) {
      // The next drawing tries again.
      this.#enginePromise = undefined;
      throw new Error(`Error loading template engine: ${error}`);
    }
  }

  #getSlots(dataProperty: string): string[] {
    const { templateName = [], derivedTemplates = [] } = this.#getConfig(dataProperty);
    return [templateName, derivedTemplates].flat();
  }

  /** What a template reads has changed. */
  #followTemplate(slot: string): void {
    for (const name of Object.keys(this.host._GetSimpleDataProviderConfigs())) {
      if (this.#getSlots(name).includes(slot)) this.clear(name);
    }
    this.host._RequestRender();
  }

  #getConfig(dataProperty: string): DataProviderConfig {
    return this.host._GetSimpleDataProviderConfigs()[dataProperty];
  }

  #makeRecord(dataProperty: string, engine: TemplateEngine | null, context: RowContext): PlainRecord | null {
    const { templateName = '', templateElementName = '' } = this.#getConfig(dataProperty);
    const template = this.getTemplate(templateName);
    const { data: row, key } = context;
    if (!template || !engine) {
      const fields = typeof row === 'object' ? row : {};
      return { ...fields, id: key, _itemData: row, _noTemplate: true, _lumoNoClone: true };
    }
    const record = this.processNodeTemplate(
      dataProperty,
      engine,
      template,
      templateElementName,
      context,
      key,
    );
    return record && Object.assign(record, { id: key, _itemData: row });
  }
}
