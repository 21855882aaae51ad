import type { PlainRecord } from 'zqs/zqcore-base';
import $ from 'zqs/zqjquery';
import { ContentWidget, type RendererContext } from './content-renderers';
import type { ContextHolder } from './drawing-host';
import type { VisualComponent } from './visual-component';

/** A template as the older widgets get it: it fills the element that it is told of. */
export type TemplateFunction = (context: PlainRecord & { parentElement: Element }) => unknown;

const SVG_NAMESPACE = 'http://www.w3.org/2000/svg';

/** Lets the component call such templates. */
export abstract class TemplateFunctionWidget extends ContentWidget {
  static override options: object = {};

  /** A renderer for a part of the drawing, such as its tip, which shows one content at a time. */
  _GetTemplateRenderer(
    template: TemplateFunction,
    templateName: string,
  ): (context: RendererContext) => Element | null {
    let cleanUpLast: () => void = () => {};
    return (context) => {
      cleanUpLast();
      const container = document.createElement('div');
      template({ parentElement: container, context });
      const content = container.firstElementChild;
      if (!content) return null;
      content.remove();
      cleanUpLast = this._keepUntilCleaned(templateName, content);
      return content;
    };
  }

  /** A renderer for single items. Another visualization stays in the element, and its component is drawn. */
  _GetTemplateDataRenderer(
    template: TemplateFunction,
    templateName: string,
  ): (context: RendererContext) => Element | VisualComponent | null {
    return ({ data }) => {
      const container: HTMLElement & ContextHolder = document.createElement('div');
      container.hidden = true;
      container._lumocontext = this._context ?? undefined;
      this.element.append(container);
      template({ parentElement: container, data });
      const content = container.firstElementChild;
      if (content && content.namespaceURI !== SVG_NAMESPACE) {
        this._keepUntilCleaned(templateName, container);
        return this._GetLumoComponent(content);
      }
      content?.remove();
      container.remove();
      if (content) this._keepUntilCleaned(templateName, content);
      return content;
    };
  }

  /** The function that it gives ends the content earlier. */
  _keepUntilCleaned(templateName: string, content: Element): () => void {
    // The library ends the bindings of what it removes.
    const cleanUp = () => {
      $(content).remove();
    };
    this._AddTemplate({ _templateName: templateName, _templateCleanup: cleanUp });
    return () => this._CleanContent(templateName, cleanUp);
  }
}
