import type { Doclet } from '../component-compiler/output/doclet';

/** A text about the toolkit rather than about one thing in it. */
export function isStylingOrOverview({ zqstylingdoc, zqoverviewdoc }: Doclet): boolean {
  return Boolean(zqstylingdoc || zqoverviewdoc);
}

export function isBindingElement({ zqbindingelement, zqslotcomponent, longname }: Doclet): boolean {
  return Boolean(zqbindingelement || zqslotcomponent || longname === 'zq.zqDefer');
}

/** The name that the page shows as its module: what the doclet says, else the folder of its source. */
export function getModuleName({ zqmodule, meta }: Doclet): string | undefined {
  const folder = meta?.filename.split('/').at(-2);
  const name = zqmodule?.replace(/["']/g, '') || folder;
  return name?.toLowerCase() === 'none' ? undefined : name;
}
