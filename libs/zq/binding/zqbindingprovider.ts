/**
 * The toolkit's binding provider. Loading this module puts it in place of the binding library's own, for the
 * whole page.
 */
import './node-cleaning';
import ko from 'knockout';
import { CustomBindingProvider } from './binding-provider';
import { takeOverParsing } from './bindings-text';
import { renderTemplatesInDocument } from './template-documents';

export { createRowContext, extendNestedContext } from './binding-context';
export type { Postprocessor, Preprocessor } from './binding-provider';
export { type ChangeTracker, GlobalChangeQueue } from './change-queue';
export type { Evaluator } from './expression-evaluators';

export const BindingProviderImpl = new CustomBindingProvider(ko.bindingProvider.instance);

ko.bindingProvider.instance = BindingProviderImpl as typeof ko.bindingProvider.instance;
takeOverParsing(BindingProviderImpl.getWrapped());
renderTemplatesInDocument();
