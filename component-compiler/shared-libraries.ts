import { existsSync, readFileSync } from 'node:fs';
import { createRequire } from 'node:module';
import path from 'node:path';
import { fileURLToPath } from 'node:url';

/** Libraries that know only what was made with the same copy of them. */
const LIBRARIES = ['knockout', 'preact', 'jquery'];

const TOOLKIT = fileURLToPath(new URL('..', import.meta.url));

/** The version of a library that the modules of a folder get, where it is installed for them. */
function findVersion(library: string, folder: string): string | undefined {
  const places = createRequire(path.resolve(folder, 'module.js')).resolve.paths(library) ?? [];
  const file = places.map((place) => path.join(place, library, 'package.json')).find(existsSync);
  return file && JSON.parse(readFileSync(file, 'utf8')).version;
}

/**
 * The libraries that the toolkit has to take from an application, for `resolve.dedupe`. Throws where the application's
 * major version is another one than the toolkit's.
 * @param root the folder of the application
 */
export function findSharedLibraries(root = '.'): string[] {
  return LIBRARIES.filter((library) => {
    const version = findVersion(library, root);
    const major = findVersion(library, TOOLKIT)?.split('.')[0];
    if (version && major && version.split('.')[0] !== major) {
      throw new Error(
        `The toolkit needs ${library} ${major}, and the application has ${version}: "npm install ${library}@${major}" puts it right`,
      );
    }
    return version;
  });
}
