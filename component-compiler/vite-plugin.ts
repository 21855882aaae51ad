import path from 'node:path';
import { fileURLToPath } from 'node:url';
import { type Plugin, runnerImport } from 'vite';

const FOLDER = path.dirname(fileURLToPath(import.meta.url));

type Compiler = import('./source-transform').SourceTransform;

/** Whether the components of a file leave it to the compiler to describe them. */
function needsMetadata(code: string): boolean {
  const registrations = code.match(/\bcustomElement(\(| as )/g) ?? [];
  const written = code.match(/\bstatic (override )?_metadata\b/g) ?? [];
  return registrations.length > written.length || code.includes('translationBundles');
}

/**
 * Gives virtual-DOM components their metadata while Vite compiles them, so that nobody writes it by hand.
 * @param project the configuration that tells the types
 */
export function compileComponents(project = path.join(FOLDER, '../tsconfig.json')): Plugin {
  let compiler: Promise<Compiler> | undefined;

  /** Only for the first file that needs the compiler, which takes a second to start. */
  async function start(): Promise<Compiler> {
    // What the configuration of Vite imports can't load the toolkit's modules by id.
    const file = path.join(FOLDER, 'source-transform.ts');
    const { module } = await runnerImport<typeof import('./source-transform')>(file, { configFile: false });
    return new module.SourceTransform(project);
  }

  return {
    name: 'compile-components',
    enforce: 'pre',
    transform: {
      filter: { id: /\.tsx?$/, code: /\bcustomElement\b/ },
      async handler(code, id) {
        if (!needsMetadata(code)) return;
        compiler ??= start();
        const { text, propsFiles } = (await compiler).transform(id);
        // Modules that only have types are unknown to Vite.
        for (const file of propsFiles) this.addWatchFile(file);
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
