/** Registers the views and view models that the options of the bundler's plug-in name. */
declare module 'virtual:page-modules';

/** The texts of a translation bundle, which the plug-in puts into the module that imports them. */
declare module 'zqL10n!*' {
  // biome-ignore lint/suspicious/noExplicitAny: texts, functions that write them, and groups of both
  const texts: Record<string, any>;
  export default texts;
}
