import { Logger } from 'zqs/zqlogger';

/**
 * The offline layer's lines in the toolkit's log. Their texts are fixed, also "Stowvane Toolkit", which is the toolkit's
 * name in them. Secrets have no place here.
 */
export const logger = {
  /** Takes a text, or a failure that the layer goes on after. */
  log: (message: unknown): void => Logger.log(message),
  warn: (message: string): void => Logger.warn(message),
  error: (message: string): void => Logger.error(message),
};
