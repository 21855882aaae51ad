/*
 * Gathers the contents of the documentation: overviews, exported types, elements and style
 * variables, as one list of doclets with the type names. The modules come first, as both the
 * owners of files and the loaded program start from them. The doclets of the exports must be there
 * before the elements, which are checked against them for an exported interface.
 */
import { readdirSync, readFileSync } from 'node:fs';
import path from 'node:path/posix';
import { describeElement, findElementLines } from '../../component-compiler/analysis/element-record';
import type { ComponentRecord } from '../../component-compiler/analysis/metadata-records';
import { SourceProgram } from '../../component-compiler/analysis/source-program';
import type { Doclet } from '../../component-compiler/output/doclet';
import { generateDoclets } from '../../component-compiler/output/doclets';
import type { Contents } from '../publish';
import { parseDoclets } from './component-doclets';
import { ExportedDoclets } from './exported-doclets';
import { findOwners, listModules } from './package-modules';
import { RegisteredElements } from './registered-elements';
import { describeStyleVariables } from './style-variables';
import { readTypeNames } from './type-names';

const OVERVIEWS = 'doc-publisher/overviews';

/** The texts about the toolkit as a whole. Each begins with its title. */
function readOverviews(root: string): Doclet[] {
  return readdirSync(path.join(root, OVERVIEWS))
    .filter((file) => file.endsWith('.md'))
    .map((file) => {
      const filename = path.join(OVERVIEWS, file);
      // The first line must be `# ` and the title; the `s` flag lets the text run over all lines
      // after it. Other files get neither title nor text.
      const [, title, text] =
        readFileSync(path.join(root, filename), 'utf8').match(/^# ([^\n]*)\n(.*)$/s) ?? [];
      const name = file.replace(/\.md$/, '');
      const common = { name, longname: name, id: name, description: text, meta: { filename } };
      if (name === 'index') return { ...common, kind: 'mainpage', name: title, zqmodule: 'none' };
      return { ...common, kind: 'namespace', zqPageTitle: title, zqoverviewdoc: true, zqmodule: 'overviews' };
    });
}

/** Everything that applications can use of the toolkit's packages. */
export function describeToolkit(root: string, packages: readonly string[]): Contents {
  const modules = packages.flatMap((folder) => listModules(path.join(root, folder)));
  const owners = findOwners(modules);
  const sources = new SourceProgram(path.join(root, 'tsconfig.json'));
  try {
    sources.load(modules.map(({ file }) => file));
    const doclets = new ExportedDoclets(sources, root).describe(modules);
    // The key holds the module too, as a name may occur in several: an interface counts as
    // exported only from the element's own module.
    const interfaces = new Set(doclets.map(({ name, zqmodule }) => `${zqmodule} ${name}`));
    const registered = new RegisteredElements(sources, owners.keys());
    const describe = (record: ComponentRecord, facts?: Partial<Doclet>): Doclet[] => {
      // Looks up the exact string, so the file name in the comment must have the same form as the
      // paths from `findOwners`.
      const zqmodule = owners.get(record.docComment?.meta?.filename ?? '');
      const [element, ...members] = parseDoclets(JSON.stringify(generateDoclets(record)), root);
      const hasType = interfaces.has(`${zqmodule} ${element.domInterface}`);
      return [
        { ...element, ...facts, zqmodule, ...(!hasType && { zqtynoexport: true }) },
        ...members.map((member) => ({ ...member, zqmodule })),
      ];
    };
    // Binding elements skip `RegisteredElements`: their records come from the types alone, and a
    // flag marks their doclets.
    const elements = [
      ...findElementLines(sources.checker).flatMap((line) => describe(registered.describe(line))),
      ...findElementLines(sources.checker, 'TorvikBindingElements').flatMap((line) =>
        describe(describeElement(line, sources.checker), { zqbindingelement: true }),
      ),
    ];
    const all = [...readOverviews(root), ...doclets, ...elements, ...describeStyleVariables(root)];
    return { root, doclets: all, typeNames: readTypeNames(sources, root, [...doclets, ...elements]) };
  } finally {
    // Closes the program after a failure too. All that needs `sources` has to finish inside the
    // `try`, as `readTypeNames` does before the return.
    sources.close();
  }
}
