/*
 * Turns command-line arguments into a published documentation site. The arguments are checked
 * first, then the toolkit's doclets, those of an optional folder and the tutorials are gathered
 * into one record, which goes to the publisher. Bad arguments and an unsound result both end in
 * status 1.
 */
import { existsSync, readFileSync, realpathSync } from 'node:fs';
import path from 'node:path';
import { readArguments } from '../component-compiler/read-arguments';
import { publish } from './publish';
import { readComponentDoclets } from './sources/component-doclets';
import { describeToolkit } from './sources/toolkit';
import { readTutorials } from './sources/tutorials';

const USAGE = `Usage: publishDocs --destination=<folder>

  --destination     the folder that the site goes to

  --apiDocDir       adds the elements that compileComponents has described in this folder
  --violationLevel  warning: prints also what is only untidy
  --apidocLink      the address before those of the overview pages, where these stand elsewhere
  --torviksite      the address of the toolkit's own site
  --docPartNum      the part number of the documentation
  --debug           true: shows the sources, and where in them things stand
`;

const PACKAGES = ['libs/zq', 'libs/persist', 'vdom-pack'];

/** Runs the command and gives its exit status. */
export function run(args: readonly string[]): number {
  // What isn't picked out here goes on to the publisher as it was given.
  const { destination, debug, apiDocDir, ...settings } = readArguments(args);
  if (!destination) {
    console.error(USAGE);
    return 1;
  }
  // The folder is optional, but one that is named must exist.
  if (apiDocDir && !existsSync(apiDocDir)) {
    console.error(`There is no ${apiDocDir}`);
    return 1;
  }
  // As the compiler names files: with the capitals that folders have on the disk, and with slashes.
  const root = realpathSync.native(path.join(import.meta.dirname, '..')).replaceAll(path.sep, '/');
  const { version: torvikVersion } = JSON.parse(readFileSync(path.join(root, 'package.json'), 'utf8'));
  const toolkit = describeToolkit(root, PACKAGES);
  const doclets = [...toolkit.doclets, ...(apiDocDir ? readComponentDoclets(apiDocDir, root) : [])];
  // The joined list comes after the spread and so replaces the toolkit's own doclets.
  const contents = { ...toolkit, doclets, tutorials: readTutorials() };
  // The settings are spread first, so an argument can't override the version read from
  // package.json. Only the exact text "true" turns debugging on.
  const isSound = publish(contents, { ...settings, destination, torvikVersion, debug: debug === 'true' });
  return isSound ? 0 : 1;
}
