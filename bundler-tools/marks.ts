import { type ESTree, parseSync } from 'vite';
import { readLiteral } from '../component-compiler/read-literal.ts';
import { writeLiteral } from '../component-compiler/write-literal.ts';

type Comment = ReturnType<typeof parseSync>['comments'][number];

interface Replacement {
  start: number;
  end: number;
  content: string;
}

/** A comment that tells the bundler something: `zqBundlerError: "…"`. */
const _ZQ_OPTION_COMMENT_REGEXP = /^\s*zq[A-Z]\w*\s*:/;

/** Whether a source may hold anything that `fixMarks` replaces. */
export const MARKS = /\b__getRequirePromise\s*\(|\bzqBundlerError\b/;

function* walk(node: object): Generator<ESTree.Node> {
  if ('type' in node) yield node as ESTree.Node;
  for (const child of Object.values(node))
    if (typeof child === 'object' && child !== null) yield* walk(child);
}

/** What a comment tells the bundler. One that can't be read tells nothing. */
function _getCommentOptions({ value }: Comment): { zqBundlerError?: unknown } {
  try {
    return readLiteral(`{${value}}`) as object;
  } catch {
    return {};
  }
}

/** Where the code goes on after a comment and others that follow it. */
function findCode(code: string, { end }: Comment): number {
  const blanks = /(\s|\/\*.*?\*\/)*/sy;
  blanks.lastIndex = end;
  blanks.exec(code);
  return blanks.lastIndex;
}

/** A module that is asked for by name becomes an import of its default export, which the bundler can follow. */
function _replaceGetRequirePromise({ start, end, arguments: [name] }: ESTree.CallExpression): Replacement {
  if (!name) throw new Error('The module name must be specified in __getRequirePromise()');
  if (name.type !== 'Literal' || typeof name.value !== 'string') {
    throw new Error('The module name in __getRequirePromise() must be a text');
  }
  return { start, end, content: `import(${writeLiteral(name.value)}).then((module) => module.default)` };
}

function isRequire(node: ESTree.Node): node is ESTree.CallExpression {
  return (
    node.type === 'CallExpression' &&
    node.callee.type === 'Identifier' &&
    node.callee.name === '__getRequirePromise'
  );
}

/**
 * Puts into a module what works once it is packed: imports in place of modules that are asked for by name, and errors in
 * place of expressions whose comment says that they can't work.
 */
export function fixMarks(code: string, fileName: string): string {
  const { program, comments } = parseSync(fileName, code);
  const marks = comments
    .filter(({ value }) => _ZQ_OPTION_COMMENT_REGEXP.test(value))
    .map((comment) => ({ start: findCode(code, comment), options: _getCommentOptions(comment) }));
  const replacements: Replacement[] = [];
  for (const node of walk(program)) {
    const { start, end } = node;
    // Something around it is replaced as a whole.
    if (
      !node.type.endsWith('Expression') ||
      replacements.some((other) => start < other.end && end > other.start)
    ) {
      continue;
    }
    const options = marks.filter((mark) => mark.start === start).map((mark) => mark.options);
    const { zqBundlerError } = Object.assign({}, ...options);
    if (typeof zqBundlerError === 'string' && zqBundlerError) {
      const content = `(() => { throw new Error(${writeLiteral(zqBundlerError)}); })()`;
      replacements.push({ start, end, content });
    } else if (isRequire(node)) replacements.push(_replaceGetRequirePromise(node));
  }
  return replacements
    .toSorted((a, b) => b.start - a.start)
    .reduce((text, { start, end, content }) => text.slice(0, start) + content + text.slice(end), code);
}
