/*
 * Checks that steps recorded before the core is loaded appear in the same list as later ones. The
 * manager must therefore be in the global variable before the core is imported, which is why that
 * import is a dynamic one inside the test.
 */
import { expect, it, vi } from 'vitest';
import { CheckpointManager } from 'zqs/zqcheckpoints';
import { Logger } from 'zqs/zqlogger';

it('lists the steps of start-up, also those from before the core has loaded', async () => {
  const manager = new CheckpointManager();
  globalThis.__zqCheckpointManager = manager;
  manager.startCheckpoint('page.styles', 'the theme');
  manager.endCheckpoint('page.styles');
  const { CHECKPOINT_MANAGER } = await import('zqs/zqcore-base');
  CHECKPOINT_MANAGER.startCheckpoint('page.bindings');
  CHECKPOINT_MANAGER.startCheckpoint('other');

  const info = vi.fn();
  Logger.option('writer', { info });
  Logger.option('level', Logger.LEVEL_INFO);
  // The pattern keeps "page.styles" and "page.bindings" and leaves out "other".
  CHECKPOINT_MANAGER.dump('^page');
  expect(info.mock.lastCall?.[0]).toMatch(
    /^Checkpoint Records:\npage\.styles \(the theme\):\nstart: [\d.]+\tduration: [\d.]+\npage\.bindings:\nstart: /,
  );
});
