/** An error of one element, which its message names. */
export class TorvikElementError extends Error {
  constructor(element: Element, message: string) {
    super(`${element.localName} with id '${element.id}': ${message}`);
    this.name = 'TorvikElementError';
  }
}
