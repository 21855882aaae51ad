/**
 * Templates in virtual trees carry their content as a function in the property `render`. The library sets only
 * properties that an element has, so every template has this one.
 */
Object.defineProperty(HTMLTemplateElement.prototype, 'render', {
  value: undefined,
  writable: true,
  configurable: true,
});
