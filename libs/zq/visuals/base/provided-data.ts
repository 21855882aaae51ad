import { DataProviderFeatureChecker } from 'zqs/zqcomponentcore';
import type { PlainRecord } from 'zqs/zqcore-base';
import type { DataProvider } from 'zqs/zqdataprovider';
import { KeySetImpl } from 'zqs/zqkeysetimpl';
import type { TemplateEngine } from 'zqs/zqtemplateengine-utils';
import { DataProviderHandler, type ProviderEvent } from './data-provider-handler';
import type { DataProviderConfig } from './provider-config';
import { type FetchedData, isTreeProvider } from './provider-rows';
import type { PlacedValues } from './render-pass';
import { TemplateFunctionWidget } from './template-functions';

/** Fetches the children of a node for the component, and gives their records. */
export type FetchDataHandler = (
  rootDataProvider: DataProvider,
  expandedKeySet: DataProviderConfig['expandedKeySet'],
  nodeData: PlainRecord | null,
  nodeKey: unknown,
) => Promise<unknown>;

function isProvider(value: unknown): value is DataProvider {
  return DataProviderFeatureChecker.isDataProvider(value);
}

/** Gives the component records in place of the data providers that the page has set. */
export abstract class ProvidedDataWidget extends TemplateFunctionWidget {
  static override options: object = {};
  declare _DataProviderHandler: DataProviderHandler;

  override _ComponentCreate(): void {
    this._DataProviderHandler = new DataProviderHandler(
      this._GetSimpleDataProviderConfigs(),
      this._GetDPEventHandler(),
      () => this._GetThrottlePromise(),
    );
    super._ComponentCreate();
  }

  abstract _UserOptionChange(name: string, value: unknown): void;

  override _PrepareOptions(options: PlainRecord): void {
    super._PrepareOptions(options);
    for (const name of Object.keys(this._GetSimpleDataProviderConfigs())) {
      const provider = options[name];
      if (isProvider(provider)) this._addRecords(options, name, provider);
    }
  }

  _addRecords(options: PlainRecord, dataProperty: string, provider: DataProvider): void {
    const { _DataProviderHandler: rows, _TemplateHandler: templates } = this;
    const data = rows.getFetchedData(dataProperty);
    const engine = templates.hasTemplates(dataProperty) ? templates.engine : null;
    if (data && engine !== undefined) {
      const { paths, values } = this._ProcessTemplates(dataProperty, data, engine, isTreeProvider(provider));
      for (const [i, path] of paths.entries()) options[path] = values[i];
    } else {
      this._DeferValues(options, this._fetchRecords(dataProperty, provider));
    }
  }

  /** Gives nothing when the rows have changed meanwhile, since then another pass has begun. */
  async _fetchRecords(dataProperty: string, provider: DataProvider): Promise<PlacedValues | null> {
    const { _DataProviderHandler: rows, _TemplateHandler: templates } = this;
    const [data, engine] = await Promise.all([
      rows.fetchData(dataProperty, provider),
      templates.hasTemplates(dataProperty) ? templates.getTemplateEngine() : null,
    ]);
    if (rows.getFetchedData(dataProperty) !== data) return null;
    return this._ProcessTemplates(dataProperty, data, engine, isTreeProvider(provider));
  }

  /** Makes options for the component of rows. Elements may make more of the records than the templates do. */
  _ProcessTemplates(
    dataProperty: string,
    data: FetchedData,
    templateEngine: TemplateEngine | null,
    isTreeData: boolean,
    parentKey: unknown = null,
    isRoot = true,
    updateChildren = false,
  ): PlacedValues {
    return this._TemplateHandler.processTemplates(
      dataProperty,
      data,
      templateEngine,
      isTreeData,
      parentKey,
      isRoot,
      updateChildren,
    );
  }

  /** Has the rows of an option fetched anew, and their templates evaluated. */
  _ClearDataProviderState(dataProperty: string): void {
    this._DataProviderHandler.clear(dataProperty);
    this._TemplateHandler.clear(dataProperty);
  }

  /** The function with which a component gets the children of a node that the user expands. */
  _getFetchDataHandler(dataProperty: string): FetchDataHandler {
    const { resultPath } = this._GetSimpleDataProviderConfigs()[dataProperty];
    return async (rootDataProvider, expandedKeySet, nodeData, nodeKey) => {
      const [data, engine] = await Promise.all([
        this._DataProviderHandler.fetchChildrenData(dataProperty, rootDataProvider, nodeKey, expandedKeySet),
        this._TemplateHandler.hasTemplates(dataProperty) ? this._TemplateHandler.getTemplateEngine() : null,
      ]);
      const { values } = this._ProcessTemplates(dataProperty, data, engine, true, nodeKey, false, true);
      if (nodeData) nodeData[resultPath] = values[0];
      return values[0];
    };
  }

  _GetDPEventHandler(): (event: ProviderEvent) => void {
    return (event) => {
      if (event.type === 'notReady') this._NotReady();
      else if (event.type === 'dataUpdated') this._RequestRender();
      else if (event.type === 'clearState') this._ClearDataProviderState(event.detail.dataProperty);
      else this._RemoveKeys(event.detail.keys);
    };
  }

  /** Takes rows that are gone out of the selection. */
  _RemoveKeys(removedKeys: unknown[]): void {
    const { selection } = this.options as { selection?: unknown };
    if (!Array.isArray(selection)) return;
    const removed = new KeySetImpl(removedKeys);
    const remaining = selection.filter((key) => !removed.has(key));
    if (remaining.length < selection.length) this._UserOptionChange('selection', remaining);
  }
}
