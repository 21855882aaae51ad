import path from 'node:path';
import { SyntaxKind } from 'typescript/ast';
import * as is from 'typescript/ast/is';
import {
  type Signature as CallSignature,
  type Checker,
  SignatureKind,
  SymbolFlags,
  type Type,
  type Symbol as TypeSymbol,
} from 'typescript/sync';
import {
  getDeclaration,
  getDeclaringFile,
  getTypeNode,
} from '../../component-compiler/analysis/declared-types';
import type { SourceProgram } from '../../component-compiler/analysis/source-program';
import type { Deprecation, Doclet, ValueDoclet } from '../../component-compiler/output/doclet';
import type { PublicModule } from './package-modules';

type Facts = Pick<
  Doclet,
  'description' | 'tydeprecated' | 'zqhidden' | 'tyexamples' | 'see' | 'since' | 'meta'
>;

/** Beyond this a type says less than the name of the thing. */
const LONGEST_TYPE = 400;

/** Describes what modules export, from its types and comments. */
export class ExportedDoclets {
  readonly #checker: Checker;
  readonly #sources: SourceProgram;
  readonly #root: string;
  /** Classes and interfaces have one page, whichever modules export them. */
  readonly #pages = new Set<TypeSymbol>();

  constructor(sources: SourceProgram, root: string) {
    this.#sources = sources;
    this.#checker = sources.checker;
    this.#root = root;
  }

