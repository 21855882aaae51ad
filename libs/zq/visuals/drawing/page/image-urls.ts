import type { LumoContext } from '../scene/rendering-context';
import { Cache } from '../style/cache';
import { Agent } from './agent';

/** How the theme draws an icon. */
export interface IconStyle {
  /** The picture whose shape is cut out of the icon's colour. */
  shapeUrl?: string;
  /** Whether the icon points along the line of text, and that runs from right to left. */
  isMirrored?: boolean;
}

/** Pictures by the style classes that define them. */
const urls = new Cache<string>(200);

/** Reads a picture's address from each class's computed style, with a single look at the page. */
function readUrls(
  context: LumoContext,
  classNames: readonly string[],
  property: 'backgroundImage' | 'maskImage',
): (string | undefined)[] {
  const holder = document.createElement('div');
  holder.append(
    ...classNames.map((name) => {
      const probe = document.createElement('span');
      probe.className = name;
      return probe;
    }),
  );
  context.getContainer().append(holder);
  const found = Array.from(holder.children, (probe) => {
    const [, url] = /url\("((?:[^"\\]|\\.)*)"\)/.exec(getComputedStyle(probe)[property]) ?? [];
    return url?.replace(/\\(.)/g, '$1');
  });
  holder.remove();
  return found;
}

/** The background pictures of style classes. A class without one is left out. */
export function getImageUrls(context: LumoContext, classNames: readonly string[]): Map<string, string> {
  const unread = classNames.filter((name) => urls.get(name) === undefined);
  const found = new Map<string, string>();
  if (unread.length > 0) {
    readUrls(context, unread, 'backgroundImage').forEach((url, i) => {
      if (url) urls.put(unread[i], url);
    });
  }
  for (const name of classNames) {
    const url = urls.get(name);
    if (url) found.set(name, url);
  }
  return found;
}

/** @param source the picture's address, or a style class whose background it is */
export function getImageUrl(context: LumoContext, source: string): string | undefined;
export function getImageUrl(context: LumoContext, source?: string | null): string | null | undefined;
export function getImageUrl(context: LumoContext, source?: string | null): string | null | undefined {
  if (!source || /[.:/]/.test(source)) return source;
  return getImageUrls(context, [source]).get(source);
}

/** @param classNames the theme's classes for the icon, with blanks between them */
export function getIconStyle(context: LumoContext, classNames: string): IconStyle {
  const [shapeUrl] = readUrls(context, [`zq-component-icon ${classNames}`], 'maskImage');
  const isDirectional = classNames.split(' ').includes('zq-icon-directional');
  return { shapeUrl, isMirrored: isDirectional && Agent.isRightToLeft(context) };
}
