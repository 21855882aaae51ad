import ko from 'knockout';
import { readValue } from '../observables/observed-values';
import { __ExpressionUtils } from './expression-writers';

/** Where a component's value comes from: an expression, as one context sees it. */
export interface ValueSource {
  /** Gives the value, or the observable that holds it. */
  read(): unknown;
  /** Assigns to the expression. Nothing happens where that can't be done. */
  assign(value: unknown): void;
}

/** Makes what assigns to an expression. It is compiled when the first value comes. */
export function createAssign<C>(
  expression: string | undefined,
  compile: (expression: string, context: C) => (context: C) => unknown,
): (context: C, value: unknown) => void {
  /** Null where the expression can't be assigned to. */
  let evaluateWriter: ((context: C) => unknown) | null | undefined;
  return (context, value) => {
    if (evaluateWriter === undefined) {
      const writerExpression = __ExpressionUtils.getPropertyWriterExpression(expression);
      evaluateWriter = writerExpression ? compile(writerExpression, context) : null;
    }
    if (evaluateWriter) __ExpressionUtils.getWriter(evaluateWriter(context))(value);
  };
}

/**
 * Writes what a component reports back to where its value came from. An observable is set, else the expression is
 * assigned to.
 * @returns what an observable made of the value, in case the component has to take it over
 */
export function writeBack(value: unknown, { read, assign }: ValueSource): unknown {
  const target = ko.ignoreDependencies(read);
  // The view model never shares a component's list.
  const written = Array.isArray(value) ? [...value] : value;
  if (ko.isWritableObservable(target)) {
    target(written);
    return readValue(target.peek());
  }
  if (!ko.isObservable(target)) assign(written);
  return value;
}
