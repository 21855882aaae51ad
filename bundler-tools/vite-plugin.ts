import path from 'node:path';
import { fileURLToPath } from 'node:url';
import { isFileLoadingAllowed, normalizePath, type Plugin, runnerImport } from 'vite';
import { findSharedLibraries } from '../component-compiler/shared-libraries.ts';
import { fixMarks, MARKS } from './marks.ts';
import { listViewModels, writeRegistrations } from './page-modules.ts';
import type { Folders, ModuleFolder, PackingOptions } from './vite-plugin.mjs';

/** What an application imports to have its views and view models registered. */
const PAGE_MODULES = 'virtual:page-modules';
const BUNDLE_PREFIX = 'zqL10n!';
/** Marks what the plug-in itself loads. */
const LOADED = '\0';

/** The toolkit's own bundles, by the ids that its modules use. */
const TOOLKIT_BUNDLES = 'zqtranslations/nls/';

const BUNDLE_SOURCE = fileURLToPath(new URL('bundle-source.ts', import.meta.url));
const TOOLKIT_FOLDER = fileURLToPath(new URL('../libs/zq/resources/nls/', import.meta.url));

/** The path of a bundle that a module imports, as an address can have it. */
function findBundle(bundle: string, importer: string): string {
  const file = bundle.startsWith(TOOLKIT_BUNDLES)
    ? path.join(TOOLKIT_FOLDER, bundle.slice(TOOLKIT_BUNDLES.length))
    : path.resolve(path.dirname(importer), bundle);
  return normalizePath(file);
}

async function loadBundle(bundle: string, locale: string, mayRead: (file: string) => boolean) {
  // What the configuration of Vite imports can't load the toolkit's modules by id.
  const { module } = await runnerImport<typeof import('./bundle-source')>(BUNDLE_SOURCE, {
    configFile: false,
  });
  return module.loadBundleSource(bundle, locale, mayRead);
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

/**
 * The files of the widget factory read a global, which the toolkit sets before it imports them. That comes too late
 * where an application packs all libraries into a file of their own.
 */
const widgetFactoryImports: Plugin = {
  name: 'widget-factory-imports',
  transform: {
    filter: { id: /\/jquery-ui\/ui\/.*\.js$/ },
    handler: (code) => ({ code: `import jQuery from 'jquery';${code}`, map: null }),
  },
};

/** The binding library finds the global object by `eval`, which pages with a strict content security policy refuse. */
export const knockoutWithoutEval: Plugin = {
  name: 'knockout-without-eval',
  transform: {
    filter: { id: /\/knockout\/build\// },
    handler: (code) => ({ code: code.replace(/\(0, ?eval\)\((['"])this\1\)/, 'globalThis'), map: null }),
  },
};

/** The plug-in that `vite-plugin.d.mts` describes. */
export function BundlerRequireFixupPlugin(options: PackingOptions = {}): Plugin[] {
  const { root = './js/', locale = 'en' } = options;
  const getFolders = (folders: Folders | undefined): ModuleFolder[] =>
    [folders ?? {}].flat().map(({ prefix = '', ...folder }) => ({
      ...folder,
      root: path.resolve(prefix + (folder.root ?? root)),
    }));
  const folders = { viewModels: getFolders(options.viewModel), views: getFolders(options.view) };
  const isPageFile = (file: string) =>
    Object.values(folders).some((list) =>
      list.some(({ root }) => file.startsWith(`${normalizePath(root)}/`)),
    );

  /** The bundles that modules import. The development server is asked for others by any page that finds it. */
  const imported = new Set<string>();

  const loading: Plugin = {
    name: 'bundler-require-fixup',
    resolveId(id, importer) {
      if (id === PAGE_MODULES) return LOADED + id;
      // What the browser asks for seems to come from a page itself, which can't import bundles.
      if (!id.startsWith(BUNDLE_PREFIX) || !importer || importer.endsWith('.html')) return undefined;
      const bundle = findBundle(id.slice(BUNDLE_PREFIX.length), importer);
      imported.add(bundle);
      return LOADED + BUNDLE_PREFIX + bundle;
    },
    async load(id) {
      if (id === LOADED + PAGE_MODULES) return writeRegistrations(folders);
      const bundle = id.slice(LOADED.length + BUNDLE_PREFIX.length);
      if (!id.startsWith(LOADED + BUNDLE_PREFIX) || !imported.has(bundle)) return undefined;
      const mayRead = (file: string) =>
        file.startsWith(TOOLKIT_FOLDER) || isFileLoadingAllowed(this.environment.config, normalizePath(file));
      const { text, files } = await loadBundle(bundle, locale, mayRead);
      for (const file of files) this.addWatchFile(file);
      return text;
    },
    config: ({ root: page = '.', optimizeDeps }) => ({
      resolve: { dedupe: findSharedLibraries(page) },
      optimizeDeps: {
        // A library that the development server finds only when a page opens makes it load the application anew.
        entries: [
          ...(optimizeDeps?.entries ? [] : ['**/*.html']),
          ...listViewModels(folders).map((file) => normalizePath(path.relative(page, file))),
        ],
        // It bundles packages apart.
        rolldownOptions: { plugins: [markFixes, knockoutWithoutEval] },
      },
    }),
    /** New pages are there without a new start. */
    hotUpdate({ type, file }) {
      if (type === 'update' || !isPageFile(file)) return undefined;
      const module = this.environment.moduleGraph.getModuleById(LOADED + PAGE_MODULES);
      return module && [module];
    },
  };
  return [markFixes, widgetFactoryImports, knockoutWithoutEval, loading];
}
