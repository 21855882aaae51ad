import { readdirSync, readFileSync } from 'node:fs';
import path from 'node:path';
import type {
  ClassDeclaration,
  Node,
  PropertyAssignment,
  PropertyDeclaration,
  VariableDeclaration,
} from 'typescript/ast';
import * as is from 'typescript/ast/is';
import { afterAll, expect, it } from 'vitest';
import type { ComponentMetadata, PropertiesMetadata } from 'zqs/zqmetadatautils';
import { findComponents } from '../analysis/components';
import { getDeclaration, resolveName } from '../analysis/declared-types';
import { describeComponent } from '../analysis/element-record';
import { SourceProgram } from '../analysis/source-program';
import { getRuntimeMetadata } from '../output/runtime-metadata';
import { readLiteral } from '../read-literal';

const ROOT = path.resolve(import.meta.dirname, '../..');
const TOOLKIT = path.join(ROOT, 'libs/zq');

/** The toolkit's components whose authors have written the metadata themselves. */
const files = readdirSync(TOOLKIT, { recursive: true, encoding: 'utf8' })
  .filter((file) => file.endsWith('.tsx') && !/(^|\/)test\//.test(file))
  .map((file) => path.join(TOOLKIT, file))
  .filter((file) => /\bstatic _metadata\b/.test(readFileSync(file, 'utf8')));

const sources = new SourceProgram(path.join(ROOT, 'tsconfig.json'));
sources.load(files);
afterAll(() => sources.close());

/** The value of an expression that only consists of literals and constants, which may stand in other files. */
function evaluate(node: Node): unknown {
  if (is.isAsExpression(node)) return evaluate(node.expression);
  if (is.isArrayLiteralExpression(node)) return node.elements.map(evaluate);
  if (is.isObjectLiteralExpression(node)) {
    const members = node.properties.map((member) => {
      if (is.isSpreadAssignment(member)) return evaluate(member.expression);
      const { name, initializer } = member as PropertyAssignment;
      return { [is.isStringLiteral(name) ? name.text : name.getText()]: evaluate(initializer) };
    });
    return Object.assign({}, ...members);
  }
  if (is.isPropertyAccessExpression(node)) {
    return (evaluate(node.expression) as Record<string, unknown>)[node.name.getText()];
  }
  if (!is.isIdentifier(node)) return readLiteral(node.getText());
  const declaration = getDeclaration(resolveName(node, sources.checker)) as VariableDeclaration;
  return evaluate(declaration.initializer!);
}

/** Leaves out what may be said in several ways, and what the types know nothing of. */
function normalizeProperties(records: PropertiesMetadata): object {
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

function normalize({ properties = {}, events = {}, slots = {}, methods = {}, extension }: ComponentMetadata) {
  const observed = extension?._OBSERVED_GLOBAL_PROPS?.toSorted();
  return { properties: normalizeProperties(properties), events, slots, methods, observed };
}

it('finds in the types of a component what its author has written', () => {
  expect(files.length).toBeGreaterThan(0);
  for (const file of files) {
    const [component] = findComponents(sources.program.getSourceFile(file)!, sources.checker);
    const { members } = component.node as ClassDeclaration;
    const written = members.find(
      (member) => is.isPropertyDeclaration(member) && member.name.getText() === '_metadata',
    ) as PropertyDeclaration;
    const found = getRuntimeMetadata(describeComponent(component, sources.checker));
    expect(normalize(found), file).toEqual(normalize(evaluate(written.initializer!) as ComponentMetadata));
  }
});
