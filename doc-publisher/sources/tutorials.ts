import { existsSync, readdirSync, readFileSync } from 'node:fs';
import path from 'node:path';
import { fileURLToPath } from 'node:url';
import type { Tutorial } from '../tmpl/tutorial.tmpl';

const TUTORIALS = fileURLToPath(new URL('../tutorials', import.meta.url));

/** The tutorials of a folder. What belongs to one stands in a folder of its name. */
export function readTutorials(folder = TUTORIALS): Tutorial[] {
  if (!existsSync(folder)) return [];
  const files = readdirSync(folder).filter((file) => file.endsWith('.md'));
  return files.map((file) => {
    const name = file.replace(/\.md$/, '');
    const [, title, content] =
      readFileSync(path.join(folder, file), 'utf8').match(/^# ([^\n]*)\n(.*)$/s) ?? [];
    return { name, title, content, children: readTutorials(path.join(folder, name)) };
  });
}
