import { type ComponentChildren, render } from 'preact';
import { type Environment, RootEnvironmentProvider } from '../surroundings/environment';
import { PACK_BUNDLE_ID } from '../surroundings/texts';
import loadBundle from '../translation-bundle';

const texts = await loadBundle('en');

/** Shows components of the pack as an element of the page would, and gives what they are in. */
export function show(content: ComponentChildren, user: Environment['user'] = {}): HTMLElement {
  const host = document.createElement('div');
  document.body.append(host);
  showAgain(host, content, user);
  return host;
}

export function showAgain(host: Element, content: ComponentChildren, user: Environment['user'] = {}): void {
  const environment = { user, translations: { [PACK_BUNDLE_ID]: texts } };
  render(<RootEnvironmentProvider environment={environment}>{content}</RootEnvironmentProvider>, host);
}
