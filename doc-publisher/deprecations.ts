import type { Deprecation, Doclet } from '../component-compiler/output/doclet';
import { splitTypes } from '../component-compiler/split-types';
import { convertSemverToInt32 } from './versions';

/** What was deprecated up to this version is only told to those who write plain code. */
const LAST_PLAIN = convertSemverToInt32('6.0.0');
const TYPE_TARGETS = new Set(['parameterType', 'propertyType', 'returnType']);

type Deprecated = Pick<Doclet, 'tydeprecated'>;

export function isOld({ since }: Deprecation): boolean {
  return !since || convertSemverToInt32(since) <= LAST_PLAIN;
}

export function splitByAge(records: readonly Deprecation[]) {
  return { old: records.filter(isOld), recent: records.filter((record) => !isOld(record)) };
}

/** Whether only a type of the thing is deprecated, not the thing itself. */
export function isTypeDeprecation({ target }: Deprecation): boolean {
  return target !== undefined && TYPE_TARGETS.has(target);
}

export function getDeprecations({ tydeprecated }: Deprecated): readonly Deprecation[] {
  return tydeprecated ? [tydeprecated].flat() : [];
}

/** The record that takes a whole thing back. */
export function getWholeDeprecation({ tydeprecated }: Deprecated): Deprecation | undefined {
  const isWhole = tydeprecated && !Array.isArray(tydeprecated) && !tydeprecated.target;
  return isWhole ? tydeprecated : undefined;
}

/** The class by which pages hide what is deprecated until somebody asks for it. */
export function getDeprecatedClass(doclet: Deprecated): string | undefined {
  const own = getDeprecations(doclet).filter((record) => !isTypeDeprecation(record));
  if (own.length === 0) return undefined;
  return own.every(isOld) ? 'pldeprecated-hidden' : 'deprecated-hidden';
}

/** The types that a record takes back. It may list them as one text. */
export function getDeprecatedTypes({ value }: Deprecation): string[] {
  return [value ?? []].flat().flatMap(splitTypes);
}
