import { Config } from 'zqs/zqconfig';
import type { PlainRecord } from 'zqs/zqcore-base';
import { CustomElementUtils } from 'zqs/zqcustomelement-utils';
import { Logger } from 'zqs/zqlogger';
import { insertOutput } from 'zqs/zqrendereroutput';
import type { TemplateEngine } from 'zqs/zqtemplateengine-utils';
import type { Column } from '../columns/column-list';
import type { Table } from '../table';
import type { TableRenderer } from '../table-options';

export type DefaultTemplate =
  | 'cellTemplate'
  | 'rowTemplate'
  | 'headerTemplate'
  | 'footerTemplate'
  | 'addRowTemplate'
  | 'addRowCellTemplate';

/** What fills a cell or a row. Without a template and a renderer, the table does it itself. */
export interface Source {
  template?: HTMLTemplateElement;
  renderer?: TableRenderer | null;
}

export const isCustom = ({ template, renderer }: Source) => Boolean(template || renderer);

/** Fills parts of the table from the templates in its slots, and by the page's renderers. */
export class Templates {
  #engine: TemplateEngine | null = null;
  /** Whether the page lacks what fills templates, which it is told once. */
  #isMissing = false;
  #slots?: Record<string, Node[]>;

  constructor(private readonly table: Table) {}

  /** Needed only for a table that has templates. */
  async load(): Promise<void> {
    const customElement = this.#getElement();
    if (!customElement || this.#engine || !this.#hasAny()) return;
    try {
      this.#engine = (await Config.__getTemplateEngine({ customElement })) as TemplateEngine;
    } catch (reason) {
      if (this.#isMissing) return;
      this.#isMissing = true;
      Logger.error('The templates of a table need the module "zqs/zqbindings": %o', reason);
    }
  }

  /** Takes in templates that the page has changed. */
  forget(): void {
    this.#slots = undefined;
  }

  get(slot: string | undefined): HTMLTemplateElement | undefined {
    if (!slot || !this.#getElement()) return undefined;
    this.#slots ??= CustomElementUtils.getSlotMap(this.table.structure.container);
    const first = this.#slots[slot]?.[0];
    return first instanceof HTMLTemplateElement ? first : undefined;
  }

  /** A template for all columns, unless one of them calls it its own. */
  getDefault(slot: DefaultTemplate): HTMLTemplateElement | undefined {
    const isOwn = ({ template, headerTemplate, footerTemplate }: Column) =>
      [template, headerTemplate, footerTemplate].includes(slot);
    return this.table.columns.all.some(isOwn) ? undefined : this.get(slot);
  }

  /** A column's own template or renderer counts before the template for all. */
  choose(
    slot: string | undefined,
    renderer: TableRenderer | null | undefined,
    other: DefaultTemplate,
  ): Source {
    const template = this.get(slot);
    if (template) return { template };
    return renderer ? { renderer } : { template: this.getDefault(other) };
  }

  /**
   * Fills an element that has a parent. What the page gets wrong costs this element, not the table.
   * @param name tells in messages what the element belongs to
   * @returns the filled element: a template or renderer may have put another one in its place
   */
  fill<E extends HTMLElement>(element: E, source: Source, getContext: () => PlainRecord, name: unknown): E {
    const { previousElementSibling, parentNode } = element;
    try {
      if (source.template) this.#stamp(element, source.template, getContext());
      else insertOutput(element, source.renderer?.(getContext()));
    } catch (error) {
      Logger.error('The content of %o in a table could not be rendered: %o', name, error);
    }
    if (element.parentNode) return element;
    const previous = previousElementSibling?.nextElementSibling;
    return (previous ?? parentNode?.firstElementChild) as E;
  }

  /** A template may hold the row or the cell itself. */
  #stamp(element: HTMLElement, template: HTMLTemplateElement, context: PlainRecord): void {
    const customElement = this.#getElement();
    if (!this.#engine || !customElement) return;
    const nodes = this.#engine.execute(
      customElement,
      template,
      context,
      null,
      this.table.rows.bodies.all[0].element,
    );
    const mayBeOwn = element.matches('tr, td');
    const own = mayBeOwn && nodes.find(({ nodeName }) => nodeName === element.nodeName);
    if (own) element.replaceWith(own);
    else element.append(...nodes);
  }

  /** Ends what templates have bound in a node. */
  clean(node: Node): void {
    this.#engine?.clean(node);
  }

  #hasAny(): boolean {
    const { container } = this.table.structure;
    return container.querySelector(':scope > template') !== null;
  }

  /** Tables on plain elements have no slots. */
  #getElement(): HTMLElement | null {
    const { component } = this.table;
    return component._IsCustomElement() ? component._GetCustomElement() : null;
  }
}
