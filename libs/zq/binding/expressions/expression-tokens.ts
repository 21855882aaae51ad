export interface Token {
  kind: 'name' | 'number' | 'text' | 'sign' | 'end';
  /** As written, so a text keeps its quotes and never looks like a sign. */
  source: string;
  start: number;
  end: number;
}

const KINDS = {
  name: /[$_\p{ID_Start}][$\p{ID_Continue}]*/u,
  number: /0x[\da-fA-F]+|(?:\d+\.?\d*|\.\d+)(?:[eE][+-]?\d+)?/,
  text: /"(?:[^"\\]|\\.)*"|'(?:[^'\\]|\\.)*'/,
  sign: /\.{3}|=>|[=!]==?|<<|>>>?|[<>]=?|&&|\|\||\?\?|\?\.(?!\d)|\S/,
};
const ANY_KIND = Object.entries(KINDS).map(([kind, { source }]) => `(?<${kind}>${source})`);
const TOKEN = new RegExp(`\\s*(?:${ANY_KIND.join('|')})`, 'suy');

const ESCAPE = /\\(?:u\{([\da-f]+)\}|u([\da-f]{4})|x([\da-f]{2})|(.))/gisu;
const ESCAPED = new Map(Object.entries({ n: '\n', t: '\t', r: '\r', b: '\b', f: '\f', v: '\v', '\n': '' }));

/** The token at or after a position in an expression. */
export function readToken(expression: string, position: number): Token {
  TOKEN.lastIndex = position;
  const groups = TOKEN.exec(expression)?.groups;
  if (!groups) return { kind: 'end', source: '', start: expression.length, end: expression.length };
  const end = TOKEN.lastIndex;
  const [kind, source] = Object.entries(groups).find(([, text]) => text !== undefined)!;
  return { kind: kind as Token['kind'], source, start: end - source.length, end };
}

/** The text that is meant by one written with backslashes. */
export function unescapeText(text: string): string {
  return text.replace(ESCAPE, (_, ...groups: string[]) => {
    const code = groups[0] ?? groups[1] ?? groups[2];
    return code ? String.fromCodePoint(Number.parseInt(code, 16)) : (ESCAPED.get(groups[3]) ?? groups[3]);
  });
}
