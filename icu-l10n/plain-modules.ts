import { readFileSync, writeFileSync } from 'node:fs';
import { API, ModuleKind, ScriptTarget } from 'typescript/sync';
import { writeLiteral } from '../component-compiler/write-literal';

/** The forms of plain script modules. */
export type ModuleForm = 'amd' | 'esm' | 'cjs';

export const MODULE_FORMS: readonly ModuleForm[] = ['amd', 'esm', 'cjs'];

/** A module that reads others with `require`, as a module whose loader has read these before. */
function wrapInDefine(code: string): string {
  const dependencies = Array.from(code.matchAll(/\brequire\("([^"]+)"\)/g), ([, id]) => id);
  const ids = writeLiteral(['require', 'exports', ...new Set(dependencies)]);
  return `define(${ids}, function (require, exports) {\n${code}});\n`;
}

/** Compiles typed modules into plain ones beside them. */
export function transpile(files: readonly string[], form: ModuleForm): void {
  const api = new API();
  try {
    for (const file of files) {
      const { outputText } = api.transpileModule(readFileSync(file, 'utf8'), {
        fileName: file,
        compilerOptions: {
          target: ScriptTarget.ES2015,
          module: form === 'esm' ? ModuleKind.ES2015 : ModuleKind.CommonJS,
        },
      });
      const code = form === 'amd' ? wrapInDefine(outputText) : outputText;
      writeFileSync(file.replace(/\.ts$/, '.js'), code);
    }
  } finally {
    api.close();
  }
}
