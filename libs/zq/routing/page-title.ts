import type { Router } from './router';

const SEPARATOR = ' | ';

interface TitleParts {
  /** A state's own title. That of the deepest level wins. */
  title: string;
  /** The labels, from the outermost level to the deepest. */
  segment: string;
}

function collectTitle(router: Router | undefined): TitleParts {
  const state = router?.currentState.peek();
  if (!router || !state) return { title: '', segment: '' };
  const deeper = collectTitle(router._findChildRouter(state.id));
  if (deeper.title) return deeper;
  if (state._title) {
    const title = typeof state._title === 'function' ? state._title() : state._title;
    return { title: String(title ?? ''), segment: deeper.segment };
  }
  if (state._label == null) return deeper;
  return { title: '', segment: [String(state._label), deeper.segment].filter(Boolean).join(SEPARATOR) };
}

/** @param initialTitle the title that the page had before routing started */
export function updatePageTitle(root: Router, initialTitle: string): void {
  const { title, segment } = collectTitle(root);
  const text = title || [initialTitle, segment].filter(Boolean).join(SEPARATOR);
  if (document.title !== text) document.title = text;
}
