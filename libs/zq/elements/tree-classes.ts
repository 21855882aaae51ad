import type { PlainRecord } from 'zqs/zqcore-base';
import { CustomElementUtils } from './custom-element-utils';

/**
 * The property by which a virtual-DOM tree sets the classes of an element. With the attribute it would take away those
 * that components give their elements.
 */
export const TREE_CLASSES = '_treeClasses';

const treeClasses = new WeakMap<Element, Set<string>>();

/** Changes an element's classes from one set to another and leaves all others alone. */
export function patchClasses({ classList }: Element, from: Set<string>, to: Set<string>): void {
  for (const name of from) if (!to.has(name)) classList.remove(name);
  for (const name of to) if (!from.has(name)) classList.add(name);
}

// All elements have it, since a tree may show one before the module of its component has loaded.
Object.defineProperty(HTMLElement.prototype, TREE_CLASSES, {
  configurable: true,
  set(this: HTMLElement, value: unknown) {
    // A condition that doesn't hold gives false in place of a class.
    const classes = CustomElementUtils.getClassSet((value || '') as string);
    patchClasses(this, treeClasses.get(this) ?? new Set(), classes);
    treeClasses.set(this, classes);
  },
});

/** Lets the classes that components give an element stay when those of its virtual node change. */
export function exchangeClassesAlone(props: PlainRecord): void {
  if (!('class' in props || 'className' in props)) return;
  // Read before either goes: with the library's "compat" module, one of them may only lead to the other.
  props[TREE_CLASSES] = 'className' in props ? props.className : props.class;
  delete props.class;
  delete props.className;
}
