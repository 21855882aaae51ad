import { afterAll, beforeAll, describe } from 'vitest';
import { Config } from 'zqs/zqconfig';
import { safeEvaluatorFactory } from 'zqs/zqexpression';

/** Runs tests with compiled expressions, and again with the evaluator that compiles no text. */
export function describeWithBothEvaluators(title: string, tests: () => void): void {
  const factories = { 'compiled expressions': undefined, 'the safe evaluator': safeEvaluatorFactory };
  for (const [name, factory] of Object.entries(factories)) {
    describe(`${title}, with ${name}`, () => {
      beforeAll(() => Config.setExpressionEvaluator(factory));
      afterAll(() => Config.setExpressionEvaluator(undefined));
      tests();
    });
  }
}
