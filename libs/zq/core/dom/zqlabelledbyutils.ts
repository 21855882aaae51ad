/** Appended to the id of a `zq-label`, this gives the id of the label element that it renders. */
const CUSTOM_LABEL_ELEMENT_ID = '|label';

/** Appended to the id of a label element, these give the ids of the icons beside it. */
const HELP_ID_SUFFIX = '|help';
const REQUIRED_ID_SUFFIX = '|required';

/** Ids separated by white space. */
type IdList = string | null | undefined;
type IdCallback = (elements: JQuery, id: string) => void;

function splitIds(value: IdList): Set<string> {
  return new Set(value?.split(/\s+/).filter(Boolean));
}

/** The id to refer to for one in `labelledBy`: that of the label element inside a `zq-label`. */
function getLabelElementId(id: string): string {
  const label = document.getElementById(id);
  // On a page without the module of labels they are plain text.
  if ((label && label.localName !== 'zq-label') || !customElements.get('zq-label')) return id;
  return label?.querySelector('label')?.id || label?.getAttribute('label-id') || id + CUSTOM_LABEL_ELEMENT_ID;
}

/** The same for all ids in `labelledBy`, as "aria-labelledby" wants them; empty when there are none. */
function getLabelElementIds(labelledBy: IdList): string {
  return [...splitIds(labelledBy)].map(getLabelElementId).join(' ');
}

/** Adds an id to the attribute of every element, or removes it, and keeps the ids that others put there. */
function _addRemoveAriaBy(elements: JQuery, attribute: string, id: string, add: boolean): void {
  for (const element of elements.get()) {
    const ids = splitIds(element.getAttribute(attribute));
    if (add) ids.add(id);
    else ids.delete(id);
    if (ids.size > 0) element.setAttribute(attribute, [...ids].join(' '));
    else element.removeAttribute(attribute);
  }
}

function _byUpdatedTemplate(
  oldValue: IdList,
  newValue: IdList,
  elements: JQuery,
  callbacks: { add: IdCallback; remove: IdCallback },
): void {
  for (const id of splitIds(oldValue)) callbacks.remove(elements, id);
  for (const id of splitIds(newValue)) callbacks.add(elements, id);
}

/** Moves "aria-describedby" of a component's focus elements from the old ids to the new ones. */
function _describedByUpdated(
  this: { _GetContentElement(): JQuery },
  oldValue: IdList,
  newValue: IdList,
  focusElements = this._GetContentElement(),
): void {
  _byUpdatedTemplate(oldValue, newValue, focusElements, {
    add: (elements, id) => _addRemoveAriaBy(elements, 'aria-describedby', id, true),
    remove: (elements, id) => _addRemoveAriaBy(elements, 'aria-describedby', id, false),
  });
}

/** Moves "aria-labelledby" of a set, such as a radio set, from the old labels to the new ones. */
function _labelledByUpdatedForSet(
  _rootId: string,
  oldValue: IdList,
  newValue: IdList,
  element: JQuery,
): void {
  _byUpdatedTemplate(oldValue, newValue, element, {
    add: (elements, id) => _addRemoveAriaBy(elements, 'aria-labelledby', getLabelElementId(id), true),
    remove: (elements, id) => _addRemoveAriaBy(elements, 'aria-labelledby', getLabelElementId(id), false),
  });
}

/** Operations that labelled components take over as methods of their own. */
export const LabelledByUtils = {
  CUSTOM_LABEL_ELEMENT_ID,
  HELP_ID_SUFFIX,
  REQUIRED_ID_SUFFIX,
  _addRemoveAriaBy,
  _byUpdatedTemplate,
  _describedByUpdated,
  _labelledByUpdatedForSet,
  getLabelElementId,
  getLabelElementIds,
};
