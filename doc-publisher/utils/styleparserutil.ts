/*
 * Turns the flat lists of a page's style doclets into trees of items, and returns style classes
 * and variable sets apart. getStylingItems makes a new parser for each call. parseTop picks the
 * ids that have no owner in the lists, and parse goes down from each of them. Both work on the
 * same maps of remaining doclets, which shrink as items are built, so a parser serves for one run.
 */
import type { Deprecation, Doclet } from '../../component-compiler/output/doclet';
import { byText, withoutQuotes } from '../sorting';

export const STYLE_KINDS = {
  UNKNOWN: 'unknown',
  CLASS: 'class',
  TEMPLATE: 'template',
  SET: 'set',
  VARIABLESET: 'variableset',
} as const;

/**
 * Derived from the constant, so a new kind needs no change here. It does need a place in the
 * parser's list of remaining doclets and in the result of parseTop.
 */
export type StyleKind = (typeof STYLE_KINDS)[keyof typeof STYLE_KINDS];

/** What may stand in the place of a token in the name of a style class. */
export interface StyleToken {
  id: string;
  name: string;
  description: string;
  styleRelation: string;
  displayName: string;
  values: { name: string; displayName: string; description: string; tydeprecated?: Deprecation[] }[];
}

export interface StyleItem {
  id: string;
  kind: StyleKind;
  doclet: Doclet;
  /**
   * Set only on sets and templates that have at least one child.
   */
  styleItems?: StyleItem[];
  /**
   * Set on every template, even if the list is empty, and on nothing else.
   */
  tokens?: StyleToken[];
}

export interface StyleDoclets {
  classes: readonly Doclet[];
  sets: readonly Doclet[];
  templates: readonly Doclet[];
  variablesets: readonly Doclet[];
  /** What stands for the tokens of templates. */
  tokens: readonly Doclet[];
}

export interface StylingItems {
  styleClasses: StyleItem[];
  styleVariableSets: StyleItem[];
}

export function _handleStyleRelationError(child: Doclet, set: Doclet): never {
  throw new Error(
    `Style doclet ${child.id} cannot override the zqstylerelation property of it's parent ${set.id}`,
  );
}

function describeToken(doclet: Doclet): StyleToken {
  const { id, name, description = '', zqstylerelation, zqdisplayname, zqvalues = [] } = doclet;
  // toSorted makes a copy, so the doclet keeps its own order. Quotes are ignored in sorting.
  const values = doclet.zqvalueskeeporder
    ? zqvalues
    : zqvalues.toSorted(byText((value) => withoutQuotes(value.name)));
  // Missing texts fall back to what is there: the token shows its id, a value its name, also as
  // its description. A value without deprecations doesn't get the key at all.
  return {
    id,
    name,
    description,
    styleRelation: zqstylerelation ?? 'exclusive',
    displayName: zqdisplayname ?? id,
    values: values.map((value) => ({
      name: value.name,
      displayName: (value as { displayName?: string }).displayName ?? value.name,
      description: value.description ?? value.name,
      ...(value.tydeprecated && { tydeprecated: value.tydeprecated }),
    })),
  };
}

/** Sorts a page's style classes into the tree that their ids describe: "buttons.chroming" stands in "buttons". */
class StyleParser {
  /**
   * The order of the kinds decides which doclet is found first when two kinds share an id.
   */
  readonly #remaining: [kind: StyleKind, doclets: Map<string, Doclet>][];
  readonly #tokens: readonly Doclet[];

  constructor({ classes, templates, sets, variablesets, tokens }: StyleDoclets) {
    // Where a list holds an id twice, the later doclet replaces the earlier one.
    const byId = (doclets: readonly Doclet[]) => new Map(doclets.map((doclet) => [doclet.id, doclet]));
    this.#remaining = [
      [STYLE_KINDS.CLASS, byId(classes)],
      [STYLE_KINDS.TEMPLATE, byId(templates)],
      [STYLE_KINDS.SET, byId(sets)],
      [STYLE_KINDS.VARIABLESET, byId(variablesets)],
    ];
    this.#tokens = tokens;
  }

  /** Takes a doclet out of what remains, so that each stands in the tree once. */
  _getStyleDocletAndType(id: string): { kind: StyleKind; doclet?: Doclet } {
    for (const [kind, doclets] of this.#remaining) {
      const doclet = doclets.get(id);
      if (!doclet) continue;
      doclets.delete(id);
      return { kind, doclet };
    }
    return { kind: STYLE_KINDS.UNKNOWN };
  }

  _getTemplateTokens({ zqstyletemplatetokens = [] }: Doclet): StyleToken[] {
    // Tokens keep the order in which the template names them. A long name without a token doclet
    // adds nothing, because flatMap drops the empty list.
    return zqstyletemplatetokens.flatMap((longname) => {
      const token = this.#tokens.find((doclet) => doclet.longname === longname);
      return token ? describeToken(token) : [];
    });
  }

  #listChildren(owner: string): string[] {
    const ids = this.#remaining.flatMap(([, doclets]) => [...doclets.keys()]);
    // Only direct children match: "buttons.chroming.dark" belongs to "buttons.chroming", not to
    // "buttons". Without a dot lastIndexOf gives -1, which would cut off the last letter, so 0 is
    // used and the owner is ''.
    return ids.filter((id) => id.slice(0, Math.max(id.lastIndexOf('.'), 0)) === owner);
  }

  parse(id: string): StyleItem[] {
    const { kind, doclet } = this._getStyleDocletAndType(id);
    // An id that was already taken gives an empty list, which the flatMap of the callers swallows.
    if (!doclet) return [];
    const isGroup = kind === STYLE_KINDS.SET || kind === STYLE_KINDS.TEMPLATE;
    const styleItems = isGroup ? this.#listChildren(id).flatMap((child) => this.parse(child)) : [];
    // A set and its direct child may not both state a relation. One of them alone is fine, and
    // templates aren't checked.
    for (const child of kind === STYLE_KINDS.SET ? styleItems : []) {
      if (doclet.zqstylerelation && child.doclet.zqstylerelation) {
        _handleStyleRelationError(child.doclet, doclet);
      }
    }
    return [
      {
        id,
        kind,
        doclet,
        ...(styleItems.length > 0 && { styleItems }),
        ...(kind === STYLE_KINDS.TEMPLATE && { tokens: this._getTemplateTokens(doclet) }),
      },
    ];
  }

  /** What stands in nothing else. The set may come from another page, and then its members stand alone. */
  parseTop(): StylingItems {
    // The ids are copied before parse removes any. Otherwise a child whose owner was already taken
    // would look like a top item.
    const ids = new Set(this.#remaining.flatMap(([, doclets]) => [...doclets.keys()]));
    const tops = [...ids].filter((id) => !ids.has(id.slice(0, Math.max(id.lastIndexOf('.'), 0))));
    const items = tops.flatMap((id) => this.parse(id));
    // Classes come first, then sets, then templates, each in the order of the input. Only top
    // items are sorted out here: a variable set within a group stays in that group.
    const order: StyleKind[] = [STYLE_KINDS.CLASS, STYLE_KINDS.SET, STYLE_KINDS.TEMPLATE];
    return {
      styleClasses: order.flatMap((kind) => items.filter((item) => item.kind === kind)),
      styleVariableSets: items.filter((item) => item.kind === STYLE_KINDS.VARIABLESET),
    };
  }
}

export function getStylingItems(doclets: StyleDoclets): StylingItems {
  return new StyleParser(doclets).parseTop();
}
