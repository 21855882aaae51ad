/** The parts of a control by their names, for tests and automation. */
import type { SubIdLocator } from 'zqs/zqcomponentcore';
import { isSame } from '../sources/choices';
import type { FramedWidget } from './framed-widget';

/** Parts that each have a class of their own, by name. */
export type PartClasses = Record<string, string>;

const LIST_ITEM = 'zq-listitem';

/**
 * What the user sees is split between the field and its list, so both are searched. The field
 * comes first, and `findPart` takes the first match of a named part.
 */
function getRoots(control: FramedWidget): Element[] {
  return [control.widget()[0], control.picker.element];
}

function findAll(control: FramedWidget, className: string): Element[] {
  return getRoots(control).flatMap((root) => [...root.querySelectorAll(`.${className}`)]);
}

/** A choice can only be found while the choices are open. */
export function findPart(control: FramedWidget, { subId, value }: SubIdLocator): Element | null {
  const kind = control._GetDefaultStyleClass();
  // Candidates are read back through `describePart`, so a choice is found by the same value under
  // which it is described.
  const has = (element: Element) => isSame(describePart(control, element)?.value, value);
  if (subId === LIST_ITEM) {
    return control.picker.isOpen ? (findAll(control, 'zq-listbox-result').find(has) ?? null) : null;
  }
  if (subId === `${kind}-remove`) return findAll(control, `${kind}-clear-entry-icon`).find(has) ?? null;
  const className = control._getPartClasses()[subId];
  return className ? (findAll(control, className)[0] ?? null) : null;
}

/**
 * Looks at the classes of the node itself, not at its ancestors. For null, `getSubIdByNode` asks
 * the base class instead.
 */
export function describePart(control: FramedWidget, node: Node): SubIdLocator | null {
  if (!(node instanceof Element)) return null;
  const { classList } = node;
  const kind = control._GetDefaultStyleClass();
  // An element with the classes of several parts gets the name listed first.
  const name = Object.entries(control._getPartClasses()).find(([, className]) =>
    classList.contains(className),
  );
  if (name) return { subId: name[0] };
  if (classList.contains('zq-listbox-result')) {
    // An item without a choice is still described, with an undefined value.
    return { subId: LIST_ITEM, value: control.picker.getChoice(node)?.option.value };
  }
  return classList.contains(`${kind}-clear-entry-icon`)
    ? { subId: `${kind}-remove`, value: control._form.getOption(node)?.value }
    : null;
}
