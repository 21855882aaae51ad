import ko, { type BindingContext } from 'knockout';
import { SLOTTED_INTO } from 'zqs/zqattributes';
import { HtmlUtils } from 'zqs/zqhtmlutils';
import { saveContent } from './binding-elements';
import { getRuns } from './zqbindslots';

/** What a view itself has for a slot. It shows while no child of the composite shows anything there. */
export class FallbackContent {
  readonly #template: HTMLTemplateElement;
  #isShown = true;

  /** @param position the start of the slot, whose content nothing has bound yet */
  constructor(
    private readonly position: Comment,
    private readonly context: BindingContext,
  ) {
    this.#template = saveContent(position);
  }

  show(isShown: boolean): void {
    if (isShown === this.#isShown) return;
    this.#isShown = isShown;
    if (isShown) this.#render();
    else this.#remove();
  }

  #render(): void {
    // Past the operation of the composite, which would take the nodes for children.
    this.position.after(...HtmlUtils.getTemplateContent(this.#template));
    ko.applyBindingsToDescendants(this.context, this.position);
  }

  #remove(): void {
    const { position } = this;
    const runs = getRuns(ko.virtualElements.childNodes(position) as ChildNode[]);
    for (const node of runs.filter(([first]) => !(SLOTTED_INTO in first)).flat()) {
      // Cleaning one may have moved others to safety.
      if (node.parentNode === position.parentNode) ko.removeNode(node as Element);
    }
  }
}
