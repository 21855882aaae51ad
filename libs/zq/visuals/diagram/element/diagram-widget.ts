import { Components, type SubIdLocator } from 'zqs/zqcomponentcore';
import type { PlainRecord } from 'zqs/zqcore-base';
import { KeySetImpl } from 'zqs/zqkeyset';
import {
  type DataProviderConfigs,
  LumoBaseComponent,
  type RendererContext,
  type RendererOption,
  setExpandedDefault,
  type VisualEvent,
} from 'zqs/zqlumo-base';
import type { ComponentCallback, Context, NoCloneMap } from 'zqs/zqlumo-toolkit';
import { ConversionDiagramDataSource } from '../data/conversion-source';
import { Diagram } from '../diagram';
import type { DiagramOptions } from '../diagram-options';
import { convertLocatorToSubId, convertSubIdToLocator } from './diagram-locators';
import { DIAGRAM_STYLE_CLASSES } from './diagram-styles';

/** The key of a row in a tree, with those below it once they have been read. */
interface NodeKey {
  value: unknown;
  children?: NodeKey[];
}

const STATES = ['renderer', 'focusRenderer', 'hoverRenderer', 'selectionRenderer'];

function makeRendererOptions(option: string, states: readonly string[]): RendererOption[] {
  return states.map((state) => ({ path: `${option}/${state}`, slot: `${option}Template` }));
}

/** The element's drawing: hands its options to the diagram, and what the user does in the diagram to the page. */
export class ZqDiagram extends LumoBaseComponent {
  static override options: object = {};
  declare options: LumoBaseComponent['options'] &
    Partial<Omit<DiagramOptions, keyof LumoBaseComponent['options']>> & {
      /** For the older widget: gives the nodes in a container that has none in its record. */
      childData?: ConversionDiagramDataSource['childDataCallback'];
      /** For the same: fills the element of a node. */
      _templateFunction?: Parameters<LumoBaseComponent['_GetTemplateDataRenderer']>[0];
    };
  /** Made of the lists that the older widget has in its options. */
  declare _listSource?: ConversionDiagramDataSource;
  declare _component: Diagram | null;

  override _CreateLumoComponent(
    context: Context,
    callback: ComponentCallback,
    callbackObj: unknown,
  ): Diagram {
    return new Diagram(context, callback, callbackObj);
  }

  override _ReleaseResources(): void {
    super._ReleaseResources();
    this._component?.releaseSource();
    // What templates have made ends with the page.
    this._component?.look.forget();
  }

  override _GetComponentStyleClasses(): string[] {
    return [...super._GetComponentStyleClasses(), 'zq-diagram'];
  }

  override _GetChildStyleClasses() {
    return { ...super._GetChildStyleClasses(), ...DIAGRAM_STYLE_CLASSES };
  }

  override _LoadResources(): void {
    const getIcon = (name: string) => ({ icon: `zq-fwk-icon zq-fwk-icon-${name}`, width: 10, height: 10 });
    this.options._resources = {
      ...this.options._resources,
      panUp: 'zq-chart-pan-icon',
      panUpHover: 'zq-chart-pan-icon zq-hover',
      panDown: 'zq-chart-pan-icon zq-active',
      collapse: getIcon('minus'),
      expand: getIcon('plus'),
    };
  }

  override _GetSimpleDataProviderConfigs(): DataProviderConfigs {
    const widget = this;
    return {
      nodeData: {
        templateName: 'nodeTemplate',
        templateElementName: 'zq-diagram-node',
        resultPath: 'nodes',
        get expandedKeySet() {
          return widget.options.expanded;
        },
        // Links may lead there, for which others stand.
        keepsChildren: true,
      },
      linkData: { templateName: 'linkTemplate', templateElementName: 'zq-diagram-link', resultPath: 'links' },
    };
  }

  override _GetComponentNoClonePaths(): NoCloneMap {
    return { ...super._GetComponentNoClonePaths(), data: true, nodes: true, links: true };
  }

  override _ProcessOptions(): void {
    super._ProcessOptions();
    const { _templateFunction: template } = this.options;
    if (!template) return;
    const render = this._GetTemplateDataRenderer(template, 'node');
    this.options.nodeContent = { renderer: (context) => render(context as object as RendererContext) };
  }

  /** Lists count as one source as long as they are the same. */
  _getListSource(): ConversionDiagramDataSource | null {
    const { nodes, links, childData } = this.options;
    if (!nodes) return null;
    const { data } = this._listSource ?? {};
    if (data?.nodes !== nodes || data?.links !== links) {
      this._listSource = new ConversionDiagramDataSource({ nodes, links }, childData);
    }
    return this._listSource ?? null;
  }

