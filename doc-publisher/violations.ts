/*
 * Collects faults of the documentation and prints them by code, module and file. The two checks,
 * one for the types of all doclets and one for the links of a single page, hand their findings to
 * add, which keeps finished messages. printViolations writes them in sorted order and then forgets
 * them. It alone sets isBuildStopped, so the flag tells something only after printing.
 */
import { format } from 'node:util';
import { isPossibleTypeReference } from './type-links';
import type { View } from './view';

/**
 * The values given to add fill the %s of a message in order, so their number and order must fit:
 * MISSING_LINKS takes the doclet's name, the sort of type and its long name.
 */
export const ALL_VIOLATIONS = {
  TYPEDEF_IN_TYPE: {
    message: '%s: the type definition %s may not stand in a type expression',
    level: 'warning',
    enabled: true,
  },
  MISSING_LINKS: {
    message: '%s: the signature names the %s %s without a link',
    level: 'warning',
    enabled: true,
  },
  BROKEN_LINKS: { message: 'the link to %s leads nowhere', level: 'error', enabled: true },
} as const satisfies Record<string, { message: string; level: string; enabled: boolean }>;

export type ViolationCode = keyof typeof ALL_VIOLATIONS;

/** An inline link, and an anchor that names its target in the same way. */
export const LINK_HREF_EXP = /\{@link\s+([^}]*)\}/gi;
/**
 * Matches only anchors with exactly these two attributes in this order. The g flag is required by
 * matchAll, which works on a copy and so leaves no position behind in the shared expression.
 */
export const ANCHOR_HREF_EXP = /<a\s+href="([^"]*)"\s+data-torvik="postproc">/gi;

export const Color = {
  Reset: '\x1b[0m',
  FgRed: '\x1b[31m',
  FgGreen: '\x1b[32m',
  FgYellow: '\x1b[33m',
  FgCyan: '\x1b[36m',
  FgWhite: '\x1b[37m',
} as const;

/** The target of an inline link, and the text that it shows. */
export function parseInlineLink(content: string): { target: string; text?: string } {
  // The target ends at the first bar or space: "zq.Button|the button" gives "zq.Button" and "the
  // button". Without a text, as in "zq.Button", text is undefined. Blank content matches nothing
  // and gives an empty target.
  const [, target, text] = content.trim().match(/^(\S+?)(?:\s*\||\s+|$)(.*)$/s) ?? ['', '', ''];
  return { target, text: text.trim() || undefined };
}

/** Where things are kept that are found one after the other, by module and by file. */
type Findings = Map<string, Map<string, string[]>>;

function getOrAdd<K, V>(map: Map<K, V>, key: K, make: () => V): V {
  const value = map.get(key) ?? make();
  map.set(key, value);
  return value;
}

function sortEntries<V>(map: ReadonlyMap<string, V>): [string, V][] {
  // Keys of a map are unique, so the comparison needs no case for equal ones.
  return [...map].sort(([first], [second]) => (first < second ? -1 : 1));
}

function getLevelColor(level: string): string {
  const colors: Record<string, string> = { error: Color.FgRed, warning: Color.FgYellow };
  // Levels without a colour of their own are white.
  return colors[level.toLowerCase()] ?? Color.FgWhite;
}

/** What is wrong with the documentation itself. */
export class Violations {
  /** An error was printed, so the run has failed. */
  isBuildStopped = false;
  /**
   * Messages lie under code, then module, then file.
   */
  readonly #found = new Map<ViolationCode, Findings>();
  readonly #print: (line: string) => void;

  constructor(print: (line: string) => void = console.log) {
    this.#print = print;
  }

