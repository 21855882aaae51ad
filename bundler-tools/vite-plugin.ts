import path from 'node:path';
import { fileURLToPath } from 'node:url';
import { type Plugin, runnerImport } from 'vite';
import { fixMarks, MARKS } from './marks.ts';
import { type ModuleFolder, writeRegistrations } from './page-modules.ts';

type Folders = Partial<ModuleFolder> | Partial<ModuleFolder>[];

export interface PackingOptions {
  /** The folder that names begin at unless `viewModel` or `view` say otherwise. Default: "./js/". */
  root?: string;
  /** The view models that pages load by name. */
  viewModel?: Folders;
  /** The views that pages load by name. */
  view?: Folders;
  /** The locale of the texts that modules import with "zqL10n!". Default: "en". */
  locale?: string;
}

/** What an application imports to have its views and view models registered. */
const PAGE_MODULES = 'virtual:page-modules';
const BUNDLE_PREFIX = 'zqL10n!';
/** Marks what the plug-in itself loads. */
const LOADED = '\0';

const BUNDLE_SOURCE = fileURLToPath(new URL('bundle-source.ts', import.meta.url));

async function loadBundle(bundle: string, locale: string) {
  // What the configuration of Vite imports can't load the toolkit's modules by id.
  const { module } = await runnerImport<typeof import('./bundle-source')>(BUNDLE_SOURCE, {
    configFile: false,
  });
  return module.loadBundleSource(bundle, locale);
}

/** Before Vite takes the comments out of the code. */
const markFixes: Plugin = {
  name: 'bundler-mark-fixup',
  enforce: 'pre',
  transform: {
    filter: { id: /\.[cm]?[jt]sx?(\?|$)/, code: MARKS },
    handler: (code, id) => ({ code: fixMarks(code, id.replace(/\?.*/, '')), map: null }),
  },
};

/** Packs what the toolkit loads by name: the views and view models of pages, translation bundles and marked code. */
export function BundlerRequireFixupPlugin(options: PackingOptions = {}): Plugin[] {
  const { root = './js/', locale = 'en' } = options;
  const getFolders = (folders: Folders | undefined): ModuleFolder[] =>
    [folders ?? []].flat().map((folder) => ({ ...folder, root: path.resolve(folder.root ?? root) }));
  const folders = { viewModels: getFolders(options.viewModel), views: getFolders(options.view) };
  const isPageFile = (file: string) =>
    Object.values(folders).some((list) => list.some((folder) => file.startsWith(folder.root + path.sep)));

  const loading: Plugin = {
    name: 'bundler-require-fixup',
    resolveId(id, importer) {
      if (id === PAGE_MODULES) return LOADED + id;
      if (!id.startsWith(BUNDLE_PREFIX)) return undefined;
      const bundle = id.slice(BUNDLE_PREFIX.length);
      return LOADED + BUNDLE_PREFIX + path.resolve(path.dirname(importer ?? '.'), bundle);
    },
    async load(id) {
      if (id === LOADED + PAGE_MODULES) return writeRegistrations(folders);
      if (!id.startsWith(LOADED + BUNDLE_PREFIX)) return undefined;
      const { text, files } = await loadBundle(id.slice(LOADED.length + BUNDLE_PREFIX.length), locale);
      for (const file of files) this.addWatchFile(file);
      return text;
    },
    // The development server bundles packages apart.
    config: () => ({ optimizeDeps: { rolldownOptions: { plugins: [markFixes] } } }),
    /** New pages are there without a new start. */
    hotUpdate({ type, file }) {
      if (type === 'update' || !isPageFile(file)) return undefined;
      const module = this.environment.moduleGraph.getModuleById(LOADED + PAGE_MODULES);
      return module && [module];
    },
  };
  return [markFixes, loading];
}
