import type { PlainRecord } from 'zqs/zqcore-base';
import $ from 'zqs/zqjquery';
import { addHidden, ContentWidget, type RendererContext } from './content-renderers';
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
    let last: RendererContext = {};
    return (context) => {
      last._contentCleanup?.();
      last = context;
      const container = document.createElement('div');
      template({ parentElement: container, context });
      const content = container.firstElementChild;
      if (!content) return null;
      content.remove();
      this._keepUntilCleaned(templateName, content, context);
      return content;
    };
  }

  /** A renderer for single items. Another visualization stays in the element, and its component is drawn. */
  _GetTemplateDataRenderer(
    template: TemplateFunction,
    templateName: string,
  ): (context: RendererContext) => Element | VisualComponent | null {
    return (context) => {
      const container: HTMLElement & ContextHolder = document.createElement('div');
      container.hidden = true;
      container._lumocontext = this._context ?? undefined;
      this.element.append(container);
      template({ parentElement: container, data: context.data });
      const content = container.firstElementChild;
      if (content && content.namespaceURI !== SVG_NAMESPACE) {
        this._keepUntilCleaned(templateName, container, context);
        return this._GetLumoComponent(content);
      }
      content?.remove();
      container.remove();
      if (content) this._keepUntilCleaned(templateName, content, context);
      return content;
    };
  }

  _keepUntilCleaned(templateName: string, content: Element, context: RendererContext): void {
    // The library ends the bindings of what it removes.
    const _templateCleanup = () => {
      $(content).remove();
    };
    addHidden(context, { _templateCleanup, _templateName: templateName });
    this._AddTemplate(context);
  }
}
