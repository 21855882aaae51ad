import type { Doclet } from '../component-compiler/output/doclet';

/** What the heading of an entry says before its name: "(abstract, static)". */
export function getAttribs(doclet: Doclet): string {
  const isStatic = doclet.scope === 'static' && doclet.kind !== 'typedef' && !doclet.zqexports;
  const notes = [
    doclet.virtual && 'abstract',
    isStatic && !doclet.zqdecorator && 'static',
    doclet.kind === 'member' && doclet.readonly && 'readonly',
  ].filter(Boolean);
  return notes.length > 0 ? `(${notes.join(', ')})` : '';
}
