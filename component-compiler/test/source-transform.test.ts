import { mkdtempSync, rmSync, writeFileSync } from 'node:fs';
import path from 'node:path';
import { expect, it, onTestFinished } from 'vitest';
import { SourceTransform } from '../source-transform';

const ROOT = path.resolve(import.meta.dirname, '../..');

it('knows what is declared for the whole project, and reads changed files anew', () => {
  // In the project, so that the component finds the toolkit.
  const folder = mkdtempSync(path.join(ROOT, 'node_modules/.transformed-'));
  onTestFinished(() => rmSync(folder, { recursive: true }));
  const write = (file: string, text: string) => {
    writeFileSync(path.join(folder, file), text);
    return path.join(folder, file);
  };
  write(
    'tsconfig.app.json',
    JSON.stringify({ extends: path.join(ROOT, 'tsconfig.json'), include: ['*'], exclude: [] }),
  );
  write('tsconfig.node.json', JSON.stringify({ include: ['vite.config.ts'] }));
  write('vite.config.ts', 'export default {};');
  const references = ['node', 'test', 'app'].map((name) => ({ path: `./tsconfig.${name}.json` }));
  const project = write('tsconfig.json', JSON.stringify({ files: [], references }));
  const prices = write('prices.d.ts', 'interface Price { amount: number }');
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
  expect(propsFiles).toEqual([component]);

  write('prices.d.ts', 'interface Price { amount: string }');
  compiler.noteChange(prices);
  expect(compiler.transform(component).text).toContain('"properties":{"amount":{"type":"string"}}');
});
