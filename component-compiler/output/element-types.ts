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

/** Writes the types that declare a component's element, for the end of the declarations of its file. */
function writeComponent(
  component: AnalyzedComponent,
  template: Template,
  options: ElementTypeOptions,
): string {
  const { source, record } = component;
  const { tagName, name, node } = source;
  const typeParameters = node.typeParameters ?? [];
  const typeArguments = writeList(typeParameters.map((parameter) => parameter.name.getText()));
  const { properties = {}, events = {}, methods = {}, observedGlobalProps = [] } = record;
  const readOnly = Object.keys(properties).filter((property) => properties[property].readOnly);
  const type = `${name}${typeArguments}`;
  const props = isClass(node) ? `${type}["props"]` : `Parameters<typeof ${name}>[0]`;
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

/** Whether the declarations of a file name the component, however it is exported. */
function isDeclared({ source: { name, node } }: AnalyzedComponent, declarations: string): boolean {
  const kind = isClass(node) ? 'class' : '(function|const|let|var)';
  return new RegExp(`^(export|declare) .*\\b${kind} ${name}\\b`, 'm').test(declarations);
}

/** The declarations of a file with the types of its elements. Components that it keeps to itself can't be named there. */
export function addElementTypes(
  declarations: string,
  components: readonly AnalyzedComponent[],
  template: Template,
  options: ElementTypeOptions,
): string {
  const texts = components
    .filter((component) => isDeclared(component, declarations))
    .map((component) => writeComponent(component, template, options));
  if (texts.length === 0) return declarations;
  // What the file has itself stays on its lines, and the name of its source map at the end.
  const [own, sourceMap = ''] = declarations.split(/^(?=\/\/# sourceMappingURL)/m);
  return [own.trimEnd(), ...IMPORTS, ...texts, sourceMap].join('\n');
}
