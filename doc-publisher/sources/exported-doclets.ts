/*
 * Turns the exports of modules into doclets by asking the TypeScript checker. describe lists what
 * the modules export, settles which module holds the page of a class or interface, and then
 * describes one module after the other: a container first, then its exports as pages with members,
 * type definitions, functions or values. Longer questions to the checker are written as
 * generators; ask takes a list of them and returns the answers in the same order. Pages, members
 * and comments are remembered for the life of the object.
 */
import path from 'node:path/posix';
import { type Declaration, type ExportDeclaration, type Node, SyntaxKind } from 'typescript/ast';
import * as is from 'typescript/ast/is';
import {
  type Signature as CallSignature,
  type Checker,
  type JSDocTagInfo,
  SignatureKind,
  SymbolFlags,
  type Type,
  TypeFormatFlags,
  type Symbol as TypeSymbol,
} from 'typescript/sync';
import {
  getDeclaration,
  getDeclaringFile,
  getPlace,
  getTypeNode,
  readParameterFacts,
} from '../../component-compiler/analysis/declared-types';
import type { Question, SourceProgram } from '../../component-compiler/analysis/source-program';
import type { Deprecation, Doclet, ValueDoclet } from '../../component-compiler/output/doclet';
import { writeParameters } from '../value-rows';
import type { PublicModule } from './package-modules';

type Facts = Pick<
  Doclet,
  'description' | 'tydeprecated' | 'zqhidden' | 'tyexamples' | 'see' | 'since' | 'meta'
>;

interface SymbolComment {
  tags: readonly JSDocTagInfo[];
  description: string;
}

/** What the compiler does by itself, and full names: "JSX.Element" isn't the "Element" of the page. */
const TYPE_FORMAT =
  TypeFormatFlags.AllowUniqueESSymbolType |
  TypeFormatFlags.UseAliasDefinedOutsideCurrentScope |
  TypeFormatFlags.UseFullyQualifiedType;

/** Beyond this a type says less than the name of the thing. */
const LONGEST_TYPE = 400;

/** Describes what modules export, from its types and comments. */
export class ExportedDoclets {
  readonly #checker: Checker;
  readonly #sources: SourceProgram;
  readonly #root: string;
  /** The long names of the classes and interfaces that have pages. These belong to the first module that exports them. */
  readonly #pages = new Map<Declaration, string>();
  /** What is inherited is the same on the pages of all heirs. */
  readonly #members = new Map<TypeSymbol, Partial<Doclet>>();
  /** By declaration, since heirs of generic classes have members of their own with the same comments. */
  readonly #comments = new Map<Declaration, SymbolComment>();

  constructor(sources: SourceProgram, root: string) {
    this.#sources = sources;
    this.#checker = sources.checker;
    this.#root = root;
  }

