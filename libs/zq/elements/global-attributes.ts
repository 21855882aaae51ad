/**
 * The attributes that every element of the platform may have, with the names of their DOM properties. ARIA and
 * "data-" attributes belong to them too, and are known by their prefix.
 */
const DOM_PROPERTIES = new Map(
  [
    'accessKey',
    'autocapitalize',
    'autofocus',
    'contentEditable',
    'dir',
    'draggable',
    'enterKeyHint',
    'hidden',
    'id',
    'inert',
    'inputMode',
    'lang',
    'nonce',
    'popover',
    'role',
    'slot',
    'spellcheck',
    'style',
    'tabIndex',
    'title',
    'translate',
  ].map((property) => [property.toLowerCase(), property]),
).set('class', 'className');

function isPrefixed(name: string): boolean {
  return name.startsWith('data-') || name.startsWith('aria-');
}

export function isGlobalOrData(attribute: string): boolean {
  return isPrefixed(attribute) || DOM_PROPERTIES.has(attribute);
}

/** The attribute of a global property, such as "tabindex" of "tabIndex"; none for any other property. */
export function getGlobalAttrForProp(property: string): string | undefined {
  if (property === 'className') return 'class';
  const attribute = property.toLowerCase();
  return getGlobalPropForAttr(attribute) === property ? attribute : undefined;
}

/** The name under which components take a global attribute: "class" and "aria-label" keep theirs. */
export function getGlobalPropForAttr(attribute: string): string | undefined {
  return attribute === 'class' || isPrefixed(attribute) ? attribute : DOM_PROPERTIES.get(attribute);
}

/** The DOM property that holds a global attribute's value; none where only the attribute itself does. */
export function getGlobalValuePropForAttr(attribute: string): string | undefined {
  return DOM_PROPERTIES.get(attribute);
}
