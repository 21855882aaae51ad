/**
 * Replaces the DOM utility library's class operations for the whole page. The library writes the class
 * attribute anew and so would undo what others, such as the virtual DOM, do with an element's class list.
 */
import { CustomElementUtils } from 'zqs/zqcustomelement-utils';
import $ from 'zqs/zqjquery';

type ClassNames = string | readonly string[] | null;
type ClassCallback = (this: HTMLElement, index: number, currentClasses: string) => ClassNames | undefined;

function toClassList(names: ClassNames | undefined): Iterable<string> {
  return typeof names === 'string' ? CustomElementUtils.getClassSet(names) : (names ?? []).filter(Boolean);
}

function changeClasses(collection: JQuery, operation: 'add' | 'remove', names?: ClassNames | ClassCallback) {
  const shared = typeof names === 'function' ? [] : [...toClassList(names)];
  collection.each((index, element) => {
    if (element.nodeType !== Node.ELEMENT_NODE) return;
    const classes =
      typeof names === 'function'
        ? toClassList(names.call(element, index, element.getAttribute('class') ?? ''))
        : shared;
    element.classList[operation](...classes);
  });
  return collection;
}

$.fn.addClass = function (this: JQuery, names?: ClassNames | ClassCallback) {
  return changeClasses(this, 'add', names);
} as typeof $.fn.addClass;

$.fn.removeClass = function (this: JQuery, ...names: [(ClassNames | ClassCallback)?]) {
  return names.length === 0 ? this.attr('class', '') : changeClasses(this, 'remove', names[0]);
} as typeof $.fn.removeClass;
