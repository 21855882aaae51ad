/*
 * Compares two descriptions of the same component: the metadata written by hand in its class, and
 * the metadata derived from its types. The files are loaded into one source program, whose checker
 * serves both sides. Each pair is normalized before the comparison, so that only differences of
 * substance fail.
 */
import { readdirSync, readFileSync } from 'node:fs';
import path from 'node:path';
import { afterAll, expect, it } from 'vitest';
import type { ComponentMetadata, PropertiesMetadata } from 'zqs/zqmetadatautils';
import { findComponents } from '../analysis/components';
import { describeComponent } from '../analysis/element-record';
import { SourceProgram } from '../analysis/source-program';
import { StaticValues } from '../analysis/static-values';
import { getRuntimeMetadata } from '../output/runtime-metadata';

const ROOT = path.resolve(import.meta.dirname, '../..');
const TOOLKIT = path.join(ROOT, 'libs/zq');

/** The toolkit's components whose authors have written the metadata themselves. */
const files = readdirSync(TOOLKIT, { recursive: true, encoding: 'utf8' })
  .filter((file) => file.endsWith('.tsx') && !/(^|[\\/])test[\\/]/.test(file))
  .map((file) => path.join(TOOLKIT, file))
  .filter((file) => /\bstatic _metadata\b/.test(readFileSync(file, 'utf8')));

const sources = new SourceProgram(path.join(ROOT, 'tsconfig.json'));
sources.load(files);
const values = new StaticValues(sources.checker);
afterAll(() => sources.close());

/** Leaves out what may be said in several ways, and what the types know nothing of. */
function normalizeProperties(records: PropertiesMetadata): object {
  // The binding is taken out and so not compared. "string|null" counts as "string", enum values
  // may stand in any order, and nested properties go through the same steps.
  const entries = Object.entries(records).map(
    ([name, { binding, type, enumValues, properties, ...others }]) => [
      name,
      {
        ...others,
        type: type?.replace('|null', ''),
        enumValues: enumValues?.toSorted(),
        properties: properties && normalizeProperties(properties),
      },
    ],
  );
  return Object.fromEntries(entries);
}

/**
 * The defaults make a section that is left out equal to an empty one. Whatever isn't named here,
 * such as other parts of the extension, is not compared.
 */
function normalize({ properties = {}, events = {}, slots = {}, methods = {}, extension }: ComponentMetadata) {
  const observed = extension?._OBSERVED_GLOBAL_PROPS?.toSorted();
  return { properties: normalizeProperties(properties), events, slots, methods, observed };
}

it('finds in the types of a component what its author has written', () => {
  // With an empty list the loop would compare nothing and the test would pass.
  expect(files.length).toBeGreaterThan(0);
  for (const file of files) {
    // Only the first component of a file is compared.
    const [component] = findComponents(sources.program.getSourceFile(file)!, sources.checker);
    const written = values.read(values.getMember(component.node, '_metadata'));
    const found = getRuntimeMetadata(describeComponent(component, sources.checker));
    // The file name is the message, which tells the component that failed.
    expect(normalize(found), file).toEqual(normalize(written as ComponentMetadata));
  }
});
