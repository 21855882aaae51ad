import ko, { type BindingContext } from 'knockout';
import { HtmlUtils } from 'zqs/zqhtmlutils';
import { releaseWhenRemoved } from './clean-data-detector';

/** Fills an element that a component hands over. Null tells the component that nothing is left to insert. */
export type Renderer<Context> = (context: Context) => null;

/** What components tell their renderers. */
interface DataContext {
  parentElement: HTMLElement;
  data: unknown;
}

interface Rendering {
  element: HTMLElement;
  /** The data that the template's expressions see. */
  data: unknown;
  /** Further names for the template's expressions. */
  names?: object;
}

interface RendererOptions {
  /** The output takes the place of the element, instead of filling it. */
  replacesElement?: boolean;
  /** The component removes the element with the output, and never the output alone. */
  isRemovedWhole?: boolean;
}

function createDataContext(context: BindingContext, data: unknown, names: object = {}): BindingContext {
  return context.createChildContext(data, { extend: (child) => Object.assign(child, names) });
}

/** Makes renderers from template names, for components that render alike. */
function createRendererFactory<Context>(
  describe: (context: Context) => Rendering,
  { replacesElement = false, isRemovedWhole = false }: RendererOptions = {},
) {
  const mode = replacesElement ? 'replaceNode' : 'replaceChildren';
  return (bindingContext: BindingContext, template: string): Renderer<Context> =>
    (context) => {
      const { element, data, names } = describe(context);
      const afterRender = (nodes: Node[]) => releaseWhenRemoved(isRemovedWhole ? [element] : nodes);
      const dataContext = createDataContext(bindingContext, data, names);
      ko.renderTemplate(template, dataContext, { afterRender }, element, mode);
      return null;
    };
}

/** For what a visualization shows as a whole, such as its tooltip. */
export const createVisualizationRenderer = createRendererFactory(
  ({ parentElement, context }: { parentElement: HTMLElement; context: unknown }) => ({
    element: parentElement,
    data: context,
  }),
);

/** For what a visualization shows of one data item. */
export const createVisualizationDataRenderer = createRendererFactory(
  ({ parentElement, data }: DataContext) => ({
    element: parentElement,
    data,
  }),
);

export const createOptionRenderer = createRendererFactory(
  (option: DataContext) => ({
    element: option.parentElement,
    data: option.data,
    names: { $optionContext: option },
  }),
  { isRemovedWhole: true },
);

export const createItemRenderer = createRendererFactory(
  (item: DataContext) => ({ element: item.parentElement, data: item.data, names: { $itemContext: item } }),
  { replacesElement: true },
);

export const createRowRenderer = createRendererFactory(
  ({ row, rowContext }: { row: unknown; rowContext: { parentElement: HTMLElement } }) => ({
    element: rowContext.parentElement,
    data: row,
    names: { $rowContext: rowContext },
  }),
  { replacesElement: true },
);

/** The id of a template, or a function that chooses it for what is being rendered. */
export type GridTemplate<Context> = string | ((context: Context) => string);

function parseTemplate(id: string): Node[] {
  const template = document.getElementById(id);
  if (!template) throw new Error(`Cannot find element with ID ${id}`);
  return HtmlUtils.stringToNodeArray(template.innerHTML);
}

/** A grid renders many cells, so each of its renderers parses a template only once. */
function createGridRendererFactory<Context extends DataContext>(describe: (context: Context) => object) {
  return (bindingContext: BindingContext, template: GridTemplate<Context>): Renderer<Context> => {
    const parsedTemplates = new Map<string, Node[]>();
    return (context) => {
      const id = typeof template === 'function' ? template(context) : template;
      const nodes = parsedTemplates.get(id) ?? parseTemplate(id);
      parsedTemplates.set(id, nodes);

      const { parentElement, data } = context;
      const copies = nodes.map((node) => document.importNode(node, true));
      ko.virtualElements.setDomNodeChildren(parentElement, copies);
      ko.applyBindingsToDescendants(
        createDataContext(bindingContext, data, describe(context)),
        parentElement,
      );
      if (parentElement.firstElementChild) releaseWhenRemoved([parentElement.firstElementChild], true);
      return null;
    };
  };
}

export const createGridHeaderRenderer = createGridRendererFactory(
  (header: DataContext & { key: unknown; metadata: unknown }) => ({
    $key: header.key,
    $metadata: header.metadata,
    $headerContext: header,
  }),
);

export const createGridCellRenderer = createGridRendererFactory(
  (cell: DataContext & { keys: unknown; metadata: unknown; cell: unknown }) => ({
    $keys: cell.keys,
    $metadata: cell.metadata,
    $cellContext: cell,
    $cell: cell.cell,
  }),
);
