import { parseSync } from 'vite';
import { type ComponentSource, getElementInterfaceName, isClass } from '../analysis/components';
import { TransformerError } from '../reports';
import type { Template } from '../template';
import { writeLiteral } from '../write-literal';
import type { AnalyzedComponent } from './insertions';

/** Under names that no source has: declarations drop the imports that they don't use themselves. */
const IMPORTS = [
  "import type { ElementEvents as _ElementEvents, PropertyChangeEvent as _PropertyChangeEvent, SettableProperties as _SettableProperties, TorvikElement as _TorvikElement } from 'zqs/zqcustomelement';",
  "import type { ElementAttributes as _ElementAttributes } from 'zqs/zqvcomponent';",
];

export interface ElementTypeOptions {
  /** The major version of the toolkit below which elements also have their older names. */
  enableLegacyElement?: number;
  /** Whether a component has its line in `TorvikComponents` by hand. */
  hasLine(component: ComponentSource): boolean;
}

/** "zqButtonElement" for an element that came before that version of the toolkit. */
function getLegacyComponentName(
  { source, record }: AnalyzedComponent,
  enableLegacyElement: number | undefined,
): string | undefined {
  const { since } = record;
  if (enableLegacyElement === undefined || since === undefined) return undefined;
  const major = typeof since === 'string' ? since.match(/^[^.]+/)?.[0] : undefined;
  if (!major) {
    TransformerError.reportException('INVALID_SINCE', source.name, `Invalid 'since' value: ${since}.`);
  }
  return Number(major) < enableLegacyElement ? `zq${getElementInterfaceName(source.tagName)}` : undefined;
}

function writeUnion(texts: readonly string[]): string {
  return texts.map(writeLiteral).join(' | ');
}

/** Props that the virtual-DOM library adds. */
const LIBRARY_PROPS = ['key', 'jsx', 'ref'];

function writeList(parameters: readonly string[]): string {
  return parameters.length > 0 ? `<${parameters.join(', ')}>` : '';
}

function listTypeArguments({ typeParameters }: ComponentSource['node']): string[] {
  return typeParameters?.map(({ name }) => name.getText()) ?? [];
}

/** The component's line in the map of all components, which its tag and its types are found by. */
function writeEntry({ source, record }: AnalyzedComponent) {
  const { tagName, node } = source;
  const comment = record.description?.replaceAll('*/', '*\\/').replace(/\s+/g, ' ');
  return {
    tag: writeLiteral(tagName),
    arguments: writeList(node.typeParameters?.map(() => 'any') ?? []),
    comment: comment && `/** ${comment} */`,
  };
}

/** Whether a type may have the name, unlike "delete" and "aria-labelChanged". */
function isTypeName(name: string): boolean {
  return parseSync('name.d.ts', `type ${name} = never;`).errors.length === 0;
}

/** Whether the declarations of a file have a class, function or constant of that name, however it is exported. */
function isDeclared(kind: string, name: string, declarations: string): boolean {
  return new RegExp(`^(export|declare) .*\\b${kind} ${name}\\b`, 'm').test(declarations);
}

/** The type of a component's props as its file's declarations know it. Components that it keeps to itself have none. */
function findProps({ node, name, constant }: ComponentSource, declarations: string): string | undefined {
  if (isClass(node)) {
    const typeArguments = writeList(listTypeArguments(node));
    return isDeclared('class', name, declarations) ? `${name}${typeArguments}["props"]` : undefined;
  }
  // The constant that holds an element often has the name of its function.
  if (constant && isDeclared('(const|let|var)', constant, declarations)) {
    return `ConstructorParameters<typeof ${constant}>[0]`;
  }
  if (!isDeclared('(function|const|let|var)', name, declarations)) return undefined;
  return node.parameters.length > 0 ? `Parameters<typeof ${name}>[0]` : 'object';
}

/** Writes the types that declare a component's element, for the end of the declarations of its file. */
function writeComponent(
  component: AnalyzedComponent,
  props: string,
  template: Template,
  options: ElementTypeOptions,
): string {
  const { source, record } = component;
  const { tagName, name, node } = source;
  const typeParameters = node.typeParameters ?? [];
  const typeArguments = writeList(listTypeArguments(node));
  const { properties = {}, events = {}, methods = {}, observedGlobalProps = [] } = record;
  const readOnly = Object.keys(properties).filter((property) => properties[property].readOnly);
  const type = `${name}${typeArguments}`;
  const names = [
    getElementInterfaceName(tagName),
    getLegacyComponentName(component, options.enableLegacyElement),
  ];
  const text = template.render('element-types.tmpl', {
    names: names.filter(Boolean),
    parameters: writeList(typeParameters.map((parameter) => parameter.getText())),
    arguments: typeArguments,
    props: `Omit<${props}, ${writeUnion([...LIBRARY_PROPS, ...observedGlobalProps])}>`,
    methods:
      Object.keys(methods).length > 0 ? `Pick<${type}, ${writeUnion(Object.keys(methods))}>` : 'object',
    source: props,
    events: [...Object.keys(events), ...readOnly.map((property) => `${property}Changed`)].filter(isTypeName),
    // Those of generic types are found by the property alone.
    changes: Object.keys(properties).filter(
      (property) => !readOnly.includes(property) && isTypeName(`${property}Changed`),
    ),
    entry: options.hasLine(source) ? undefined : writeEntry(component),
  });
  // Blocks of the template leave empty lines.
  return text.replace(/^\s*\n/gm, '');
}

/** The declarations of a file with the types of its elements. */
export function addElementTypes(
  declarations: string,
  components: readonly AnalyzedComponent[],
  template: Template,
  options: ElementTypeOptions,
): string {
  const texts = components.flatMap((component) => {
    const props = findProps(component.source, declarations);
    return props ? writeComponent(component, props, template, options) : [];
  });
  if (texts.length === 0) return declarations;
  // What the file has itself stays on its lines, and the name of its source map at the end.
  const [own, sourceMap = ''] = declarations.split(/^(?=\/\/# sourceMappingURL)/m);
  return [own.trimEnd(), ...IMPORTS, ...texts, sourceMap].join('\n');
}
