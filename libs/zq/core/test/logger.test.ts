/*
 * Checks that Logger hands its writer what the level admits, and calls a message function only if
 * the message gets written. Writer and level are options of the one shared Logger, so each step
 * builds on those before it.
 */
import { expect, it, vi } from 'vitest';
import { Logger } from 'zqs/zqlogger';

it('writes what the level lets through, and builds no message that it drops', () => {
  const writer = { error: vi.fn(), log: vi.fn() };
  const message = vi.fn(() => 'built');
  Logger.option('writer', writer);
  Logger.option('level', Logger.LEVEL_WARN);
  Logger.info(message);
  Logger.error(message);
  // The level admits this warning, but a writer without warn must not make the call throw.
  Logger.warn('the writer lacks this method');
  expect(message).toHaveBeenCalledOnce();
  expect(writer.error).toHaveBeenCalledExactlyOnceWith('built');

  Logger.option('level', Logger.LEVEL_LOG);
  // After another argument, the function is handed on as it is.
  Logger.log('text', message);
  expect(writer.log).toHaveBeenCalledWith('text', message);

  Logger.option('level', Logger.LEVEL_NONE);
  Logger.error('dropped');
  expect(writer.error).toHaveBeenCalledOnce();
});
