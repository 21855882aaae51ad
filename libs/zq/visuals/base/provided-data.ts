import { DataProviderFeatureChecker } from 'zqs/zqcomponentcore';
import type { PlainRecord } from 'zqs/zqcore-base';
import type { DataProvider } from 'zqs/zqdataprovider';
import type { KeySet } from 'zqs/zqkeyset';
import { KeySetImpl } from 'zqs/zqkeysetimpl';
import { Logger } from 'zqs/zqlogger';
import ZqMap from 'zqs/zqmap';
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
  declare options: TemplateFunctionWidget['options'] & { expanded?: KeySet };
  declare _DataProviderHandler: DataProviderHandler;
  /** By key, the nodes that the user has opened while their children are still being read. */
  declare _openings: ZqMap<unknown, Promise<unknown>>;

  override _ComponentCreate(): void {
    this._openings = new ZqMap();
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

  /** Has all rows read anew for the page, which counts from then on, and not what the user opened before. */
  _readAnew(dataProperty: string): void {
    this._openings.clear();
    this._ClearDataProviderState(dataProperty);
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

  /** Opens a node of a tree for the user. It is drawn so once its children are there. */
  async _openNode(dataProperty: string, key: unknown): Promise<void> {
    const provider = (this.options as PlainRecord)[dataProperty];
    // At once, since rows that change meanwhile are read again with the children of what is open.
    this._UserOptionChange('expanded', this.options.expanded?.add([key]));
    if (!isProvider(provider)) {
      this._RequestRender();
      return;
    }
    let hasFailed = false;
    const read = this._getFetchDataHandler(dataProperty);
    const reading = read(provider, this.options.expanded, null, key).catch((error) => {
      Logger.error('The children of %o could not be read: %o', key, error);
      hasFailed = true;
    });
    if (!(await this._waitForOpening(key, reading))) return;
    if (hasFailed && (this.options as PlainRecord)[dataProperty] === provider) this._closeNode(key);
    else this._RequestRender();
  }

  /**
   * Waits for the rows of a node that the user opens or goes into. Gives false when that doesn't count any more: the
   * element has left the page, the node was opened once more, or the page has changed what is open.
   */
  async _waitForOpening(key: unknown, reading: Promise<unknown>): Promise<boolean> {
    this._openings.set(key, reading);
    this._NotReady();
    await reading;
    return this._openings.get(key) === reading && this._openings.delete(key);
  }

  /** Closes a node for the user. */
  _closeNode(key: unknown): void {
    this._UserOptionChange('expanded', this.options.expanded?.delete([key]));
    this._RequestRender();
  }

  _GetDPEventHandler(): (event: ProviderEvent) => void {
    return (event) => {
      if (event.type === 'notReady') this._NotReady();
      else if (event.type === 'dataUpdated') this._RequestRender();
      else if (event.type === 'clearState') {
        this._ClearDataProviderState(event.detail.dataProperty);
        this._TemplateHandler.doubt(event.detail.dataProperty, event.detail.changedRows);
      } else this._RemoveKeys(event.detail.keys, event.detail.dataProperty);
    };
  }

  /**
   * Takes rows that are gone out of the selection.
   * @param _dataProperty the option whose rows they were, since those of another may have the same keys
   */
  _RemoveKeys(removedKeys: unknown[], _dataProperty: string): void {
    const { selection } = this.options as { selection?: unknown };
    if (!Array.isArray(selection)) return;
    const removed = new KeySetImpl(removedKeys);
    const remaining = selection.filter((key) => !removed.has(key));
    if (remaining.length < selection.length) this._UserOptionChange('selection', remaining);
  }
}
