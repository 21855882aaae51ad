import type { BindingContext } from 'knockout';
import { Config, type ExpressionEvaluatorFactory } from 'zqs/zqconfig';
import { getCacheScope, isTemplateContext } from '../provider/binding-context';
import { nameExpression } from './expression-writers';

/** Evaluates one compiled expression; `$element` is the element being bound, where that is known. */
export type Evaluator = (context: BindingContext, element?: Node) => unknown;

function compile(expression: string, isTemplate: boolean): Evaluator {
  const factory = Config.getExpressionEvaluator();
  if (factory) {
    const evaluator = factory.createEvaluator(expression);
    return (context, $element) => {
      const data = Object(context.$data);
      return evaluator.evaluate([...(isTemplate ? [context, data] : [data, context]), { $element }]);
    };
  }
  const [outer, inner] = isTemplate
    ? ['$context.$data || {}', '$context']
    : ['$context', '$context.$data || {}'];
  return new Function(
    '$context',
    '$element',
    `with (${outer}) { with (${inner}) { return (${expression}); } }`,
  ) as Evaluator;
}

/** Compiles an expression for contexts of the given one's kind: templates or view models. */
export function createBindingExpressionEvaluator(
  expression: string,
  context?: BindingContext | null,
): Evaluator {
  try {
    return compile(expression, Boolean(context && isTemplateContext(context)));
  } catch (error) {
    throw nameExpression(error, expression);
  }
}

let evaluators = new WeakMap<object, Map<string, Evaluator>>();
let compiledBy: ExpressionEvaluatorFactory | undefined;

/** The evaluators that a scope owns, by key. What another factory compiled is forgotten. */
function getEvaluators(scope: object): Map<string, Evaluator> {
  const factory = Config.getExpressionEvaluator();
  if (factory !== compiledBy) {
    evaluators = new WeakMap();
    compiledBy = factory;
  }
  let owned = evaluators.get(scope);
  if (!owned) {
    owned = new Map();
    evaluators.set(scope, owned);
  }
  return owned;
}

/** The evaluator kept under a key in the context's scope, compiled when it is first asked for. */
export function getCachedEvaluator(context: BindingContext, key: string, create: () => Evaluator): Evaluator {
  const owned = getEvaluators(getCacheScope(context));
  let evaluator = owned.get(key);
  if (!evaluator) {
    evaluator = create();
    owned.set(key, evaluator);
  }
  return evaluator;
}
