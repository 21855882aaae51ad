/** The expressions of binding markup, parsed and evaluated without ever compiling text. */

export { isSameValue } from '../observables/observed-values';
export { evaluateNode, safeEvaluatorFactory } from './expression-evaluator';
export { type ExpressionNode, NODE } from './expression-nodes';
export { __ExpressionUtils, nameExpression } from './expression-writers';
