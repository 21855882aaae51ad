let ready: Promise<void> | undefined;

/** Resolves once the document is no longer being parsed, so that its elements can be reached. */
export function whenDocumentReady(): Promise<void> {
  ready ??= new Promise((resolve) => {
    if (document.readyState === 'loading') {
      document.addEventListener('DOMContentLoaded', () => resolve(), { once: true });
    } else {
      resolve();
    }
  });
  return ready;
}
