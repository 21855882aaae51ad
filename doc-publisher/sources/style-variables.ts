/*
 * Turns the custom properties of the theme's sheet into doclets: one for the page, then one for
 * each group of variables. The `:root` block is cut out of the sheet, its declarations are sorted
 * into groups by name, and each is described by its default and, where the value shows it, its
 * format. The groups point to the page through `memberof`, so both must use the same name.
 */
import { readFileSync } from 'node:fs';
import path from 'node:path';
import type { Doclet, StyleVariable } from '../../component-compiler/output/doclet';

const SHEET = 'libs/zq/theme/tokens.css';
/**
 * The first match wins. Apart from colors, a pattern must fit the whole value: `4px` is a length,
 * but `4px 8px` gets no format.
 */
const FORMATS: [pattern: RegExp, format: string][] = [
  [/^(#|rgb|hsl|color-mix)/, 'color'],
  [/^-?[\d.]+(ms|s)$/, 'time'],
  [/^-?[\d.]+(rem|em|px|vh|vw)$/, 'length'],
  [/^-?[\d.]+%$/, 'percentage'],
  [/^-?[\d.]+$/, 'number'],
];

function describeVariable([, name, value]: RegExpMatchArray): StyleVariable {
  const format = FORMATS.find(([pattern]) => pattern.test(value))?.[1];
  return {
    name,
    ...(format && { formats: [format] }),
    description: `Default: \`${value.replace(/\s+/g, ' ')}\``,
  };
}

/** The theme's values, in the groups that the sheet has them in. */
export function describeStyleVariables(root: string): Doclet[] {
  // Ends at the first brace that starts a line, so indented braces stay inside the block.
  const [rules] = readFileSync(path.join(root, SHEET), 'utf8').match(/:root \{.*?\n\}/s) ?? [''];
  const groups = new Map<string, StyleVariable[]>();
  const meta = { filename: SHEET };
  for (const declaration of rules.matchAll(/--([\w-]+):\s*([^;]+);/g)) {
    // `--zq-button-height` goes to `button`, `--font-size` to `others`. The map keeps groups in
    // the order of their first variable.
    const group = declaration[1].match(/^zq-([a-z]+)/)?.[1] ?? 'others';
    const variables = groups.get(group) ?? [];
    groups.set(group, [...variables, describeVariable(declaration)]);
  }
  const page = 'style-variables';
  const sets = [...groups].map(
    ([group, zqstylevariables]): Doclet => ({
      kind: 'member',
      name: group,
      longname: `${page}.${group}`,
      id: group,
      memberof: page,
      isstylevariableset: true,
      zqdisplayname: group.charAt(0).toUpperCase() + group.slice(1),
      zqstylevariables,
      meta,
    }),
  );
  const text =
    'All looks of the toolkit come from these variables. A page may set them for itself or for a part of it.';
  return [
    {
      kind: 'namespace',
      name: page,
      longname: page,
      id: page,
      zqPageTitle: 'Style variables',
      zqstylingdoc: true,
      description: text,
      meta,
    },
    ...sets,
  ];
}
