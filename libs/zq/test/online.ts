/**
 * On a machine without a network the browser says that it is offline, though all that tests reach is on the machine.
 * Frames of a page need it, too.
 */
export function stayOnline({ navigator }: Window): void {
  Object.defineProperty(navigator, 'onLine', { configurable: true, get: () => true });
}

stayOnline(window);
