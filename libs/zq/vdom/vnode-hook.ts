/** What the toolkit does to each new virtual node of the page. */
import { options } from 'preact';
import { JSX_ATTR } from 'zqs/zqattributes';
import type { PlainRecord } from 'zqs/zqcore-base';
import {
  exchangeClassesAlone,
  isElementRegistered,
  isVComponent,
  treeRecords,
} from 'zqs/zqcustomelement-registry';
import { reportsValue } from './absent-values';
import type { VComponentElementClass } from './element-registration';

const previousHook = options.vnode;

/**
 * The library never writes an absent "value" or "checked", as it takes them for those of native fields. Left out
 * altogether, they are cleared like any other prop.
 */
function leaveOutWhenAbsent(props: PlainRecord, name: 'value' | 'checked'): void {
  if (name in props && props[name] == null) delete props[name];
}

/** A component that takes the classes of its element as a prop reads them from the attribute. */
function takesClasses(tagName: string): boolean {
  const elementClass = customElements.get(tagName) as Partial<VComponentElementClass> | undefined;
  return Boolean(elementClass?.rootObservedAttrSet?.has('class'));
}

/** Lets elements tell what a tree writes at each render from what a script wishes. */
function noteRecords(props: PlainRecord): void {
  for (const value of Object.values(props)) {
    if (typeof value === 'object' && value !== null) treeRecords.add(value);
  }
}

options.vnode = (node) => {
  const props = node.props as PlainRecord;
  if (typeof node.type === 'string') {
    if (isElementRegistered(node.type)) {
      if (!reportsValue(node.type)) leaveOutWhenAbsent(props, 'value');
      leaveOutWhenAbsent(props, 'checked');
      if (!isVComponent(node.type)) noteRecords(props);
      // A component that renders its own element as part of a tree owns all its classes.
      if (!(JSX_ATTR in props || takesClasses(node.type))) exchangeClassesAlone(props);
    } else if (node.type.includes('-')) {
      // Its component may be there at the next render.
      exchangeClassesAlone(props);
    }
  }
  previousHook?.(node);
};
