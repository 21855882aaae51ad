// What the other scripts need before they can do anything: the packages, and a Chromium for the tests.
// Runs on a bare clone, so it may import nothing but Node's own modules.
import { spawnSync } from 'node:child_process';
import { existsSync, readFileSync } from 'node:fs';
import path from 'node:path';
import { fileURLToPath } from 'node:url';

export const root = path.dirname(path.dirname(fileURLToPath(import.meta.url)));

// The tools colour what they print even where it goes to a file.
if (!process.stdout.isTTY) process.env.NO_COLOR ??= '1';

/** An argument as programs on Windows read it. npm stays without quotes, or it would look for itself in the project. */
function quote(part) {
  return /^[\w-]+$/.test(part) ? part : `"${part.replace(/(\\*)("|$)/g, '$1$1$2$2')}"`;
}

/** Runs a command in the project folder with its output shown; ends this process when the command fails. */
function run(command, args) {
  // On Windows, npm and the tools of packages are scripts, which only a shell starts.
  const shell = process.platform === 'win32';
  const line = shell ? [command, ...args].map(quote).join(' ') : command;
  const { status, error } = spawnSync(line, shell ? [] : args, { cwd: root, stdio: 'inherit', shell });
  if (error) throw error;
  if (status !== 0) process.exit(status ?? 1);
}

/** Runs a tool that a package brought. */
export function runTool(name, args) {
  run(path.join(root, 'node_modules', '.bin', name), args);
}

/** The versions that a lock file names, by folder. Packages for other platforms are never installed. */
function readVersions(lockFile) {
  const { packages } = JSON.parse(readFileSync(path.join(root, lockFile), 'utf8'));
  return new Map(
    Object.entries(packages)
      .filter(([folder, { optional }]) => folder.startsWith('node_modules/') && !optional)
      .map(([folder, { version, link }]) => [folder, link ? 'link' : version]),
  );
}

function arePackagesInstalled() {
  if (!existsSync(path.join(root, 'node_modules/.package-lock.json'))) return false;
  const installed = readVersions('node_modules/.package-lock.json');
  return [...readVersions('package-lock.json')].every(
    ([folder, version]) => installed.get(folder) === version,
  );
}

/** Installs the packages when some are missing or of another version than the lock file names. */
export function ensurePackages() {
  if (arePackagesInstalled()) return;
  console.log('Installing packages …');
  run('npm', ['ci', '--no-audit', '--no-fund']);
}

/** Where installers put Chrome and Edge on a Mac and on Windows, which always has one of them. */
function listInstalled() {
  const { PROGRAMFILES = '', 'PROGRAMFILES(X86)': older = '', LOCALAPPDATA = '' } = process.env;
  const programs = ['Google/Chrome/Application/chrome.exe', 'Microsoft/Edge/Application/msedge.exe'];
  return [
    ...['Google Chrome', 'Microsoft Edge'].map((name) => `/Applications/${name}.app/Contents/MacOS/${name}`),
    ...programs.flatMap((file) =>
      [PROGRAMFILES, older, LOCALAPPDATA].map((folder) => path.join(folder, file)),
    ),
  ];
}

/** The path of a Chromium: the setting CHROMIUM_PATH, else the first one that is found, else none. */
function findChromium() {
  if (process.env.CHROMIUM_PATH) return process.env.CHROMIUM_PATH;
  const names = ['chromium', 'chromium-browser', 'google-chrome', 'google-chrome-stable'];
  const folders = (process.env.PATH ?? '').split(path.delimiter);
  const places = folders.flatMap((folder) => names.map((name) => path.join(folder, name)));
  return [...places, ...listInstalled()].find(existsSync);
}

/** Installs Debian's package. What fails there is shown, and leaves the machine without a Chromium. */
function installChromium() {
  console.log('Installing Chromium …');
  const env = { ...process.env, DEBIAN_FRONTEND: 'noninteractive' };
  const install = ['install', '-y', '-qq', '--no-install-recommends', 'chromium', 'fonts-dejavu-core'];
  spawnSync('apt-get', ['update', '-qq'], { stdio: 'inherit', env });
  spawnSync('apt-get', install, { stdio: ['ignore', 'ignore', 'inherit'], env });
}

/** Finds a Chromium, installing it through the system's package manager where that is possible. */
export function ensureChromium() {
  if (!findChromium() && process.getuid?.() === 0 && existsSync('/usr/bin/apt-get')) installChromium();
  const chromium = findChromium();
  if (!chromium || !existsSync(chromium)) {
    console.error(
      `The tests run in Chromium, and none was found${chromium ? ` at ${chromium}` : ''}. Install the package ` +
        '"chromium" with your system\'s package manager, or set CHROMIUM_PATH to the full path of a Chromium or ' +
        'Chrome program.',
    );
    process.exit(1);
  }
  process.env.CHROMIUM_PATH = chromium;
}
