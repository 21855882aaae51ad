/** Finds the elements in a subtree that know whether they are valid. */

import { Components, type CustomElementBridge } from 'zqs/zqcomponentcore';
import { Context } from 'zqs/zqcontext';
import { CustomElementUtils } from 'zqs/zqcustomelement-utils';
import { services } from 'zqs/zqservices';
import type { ValidState } from './value/valid-state';

export interface Member extends HTMLElement {
  valid: ValidState;
  disabled?: boolean;
  readonly?: boolean;
  showMessages?(): void;
  /** Groups have it, fields don't. */
  focusOn?(key?: string): void;
}

/** Whether the element still has its component. One on a plain element can be destroyed. */
function isAlive(element: Element): boolean {
  const widgetElement = CustomElementUtils.getElementBridge<CustomElementBridge>(element)?._WIDGET_ELEM;
  return !widgetElement || Components.__GetWidgetConstructor(widgetElement) !== null;
}

function isMember(element: Element): element is Member {
  return element.localName.includes('-') && 'valid' in element && element.valid != null && isAlive(element);
}

/** The members level by level: those on the way down come before those inside of what is none. */
export function findMembers(parent: Element): Member[] {
  const children = [...parent.children];
  const members = children.filter(isMember);
  return [...members, ...children.filter((child) => !isMember(child)).flatMap(findMembers)];
}

/**
 * The first field that has refused an entry, or says that one is missing. What the page says of a field doesn't count,
 * since only the page can tell whether it still holds. Nothing when there is no such field, or nobody can mend it.
 */
export function findRefusedEntry(parent: Element): Member | undefined {
  return [...parent.querySelectorAll('*')]
    .filter(isMember)
    .find((each) => services.showsOwnError?.(each) && isEditable(each) && each.checkVisibility());
}

/** Leads the user to that field. False when there is none. */
export function focusRefusedEntry(parent: Element): boolean {
  const field = findRefusedEntry(parent);
  field?.focus();
  return field !== undefined;
}

/** Resolves once all that people have entered inside has been looked up and checked; nothing when it has been. */
export function whenAnswered(parent: Element): Promise<unknown> | undefined {
  const contexts = [...parent.querySelectorAll('*')]
    .filter(isMember)
    .filter((each) => each.valid === 'pending' || services.isAwaited?.(each))
    .map((each) => Context.getContext(each).getBusyContext())
    .filter((context) => !context.isReady());
  return contexts.length > 0 ? Promise.allSettled(contexts.map((context) => context.whenReady())) : undefined;
}

/** Whether the member takes part in what its group does. */
export function isEditable({ disabled, readonly }: Member): boolean {
  return !disabled && !readonly;
}
