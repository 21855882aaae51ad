/**
 * The types that the toolkit's modules find without importing them. Applications outside this repository name this
 * module under `types` in their `tsconfig.json`.
 */
/// <reference types="vite/client" />
/// <reference types="jquery" />
/// <reference types="jqueryui" />
/// <reference path="./data/contract/data-provider.ts" />
/// <reference path="./vdom/jsx-elements.ts" />
/// <reference path="../persist/stores/pouchdb-browser.d.ts" />
/// <reference path="../../bundler-tools/virtual-modules.d.ts" />
