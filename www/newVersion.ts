import { getPath } from './way';

/** Milliseconds after which a server that doesn't answer counts as one that can't be reached. */
const LONGEST_WAIT = 5000;

/** Names the script that the page starts with, which each version calls differently. */
function getScriptName(page: Document): string | null | undefined {
  return page.querySelector('script[type="module"]')?.getAttribute('src');
}

/** Tells whether the server has another version of the app by now. It then lacks files of this one. */
export async function hasNewVersion(): Promise<boolean> {
  try {
    const signal = AbortSignal.timeout(LONGEST_WAIT);
    const response = await fetch(getPath(), { cache: 'no-store', signal });
    const page = new DOMParser().parseFromString(await response.text(), 'text/html');
    // Where somebody has to pay for a network first, its own page answers.
    if (!response.ok || !page.getElementById('root-container')) return false;
    return getScriptName(page) !== getScriptName(document);
  } catch {
    return false;
  }
}
