/*
 * Checks that the page's busy context isn't ready before applicationBootstrapComplete is called,
 * where zq_whenReady is set.
 */
import { expect, it, vi } from 'vitest';

it('keeps the page busy until the application has started, where the page asks for that', async () => {
  // Set before the import, so that the module finds it from its start.
  window.zq_whenReady = true;
  const { Context } = await import('zqs/zqcontext');
  const page = Context.getPageContext().getBusyContext();
  const ready = vi.fn();
  const whenReady = page.whenReady().then(ready);
  await new Promise((resolve) => setTimeout(resolve, 20));
  expect(ready).not.toHaveBeenCalled();
  expect(page.isReady()).toBe(false);
  await expect(page.whenReady(5)).rejects.toThrow('Not ready after 5 ms');
  page.applicationBootstrapComplete();
  // A second call must do no harm.
  page.applicationBootstrapComplete();
  await whenReady;
  expect(page.isReady()).toBe(true);
});
