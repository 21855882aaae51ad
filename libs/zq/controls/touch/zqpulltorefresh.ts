/** Lets a finger pull a scrolled element down past its top to refresh it. */
import { PullToRefresh, type PullToRefreshOptions } from './pull-to-refresh';

export type { PullToRefreshOptions };

const pulls = new WeakMap<HTMLElement, PullToRefresh>();

export const PullToRefreshUtils = {
  /**
   * @param element what scrolls
   * @param refresh gets new content. The pull ends when its promise does.
   */
  setupPullToRefresh(
    element: HTMLElement,
    refresh: () => Promise<unknown>,
    options: PullToRefreshOptions = {},
  ): void {
    PullToRefreshUtils.tearDownPullToRefresh(element);
    pulls.set(element, new PullToRefresh(element, refresh, options));
  },

  tearDownPullToRefresh(element: HTMLElement): void {
    pulls.get(element)?.destroy();
    pulls.delete(element);
  },
};
