/*
 * Writes the import statements that documentation pages show for a thing. getImportDetails first
 * rules out doclets that can't be imported, works out the module id, and then hands over to one
 * sample function by the doclet's kind. Each of these returns lines of code, and an empty list
 * means that there is nothing to show. getCallable stands apart and serves plain code, which gets
 * a module as a parameter.
 */
import type { Doclet } from '../component-compiler/output/doclet';
import { isStylingOrOverview } from './page-kinds';

/** What the page knows of its doclet's module. */
export interface Usage {
  moduleName?: string;
  decorators: readonly Doclet[];
}

/**
 * Goes before samples of classes that are exported only as a type.
 */
const TYPE_ONLY = [
  "// The class can't be reached at run time.",
  '// Use it for type checking: implement it, or declare a variable of its type.',
];

function withoutNamespace(name: string): string {
  // "zq.Table" becomes "Table". Names without this prefix stay whole.
  return name.replace(/^zq\./, '');
}

function importWhole(name: string, moduleId: string): string {
  return `import * as ${name} from '${moduleId}';`;
}

function importNamed(name: string, moduleId: string): string {
  return `import { ${name} } from '${moduleId}';`;
}

function importType(name: string, moduleId: string): string {
  return `import type { ${name} } from '${moduleId}';`;
}

function sampleElement(doclet: Doclet, moduleId: string): string[] {
  if (doclet.virtual) return [];
  // Such an element gets no line about its type, only the import that loads it.
  if (doclet.zqbindingelement) return ['// Loads the element', `import '${moduleId}';`];
  const { domInterface, zqtynoexport, tagWithoutBrackets } = doclet;
  const type = `HTMLElementTagNameMap['${tagWithoutBrackets}']`;
  // A type that isn't exported can still be reached through the global map of tag names, so no
  // import is written for it.
  const forTypes = zqtynoexport
    ? [`// The type of the element: ${type}`]
    : ['// For type checking', importType(domInterface ?? '', moduleId)];
  return [...forTypes, '// Loads the element', `import '${moduleId}';`];
}

function sampleInterface(doclet: Doclet, moduleId: string): string[] {
  const { id, memberof = '', zqtynoexport, zqtymodule, zqtynamespace } = doclet;
  const name = withoutNamespace(id);
  // Has to come before the next check, which would also match. With the id "Context" and the owner
  // "zq.Table" the sample imports everything as Table and declares a value of type Table.Context.
  if (zqtynoexport && zqtymodule) {
    const owner = withoutNamespace(memberof);
    return [importWhole(owner, moduleId), `let value: ${owner}.${id};`];
  }
  if (zqtymodule) return [importWhole(name, moduleId), `class Own implements ${name} {}`];
  if (zqtynamespace) return [importWhole(zqtynamespace, moduleId), `let value: ${zqtynamespace}.${id};`];
  // An interface that is neither exported nor reached through a module or namespace gives no
  // lines.
  return zqtynoexport ? [] : [importType(id, moduleId)];
}

function sampleClass(doclet: Doclet, moduleId: string): string[] {
  const { id, zqtymodule, zqtynoexport, zqtyexportastype, zqtydefault } = doclet;
  // A default export wins over all the flags below.
  if (zqtydefault) return [`import ${id} from '${moduleId}';`];
  if (!zqtynoexport) return [zqtymodule ? importWhole(id, moduleId) : importNamed(id, moduleId)];
  if (!zqtyexportastype) return ["// The class is not exported and can't be reached."];
  // With zqtymodule the class is a member of the imported whole: "Row" and the id "Cell" give
  // Row.Cell. Otherwise zqtyexportastype only serves as a flag, and the class is imported by its
  // own id.
  const type = zqtymodule ? `${zqtyexportastype}.${id}` : id;
  const statement = zqtymodule ? importWhole(zqtyexportastype, moduleId) : importType(id, moduleId);
  return [...TYPE_ONLY, statement, `class Own implements ${type} {}`, `let value: ${type};`];
}

function sampleNamespace({ id, zqtymodule, zqtynoexport }: Doclet, moduleId: string): string[] {
  if (zqtynoexport) return ['// The namespace is not exported.'];
  if (!zqtymodule) return [importNamed(id, moduleId)];
  return [`// Its members are reached as ${id}.member`, importWhole(id, moduleId)];
}

/** The id that applications import a module by. */
export function getModuleId(doclet: Doclet, moduleName: string): string {
  // The pack "demo" and the module "gauge" give "demo/gauge".
  if (doclet.zqcomponent && doclet.pack) return `${doclet.pack}/${moduleName}`;
  // Most names are ids as they stand.
  return moduleName.includes('/') || doclet.zqcomponent ? moduleName : `zqs/${moduleName}`;
}

/** How typed code imports a thing, if it can. */
export function getImportDetails(doclet: Doclet, { moduleName, decorators }: Usage): string | undefined {
  if (!moduleName || !doclet.meta?.filename.includes('/') || isStylingOrOverview(doclet)) return undefined;
  // An application has no id for the folder of its own element.
  if (doclet.zqcomponent && !doclet.zqmodule && !doclet.pack) return undefined;
  const moduleId = getModuleId(doclet, moduleName);
  const lines: string[] = [];
  // Comes before the checks of kind, so a component whose doclet is a class still gets the sample
  // of an element.
  if (doclet.zqcomponent) lines.push(...sampleElement(doclet, moduleId));
  else if (doclet.kind === 'interface') lines.push(...sampleInterface(doclet, moduleId));
  else if (doclet.kind === 'class') lines.push(...sampleClass(doclet, moduleId));
  else if (doclet.kind === 'namespace') lines.push(...sampleNamespace(doclet, moduleId));
  // Only the first decorator is shown. Its lines are added even where the thing itself gave none.
  const [decorator] = decorators;
  if (decorator) {
    lines.push('// The module also exports compiler decorators', importNamed(decorator.id, moduleId));
  }
  // Undefined rather than an empty text, so that callers can tell that there is no sample.
  return lines.length > 0 ? lines.join('\n') : undefined;
}

/** How plain code names what a module gives. */
export function getCallable({ name, zqmodulereturn }: Doclet, moduleName: string) {
  // Unless the module returns a "complex" value, the parameter is itself the thing.
  if (zqmodulereturn !== 'complex') return { parameter: name, callable: name };
  // Drops the first two characters and joins the parts in camel case: "zqdata-view" becomes
  // "dataView", and a member "create" is then called as dataView.create.
  const parameter = moduleName.slice(2).replace(/-(.)/g, (_dash, letter: string) => letter.toUpperCase());
  return { parameter, callable: `${parameter}.${name}` };
}
