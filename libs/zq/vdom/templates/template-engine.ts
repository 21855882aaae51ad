import ko from 'knockout';
import { TemplateEngineUtils } from 'zqs/zqbindmarkup';
import { CustomElementUtils } from 'zqs/zqcustomelement-utils';
import { Logger } from 'zqs/zqlogger';
import { _getAstViaCache } from './template-compiler';
import { type Invalidate, renderTree, type TemplateContext, type TemplateOutput } from './template-nodes';
import { renderTracked, type TemplateBindingProvider } from './template-tracking';

/**
 * Renders templates in binding markup as virtual nodes. A template is compiled at its first render; from then on
 * its expressions are only evaluated.
 */
export class VTemplateEngine {
  /**
   * The virtual nodes of one render of a template.
   * @param properties what the template knows as `$current`
   * @param mutationCallback called when an observable that the render has read changes: render again then
   */
  execute(
    componentElement: Element,
    templateElement: HTMLTemplateElement,
    properties: unknown,
    bindingProvider?: TemplateBindingProvider | null,
    mutationCallback?: Invalidate | null,
  ): TemplateOutput {
    const context = this._getContext(bindingProvider, componentElement, templateElement, properties);
    return this._execute(componentElement, templateElement, context, mutationCallback, bindingProvider);
  }

  /**
   * The same for a fragment of a template's content.
   * @param properties the binding context itself
   * @param bindingProvider that of the element where it is left out
   */
  executeFragment(
    componentElement: Element | null,
    fragment: DocumentFragment,
    properties: TemplateContext,
    mutationCallback?: Invalidate | null,
    bindingProvider?: TemplateBindingProvider | null,
  ): TemplateOutput {
    const state = componentElement && CustomElementUtils.getElementState(componentElement);
    const provider = bindingProvider ?? (state?.getBindingProvider() as TemplateBindingProvider | undefined);
    return this._execute(componentElement, fragment, properties, mutationCallback, provider);
  }

  _getContext(
    provider: TemplateBindingProvider | null | undefined,
    componentElement: Element,
    template: HTMLTemplateElement,
    properties: unknown,
  ): TemplateContext {
    if (provider && !provider.__ContextFor(template)) {
      Logger.info(
        `Binding context not found when processing template for element with id: ${componentElement.id}. ` +
          'Using binding context for element instead.',
      );
    }
    const alias = template.getAttribute('data-zq-as');
    return TemplateEngineUtils.getContext(provider, componentElement, template, properties, null, alias);
  }

  _execute(
    componentElement: Element | null,
    template: Node,
    context: TemplateContext,
    mutationCallback: Invalidate | null | undefined,
    provider: TemplateBindingProvider | null | undefined,
  ): TemplateOutput {
    const tree = _getAstViaCache({ engine: this, componentElement, provider }, template);
    const invalidate = () => mutationCallback?.();
    return renderTracked(
      provider,
      () => renderTree(tree, ko.unwrap(context), invalidate),
      invalidate,
      template,
    );
  }
}
