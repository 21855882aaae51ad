/** What a label does with the field that it names. */
import { CustomElementUtils, ElementUtils } from 'zqs/zqcustomelement-utils';
import $ from 'zqs/zqjquery';
import { LabelledByUtils } from 'zqs/zqlabelledbyutils';
import { changeDescriptions, splitIds } from './field-labels';

type LabelledElement = HTMLElement & { labelledBy?: string | null; describedBy?: string | null };

/** Radio and checkbox sets have no element that could say that it is required, so the mark of the label does. */
const SETS = /^zq-(radioset|checkboxset)/;

function findByReference(attribute: string, id: string): HTMLElement | null {
  return id ? document.querySelector<HTMLElement>(`[${attribute}~="${CSS.escape(id)}"]`) : null;
}

/** The field of a label: named by it with `for`, or naming it. */
export function findTarget(label: HTMLElement, innerId: string, fieldId?: string | null): HTMLElement | null {
  if (fieldId) return document.getElementById(fieldId);
  return findByReference('labelled-by', label.id) ?? findByReference('aria-labelledby', innerId);
}

export function cannotSayRequired(target: HTMLElement): boolean {
  return SETS.test(target.localName);
}

/** Finds the field of a label also where both are outside of the page, or in a shadow root. */
function findBeside(label: HTMLElement, fieldId: string): LabelledElement | null {
  const root = label.getRootNode() as ParentNode;
  return root.querySelector<HTMLElement>(`#${CSS.escape(fieldId)}`);
}

/** Adds the label to those that name a field, or leaves the field to the others. One that comes later asks itself. */
export function setLabel(label: HTMLElement, fieldId: string, isPresent: boolean): void {
  // Those that leave the page together stay linked.
  const field: LabelledElement | null =
    document.getElementById(fieldId) ?? (isPresent ? findBeside(label, fieldId) : null);
  if (!field || !CustomElementUtils.getElementState(field)?.allowPropertySets()) return;
  if (!('labelledBy' in field)) {
    // Sets of buttons and their like are no fields, but can be named all the same.
    const id = LabelledByUtils.getLabelElementId(label.id);
    LabelledByUtils._addRemoveAriaBy($(field), 'aria-labelledby', id, isPresent);
    return;
  }
  const ids = splitIds(field.labelledBy);
  if (ids.includes(label.id) === isPresent) return;
  const changed = isPresent ? [...ids, label.id] : ids.filter((id) => id !== label.id);
  field.labelledBy = changed.join(' ') || null;
}

/**
 * Adds a text to those that describe the target, or removes it with all whose ids were made of its id and a suffix. An
 * empty attribute stays, since the page may have put it there.
 */
export function setDescription(target: LabelledElement, id: string, isPresent: boolean): void {
  if (ElementUtils.isValidCustomElementName(target.localName)) {
    const describedBy = changeDescriptions(target, target.describedBy, id, isPresent);
    // A field that comes later takes them in by itself.
    const isReady =
      'describedBy' in target && CustomElementUtils.getElementState(target)?.allowPropertySets();
    if (isReady && describedBy !== (target.describedBy ?? null)) target.describedBy = describedBy;
    return;
  }
  // Screen readers don't read the description of a group.
  const attribute = target.getAttribute('role') === 'group' ? 'aria-labelledby' : 'aria-describedby';
  const text = target.getAttribute(attribute);
  if (text === null && !isPresent) return;
  const others = splitIds(text).filter((other) => other !== id && !other.startsWith(`${id}|`));
  target.setAttribute(attribute, [...others, ...(isPresent ? [id] : [])].join(' '));
}
