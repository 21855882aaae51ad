import type { Plugin } from 'vite';

/** Modules or views that pages ask for by name. */
export interface ModuleFolder {
  /** The folder that the names begin at. */
  root: string;
  /**
   * The source of a regular expression for the paths of the files, which begin with "./". Default: all scripts, which
   * pages ask for without their ending, or all `.html` files.
   */
  match?: string;
  /** What a file's name has more than the name that pages ask for, such as ".ts". */
  addExtension?: string;
}

export interface FolderOptions extends Partial<ModuleFolder> {
  /** Stands before `root`, also before the one of all folders. */
  prefix?: string;
}

export type Folders = FolderOptions | FolderOptions[];

export interface PackingOptions {
  /** The folder that names begin at unless `viewModel` or `view` say otherwise. Default: "./js/". */
  root?: string;
  /** The view models that pages load by name. Default: all scripts below `root`. */
  viewModel?: Folders;
  /** The views that pages load by name. Default: all `.html` files below `root`. */
  view?: Folders;
  /** The locale of the texts that modules import with "zqL10n!". Default: "en". */
  locale?: string;
}

/** Packs what the toolkit loads by name: the views and view models of pages, translation bundles and marked code. */
export function BundlerRequireFixupPlugin(options?: PackingOptions): Promise<Plugin[]>;
