/** The binding library's own bindings for fields. It knows only those of the browser, so here they serve the toolkit's, too. */
import ko from 'knockout';

/** The library enables by taking the attribute away, which isn't there where the property has disabled. */
ko.bindingHandlers.enable = {
  update(element: HTMLInputElement, valueAccessor) {
    element.disabled = !ko.unwrap(valueAccessor());
  },
};
