/*
 * Runs the source transform on small components written into a temporary folder and looks at two
 * results: the metadata in the generated text, and the list of files that the types of the props
 * come from. The first test goes through a project made of references and then changes a type. The
 * second follows a long chain of types over several files.
 */
import { mkdtempSync, rmSync, writeFileSync } from 'node:fs';
import path from 'node:path';
import { expect, it, onTestFinished, vi } from 'vitest';
import { SourceTransform } from '../source-transform';

// Replaces the compiler's API for this whole file, so both tests run with file names that ignore
// case.
vi.mock('typescript/sync', async () => (await import('./without-capitals')).default);

const ROOT = path.resolve(import.meta.dirname, '../..');

/** In the project, so that components find the toolkit. */
function makeFolder(): (file: string, text: string) => string {
  const folder = mkdtempSync(path.join(ROOT, 'node_modules/.transformed-'));
  onTestFinished(() => rmSync(folder, { recursive: true }));
  return (file, text) => {
    writeFileSync(path.join(folder, file), text);
    return path.join(folder, file);
  };
}

it('knows what is declared for the whole project, and reads changed files anew', () => {
  const write = makeFolder();
  write(
    'tsconfig.app.json',
    JSON.stringify({ extends: path.join(ROOT, 'tsconfig.json'), include: ['*'], exclude: [] }),
  );
  write('tsconfig.node.json', JSON.stringify({ include: ['vite.config.ts'] }));
  write('vite.config.ts', 'export default {};');
  const references = ['node', 'test', 'app'].map((name) => ({ path: `./tsconfig.${name}.json` }));
  // The root configuration holds no files itself. Of its references, "node" covers only the Vite
  // configuration and "test" is never written, so the component can only be found through "app",
  // the last one.
  const project = write('tsconfig.json', JSON.stringify({ files: [], references }));
  const prices = write('prices.d.ts', 'interface Price { amount: number }');
  // Price is used without an import: it is a global declaration that only the project's "include"
  // brings in.
  const component = write(
    'price.ts',
    `import { customElement, type ObservedGlobalProps } from 'zqs/zqvcomponent';
     type Props = { price?: Price } & ObservedGlobalProps<'role'>;
     customElement('plant-price')(({ price }: Props) => price?.amount);`,
  );
  const compiler = new SourceTransform(project);
  onTestFinished(() => compiler.close());
  const { text, propsFiles } = compiler.transform(component);
  expect(text).toContain('"properties":{"amount":{"type":"number"}}');
  expect(propsFiles.map(path.normalize)).toEqual([component, prices]);

  write('prices.d.ts', 'interface Price { amount: string }');
  // The new text must be on the disk before the change is noted, and the same compiler instance
  // then has to give "string" where it gave "number".
  compiler.noteChange(prices);
  expect(compiler.transform(component).text).toContain('"properties":{"amount":{"type":"string"}}');
});

it('names the files of all types that props lead to', () => {
  const write = makeFolder();
  // As generators write them: many, each of which names the next.
  const sizes = Array.from({ length: 3000 }, (_, i) => `type Size${i} = (next: Size${i + 1}) => void;`);
  // The order matters, as the result is compared with this list: Lamp names Tone and Size, and
  // Tones is reached only through Tone, so it comes last.
  const files = [
    write(
      'Lamp.ts',
      "import type { Tone } from './Tone';\nexport interface Lamp { tone?: Tone; size?: import('./Size').Size }",
    ),
    write(
      'Tone.ts',
      "import type { TONES } from './Tones';\nexport type Tone = 'none' | (typeof TONES)[number];",
    ),
    write('Size.ts', `export type Size = Size0;\n${sizes.join('\n')}`),
    write('Tones.ts', "export const TONES = ['red', 'green'] as const;"),
  ];
  // Its props type is imported, so the component itself is not among the expected files.
  const component = write(
    'component.ts',
    `import { customElement } from 'zqs/zqvcomponent';
     import type { Lamp } from './Lamp';
     customElement('plant-lamp')(({ tone }: Lamp) => tone);`,
  );
  const compiler = new SourceTransform(path.join(ROOT, 'tsconfig.json'));
  onTestFinished(() => compiler.close());
  expect(compiler.transform(component).propsFiles.map(path.normalize)).toEqual(files);
});
