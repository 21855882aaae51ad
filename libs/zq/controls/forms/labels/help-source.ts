import { DomUtils } from 'zqs/zqdomutils';
import { Logger } from 'zqs/zqlogger';

/** The address of a help page, if a link may lead there. */
export function getHelpAddress(source?: string | null): string | undefined {
  if (!source) return undefined;
  try {
    DomUtils.validateURL(source);
    return source;
  } catch (error) {
    Logger.error(`${error}. The source option (${source}) is invalid.`);
    return undefined;
  }
}

/** Opens the page beside the application, which it can't reach from there. */
export function setHelpLink(link: HTMLAnchorElement, address: string): void {
  link.href = address;
  link.target = '_blank';
  link.rel = 'noopener';
}
