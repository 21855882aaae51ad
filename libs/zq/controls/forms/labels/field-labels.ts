/** Finds the labels of fields, and tells them what they name. */
import { LabelledByUtils } from 'zqs/zqlabelledbyutils';
import { Logger } from 'zqs/zqlogger';

/** The labels in the page by the id of the field that they are for, which may come later. */
const labelsByField = new Map<string, Set<HTMLElement>>();

export function registerLabel(label: HTMLElement, fieldId: string): void {
  const labels = labelsByField.get(fieldId) ?? new Set();
  labelsByField.set(fieldId, labels.add(label));
}

export function unregisterLabel(label: HTMLElement, fieldId: string): void {
  const labels = labelsByField.get(fieldId);
  labels?.delete(label);
  if (labels?.size === 0) labelsByField.delete(fieldId);
}

/** The ids of the labels that name the field by themselves, added to those that the field names. */
export function addLabelsOf(fieldId: string, labelledBy?: string | null): string {
  const ids = [...(labelsByField.get(fieldId) ?? [])].map(({ id }) => id);
  return [...new Set([...splitIds(labelledBy), ...ids])].join(' ');
}

export function splitIds(ids?: string | null): string[] {
  return ids?.split(/\s+/).filter(Boolean) ?? [];
}

/** By field, the ids of the labels' and messages' texts that describe it. */
const descriptionsByField = new WeakMap<Element, Set<string>>();

/** The ids of texts that describe the field by themselves, added to those that the page names. */
export function addDescriptionsOf(field: Element, describedBy?: string | null): string | null {
  return (
    [...new Set([...splitIds(describedBy), ...(descriptionsByField.get(field) ?? [])])].join(' ') || null
  );
}

/**
 * Adds a text to those that describe a field by themselves, or takes away all whose ids begin with an id.
 * @param describedBy what describes the field so far
 * @returns what describes it from now on
 */
export function changeDescriptions(
  field: Element,
  describedBy: string | null | undefined,
  id: string,
  isPresent: boolean,
): string | null {
  const own = descriptionsByField.get(field) ?? new Set();
  const isMeant = (other: string) => other === id || other.startsWith(`${id}|`);
  const gone = isPresent ? [] : [...own].filter(isMeant);
  for (const other of gone) own.delete(other);
  if (isPresent) descriptionsByField.set(field, own.add(id));
  const kept = splitIds(describedBy).filter((other) => !gone.includes(other));
  return addDescriptionsOf(field, kept.join(' '));
}

/** A label may be outside of the page together with its field, or in a shadow root. */
function findLabel(id: string): HTMLElement | undefined {
  const isMeant = (label: HTMLElement) => label.id === id;
  return (
    document.getElementById(id) ?? [...labelsByField.values()].flatMap((labels) => [...labels]).find(isMeant)
  );
}

/** The `zq-label` elements of a field that are there. */
export function _getCustomZqLabelElements(labelledBy?: string | null): HTMLElement[] {
  return splitIds(labelledBy).flatMap((id) => {
    const label = findLabel(id);
    if (!label) Logger.info(`Cannot find zq-label with id ${id}`);
    return label ?? [];
  });
}

/**
 * What "aria-labelledby" must say on an inner part of a field: the ids of the label elements inside its labels.
 * @param defaultLabelId for the first label that has no such element yet, and will give it this id
 */
export function _getZqLabelAriaLabelledBy(
  labelledBy: string | null | undefined,
  defaultLabelId: string,
): string {
  let nextId: string | undefined = defaultLabelId;
  const ids = _getCustomZqLabelElements(labelledBy).map((label) => {
    const known = label.getAttribute('label-id') || label.querySelector('label')?.id;
    if (known) return known;
    const id = nextId ?? label.id + LabelledByUtils.CUSTOM_LABEL_ELEMENT_ID;
    nextId = undefined;
    label.setAttribute('label-id', id);
    return id;
  });
  return ids.join(' ');
}

/** Lets a press on the labels reach the input. */
export function _setDataZqInputIdAttrOnLabel(inputId: string, labels: readonly HTMLElement[]): void {
  for (const label of labels) label.setAttribute('data-zq-input-id', inputId);
}

/** Parts a field from labels that no longer name it. Another field may have taken them already. */
export function releaseLabels(field: Element, labels: readonly HTMLElement[]): void {
  for (const label of labels) {
    const input = document.getElementById(label.getAttribute('data-zq-input-id') ?? '');
    if (field.contains(input)) label.removeAttribute('data-zq-input-id');
  }
}
