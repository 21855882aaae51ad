/*
 * Tells for each source file which declaration a documented type name means there, so that equal
 * names from different files can be told apart. Candidate names come from the words of the file's
 * text; only these are put to the compiler, one question per name, and names without a meaning
 * drop out.
 */
import path from 'node:path/posix';
import { SymbolFlags } from 'typescript/sync';
import { getDeclaringFile } from '../../component-compiler/analysis/declared-types';
import type { Question, SourceProgram } from '../../component-compiler/analysis/source-program';
import type { Doclet } from '../../component-compiler/output/doclet';
import { isType, type TypeNames } from '../type-links';

/** Asks the compiler what the names of documented types mean in each source. */
export function readTypeNames(sources: SourceProgram, root: string, doclets: readonly Doclet[]): TypeNames {
  const documented = new Set(
    doclets.filter(isType).flatMap(({ name, zqsourcename = name }) => [name, zqsourcename]),
  );
  const files = [...new Set(doclets.map(({ meta }) => meta?.filename))].filter((file) => file !== undefined);
  function* findMeaning(
    file: string,
    name: string,
  ): Question<[name: string, declaration: string] | undefined> {
    // Position 0 lies outside any block, so the name is looked up as the top level of the file
    // sees it.
    const place = { document: path.join(root, file), position: 0 };
    const symbol = yield* sources.checker.resolveName.gen(name, SymbolFlags.Type, place);
    if (!symbol) return undefined;
    // An imported name is an alias, and is followed so that Point imported from maps.ts yields
    // maps.ts#Point.
    const isAlias = symbol.flags & SymbolFlags.Alias;
    const target = isAlias ? yield* sources.checker.getAliasedSymbol.gen(symbol) : symbol;
    const source = sources.getFileName(getDeclaringFile(target));
    return [name, `${path.relative(root, source)}#${target.name}`];
  }
  return new Map(
    files.map((file) => {
      const text = sources.program.getSourceFile(path.join(root, file))?.text ?? '';
      const names = new Set(text.match(/\w+/g)?.filter((name) => documented.has(name)));
      const meanings = sources.ask([...names].map((name) => findMeaning(file, name)));
      return [file, new Map(meanings.filter((meaning) => meaning !== undefined))];
    }),
  );
}
