import type { SourceFile } from 'typescript/ast';
import * as is from 'typescript/ast/is';
import { type ClassNode, type ComponentSource, isClass } from '../analysis/components';
import type { ComponentRecord } from '../analysis/metadata-records';
import { writeLiteral } from '../write-literal';
import { getRuntimeMetadata } from './runtime-metadata';

interface Insertion {
  position: number;
  text: string;
}

export interface AnalyzedComponent {
  source: ComponentSource;
  record: ComponentRecord;
}

function hasStatic({ members }: ClassNode, name: string): boolean {
  return members.some((member) => is.isPropertyDeclaration(member) && member.name.getText() === name);
}

/** The bundles that a component names in its comment. */
function getBundleIds({ translationBundles }: ComponentRecord): string[] {
  return [translationBundles ?? []].flat() as string[];
}

interface Static {
  name: string;
  value: string;
}

/** What the element of a component needs to know. */
function getStatics({ record }: AnalyzedComponent, loaders: ReadonlyMap<string, string>): Static[] {
  const metadata = getRuntimeMetadata(record);
  const bundles = getBundleIds(record).map((id) => `${writeLiteral(id)}: ${loaders.get(id)}`);
  return [
    ...(Object.keys(metadata).length > 0 ? [{ name: '_metadata', value: writeLiteral(metadata) }] : []),
    ...(bundles.length > 0 ? [{ name: '_translationBundleMap', value: `{${bundles.join(', ')}}` }] : []),
  ];
}

/** Adds static members to the end of a class, except those that it has. */
function addToClass(node: ClassNode, statics: readonly Static[]): Insertion[] {
  const missing = statics.filter(({ name }) => !hasStatic(node, name));
  // The member before may have no semicolon.
  return [
    {
      position: node.end - 1,
      text: missing.map(({ name, value }) => `;static ${name} = ${value};`).join(''),
    },
  ];
}

/** Gives a function, or a class of another file, members where it is registered. Those that it has go before. */
function addToArgument({ source, record }: AnalyzedComponent, statics: readonly Static[]): Insertion[] {
  const { argument, node } = source;
  if (!argument) return [];
  const defaults = Object.entries(record.properties ?? {}).filter(([, { value }]) => value !== undefined);
  const defaultProps = Object.fromEntries(defaults.map(([name, { value }]) => [name, value]));
  // A class has its own, or inherits them.
  const members = isClass(node)
    ? statics
    : [...statics, { name: 'defaultProps', value: writeLiteral(defaultProps) }];
  if (members.length === 0) return [];
  const own = is.isIdentifier(argument) ? `, ...${argument.text}` : '';
  return [
    { position: argument.getStart(), text: 'Object.assign(' },
    {
      position: argument.end,
      text: `, {${members.map(({ name, value }) => `${name}: ${value}`).join(', ')}${own}})`,
    },
  ];
}

/** The source with what the elements of its components need. Every line stays where it is. */
export function addMetadata(file: SourceFile, components: readonly AnalyzedComponent[]): string {
  const bundleIds = new Set(components.flatMap(({ record }) => getBundleIds(record)));
  const loaders = new Map([...bundleIds].map((id, i) => [id, `translationBundle_${i + 1}`]));
  const imports = Array.from(
    loaders,
    ([id, name]) => `import ${name} from ${writeLiteral(`${id}/translationBundle`)};`,
  );
  const insertions: Insertion[] = [
    { position: file.statements[0].getStart(), text: imports.join('') },
    ...components.flatMap((component) => {
      const { node } = component.source;
      const statics = getStatics(component, loaders);
      const isHere = node.getSourceFile() === file;
      return isHere && isClass(node) ? addToClass(node, statics) : addToArgument(component, statics);
    }),
  ];
  // From the end, so that the places before stay true.
  return insertions
    .toSorted((a, b) => b.position - a.position)
    .reduce(
      (text, { position, text: added }) => text.slice(0, position) + added + text.slice(position),
      file.text,
    );
}
