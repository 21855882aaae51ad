import { ZqObject } from 'zqs/zqcore-base';

/**
 * The root of the toolkit's classes. The constructor hands its arguments to `Init`, where each class sets its fields
 * after its base has done so. It only declares them: field initialisers would run later and undo that.
 */
export abstract class Obj<A extends unknown[] = unknown[]> {
  constructor(...args: A) {
    this.Init(...args);
  }

  Init(..._args: A): void {}

  /** What the instances of the base class share. */
  static get superclass(): object {
    return Object.getPrototypeOf(this.prototype);
  }

  /** Puts a class under a base that it doesn't extend by itself. */
  static createSubclass(extendingClass: Function, baseClass: Function): void {
    if (extendingClass.prototype instanceof baseClass) return;
    Object.setPrototypeOf(extendingClass.prototype, baseClass.prototype);
    Object.setPrototypeOf(extendingClass, baseClass);
  }

  static createCallback<A extends unknown[], R>(
    instance: unknown,
    operation: (...args: A) => R,
  ): (...args: A) => R {
    return operation.bind(instance);
  }

  /** Whether two ids, which may be lists or records, are those of the same thing. */
  static compareValues(_context: unknown, id1: unknown, id2: unknown): boolean {
    return ZqObject.compareValues(id1, id2);
  }
}
