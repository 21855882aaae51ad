import { ZqObject } from 'zqs/zqcore-base';

/** Decides whether a value is acceptable. A validator never changes: for other options, make another one. */
export abstract class Validator<V = unknown> extends ZqObject {
  /** Throws a `ValidatorError` when the value is not acceptable. What it returns has no meaning. */
  abstract validate(value: V | null | undefined): unknown;

  /** Tells the user beforehand what is acceptable. */
  getHint(): string | null {
    return null;
  }
}
ZqObject.createSubclass(Validator, ZqObject, 'zq.Validator');
