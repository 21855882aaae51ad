import { CustomElementUtils } from './custom-element-utils';

/**
 * The property by which a virtual-DOM tree sets the classes of an element. With the attribute it would take away those
 * that components give their elements.
 */
export const TREE_CLASSES = '_treeClasses';

const treeClasses = new WeakMap<Element, Set<string>>();

export function defineTreeClasses({ prototype }: CustomElementConstructor): void {
  Object.defineProperty(prototype, TREE_CLASSES, {
    configurable: true,
    set(this: HTMLElement, value: unknown) {
      // A condition that doesn't hold gives false in place of a class.
      const classes = CustomElementUtils.getClassSet((value || '') as string);
      const previous = treeClasses.get(this) ?? new Set();
      CustomElementUtils.getElementState(this)?.PatchClasses(previous, classes);
      treeClasses.set(this, classes);
    },
  });
}
