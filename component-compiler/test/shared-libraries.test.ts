/*
 * Builds a throwaway application folder, installs fake packages there that consist of a version
 * only, and checks which libraries are found and when a version is refused.
 */
import { mkdirSync, mkdtempSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import path from 'node:path';
import { expect, it, onTestFinished } from 'vitest';
import { findSharedLibraries } from '../shared-libraries';

it('takes the libraries that the application has, unless these are too new or too old', () => {
  const folder = mkdtempSync(path.join(tmpdir(), 'application-'));
  onTestFinished(() => rmSync(folder, { recursive: true }));
  const install = (library: string, version: string) => {
    const place = path.join(folder, 'node_modules', library);
    mkdirSync(place, { recursive: true });
    writeFileSync(path.join(place, 'package.json'), JSON.stringify({ version }));
  };
  expect(findSharedLibraries(folder)).toEqual([]);
  install('preact', '10.0.0');
  install('knockout', '3.0.0');
  // The folder "www" doesn't exist, so both packages are found from its parent. The result doesn't
  // follow the order of installation.
  expect(findSharedLibraries(path.join(folder, 'www'))).toEqual(['knockout', 'preact']);
  // Overwrites the manifest of 10.0.0.
  install('preact', '11.3.0');
  expect(() => findSharedLibraries(folder)).toThrow(
    'The toolkit needs preact 10, and the application has 11.3.0',
  );
});
