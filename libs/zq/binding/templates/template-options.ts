import type { BindingContext } from 'knockout';
import type { PlainRecord } from 'zqs/zqcore-base';
import { ComponentBinding } from '../components/component-binding';
import type { ManagedBinding } from '../components/managed-attributes';
import {
  createGridCellRenderer,
  createGridHeaderRenderer,
  createItemRenderer,
  createOptionRenderer,
  createRowRenderer,
  createVisualizationDataRenderer,
  createVisualizationRenderer,
} from './template-renderers';

/** Gives the options to set on a component for one that names templates, or nothing. */
type Adapter = (value: unknown, context: BindingContext) => PlainRecord | undefined;

type RendererFactory = (context: BindingContext, template: string) => unknown;

/** A record that names a template gets the renderer made from it, under the name that its component reads. */
function addRenderer(
  record: unknown,
  create: RendererFactory,
  context: BindingContext,
  name = 'renderer',
): void {
  const { template } = (record ?? {}) as { template?: string };
  if (template) (record as PlainRecord)[name] = create(context, template);
}

/** Adapts an option that is such a record. */
function adaptRecord(option: string, create: RendererFactory, name?: string): Adapter {
  return (record, context) => {
    addRenderer(record, create, context, name);
    return { [option]: record };
  };
}

/** Adapts an option that is a list of map layers. */
function adaptLayers(option: string, getDataLayer: (layer: PlainRecord) => unknown): Adapter {
  return (layers, context) => {
    for (const layer of (layers ?? []) as PlainRecord[]) {
      addRenderer(getDataLayer(layer), createVisualizationDataRenderer, context, '_templateRenderer');
    }
    return { [option]: layers };
  };
}

/** By widget, the options that may name templates. Components only ever see renderers. */
const adapters: Record<string, Record<string, Adapter>> = {
  zqCombobox: {
    optionTemplate: (template, context) =>
      template == null ? undefined : { optionRenderer: createOptionRenderer(context, String(template)) },
  },
  zqListView: { item: adaptRecord('item', createItemRenderer) },
  zqTable: {
    rowTemplate: (template, context) =>
      template == null ? undefined : { rowRenderer: createRowRenderer(context, String(template)) },
  },
  zqDataGrid: {
    cell: adaptRecord('cell', createGridCellRenderer),
    header: (header, context) => {
      for (const axis of Object.values(header ?? {})) addRenderer(axis, createGridHeaderRenderer, context);
      return { header };
    },
  },
  lumoBaseComponent: { tooltip: adaptRecord('tooltip', createVisualizationRenderer, '_renderer') },
  zqChart: { pieCenter: adaptRecord('pieCenter', createVisualizationRenderer, '_renderer') },
  zqSunburst: { rootNodeContent: adaptRecord('rootNodeContent', createVisualizationRenderer, '_renderer') },
  zqDiagram: {
    template: (template, context) => ({
      _templateFunction: createVisualizationDataRenderer(context, template as string),
    }),
  },
  zqThematicMap: {
    areaLayers: adaptLayers('areaLayers', ({ areaDataLayer }) => areaDataLayer),
    pointDataLayers: adaptLayers('pointDataLayers', (layer) => layer),
  },
};

for (const [widgetName, options] of Object.entries(adapters)) {
  const adapt = (name: string, value: unknown, ...[, , , , context]: ManagedBinding) =>
    options[name](value, context);
  ComponentBinding.getDefaultInstance().setupManagedAttributes({
    for: widgetName,
    attributes: Object.keys(options),
    init: adapt,
    update: adapt,
  });
}
