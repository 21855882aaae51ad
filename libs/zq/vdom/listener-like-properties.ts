/**
 * The library takes all props whose names begin with "on" for listeners. Those that are properties of toolkit elements
 * reach them by a second name.
 */
import { options, type VNode } from 'preact';
import type { PlainRecord } from 'zqs/zqcore-base';
import { getPropertiesForElementTag, isElementRegistered } from 'zqs/zqcustomelement-registry';
import { AttributeUtils } from 'zqs/zqcustomelement-utils';

/** "__b" is the library's name for the hook that runs before it compares a node with the one that it has rendered. */
const hooks = options as { __b?(node: VNode): void };
const previousHook = hooks.__b;

/** The names of these properties, by tag. Mostly there are none. */
const knownNames = new Map<string, string[]>();

function getSecondName(name: string): string {
  return `property:${name}`;
}

function findNames(tagName: string): string[] {
  const properties = Object.keys(getPropertiesForElementTag(tagName) ?? {});
  const names = properties.filter(
    (name) => /^on/.test(name) && !AttributeUtils.isEventListenerProperty(name),
  );
  for (const name of names) {
    Object.defineProperty(customElements.get(tagName)?.prototype, getSecondName(name), {
      set(this: PlainRecord, value: unknown) {
        this[name] = value;
      },
    });
  }
  return names;
}

function getNames(tagName: string): string[] {
  let names = knownNames.get(tagName);
  if (!names) {
    names = findNames(tagName);
    // An element may be registered later.
    if (isElementRegistered(tagName)) knownNames.set(tagName, names);
  }
  return names;
}

hooks.__b = (node) => {
  const { type, props } = node as VNode<PlainRecord>;
  if (typeof type === 'string' && type.includes('-')) {
    for (const name of getNames(type)) {
      if (!(name in props)) continue;
      props[getSecondName(name)] = props[name];
      delete props[name];
    }
  }
  previousHook?.(node);
};
