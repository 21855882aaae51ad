import { isPromise, type MaybePromise, whenKnown } from './maybe-promise';

/** Throws, or rejects later, when something is not acceptable. */
export type Check = () => unknown;

/** Runs all the checks and gives what failed, in their order. */
function runAll(checks: readonly Check[]): MaybePromise<unknown[]> {
  const errors: unknown[][] = checks.map(() => []);
  const pending: Promise<void>[] = [];
  checks.forEach((check, index) => {
    const note = (error: unknown) => {
      errors[index].push(error);
    };
    try {
      const answer = check();
      if (isPromise(answer)) pending.push(answer.then(() => {}, note));
    } catch (error) {
      note(error);
    }
  });
  return pending.length > 0 ? Promise.all(pending).then(() => errors.flat()) : errors.flat();
}

/** Runs stage after stage until one fails, and gives all that failed in it. */
export function runStages([stage, ...others]: readonly (readonly Check[])[]): MaybePromise<unknown[]> {
  if (!stage) return [];
  return whenKnown(runAll(stage), (errors) => (errors.length > 0 ? errors : runStages(others)));
}
