import { writeKey, writeLiteral } from '../component-compiler/write-literal';
import type { CompiledPattern } from './PatternCompiler';

/** What an application changes about its generated modules. */
export interface Hooks {
  /** Import statements by the name of the type that each brings. */
  typeImport?: Record<string, string>;
  /** Further import statements. They name modules by id, since modules of locales stand one folder deeper. */
  otherImports?: string;
  /** The source of a function that makes what messages return, from a record of the type `ParamsType`. */
  convertor?: string;
}

const PARAMS_TYPE = `type ParamsType = {
  bundleId: string;
  id: string;
  params: { [key: string]: any } | undefined;
  translation: string;
};`;

/** Creates each formatter of `Intl` once for a module, since a new one for every message takes far longer. */
export class FormatterConstants {
  readonly #names = new Map<string, string>();

  keep = (creation: string): string => {
    const name = this.#names.get(creation) ?? `format${this.#names.size + 1}`;
    this.#names.set(creation, name);
    return name;
  };

  toString(): string {
    return Array.from(this.#names, ([creation, name]) => `const ${name} = ${creation};`).join('\n');
  }
}

function writeParameter({ paramTypes }: CompiledPattern): string {
  const members = Object.entries(paramTypes).map(([name, type]) => `${writeKey(name)}?: ${type}`);
  return `p?: {${members.join('; ')}}`;
}

/** The source of a record with a function for each message. */
export function writeBundle(
  messages: Record<string, CompiledPattern>,
  bundleId: string,
  hasConvertor: boolean,
): string {
  const members = Object.entries(messages).map(([id, message]) => {
    const ids = `bundleId: ${writeLiteral(bundleId)}, id: ${writeLiteral(id)}`;
    const result = hasConvertor
      ? `convertor({ ${ids}, params: p, translation: ${message.formatter} })`
      : message.formatter;
    return `  ${writeKey(id)}: (${writeParameter(message)}) => ${result},\n`;
  });
  return `{\n${members.join('')}}`;
}

/**
 * The text of a bundle's module.
 * @param imports import statements
 * @param bundle the source of the record of messages
 * @param convertor the source of the function that the messages call
 * @param constants declarations that the messages read
 */
export function wrapInModule(
  imports: string,
  bundle: string,
  { exportType = false }: { exportType?: boolean } = {},
  convertor?: string,
  constants = '',
): string {
  const parts = [
    '// @ts-nocheck Generated from the messages of translators.',
    imports,
    convertor && `${PARAMS_TYPE}\nconst convertor = ${convertor};`,
    constants,
    `const bundle = ${bundle};`,
    'export default bundle;',
    exportType && 'export type BundleType = typeof bundle;',
  ];
  return `${parts.filter(Boolean).join('\n')}\n`;
}
