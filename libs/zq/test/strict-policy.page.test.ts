/** The policy holds for the rest of the page, and counts also while the libraries load. */
import { expect, it } from 'vitest';

it('runs on a page that forbids to compile text', async () => {
  const policy = document.createElement('meta');
  policy.httpEquiv = 'Content-Security-Policy';
  policy.content = "script-src 'self' 'unsafe-inline'";
  document.head.append(policy);
  // Shows that the policy is in force before any library loads: it lacks 'unsafe-eval', which new
  // Function needs.
  expect(() => new Function('')).toThrow(EvalError);

  // Static imports would run before the policy is there.
  const [{ default: ko }, { Config }, { safeEvaluatorFactory }] = await Promise.all([
    import('knockout'),
    import('zqs/zqconfig'),
    import('zqs/zqexpression'),
    import('zqs/zqbindings'),
  ]);
  // Has to be set before the bindings are applied, as these evaluate their expressions at once.
  Config.setExpressionEvaluator(safeEvaluatorFactory);
  document.body.innerHTML = '<p data-bind="text: machine.name"></p>';
  ko.applyBindings({ machine: { name: 'Press 4' } }, document.body);
  expect(document.body.textContent).toBe('Press 4');
});
