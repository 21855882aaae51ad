/** Puts something at an end of a field's frame: an icon of the page's, or a button. */
export function addFieldPart(container: HTMLElement, side: 'start' | 'end', ...nodes: Node[]): HTMLElement {
  const part = document.createElement('span');
  part.className = `zq-text-field-${side}`;
  part.append(...nodes);
  if (side === 'start') container.prepend(part);
  else container.append(part);
  return part;
}

/** An icon in a field that does something. The icon is a child of its own, since the button is larger. */
export function makeFieldButton(className: string, iconClass: string, label: string): HTMLElement {
  const button = document.createElement('a');
  button.className = className;
  button.setAttribute('role', 'button');
  button.setAttribute('aria-label', label);
  const icon = document.createElement('span');
  icon.className = iconClass;
  button.append(icon);
  return button;
}
