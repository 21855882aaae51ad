// npm run pack-texts: writes the modules of the component pack's texts from its messages, and the pseudo-locales, in
// which testers find texts that nobody can translate, that are cut off or that stand on the wrong side.
import { mkdirSync, readFileSync, writeFileSync } from 'node:fs';
import path from 'node:path';
import { ensurePackages, root, runTool } from './setup.mjs';

ensurePackages();

const folder = path.join(root, 'vdom-pack/resources/nls');
const messages = JSON.parse(readFileSync(path.join(folder, 'bundle.json'), 'utf8'));

const ACCENTS = {
  a: 'á',
  e: 'é',
  i: 'í',
  o: 'ó',
  u: 'ú',
  A: 'Á',
  E: 'É',
  I: 'Í',
  O: 'Ó',
  U: 'Ú',
  n: 'ñ',
  c: 'ç',
};

/** Texts in other languages are longer by up to a third. */
const lengthen = (text) => `[${text}${'~'.repeat(Math.ceil(text.length / 3))}]`;
const accentuate = (text) => text.replace(/[a-z]/gi, (letter) => ACCENTS[letter] ?? letter);
/** Has all of it read from right to left, Latin letters too. */
const mirror = (text) => `\u202e${text}\u202c`;
/** Keeps the keys in sight, so that a tester can name the message. */
const nameKey = (text, key) => `${text} (${key})`;

const PSEUDO_LOCALES = {
  'en-XA': (text) => lengthen(accentuate(text)),
  'ar-XB': mirror,
  'en-XC': nameKey,
};

/** Changes a message, but not the names of its parameters. */
function changeMessage(pattern, key, change) {
  const parameters = [];
  const text = pattern.replace(/\{\w+\}/g, (parameter) =>
    String.fromCodePoint(0xe000 + parameters.push(parameter)),
  );
  return change(text, key).replace(/[\ue001-\ue0ff]/g, (mark) => parameters[mark.codePointAt(0) - 0xe001]);
}

for (const [locale, change] of Object.entries(PSEUDO_LOCALES)) {
  const changed = Object.entries(messages).map(([key, text]) => [key, changeMessage(text, key, change)]);
  mkdirSync(path.join(folder, locale), { recursive: true });
  const text = JSON.stringify(Object.fromEntries(changed), null, 2);
  writeFileSync(path.join(folder, locale, 'bundle.json'), `${text}\n`);
}

runTool('l10nBundleBuilder', [
  `--rootDir=${folder}`,
  '--bundleName=bundle.json',
  '--locale=en',
  `--outDir=${folder}`,
]);
