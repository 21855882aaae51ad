import { existsSync } from 'node:fs';
import path from 'node:path';
import { fileURLToPath } from 'node:url';
import { type Plugin, runnerImport } from 'vite';
import { findSharedLibraries } from './shared-libraries.ts';

const FOLDER = path.dirname(fileURLToPath(import.meta.url));

type Compiler = import('./source-transform').SourceTransform;

/** Whether the components of a file leave it to the compiler to describe them. */
function needsMetadata(code: string): boolean {
  const registrations = code.match(/\bcustomElement(\(| as )/g) ?? [];
  const written = code.match(/\bstatic (override )?_metadata\b/g) ?? [];
  return registrations.length > written.length || code.includes('translationBundles');
}

/** The nearest configuration of types from a folder upwards, else the toolkit's own. */
function findProject(folder: string): string {
  const file = path.join(folder, 'tsconfig.json');
  if (existsSync(file)) return file;
  const parent = path.dirname(folder);
  return parent === folder ? path.join(FOLDER, '../tsconfig.json') : findProject(parent);
}

/** The plug-in that `vite-plugin.d.mts` describes. */
export function compileComponents(project?: string): Plugin {
  let root = '.';
  let compiler: Promise<Compiler> | undefined;
  /** By module. Types that are half typed lead nowhere for a moment, and their files still matter. */
  const watched = new Map<string, Set<string>>();

  /** Only for the first file that needs the compiler, which takes a second to start. */
  async function start(): Promise<Compiler> {
    // What the configuration of Vite imports can't load the toolkit's modules by id.
    const file = path.join(FOLDER, 'source-transform.ts');
    const { module } = await runnerImport<typeof import('./source-transform')>(file, { configFile: false });
    return new module.SourceTransform(project ?? findProject(root));
  }

  return {
    name: 'compile-components',
    enforce: 'pre',
    config: ({ root }) => ({
      resolve: { dedupe: findSharedLibraries(root) },
      // Browsers don't know the decorators of components.
      oxc: { decorator: { legacy: true } },
    }),
    configResolved(config) {
      root = config.root;
    },
    transform: {
      filter: { id: /\.tsx?$/, code: /\bcustomElement\b/ },
      async handler(code, id) {
        if (!needsMetadata(code)) return;
        compiler ??= start();
        const { text, propsFiles } = (await compiler).transform(id);
        // Modules that only have types are unknown to Vite.
        const files = new Set([...(watched.get(id) ?? []), ...propsFiles]);
        watched.set(id, files);
        for (const file of files) if (existsSync(file)) this.addWatchFile(file);
        return { code: text, map: null };
      },
    },
    async watchChange(id) {
      (await compiler)?.noteChange(id);
    },
    async closeBundle() {
      (await compiler)?.close();
      compiler = undefined;
    },
  };
}
