import { render } from 'preact';
import { Config } from 'zqs/zqconfig';
import { Context } from 'zqs/zqcontext';
import type { PlainRecord } from 'zqs/zqcore-base';
import { CustomElementUtils } from 'zqs/zqcustomelement-utils';
import { DataCollectionUtils } from 'zqs/zqdatacollection-common';
import $ from 'zqs/zqjquery';
import { Logger } from 'zqs/zqlogger';
import type { TemplateEngine } from 'zqs/zqtemplateengine-utils';
import type { GridOptions, GridRenderer, LookOptions } from '../element/grid-options';
import { type ContextHost, makeContext, makeTemplateContext } from './contexts';
import { type GridItem, getValue } from './grid-items';

/** What the content of a grid needs of it. */
export interface ContentHost extends ContextHost {
  root: HTMLElement;
  options: GridOptions;
  isCustomElement: boolean;
  /** Holds all cells. It carries a busy context of its own, so that the grid can wait for what is in them. */
  content: HTMLElement;
}

/** Gives a text option for a context. */
export function readText(option: LookOptions['className'], context: () => PlainRecord): string {
  return (typeof option === 'function' ? option(context()) : option) ?? '';
}

/** Fills cells, headers and labels by what the application says, or with their text. */
export class GridContent {
  #engine: TemplateEngine | null = null;
  #templates = new Map<string, HTMLTemplateElement | null>();

  constructor(private readonly host: ContentHost) {}

  /** Needed only where the application has given a template. */
  async load(): Promise<void> {
    this.#templates.clear();
    if (!this.host.isCustomElement || this.#engine) return;
    const slots = CustomElementUtils.getSlotMap(this.host.root);
    if (!Object.keys(slots).some((name) => name.endsWith('Template'))) return;
    try {
      const engine = await Config.__getTemplateEngine({ customElement: this.host.root });
      this.#engine = engine as TemplateEngine;
    } catch (reason) {
      throw new Error(`Error loading template engine: ${reason}`);
    }
  }

  getContext(item: GridItem): PlainRecord {
    item.context ??= makeContext(item, this.host, item.element);
    return item.context;
  }

  /** Whether the application fills the item. */
  isRendered(item: GridItem): boolean {
    return Boolean(this.#getOptions(item)?.renderer ?? this.#getTemplate(item));
  }

  /** Whether the look of the item is up to the application, which may look at anything that the data has. */
  isOwn(item: GridItem): boolean {
    const { className, style } = this.#getOptions(item) ?? {};
    return typeof className === 'function' || typeof style === 'function' || this.isRendered(item);
  }

  /** The style classes and inline styles that the application gives an item. */
  getLook(item: GridItem): { className: string; style: string } {
    const options = this.#getOptions(item);
    const getContext = () => this.getContext(item);
    return {
      className: readText(options?.className, getContext),
      style: readText(options?.style, getContext),
    };
  }

  /** @param target what the content goes into */
  fill(item: GridItem, target: HTMLElement): void {
    const renderer = this.#getOptions(item)?.renderer;
    const template = renderer ? null : this.#getTemplate(item);
    // The text that stood there until now.
    if (!item.isRendered) target.replaceChildren();
    item.isRendered = Boolean(renderer ?? template);
    if (!item.isRendered) {
      target.textContent = String(getValue(item.data) ?? '');
      return;
    }
    const context = this.getContext(item);
    context.parentElement = target;
    try {
      if (renderer) this.#insert(renderer, context, target);
      else target.append(...this.#execute(template as HTMLTemplateElement, item, context));
    } catch (error) {
      Logger.error('A cell or header of a data grid could not be rendered: %o', error);
    }
  }

  /** Empties an element, and ends what the application has put into it. */
  empty(element: HTMLElement): void {
    this.#engine?.clean(element);
    // Virtual nodes that a renderer has put there: otherwise their library takes them for still shown.
    if ('__k' in element) render(null, element);
    $(element).empty();
  }

  remove(element: HTMLElement): void {
    this.#engine?.clean(element);
    $(element).remove();
  }

  /** Takes the controls in some items out of the tab order: users get at them by F2. */
  async tame(items: GridItem[]): Promise<void> {
    const rendered = items.filter(({ isRendered }) => isRendered);
    if (rendered.length === 0) return;
    const tame = () => {
      for (const { element, context } of rendered) {
        if (context?.mode !== 'edit') DataCollectionUtils.disableAllFocusableElements(element, true);
      }
    };
    tame();
    await Context.getContext(this.host.content).getBusyContext().whenReady();
    // Components have made their parts by now.
    tame();
  }

  #insert(renderer: GridRenderer, context: PlainRecord, target: HTMLElement): void {
    const given = renderer(context);
    const content = (given as { insert?: unknown } | null)?.insert ?? given;
    if (content == null) return;
    if (!(content instanceof Node)) target.append(String(content));
    // What has a parent already, the renderer has placed itself.
    else if (!content.parentNode || content.parentNode instanceof DocumentFragment) target.append(content);
  }

  #execute(template: HTMLTemplateElement, item: GridItem, context: PlainRecord): Node[] {
    const { root, content } = this.host;
    const properties = makeTemplateContext(item, context);
    return (this.#engine as TemplateEngine).execute(root, template, properties, null, content);
  }

  #getOptions(item: GridItem): LookOptions | null | undefined {
    const { cell, header } = this.host.options;
    if (item.type === 'cell') return cell;
    return item.type === 'header' ? header?.[item.axis] : header?.[item.axis]?.label;
  }

  #getTemplate(item: GridItem): HTMLTemplateElement | null {
    if (!this.#engine) return null;
    const name =
      item.type === 'cell'
        ? 'cellTemplate'
        : `${item.axis}${item.type === 'header' ? 'HeaderTemplate' : 'HeaderLabelTemplate'}`;
    let template = this.#templates.get(name);
    if (template === undefined) {
      const given = CustomElementUtils.getSlotMap(this.host.root)[name]?.at(-1);
      template = given instanceof HTMLTemplateElement ? given : null;
      this.#templates.set(name, template);
    }
    return template;
  }
}
