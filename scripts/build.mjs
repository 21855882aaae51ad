// npm run build: writes the app for the phone to dist/.
import { spawnSync } from 'node:child_process';
import { ensurePackages, root, runTool } from './setup.mjs';

ensurePackages();

// The toolkit's version information names the revision that it was built from.
const git = spawnSync('git', ['describe', '--always', '--dirty'], { cwd: root, encoding: 'utf8' });
if (git.status === 0) process.env.VITE_REVISION ??= git.stdout.trim();

runTool('vite', ['build']);
