import ko, { type BindingContext } from 'knockout';
import { __ExpressionUtils } from '../expressions/expression-writers';
import { readValue } from '../observables/observed-values';
import { BindingProviderImpl, type Evaluator } from '../provider/zqbindingprovider';

/** Writes the options that the user changes on one component back to the expressions that gave them. */
export class OptionWriter {
  /** By option, compiled on first use; null where the expression can't be assigned to. */
  readonly #writers = new Map<string, Evaluator | null>();

  constructor(private readonly context: BindingContext) {}

  /**
   * @param read evaluates the option's expression: an observable is set, else the expression is assigned to
   * @returns what an observable made of the value, in case the component has to take it over
   */
  write(option: string, value: unknown, read: () => unknown, expression: string | undefined): unknown {
    const target = ko.ignoreDependencies(read);
    // The view model never shares a component's list.
    const written = Array.isArray(value) ? [...value] : value;
    if (ko.isWritableObservable(target)) {
      target(written);
      return readValue(target.peek());
    }
    const writer = ko.isObservable(target) ? null : this.#findWriter(option, expression);
    if (writer) __ExpressionUtils.getWriter(writer(this.context))(written);
    return value;
  }

  #findWriter(option: string, expression: string | undefined): Evaluator | null {
    let writer = this.#writers.get(option);
    if (writer === undefined) {
      const writerExpression = __ExpressionUtils.getPropertyWriterExpression(expression);
      writer = writerExpression ? BindingProviderImpl.createEvaluator(writerExpression, this.context) : null;
      this.#writers.set(option, writer);
    }
    return writer;
  }
}
