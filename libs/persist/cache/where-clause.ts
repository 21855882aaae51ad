/*
 * Turns a text such as "hall = 2 AND state = 'down'" into a selector. The whole text is first cut
 * into tokens; nested readers then walk over them with one shared position, each leaving it behind
 * what it has read. Brackets lead back to the outermost reader, so they nest to any depth.
 * Whatever doesn't fit throws a SyntaxError, so a condition is never applied in part.
 */
import type { Selector } from 'zqs/zqrowselector';

/**
 * Sticky, so each match must begin where the last one ended and no sign is skipped. The lookahead
 * refuses numbers that run on: "12x" is not 12 and a name.
 */
const TOKEN =
  /\s*(?:([()])|(<>|!=|<=|>=|[=<>])|'((?:[^']|'')*)'|(-?\d+(?:\.\d+)?(?![\w.]))|([A-Za-z_][\w.]*))/y;

const OPERATORS = new Map([
  ['=', '$eq'],
  ['<>', '$ne'],
  ['!=', '$ne'],
  ['<', '$lt'],
  ['<=', '$lte'],
  ['>', '$gt'],
  ['>=', '$gte'],
]);
const CONSTANTS = new Map<string | undefined, unknown>([
  ['true', true],
  ['false', false],
  ['null', null],
]);

interface Token {
  bracket?: string;
  operator?: string;
  text?: string;
  number?: string;
  name?: string;
}

function readTokens(clause: string): Token[] {
  const tokens: Token[] = [];
  // The copy starts at 0. A shared pattern would keep its lastIndex from the clause before.
  const pattern = new RegExp(TOKEN);
  // Blanks at the end belong to no token and would be refused.
  const end = clause.trimEnd().length;
  while (pattern.lastIndex < end) {
    const at = pattern.lastIndex;
    const match = pattern.exec(clause);
    if (!match) throw new SyntaxError(`The condition can't be read from "${clause.slice(at)}" on.`);
    const [, bracket, operator, text, number, name] = match;
    tokens.push({ bracket, operator, text, number, name });
  }
  return tokens;
}

/**
 * Reads conditions as SQL writes them: comparisons of fields with values, joined by AND, OR and brackets.
 * @param prefix stands before the name of each field
 */
export function parseWhereClause(clause: string, prefix = ''): Selector {
  const tokens = readTokens(clause);
  let position = 0;

  const refuse = (): never => {
    throw new SyntaxError(`The condition "${clause}" can't be read.`);
  };
  const isNext = (word: string) => tokens[position]?.name?.toUpperCase() === word;

  function readValue({ text, number, name }: Token = {}): unknown {
    // Compared with null because '' is a value too.
    if (text != null) return text.replaceAll("''", "'");
    if (number != null) return Number(number);
    const constant = CONSTANTS.get(name?.toLowerCase());
    // The constant null is a value, so only undefined means an unknown word.
    return constant === undefined ? refuse() : constant;
  }

  function readComparison(): Selector {
    const [field, sign, value] = tokens.slice(position, position + 3);
    const operator = OPERATORS.get(sign?.operator ?? '');
    if (!field?.name || !operator) return refuse();
    position += 3;
    return { [prefix + field.name]: { [operator]: readValue(value) } };
  }

  function readPart(): Selector {
    if (tokens[position]?.bracket !== '(') return readComparison();
    position += 1;
    const part = readAlternatives();
    if (tokens[position]?.bracket !== ')') return refuse();
    position += 1;
    return part;
  }

  function readJoined(word: string, joint: '$and' | '$or', read: () => Selector): Selector {
    const parts = [read()];
    while (isNext(word)) {
      position += 1;
      parts.push(read());
    }
    return parts.length === 1 ? parts[0] : { [joint]: parts };
  }

  // AND binds tighter: "a = 1 OR b = 2 AND c = 3" gives $or of the first and an $and of the other
  // two.
  const readAlternatives = () => readJoined('OR', '$or', () => readJoined('AND', '$and', readPart));

  const selector = readAlternatives();
  // Tokens left over, as in "a = 1 b = 2", make the whole condition unreadable.
  return position < tokens.length ? refuse() : selector;
}
