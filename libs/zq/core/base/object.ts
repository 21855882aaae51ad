import { Assert } from './assert';
import {
  _compareArrayIdIndexObject,
  _compareArrayValues,
  _compareIdIndexObject,
  compareValues,
  innerEquals,
} from './equality';

/** A class built on `ZqObject`, with what registration adds to it. */
export interface ZqClass extends Function {
  superclass?: unknown;
  _typeName?: string;
  _initialized?: boolean;
  InitClass?(): void;
}

/**
 * The base of the toolkit's older classes. Its constructor calls `Init`, so a subclass sets its fields there,
 * after its base's `Init`, and only `declare`s them: field initialisers would run later and undo that.
 */
export class ZqObject {
  static superclass?: unknown;

  /** @param parameters go to `Init` as they are */
  constructor(...parameters: unknown[]) {
    this.Init(...parameters);
  }

  /** Gives the class its type name and its link to the base class that it extends. */
  static createSubclass(extendingClass: ZqClass, baseClass?: ZqClass | null, typeName?: string): void {
    Assert.assertFunction(extendingClass);
    Assert.assertFunctionOrNull(baseClass);
    Assert.assertStringOrNull(typeName);
    const base = baseClass ?? ZqObject;
    Assert.assert(extendingClass !== base, "Class can't extend itself");

    if (!(extendingClass.prototype instanceof base)) {
      Object.setPrototypeOf(extendingClass.prototype, base.prototype);
      Object.setPrototypeOf(extendingClass, base);
    }
    extendingClass.superclass = base;
    if (typeName) extendingClass._typeName = typeName;
  }

  static getTypeName(type: ZqClass): string {
    Assert.assertFunction(type);
    if (!Object.hasOwn(type, '_typeName')) type._typeName = type.name || 'anonymous';
    return type._typeName as string;
  }

  getTypeName(): string {
    return ZqObject.getTypeName(this.constructor);
  }

  Init(..._parameters: unknown[]): void {
    Assert.assert(typeof this.getTypeName === 'function', 'Not an zq.Object');
    ZqObject.ensureClassInitialization(this.constructor);
  }

  static ensureClassInitialization(type: ZqClass): void {
    Assert.assertFunction(type);
    if (!Object.hasOwn(type, '_initialized')) ZqObject._initClasses(type);
  }

  static _initClasses(type: ZqClass): void {
    Assert.assert(!Object.hasOwn(type, '_initialized'), 'Class is initialized already');
    // Set first: an initialiser may create instances of its own class.
    type._initialized = true;
    const base = Object.getPrototypeOf(type) as ZqClass | null;
    if (base && base !== Function.prototype) ZqObject.ensureClassInitialization(base);
    if (Object.hasOwn(type, 'InitClass')) type.InitClass?.();
  }

  static createCallback<A extends unknown[], R>(
    target: unknown,
    method: (...args: A) => R,
  ): (...args: A) => R {
    return method.bind(target);
  }

  static compareValues = compareValues;
  static __innerEquals = innerEquals;
  static _compareArrayValues = _compareArrayValues;
  static _compareIdIndexObject = _compareIdIndexObject;
  static _compareArrayIdIndexObject = _compareArrayIdIndexObject;

  /** True when the value has no own members: absent, an empty record or text, a number or a boolean. */
  static isEmpty(value: unknown): boolean {
    return value == null || Object.keys(Object(value)).length === 0;
  }
}
