/**
 * The toolkit's binding provider. Loading this module puts it in place of the binding library's own, for the
 * whole page.
 */
import './node-cleaning';
import ko from 'knockout';
import { takeOverParsing } from '../expressions/bindings-text';
import { renderTemplatesInDocument } from '../templates/template-documents';
import { CustomBindingProvider } from './binding-provider';

export type { Evaluator } from '../expressions/expression-evaluators';
export { type ChangeTracker, GlobalChangeQueue } from '../observables/change-queue';
export { createRowContext, extendNestedContext } from './binding-context';
export type { Postprocessor, Preprocessor } from './binding-provider';

export const BindingProviderImpl = new CustomBindingProvider(ko.bindingProvider.instance);

ko.bindingProvider.instance = BindingProviderImpl as typeof ko.bindingProvider.instance;
takeOverParsing(BindingProviderImpl.getWrapped());
renderTemplatesInDocument();