  override _RenderComponent(options: PlainRecord, isResize?: boolean): void {
    if (!this._IsCustomElement()) options.data ??= this._getListSource();
    options._widgetConstructor = Components.__GetWidgetConstructor(this.element[0]);
    options._fetchDataHandler = this._getFetchDataHandler('nodeData');
    super._RenderComponent(options, isResize);
  }

  /** In another size, what is there is laid out again. */
  override _KeepsOptionsOnResize(): boolean {
    return true;
  }

  // What applications draw

  override _GetComponentRendererOptions(): RendererOption[] {
    return [
      { path: 'tooltip/renderer', slot: 'tooltipTemplate' },
      ...makeRendererOptions('nodeContent', [...STATES, 'zoomRenderer']),
      ...makeRendererOptions('linkContent', STATES),
    ];
  }

  override _NeedsTrackableProperties(): boolean {
    return true;
  }

  /** People go on with what they do in a node when new data come in. Each node ends its content itself. */
  override _CleanOldContent(): void {}

  override _OptionChangeHandler(options: PlainRecord, isByUser: boolean): void {
    if ('expanded' in options && !isByUser) {
      // What the user opens is read alone. Of what the page closes, the nodes stay known for the links that lead there.
      if (this._isMissingNodes()) this._readAnew('nodeData');
      else this._openings.clear();
    }
    if ('data' in options) this._component?.clearDisclosedState();
    super._OptionChangeHandler(options, isByUser);
    if ('nodeContent' in options || 'linkContent' in options) this._component?.look.forget();
  }

  /** Whether containers are open whose nodes haven't been read. */
  _isMissingNodes(keys = this._DataProviderHandler.getFetchedData('nodeData')?.keys as NodeKey[]): boolean {
    const { expanded } = this.options;
    const isMissing = ({ value, children }: NodeKey) =>
      expanded?.has(value) && (!children || this._isMissingNodes(children));
    return !keys || keys.some(isMissing);
  }

  override refresh(): void {
    this._component?.look.forget();
    super.refresh();
  }

  // Changes without a render

  override _GetOptimizedOptions(): string[] {
    return [...super._GetOptimizedOptions(), 'panZoomState'];
  }

  override _UpdateNoRenderOptions(options: PlainRecord): void {
    super._UpdateNoRenderOptions(options);
    if ('panZoomState' in options)
      this._component?.panZoom(options.panZoomState as DiagramOptions['panZoomState']);
  }

  // What the user does

  override _HandleEvent(event: VisualEvent): void {
    const { type, id } = event;
    if (type === 'beforeExpand') this._expand(id);
    else if (type === 'beforeCollapse') this._collapse(id);
    else if (type === 'expand' || type === 'collapse') this._trigger(type, null, { nodeId: id });
    else if (type === 'notready') this._NotReady();
    else super._HandleEvent(event);
  }

  async _expand(nodeId: unknown): Promise<void> {
    if (!this._trigger('beforeExpand', null, { nodeId })) return;
    if (!this._IsCustomElement()) {
      this._component?.expand(nodeId);
      return;
    }
    this._showLoading();
    await this._openNode('nodeData', nodeId);
    // Its nodes may not have come.
    if (this.options.expanded?.has(nodeId)) this._trigger('expand', null, { nodeId });
  }

  _collapse(nodeId: unknown): void {
    if (!this._trigger('beforeCollapse', null, { nodeId })) return;
    if (!this._IsCustomElement()) {
      this._component?.collapse(nodeId);
      return;
    }
    this._closeNode(nodeId);
    this._trigger('collapse', null, { nodeId });
  }

  /** A link and a node may have the same key. */
  override _RemoveKeys(removedKeys: unknown[], dataProperty: string): void {
    if (dataProperty === 'linkData') {
      const isNode = (key: unknown) => this._component?.getNodeById(key) !== undefined;
      super._RemoveKeys(
        removedKeys.filter((key) => !isNode(key)),
        dataProperty,
      );
      return;
    }
    super._RemoveKeys(removedKeys, dataProperty);
    const { expanded } = this.options;
    const isOpen = (key: unknown) => expanded?.has(key);
    if (!expanded || expanded.isAddAll() || !removedKeys.some(isOpen)) return;
    this._UserOptionChange('expanded', expanded.delete(removedKeys.filter(isOpen)));
  }

  // For tests

  override _ConvertLocatorToSubId(locator: SubIdLocator): string {
    return convertLocatorToSubId(locator);
  }

  override _ConvertSubIdToLocator(subId: string): Partial<SubIdLocator> {
    return convertSubIdToLocator(subId);
  }
}

setExpandedDefault('zqDiagram', new KeySetImpl());
