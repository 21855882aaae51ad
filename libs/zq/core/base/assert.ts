type Class = abstract new (...args: never[]) => unknown;

let debug = false;

/** Checks of the toolkit's own assumptions. They act in debug mode only, which development and tests switch on. */
export class Assert {
  /** Switches debug mode for the whole page. */
  static setDebug(on: boolean): void {
    debug = on;
  }

  static isDebug(): boolean {
    return debug;
  }

  static assert(condition: unknown, message?: string, ...values: unknown[]): void {
    if (!debug || condition) return;
    const details = values.length ? `(${values.map(String).join('')})` : '';
    Assert.assertionFailed(`${message ?? ''}${details}`);
  }

  static assertPrototype(target: unknown, type: Class, reason?: string): void {
    if (!debug) return;
    if (target == null) Assert.assertionFailed(`null object doesn't match prototype ${type}`, reason);
    Assert.assertFunction(type);
    if (!(target instanceof type)) {
      Assert.assertionFailed(`object '${target}' doesn't match prototype ${type}`, reason);
    }
  }

  static assertPrototypeOrNull(target: unknown, type: Class, reason?: string): void {
    if (target != null) Assert.assertPrototype(target, type, reason);
  }

  static assertPrototypes(target: unknown, type1: Class, type2: Class, reason?: string): void {
    if (!debug || target instanceof type1 || target instanceof type2) return;
    Assert.assertionFailed(`object '${target}' doesn't match prototype ${type1} or ${type2}`, reason);
  }

  static assertDomNode(target: unknown): void {
    if (debug && !(target instanceof Node)) Assert.assertionFailed(`${target} is not a DOM Node`);
  }

  static assertDomElement(target: unknown, nodeName?: string): void {
    if (!debug) return;
    Assert.assertDomNode(target);
    const node = target as Node;
    if (node.nodeType !== Node.ELEMENT_NODE) Assert.assertionFailed(`${node} is not a DOM Element`);
    if (nodeName && node.nodeName !== nodeName)
      Assert.assertionFailed(`${node} is not a ${nodeName} Element`);
  }

  static assertDomElementOrNull(target: unknown, nodeName?: string): void {
    if (target != null) Assert.assertDomElement(target, nodeName);
  }

  static assertType(target: unknown, type: string, prefix?: string, nullAllowed = false): void {
    if (!debug || (target == null && nullAllowed) || typeof target === type) return;
    Assert.assertionFailed(`${prefix ?? ''}${target} is not of type ${type}`);
  }

  static assertObject(target: unknown, prefix?: string): void {
    Assert.assertType(target, 'object', prefix);
  }

  static assertString(target: unknown, prefix?: string): void {
    Assert.assertType(target, 'string', prefix);
  }

  static assertStringOrNull(target: unknown, prefix?: string): void {
    Assert.assertType(target, 'string', prefix, true);
  }

  static assertNumber(target: unknown, prefix?: string): void {
    Assert.assertType(target, 'number', prefix);
  }

  static assertBoolean(target: unknown, prefix?: string): void {
    Assert.assertType(target, 'boolean', prefix);
  }

  static assertFunction(target: unknown, prefix?: string): void {
    Assert.assertType(target, 'function', prefix);
  }

  static assertFunctionOrNull(target: unknown, prefix?: string): void {
    Assert.assertType(target, 'function', prefix, true);
  }

  static assertArrayOrNull(target: unknown, message?: string): void {
    if (!debug || target == null || Array.isArray(target)) return;
    Assert.assertionFailed(message ?? `${target} is not an array`);
  }

  /** Checks outside debug mode too, since the values come from applications. */
  static assertInSet(value: unknown, set: Record<string, unknown>, message?: string): void {
    if (value != null && Object.hasOwn(set, String(value)) && set[String(value)] !== undefined) return;
    const names = Object.keys(set).map((name) => `${name},`);
    Assert.assertionFailed(message ?? `${value} is not in set: {${names.join('')}}`);
  }

  /** Called from the body of an operation that a subclass must override. */
  static failedInAbstractFunction(): void {
    if (debug) Assert.assertionFailed('Abstract function called');
  }

  static assertionFailed(message?: string, reason?: string): never {
    throw new Error(`Assertion${reason ? ` (${reason})` : ''} failed: ${message ?? ''}`);
  }
}
