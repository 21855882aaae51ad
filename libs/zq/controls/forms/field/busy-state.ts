import { Context } from 'zqs/zqcontext';

/**
 * Keeps the context of an element busy until the function that it gives is called.
 * @param subject what the page waits for
 * @param step what that has to do
 */
export function addBusyState(element: Element, subject: string, step = 'finish.'): () => void {
  const owner = element.id && ` for "${element.id}"`;
  return Context.getContext(element)
    .getBusyContext()
    .addBusyState({ description: `The page is waiting for ${subject}${owner} to ${step}` });
}