  add(code: ViolationCode, place: { module: string; file: string }, ...values: string[]): void {
    const modules = getOrAdd(this.#found, code, (): Findings => new Map());
    const files = getOrAdd(modules, place.module, () => new Map<string, string[]>());
    getOrAdd(files, place.file, () => []).push(format(ALL_VIOLATIONS[code].message, ...values));
  }

  /** Types that have a description of their own belong into links, where readers can follow them. */
  checkViolations(view: View): void {
    for (const doclet of view.store.all) {
      const expression = doclet.type?.parsedType?.typeExpression;
      const signature = view.getSignatures(doclet).signature?.text;
      if (!expression && !signature) continue;
      const place = { module: doclet.zqmodule ?? '', file: doclet.meta?.filename ?? '' };
      const name = doclet.name.replace(/^#+/, '');
      // The set has each word reported once for a doclet. Dots belong to words, as in
      // isPossibleTypeReference, so "zq.Chart.Item" is looked up as a whole.
      for (const word of new Set(`${expression} ${signature}`.match(/[A-Za-z0-9.]+/g))) {
        const typedef = view.links.findType(word, doclet);
        if (typedef?.kind !== 'typedef') continue;
        if (expression && isPossibleTypeReference(expression, word)) {
          this.add('TYPEDEF_IN_TYPE', place, name, typedef.longname);
        }
        // Tags give way to spaces, so that a name inside an href doesn't count: <a
        // href="Item.html">Item</a> leaves just "Item". The space also keeps the words on both
        // sides of a tag apart.
        const isNamed = signature && isPossibleTypeReference(signature.replace(/<[^>]*>/g, ' '), word);
        // This needs the signature with its tags. One link with the word as its text is enough,
        // even if the word stands elsewhere without one.
        if (isNamed && !signature.includes(`>${word}</a>`)) {
          this.add('MISSING_LINKS', place, name, 'TypeDef', typedef.longname);
        }
      }
    }
  }

  /** Looks for links in a page that lead to nothing, before they are resolved. */
  checkBrokenLinks(page: string, view: View, place: { module: string; file: string }): void {
    const targets = [
      ...[...page.matchAll(LINK_HREF_EXP)].map(([, content]) => parseInlineLink(content).target),
      ...[...page.matchAll(ANCHOR_HREF_EXP)].map(([, target]) => target),
    ];
    for (const target of targets) {
      // Web addresses and anchors within the page pass without a lookup. Anything else must be a
      // long name or the name of a type.
      const isKnown = /^(https?:|#)/.test(target) || view.links.find(target);
      if (!isKnown) this.add('BROKEN_LINKS', place, target);
    }
  }

  printViolations(violationLevel = ''): void {
    for (const [code, modules] of sortEntries(this.#found)) {
      const { level, enabled } = ALL_VIOLATIONS[code as ViolationCode];
      if (!enabled) continue;
      const isError = (level as string) === 'error';
      // Set even if violationLevel asks for nothing, and not set back by later calls. Disabled
      // codes don't get this far.
      if (isError) this.isBuildStopped = true;
      // Errors are printed in any case, other levels only if they are the one asked for: 'warning'
      // adds warnings, '' adds nothing.
      if (!isError && level !== violationLevel.toLowerCase()) continue;
      this.printInColorForLevel(level, code);
      for (const [module, files] of sortEntries(modules)) {
        this.printInColor(Color.FgGreen, `\\${module}`, 2);
        for (const [file, messages] of sortEntries(files)) {
          this.printInColor(Color.FgCyan, `|-${file}`, 3);
          for (const message of messages) this.printInColorForLevel(level, message, 6);
        }
      }
    }
    // Also drops what wasn't printed, so another call reports only what was added since.
    this.#found.clear();
  }

  printInColorForLevel(level: string, text: string, indent = 0): void {
    const color = getLevelColor(level);
    const prefix = `${' '.repeat(indent)}${level.toLowerCase()}: ${Color.Reset}${Color.FgWhite}`;
    // Without an indent the text is a heading in the level's colour. With one, only the level is
    // coloured and the message is white.
    this.#print(`${color}${indent === 0 ? '' : prefix}${text}${Color.Reset}`);
  }

  printInColor(color: string, text: string, indent = 0): void {
    this.#print(`${color}${' '.repeat(indent)}${text}${Color.Reset}`);
  }
}