  /**
   * Pages are claimed in all modules before anything is described, since a class may inherit from
   * one in a later module, and a container also lists pages that another module holds. The order
   * of the modules counts: the first to export a class keeps its page.
   */
  describe(modules: readonly PublicModule[]): Doclet[] {
    const exports = modules.map(({ file }) => this.#listExports(file));
    for (const [i, { id }] of modules.entries()) {
      for (const entry of exports[i]) this.#claimPage(entry, id);
    }
    return modules.flatMap((module, i) => this.#describeModule(module, exports[i]));
  }

  #listExports(file: string): TypeSymbol[] {
    const source = this.#sources.program.getSourceFile(file);
    const symbol = source && this.#checker.getSymbolAtLocation(source);
    const entries = symbol ? this.#checker.getExportsOfModule(symbol) : [];
    // Exports are compared by what they resolve to, as "export { Dialog, Dialog as default }"
    // makes two entries of one class. Names that begin with an underscore are left out below.
    const named = new Set(
      entries.filter(({ name }) => name !== 'default').map((entry) => this.#resolve(entry)),
    );
    // A default export of a name that the module also exports is the same thing.
    return entries
      .filter(({ name }) => !name.startsWith('_'))
      .filter((entry) => entry.name !== 'default' || !named.has(this.#resolve(entry)));
  }

  #claimPage(entry: TypeSymbol, moduleId: string): void {
    const symbol = this.#resolve(entry);
    const declaration = getDeclaration(symbol);
    // The key is the declaration, so a class exported under two names gets its page from the first
    // of them.
    if (!declaration || this.#pages.has(declaration) || !this.#deservesPage(symbol)) return;
    this.#pages.set(declaration, `${moduleId}.${getName(entry, symbol)}`);
  }

  #deservesPage(symbol: TypeSymbol): boolean {
    if (symbol.flags & SymbolFlags.Class) return true;
    if (!(symbol.flags & SymbolFlags.Interface)) return false;
    // An interface needs at least one method, declared or inherited. One with mere fields is
    // described as a type definition instead. A field that holds a function doesn't count, because
    // its flag is Property.
    const members = this.#checker.getDeclaredTypeOfSymbol(symbol).getProperties();
    return members.some(({ flags }) => flags & SymbolFlags.Method);
  }

  #findPage(symbol: TypeSymbol): string | undefined {
    const declaration = getDeclaration(symbol);
    return declaration && this.#pages.get(declaration);
  }

  #describeModule({ id, file }: PublicModule, exports: readonly TypeSymbol[]): Doclet[] {
    const source = this.#sources.program.getSourceFile(file);
    const longname = `module:${id}`;
    // Takes a doc comment at the top of the file, after line comments if there are any, as the
    // module's text. It has to be followed by an import, an "export *" or an empty line; otherwise
    // it is taken to belong to the declaration below it.
    const [comment] =
      source?.text.match(/^(?:\/\/.*\n)*\s*\/\*\*(?:(?!\*\/).)*\*\/(?=\s*\n\s*(?:import|export \*|\n))/s) ??
      [];
    const container: Doclet = {
      kind: 'module',
      name: id,
      longname,
      id,
      zqmodule: id,
      zqmodulecontainer: true,
      classdesc: comment?.replace(/^\/\*\*|\s*\*\/$|^\s*\* ?/gm, '').trim(),
      zqpages: exports
        .map((entry) => this.#findPage(this.#resolve(entry)))
        .filter((page) => page !== undefined),
      meta: { filename: path.relative(this.#root, file), lineno: 1 },
    };
    return [container, ...exports.flatMap((entry) => this.#describeExport(entry, id, file))];
  }

  #ask<Answer>(question: Question<Answer>): Answer {
    return this.#sources.ask([question])[0];
  }

  #resolve(symbol: TypeSymbol): TypeSymbol {
    return symbol.flags & SymbolFlags.Alias ? this.#checker.getAliasedSymbol(symbol) : symbol;
  }

  #describeExport(entry: TypeSymbol, moduleId: string, moduleFile: string): Doclet[] {
    const symbol = this.#resolve(entry);
    const { flags } = symbol;
    const name = getName(entry, symbol);
    const type = flags & SymbolFlags.Type ? this.#checker.getDeclaredTypeOfSymbol(symbol) : undefined;
    const ownPage = this.#findPage(symbol);
    // Keeps the name in the source where the export has another: for "export { Foo as Bar }" the
    // name is "Bar" and zqsourcename is "Foo". A symbol called "default" has no such name to tell.
    const sourceName = !['default', name].includes(symbol.name) && { zqsourcename: symbol.name };
    if (type && ownPage) {
      // The page belongs to another module, or to another name in this one, and is described
      // there.
      if (ownPage !== `${moduleId}.${name}`) return [];
      const [page, ...members] = this.#describeClass(symbol, type, name, moduleId);
      const isTypeOnly = flags & SymbolFlags.Class && this.#isExportedAsType(entry, moduleFile);
      return [
        {
          ...page,
          ...sourceName,
          ...(isTypeOnly && { zqtynoexport: true, zqtyexportastype: name }),
          ...(entry.name === 'default' && { zqtydefault: true }),
        },
        ...members,
      ];
    }
    const common = this.#describeMember(symbol, name, `module:${moduleId}`, '.', moduleId);
    // A name that is both a type and a constant ends here, as a type definition. So do enums,
    // whose flags count as types.
    if (type) {
      const typedef = this.#describeTypedef(symbol, type);
      return [{ ...common, ...sourceName, kind: 'typedef', scope: 'static', ...typedef }];
    }
    const exported = { ...common, scope: 'static', zqexports: true } as const;
    const valueType = this.#checker.getTypeOfSymbol(symbol);
    // What #describeValue says is spread last, so that its kind "function" replaces the "member"
    // set before.
    return [{ ...exported, ...this.#ask(this.#describeValue(symbol, valueType)) }];
  }

  *#readComment(symbol: TypeSymbol): Question<SymbolComment> {
    const declaration = getDeclaration(symbol);
    const known = declaration && this.#comments.get(declaration);
    if (known) return known;
    const tags = yield* symbol.getJsDocTags.gen(this.#checker);
    const comment = { tags, description: yield* symbol.getDocumentationComment.gen(this.#checker) };
    if (declaration) this.#comments.set(declaration, comment);
    return comment;
  }

  *#readFacts(symbol: TypeSymbol): Question<Facts> {
    const { tags, description } = yield* this.#readComment(symbol);
    const texts = (wanted: string) =>
      tags.filter(({ name }) => name === wanted).map(({ text = '' }) => text.trim());
    const [deprecation] = texts('deprecated');
    // "since 2.1.0: use open()" gives the version "2.1.0" and the reason "use open()", while "Use
    // open()" gives no version and is the reason as a whole. A bare tag has an empty text and
    // still marks the thing as deprecated, as the test below is for undefined.
    const [, since, reason] = deprecation?.match(/^(?:since\s+)?(\d+\.\d+\.\d+)?[\s:,]*(.*)$/s) ?? [];
    const examples = texts('example');
    const [first] = texts('since');
    return {
      ...(description && { description }),
      ...(deprecation !== undefined && { tydeprecated: { since, description: reason } as Deprecation }),
      ...(texts('ignore').length > 0 && { zqhidden: true }),
      ...(examples.length > 0 && { tyexamples: examples.map((code) => ({ code })) }),
      ...(texts('see').length > 0 && { see: texts('see') }),
      ...(first && { since: first }),
      meta: this.#getPlace(symbol),
    };
  }

  #getPlace(symbol: TypeSymbol): Doclet['meta'] {
    const declaration = getDeclaration(symbol);
    if (!declaration) return undefined;
    const place = getPlace(declaration);
    return { ...place, filename: path.relative(this.#root, place.filename) };
  }

  /**
   * The facts are spread last and may replace the defaults, such as the kind. Unless a caller
   * passes its own, they come from the comment and place alone and say nothing of the type.
   */
  #describeMember(
    symbol: TypeSymbol,
    name: string,
    memberof: string,
    separator: string,
    zqmodule: string,
    facts: Partial<Doclet> = this.#ask(this.#readFacts(symbol)),
  ): Doclet {
    return {
      kind: 'member',
      name,
      longname: `${memberof}${separator}${name}`,
      memberof,
      id: name,
      zqmodule,
      ...facts,
    };
  }

  *#readMember(symbol: TypeSymbol): Question<Partial<Doclet>> {
    const known = this.#members.get(symbol);
    // The same object serves the pages of several heirs. #describeMember spreads it into a new
    // doclet, so what holds for one page must not be written to it.
    if (known) return known;
    const type = yield* this.#checker.getTypeOfSymbol.gen(symbol);
    const facts = { ...(yield* this.#readFacts(symbol)), ...(yield* this.#describeValue(symbol, type)) };
    this.#members.set(symbol, facts);
    return facts;
  }

  *#writeType(type: Type): Question<string> {
    const written = yield* this.#checker.typeToString.gen(type, undefined, TYPE_FORMAT);
    // Files are named by their place in the project, wherever that lies.
    const text = written.replaceAll(`import("${escapeLetters(this.#root)}/`, 'import("');
    // A text of 400 characters stays whole; one of 401 loses the last and gets an ellipsis. The
    // cut comes after paths are shortened, so that these don't use up the room.
    return text.length > LONGEST_TYPE ? `${text.slice(0, LONGEST_TYPE)}…` : text;
  }

  /** The type as it is written, or else as the compiler knows it. */
  *#readTypeText(symbol: TypeSymbol): Question<string> {
    const written = getTypeNode(symbol)?.getText();
    return written ?? (yield* this.#writeType(yield* this.#checker.getTypeOfSymbol.gen(symbol)));
  }

  /** @param hasTags whether the function's comment may speak of the parameter */
  *#describeParameter(symbol: TypeSymbol, hasTags: boolean): Question<ValueDoclet> {
    const declaration = getDeclaration(symbol);
    // The checker is asked for a description only where a comment can exist: the function has a
    // param tag, or the parameter's full text, which includes what precedes it, holds a doc
    // comment.
    const hasComment = hasTags || declaration?.getFullText().includes('/**');
    const type = yield* this.#readTypeText(symbol);
    const description = hasComment && (yield* symbol.getDocumentationComment.gen(this.#checker));
    return {
      ...readParameterFacts(symbol),
      type: { names: [type] },
      tytype: [{ target: 'Type', value: type }],
      ...(description && { description }),
    };
  }

  *#describeFunction(symbol: TypeSymbol, signature: CallSignature): Question<Partial<Doclet>> {
    const { tags } = yield* this.#readComment(symbol);
    const hasTags = tags.some(({ name }) => name === 'param');
    const params: ValueDoclet[] = [];
    for (const parameter of yield* signature.getParameters.gen()) {
      params.push(yield* this.#describeParameter(parameter, hasTags));
    }
    const generics = writeTypeParameters(signature.declaration?.resolve());
    const result = yield* this.#writeType(yield* signature.getReturnType.gen());
    const comment = tags.find(({ name }) => name === 'returns')?.text;
    return {
      kind: 'function',
      ...(params.length > 0 && { params }),
      ...describeGenerics(generics),
      tytype: [{ target: 'Type', value: `${writeParameters(params)}: ${result}` }],
      returns: [{ type: { names: [result] }, ...(comment && { description: comment }) }],
    };
  }

  *#describeValue(symbol: TypeSymbol, type: Type): Question<Partial<Doclet>> {
    // One that may be left out may also be undefined.
    const isMethod = symbol.flags & SymbolFlags.Method;
    // An optional method has the type of a function or undefined. That union has no call
    // signatures, so undefined is removed first; otherwise the method would be described as a
    // plain value.
    const called = isMethod ? yield* this.#checker.getNonNullableType.gen(type) : type;
    // Of overloads the first alone is described.
    const [signature] = yield* this.#checker.getSignaturesOfType.gen(called, SignatureKind.Call);
    // Observables can be called, too, but have more to them.
    const isField = symbol.flags & SymbolFlags.Property && type.getProperties().length > 0;
    // What can be called becomes a function, except for a property whose type has properties of
    // its own; that one stays a member and shows its type.
    if (signature && !isField) return yield* this.#describeFunction(symbol, signature);
    const text = getTypeNode(symbol)?.getText() ?? (yield* this.#writeType(type));
    return { type: { names: [text] }, tytype: [{ target: 'Type', value: text }] };
  }

  #describeTypedef(symbol: TypeSymbol, type: Type): Partial<Doclet> {
    // A constant may have the name, too.
    const alias = symbol.declarations.flatMap((each) => each.resolve() ?? []).find(is.isTypeAliasDeclaration);
    const isRecord = type.isObjectType() && type.getCallSignatures().length === 0;
    // Fields are listed for interfaces and for aliases of a literal, such as "type Size = { width:
    // number }". An alias of "Partial<Size>" is an object type as well, but keeps its text as
    // written.
    const hasFields = isRecord && (!alias || is.isTypeLiteralNode(alias.type));
    // Fields declared by a library or named with a leading underscore don't count. If none is
    // left, the text form below is used.
    const fields = hasFields
      ? type.getProperties().filter((field) => this.#isOwn(field) && !field.name.startsWith('_'))
      : [];
    const parameters = writeTypeParameters(alias ?? getDeclaration(symbol));
    if (fields.length > 0) {
      return {
        ...describeGenerics(parameters),
        properties: this.#sources.ask(fields.map((field) => this.#describeField(field))),
      };
    }
    // Long unions begin with a bar in the source.
    const text = alias ? ` = ${alias.type.getText().replace(/^\|\s*/, '')}` : '';
    // "type Id<T> = | A | B" ends up as "<T> = A | B". Without an alias the type parameters stand
    // alone, if there are any.
    return { tytype: [{ target: 'Type', value: `${parameters}${text}` }] };
  }

  *#describeField(symbol: TypeSymbol): Question<ValueDoclet> {
    const type = yield* this.#readTypeText(symbol);
    const description = yield* symbol.getDocumentationComment.gen(this.#checker);
    return {
      name: symbol.name,
      type: { names: [type] },
      tytype: [{ target: 'Type', value: type }],
      meta: this.#getPlace(symbol),
      ...(description && { description }),
      ...(symbol.flags & SymbolFlags.Optional && { optional: true }),
    };
  }

  /** Whether something is the toolkit's, not the language's, the page's or a library's. */
  #isOwn(symbol: TypeSymbol): boolean {
    const file = this.#sources.getFileName(getDeclaringFile(symbol));
    // Both tests are needed, since libraries installed in the project lie below the same root.
    return file.startsWith(this.#root) && !file.includes('node_modules');
  }

  #describeClass(symbol: TypeSymbol, type: Type, name: string, moduleId: string): Doclet[] {
    const longname = `${moduleId}.${name}`;
    const declaration = getDeclaration(symbol);
    const isClass = Boolean(symbol.flags & SymbolFlags.Class);
    const modifiers = (declaration && 'modifiers' in declaration ? declaration.modifiers : undefined) as
      | readonly { kind: SyntaxKind }[]
      | undefined;
    // A page carries its text as classdesc, so the description is taken out of the facts before
    // they are spread.
    const { description, ...facts } = this.#ask(this.#readFacts(symbol));
    const classType = isClass ? this.#checker.getTypeOfSymbol(symbol) : undefined;
    // The first constructor gives the page its parameters. Interfaces have none, as they don't
    // exist as values.
    const [construct] = classType
      ? this.#checker.getSignaturesOfType(classType, SignatureKind.Construct)
      : [];
    // The heading runs from the keyword to the first brace: "export abstract class Popup extends
    // Base {" gives "class Popup extends Base". That the class is abstract is told by virtual
    // instead.
    const heading = declaration?.getText().match(/\b(?:class|interface)\b[^{]*/)?.[0];
    return [
      {
        kind: isClass ? 'class' : 'interface',
        name,
        longname,
        id: name,
        zqmodule: moduleId,
        zqexports: true,
        classdesc: description,
        ...(modifiers?.some(({ kind }) => kind === SyntaxKind.AbstractKeyword) && { virtual: true }),
        ...facts,
        tytype: { target: 'Type', value: heading?.replace(/\s+/g, ' ').trim() ?? name },
        ...(construct && {
          params: this.#sources.ask(
            construct.getParameters().map((each) => this.#describeParameter(each, true)),
          ),
        }),
      },
      ...this.#describeMembers(type.getProperties(), longname, '#', moduleId),
      ...(classType ? this.#describeMembers(classType.getProperties(), longname, '.', moduleId) : []),
    ];
  }

  #describeMembers(
    members: readonly TypeSymbol[],
    longname: string,
    separator: '#' | '.',
    moduleId: string,
  ): Doclet[] {
    // The type of a class as a value has a property "prototype" beside its static members. It is
    // dropped here, together with names that begin with an underscore or a hash.
    const own = members.filter((symbol) => this.#isOwn(symbol) && !/^[_#]|^prototype$/.test(symbol.name));
    // The answers stand at the index of their symbol in own. A further filter between here and the
    // loop would shift them, so private and protected members are dropped inside it by returning
    // an empty list.
    const facts = this.#sources.ask(own.map((symbol) => this.#readMember(symbol)));
    return own.flatMap((symbol, i) => {
      const declaration = getDeclaration(symbol);
      const hidden =
        declaration &&
        'modifiers' in declaration &&
        /\b(private|protected)\b/.test(getModifierText(declaration));
      if (hidden) return [];
      // What comes from a class that nobody can import has no other place.
      const parent = declaration && this.#pages.get(declaration.parent as Declaration);
      // A member declared in another class with a page points to the entry there: with the parent
      // "ui/base.Popup", open inherits "ui/base.Popup#open". This must match the long name that
      // #describeMember builds, by which the parent's entry is found. If the parent has no page,
      // the member passes for the heir's own.
      const isInherited = parent !== undefined && parent !== longname;
      return {
        ...this.#describeMember(symbol, symbol.name, longname, separator, moduleId, facts[i]),
        scope: separator === '#' ? 'instance' : 'static',
        ...(symbol.flags & SymbolFlags.Optional && { optional: true }),
        ...(isInherited && { inherited: true, inherits: `${parent}${separator}${symbol.name}` }),
      } satisfies Doclet;
    });
  }

  /** `export type { … }` and `export type * from …` give away the type of a class alone. */
  #isExportedAsType(entry: TypeSymbol, file: string): boolean {
    const declaration = getDeclaration(entry);
    // The word type may stand at the single name, "export { type A }", or at the statement,
    // "export type { A }". Two steps up from the name lead to that statement.
    if (declaration && is.isExportSpecifier(declaration)) {
      const statement = declaration.parent.parent;
      return declaration.isTypeOnly || (is.isExportDeclaration(statement) && statement.isTypeOnly);
    }
    const source = this.#sources.program.getSourceFile(file);
    if (!source || source === declaration?.getSourceFile()) return false;
    // "export * as name" has an export clause and makes an entry of its own, so it isn't among the
    // ways that are followed.
    const isWholeModule = (statement: Node) => is.isExportDeclaration(statement) && !statement.exportClause;
    const ways = source.statements.filter(isWholeModule) as ExportDeclaration[];
    // Through one module it may come as a type, through another whole.
    return ways.every(({ isTypeOnly, moduleSpecifier }) => {
      const target = moduleSpecifier && this.#checker.getSymbolAtLocation(moduleSpecifier);
      const isWay = target && this.#checker.getExportsOfModule(target).includes(entry);
      // A way that doesn't lead to the entry has no say. One that does must be marked as type, or
      // the module behind it must give away a mere type, which the same question about that file
      // tells. A single way that brings the value makes the result false.
      return !isWay || isTypeOnly || this.#isExportedAsType(entry, getDeclaringFile(target));
    });
  }
}

/** As the compiler writes letters beyond the English ones: "J\u00F6rg". */
function escapeLetters(text: string): string {
  // The pattern matches what lies outside the printable ASCII range. "ö" has the code F6, which is
  // padded to four digits. Characters beyond the basic plane are two code units and give two
  // escapes.
  return text.replace(/[^ -~]/g, (letter) => {
    const code = letter.charCodeAt(0).toString(16).toUpperCase();
    return `\\u${code.padStart(4, '0')}`;
  });
}

/** The name by which people know an export. Classes have theirs, also where they are the default. */
function getName(entry: TypeSymbol, symbol: TypeSymbol): string {
  // "export default class Dialog" is known as "Dialog", whereas a default function stays
  // "default". A class without a name falls back on that of its symbol.
  if (entry.name !== 'default' || !(symbol.flags & SymbolFlags.Class)) return entry.name;
  const declaration = getDeclaration(symbol);
  return declaration && 'name' in declaration && declaration.name
    ? (declaration.name as Node).getText()
    : symbol.name;
}

/** "<K, D = object>", or nothing. */
function writeTypeParameters(declaration?: Declaration): string {
  if (!declaration || !('typeParameters' in declaration) || !declaration.typeParameters) return '';
  const parameters = declaration.typeParameters as readonly Node[];
  return `<${parameters.map((parameter) => parameter.getText()).join(', ')}>`;
}

/**
 * An empty text gives an empty object, so spreading the result adds no key.
 */
const describeGenerics = (value: string): Partial<Doclet> =>
  value ? { tygenerictype: { target: 'Type', value, for: 'genericTypeParameters' } } : {};

function getModifierText(declaration: { modifiers?: unknown }): string {
  const modifiers = declaration.modifiers as readonly { getText(): string }[] | undefined;
  return modifiers?.map((modifier) => modifier.getText()).join(' ') ?? '';
}
