import type { ComponentChildren } from 'preact';
import { Logger } from 'zqs/zqlogger';
import type { MessageItem } from './vocabulary';

// biome-ignore lint/suspicious/noExplicitAny: each template takes a record of its own
export type MessageRenderer = (item: any) => ComponentChildren;
export type Renderers = Record<string, MessageRenderer>;

/** The name of a template, or what chooses one for each message. */
export type RendererIdentifier = string | ((item: MessageItem) => string | null | undefined);

/**
 * The template for a message; none where the message is shown the usual way.
 * @param type names the component in the error about a template that doesn't exist
 */
export function getRenderer(
  message: MessageItem,
  identifier: RendererIdentifier | null | undefined,
  renderers: Renderers | null | undefined,
  type: string,
): MessageRenderer | undefined {
  if (!identifier || !renderers) return undefined;
  const name = typeof identifier === 'function' ? identifier(message) : identifier;
  if (name === null || name === undefined) return undefined;
  if (Object.hasOwn(renderers, name)) return renderers[name];
  const text = `${name} is not a valid template name for the message with key=${message.key}`;
  throw Object.assign(new Error(text), { name: type });
}

/** The same for templates that may not know the place of the message. */
export function getRendererWithoutIndex(
  ...parameters: Parameters<typeof getRenderer>
): MessageRenderer | undefined {
  const renderer = getRenderer(...parameters);
  return (
    renderer &&
    ((data) => {
      const { index, ...others } = data;
      return renderer(others);
    })
  );
}

/** The template for a message. One wrong name must not take all messages off the page. */
export function findRenderer(...parameters: Parameters<typeof getRenderer>): MessageRenderer | undefined {
  try {
    return getRendererWithoutIndex(...parameters);
  } catch (error) {
    Logger.error('A message is shown without its template: %o', error);
    return undefined;
  }
}
