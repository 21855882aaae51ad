import ko from 'knockout';
import type { TemplateEngine } from 'zqs/zqbindmarkup';
import observableEngine from 'zqs/zqtemplateengine-observable';
import { type Evaluation, VDomTemplateEngine } from './vdom-template-engine';

/** Renders a template again also when an observable that it read has changed. */
class VDomObservableTemplateEngine extends VDomTemplateEngine implements TemplateEngine {
  defineTrackableProperty: TemplateEngine['defineTrackableProperty'] =
    observableEngine.defineTrackableProperty;

  override _evaluate<T>(read: () => T, onChange: () => void): Evaluation<T> {
    // The library evaluates again on a change; that only tells, since whoever reads then evaluates anew.
    const computed = ko.computed(() => (ko.computedContext.isInitial() ? { value: read() } : undefined));
    const first = computed.peek() as { value: T };
    computed.subscribe(onChange);
    return { value: first.value, dispose: () => computed.dispose() };
  }
}

/** The one template engine of elements inside virtual-DOM components whose templates read observables. */
export default new VDomObservableTemplateEngine();
