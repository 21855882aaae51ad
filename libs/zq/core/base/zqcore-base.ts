/**
 * The namespace `zq`, through which the toolkit's modules and older applications reach shared classes by name,
 * and the class system and helpers that every other module builds on.
 */
import { AgentUtils } from './agent-utils';
import { Assert } from './assert';
import { CollectionUtils } from './collection-utils';
import { compareValues } from './equality';
import { ZqObject } from './object';
import { StringUtils } from './string-utils';
import { CheckpointManager } from './zqcheckpoints';
import { Logger } from './zqlogger';

export type { AgentInfo } from './agent-utils';
export { clamp } from './clamp';
export { type EventHandler, EventSource } from './event-source';
export { findFirst } from './find-first';
export type { ZqClass } from './object';
export { isSafePath, type PageData, type PlainRecord } from './plain-records';
export { RecordCopier, type SharedPaths } from './record-copier';
export { AgentUtils, Assert, CollectionUtils, StringUtils, ZqObject };

/** The toolkit's release, also written into the theme's record. */
const RELEASE = '1.0.0';

/** Equality of data keys. All keys are compared through this. */
export const KeyUtils = { equals: (key1: unknown, key2: unknown): boolean => compareValues(key1, key2) };

export const CHECKPOINT_MANAGER = globalThis.__zqCheckpointManager ?? new CheckpointManager();

interface Namespace {
  version: string;
  revision: string;
  Object: typeof ZqObject;
  Assert: typeof Assert;
  CollectionUtils: typeof CollectionUtils;
  StringUtils: typeof StringUtils;
  AgentUtils: typeof AgentUtils;
  KeyUtils: typeof KeyUtils;
  Logger: typeof Logger;
  CHECKPOINT_MANAGER: typeof CHECKPOINT_MANAGER;
  _registerLegacyNamespaceProp(name: string, value: unknown): void;
  /** What other modules registered; absent while they are not loaded. */
  // biome-ignore lint/suspicious/noExplicitAny: a registered member has its module's own type
  [registered: string]: any;
}

const zq: Namespace = {
  version: RELEASE,
  revision: import.meta.env?.VITE_REVISION ?? 'development',
  Object: ZqObject,
  Assert,
  CollectionUtils,
  StringUtils,
  AgentUtils,
  KeyUtils,
  Logger,
  CHECKPOINT_MANAGER,
  _registerLegacyNamespaceProp: registerLegacyNamespaceProp,
};

/** Makes a module's class or service reachable as a member of `zq`. Called once, when the module loads. */
export function registerLegacyNamespaceProp(name: string, value: unknown): void {
  zq[name] = value;
}

Assert.setDebug(Boolean(import.meta.env?.DEV));

export default zq;
