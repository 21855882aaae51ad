import ko from 'knockout';
import { createVisualizationDataRenderer, type Renderer } from './template-renderers';

/** What components tell a renderer about the item that it renders. */
interface ItemContext {
  /** Filled by the renderer. */
  parentElement: HTMLElement;
  /** The component, whose surroundings the template sees. */
  componentElement: Element;
  data: unknown;
}

export class BindingTemplateUtils {
  /**
   * Makes a renderer for components that take functions from a template of the binding library.
   * @param template the id of the template's element
   */
  static getRenderer(template: string): Renderer<ItemContext> {
    return (item) => {
      const context = ko.contextFor(item.componentElement);
      return createVisualizationDataRenderer(context, template)(item);
    };
  }
}