  describeModule({ id, file }: PublicModule): Doclet[] {
    const source = this.#sources.program.getSourceFile(file);
    const symbol = source && this.#checker.getSymbolAtLocation(source);
    const longname = `module:${id}`;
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
      classdesc: comment?.replace(/^\/\*\*|\*\/$|^\s*\* ?/gm, '').trim(),
      meta: { filename: path.relative(this.#root, file) },
    };
    const symbols = symbol ? this.#checker.getExportsOfModule(symbol) : [];
    const isPublic = ({ name }: TypeSymbol) => !name.startsWith('_');
    return [container, ...symbols.filter(isPublic).flatMap((entry) => this.#describeExport(entry, id))];
  }

  #resolve(symbol: TypeSymbol): TypeSymbol {
    return symbol.flags & SymbolFlags.Alias ? this.#checker.getAliasedSymbol(symbol) : symbol;
  }

  #describeExport(entry: TypeSymbol, moduleId: string): Doclet[] {
    const symbol = this.#resolve(entry);
    const { flags } = symbol;
    const isClass = flags & SymbolFlags.Class;
    // A default export of a name that the module also exports is the same thing.
    const name = entry.name === 'default' && isClass ? symbol.name : entry.name;
    const type = flags & SymbolFlags.Type ? this.#checker.getDeclaredTypeOfSymbol(symbol) : undefined;
    if (type && (isClass || (flags & SymbolFlags.Interface && this.#hasMethods(type)))) {
      if (this.#pages.has(symbol)) return [];
      this.#pages.add(symbol);
      const [page, ...members] = this.#describeClass(symbol, type, name, moduleId);
      return isClass && isExportedAsType(entry)
        ? [{ ...page, zqtynoexport: true, zqtyexportastype: name }, ...members]
        : [page, ...members];
    }
    const common = this.#describeMember(symbol, name, `module:${moduleId}`, '.', moduleId);
    if (type)
      return [{ ...common, kind: 'typedef', scope: 'static', ...this.#describeTypedef(symbol, type) }];
    const exported = { ...common, scope: 'static', zqexports: true } as const;
    const valueType = this.#checker.getTypeOfSymbol(symbol);
    return [{ ...exported, ...this.#describeValue(symbol, valueType) }];
  }

  #readFacts(symbol: TypeSymbol): Facts {
    const tags = symbol.getJsDocTags(this.#checker);
    const texts = (wanted: string) =>
      tags.filter(({ name }) => name === wanted).map(({ text = '' }) => text.trim());
    const description = symbol.getDocumentationComment(this.#checker);
    const [deprecation] = texts('deprecated');
    const [, since, reason] = deprecation?.match(/^(?:since\s+)?(\d+\.\d+\.\d+)?[\s:,]*(.*)$/s) ?? [];
    const examples = texts('example');
    const [first] = texts('since');
    const file = getDeclaringFile(symbol);
    return {
      ...(description && { description }),
      ...(deprecation !== undefined && { tydeprecated: { since, description: reason } as Deprecation }),
      ...(texts('ignore').length > 0 && { zqhidden: true }),
      ...(examples.length > 0 && { tyexamples: examples.map((code) => ({ code })) }),
      ...(texts('see').length > 0 && { see: texts('see') }),
      ...(first && { since: first }),
      meta: { filename: path.relative(this.#root, file) },
    };
  }

  #describeMember(
    symbol: TypeSymbol,
    name: string,
    memberof: string,
    separator: string,
    zqmodule: string,
  ): Doclet {
    return {
      kind: 'member',
      name,
      longname: `${memberof}${separator}${name}`,
      memberof,
      id: name,
      zqmodule,
      ...this.#readFacts(symbol),
    };
  }

  #writeType(type: Type): string {
    const text = this.#checker.typeToString(type);
    return text.length > LONGEST_TYPE ? `${text.slice(0, LONGEST_TYPE)}…` : text;
  }

  #describeParameter(symbol: TypeSymbol): ValueDoclet {
    const declaration = getDeclaration(symbol);
    const isOptional = declaration && is.isParameterDeclaration(declaration) && declaration.questionToken;
    const type = getTypeNode(symbol)?.getText() ?? this.#writeType(this.#checker.getTypeOfSymbol(symbol));
    const description = symbol.getDocumentationComment(this.#checker);
    return {
      name: symbol.name,
      type: { names: [type] },
      tytype: [{ target: 'Type', value: type }],
      ...(description && { description }),
      ...(isOptional && { optional: true }),
    };
  }

  #describeFunction(symbol: TypeSymbol, signature: CallSignature): Partial<Doclet> {
    const params = signature.getParameters().map((parameter) => this.#describeParameter(parameter));
    const result = this.#writeType(signature.getReturnType());
    const comment = symbol.getJsDocTags(this.#checker).find(({ name }) => name === 'returns')?.text;
    const list = params.map(({ name, optional, type }) => `${name}${optional ? '?' : ''}: ${type?.names[0]}`);
    return {
      kind: 'function',
      ...(params.length > 0 && { params }),
      tytype: [{ target: 'Type', value: `(${list.join(', ')}): ${result}` }],
      returns: [{ type: { names: [result] }, ...(comment && { description: comment }) }],
    };
  }

  #describeValue(symbol: TypeSymbol, type: Type): Partial<Doclet> {
    const [signature] = type.getCallSignatures();
    if (signature) return this.#describeFunction(symbol, signature);
    const text = getTypeNode(symbol)?.getText() ?? this.#writeType(type);
    return { type: { names: [text] }, tytype: [{ target: 'Type', value: text }] };
  }

  #describeTypedef(symbol: TypeSymbol, type: Type): Partial<Doclet> {
    const declaration = getDeclaration(symbol);
    const isAlias = declaration && is.isTypeAliasDeclaration(declaration);
    const generics =
      declaration && 'typeParameters' in declaration
        ? (declaration.typeParameters as readonly { getText(): string }[] | undefined)
        : undefined;
    const isRecord = type.isObjectType() && type.getCallSignatures().length === 0;
    const fields =
      isRecord && (!isAlias || is.isTypeLiteralNode(declaration.type)) ? type.getProperties() : [];
    if (fields.length > 0) return { properties: fields.map((field) => this.#describeField(field)) };
    const text = isAlias ? declaration.type.getText() : this.#writeType(type);
    const parameters = generics ? `<${generics.map((parameter) => parameter.getText()).join(', ')}> ` : '';
    return { tytype: [{ target: 'Type', value: `${parameters}${text}` }] };
  }

  #describeField(symbol: TypeSymbol): ValueDoclet {
    const type = getTypeNode(symbol)?.getText() ?? this.#writeType(this.#checker.getTypeOfSymbol(symbol));
    const description = symbol.getDocumentationComment(this.#checker);
    return {
      name: symbol.name,
      type: { names: [type] },
      tytype: [{ target: 'Type', value: type }],
      ...(description && { description }),
      ...(symbol.flags & SymbolFlags.Optional && { optional: true }),
    };
  }

  #hasMethods(type: Type): boolean {
    return type.getProperties().some(({ flags }) => flags & SymbolFlags.Method);
  }

  #describeClass(symbol: TypeSymbol, type: Type, name: string, moduleId: string): Doclet[] {
    const longname = `${moduleId}.${name}`;
    const declaration = getDeclaration(symbol);
    const isClass = Boolean(symbol.flags & SymbolFlags.Class);
    const modifiers = (declaration && 'modifiers' in declaration ? declaration.modifiers : undefined) as
      | readonly { kind: SyntaxKind }[]
      | undefined;
    const { description, ...facts } = this.#readFacts(symbol);
    const classType = isClass ? this.#checker.getTypeOfSymbol(symbol) : undefined;
    const [construct] = classType
      ? this.#checker.getSignaturesOfType(classType, SignatureKind.Construct)
      : [];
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
        ...(construct && { params: construct.getParameters().map((each) => this.#describeParameter(each)) }),
      },
      ...this.#describeMembers(type.getProperties(), symbol, longname, '#', moduleId),
      ...(classType ? this.#describeMembers(classType.getProperties(), symbol, longname, '.', moduleId) : []),
    ];
  }

  #describeMembers(
    members: readonly TypeSymbol[],
    owner: TypeSymbol,
    longname: string,
    separator: '#' | '.',
    moduleId: string,
  ): Doclet[] {
    const ownFile = path.dirname(getDeclaringFile(owner));
    return members.flatMap((symbol) => {
      const declaration = getDeclaration(symbol);
      const isForeign = !declaration || !getDeclaringFile(symbol).startsWith(this.#root);
      if (
        isForeign ||
        /^[_#]|^prototype$/.test(symbol.name) ||
        getDeclaringFile(symbol).includes('node_modules')
      ) {
        return [];
      }
      const hidden =
        'modifiers' in declaration && /\b(private|protected)\b/.test(getModifierText(declaration));
      if (hidden) return [];
      const parent = this.#getOwnerName(symbol);
      const isInherited = parent !== undefined && parent !== owner.name && ownFile !== '';
      const doclet = this.#describeMember(symbol, symbol.name, longname, separator, moduleId);
      return {
        ...doclet,
        scope: separator === '#' ? 'instance' : 'static',
        ...this.#describeValue(symbol, this.#checker.getTypeOfSymbol(symbol)),
        ...(isInherited && { inherited: true, inherits: parent }),
      } satisfies Doclet;
    });
  }

  #getOwnerName(member: TypeSymbol): string | undefined {
    const parent = getDeclaration(member)?.parent;
    return parent && (is.isClassDeclaration(parent) || is.isInterfaceDeclaration(parent))
      ? parent.name?.getText()
      : undefined;
  }
}

/** `export type { … }` gives away the type of a class alone. */
function isExportedAsType(entry: TypeSymbol): boolean {
  const declaration = getDeclaration(entry);
  if (!declaration || !is.isExportSpecifier(declaration)) return false;
  const statement = declaration.parent.parent;
  return declaration.isTypeOnly || (is.isExportDeclaration(statement) && statement.isTypeOnly);
}

function getModifierText(declaration: { modifiers?: unknown }): string {
  const modifiers = declaration.modifiers as readonly { getText(): string }[] | undefined;
  return modifiers?.map((modifier) => modifier.getText()).join(' ') ?? '';
}
