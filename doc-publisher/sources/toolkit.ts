import { readdirSync, readFileSync } from 'node:fs';
import path from 'node:path';
import { fileURLToPath } from 'node:url';
import { describeElement, findElementLines } from '../../component-compiler/analysis/element-record';
import { SourceProgram } from '../../component-compiler/analysis/source-program';
import type { Doclet } from '../../component-compiler/output/doclet';
import { generateDoclets } from '../../component-compiler/output/doclets';
import { ExportedDoclets } from './exported-doclets';
import { findOwners, listModules } from './package-modules';
import { describeStyleVariables } from './style-variables';

const OVERVIEWS = fileURLToPath(new URL('../overviews', import.meta.url));

/** The texts about the toolkit as a whole. Each begins with its title. */
function readOverviews(): Doclet[] {
  return readdirSync(OVERVIEWS)
    .filter((file) => file.endsWith('.md'))
    .map((file) => {
      const [, title, text] =
        readFileSync(path.join(OVERVIEWS, file), 'utf8').match(/^# ([^\n]*)\n(.*)$/s) ?? [];
      const name = file.replace(/\.md$/, '');
      const common = { name, longname: name, id: name, description: text, meta: { filename: file } };
      if (name === 'index') return { ...common, kind: 'mainpage', name: title, zqmodule: 'none' };
      return { ...common, kind: 'namespace', zqPageTitle: title, zqoverviewdoc: true, zqmodule: 'overviews' };
    });
}

/** Everything that applications can use of the toolkit's packages. */
export function describeToolkit(root: string, packages: readonly string[]): Doclet[] {
  const modules = packages.flatMap((folder) => listModules(path.join(root, folder)));
  const owners = findOwners(modules);
  const sources = new SourceProgram(path.join(root, 'tsconfig.json'));
  try {
    sources.load(modules.map(({ file }) => file));
    const exported = new ExportedDoclets(sources, root);
    // What has an id of its own is described there, not where another module passes it on.
    const doclets = modules.flatMap((module) => exported.describeModule(module));
    const interfaces = new Set(doclets.map(({ name, zqmodule }) => `${zqmodule} ${name}`));
    const elements = findElementLines(sources.checker).flatMap((line) => {
      const [element, ...members] = generateDoclets(describeElement(line, sources.checker));
      const file = element.meta?.filename ?? '';
      const zqmodule = owners.get(file);
      const meta = { filename: path.relative(root, file) };
      const hasType = interfaces.has(`${zqmodule} ${element.domInterface}`);
      return [
        { ...element, zqmodule, meta, ...(!hasType && { zqtynoexport: true }) },
        ...members.map((member) => ({ ...member, zqmodule, meta })),
      ];
    });
    return [...readOverviews(), ...doclets, ...elements, ...describeStyleVariables(root)];
  } finally {
    sources.close();
  }
}
