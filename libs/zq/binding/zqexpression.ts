/** The expressions of binding markup, parsed and evaluated without ever compiling text. */
export { evaluateNode, safeEvaluatorFactory } from './expression-evaluator';
export { type ExpressionNode, NODE } from './expression-nodes';
export { __ExpressionUtils, nameExpression } from './expression-writers';
export { isSameValue } from './observed-values';
