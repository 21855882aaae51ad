/** Registers the views and view models that the options of the bundler's plug-in name. */
declare module 'virtual:page-modules';
