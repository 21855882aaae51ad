/*
 * Renders a list template that calls an item template for each entry, then changes the item file
 * on the disk and expects the same output from the same Template.
 */
import { mkdtempSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import path from 'node:path';
import { expect, it, onTestFinished } from 'vitest';
import { Template } from '../template';

it('renders templates inside templates, each read once', () => {
  const folder = mkdtempSync(path.join(tmpdir(), 'templates-'));
  onTestFinished(() => rmSync(folder, { recursive: true }));
  const write = (name: string, text: string) => writeFileSync(path.join(folder, name), text);
  write('list.tmpl', "<ul>{% for (const item of obj) { %}{%! this.partial('item.tmpl', item) %}{% } %}</ul>");
  // The name is escaped, so "a < b" becomes "a &lt; b". Zero is printed, but the missing "none"
  // leaves nothing.
  write('item.tmpl', '<li title="`x`">{%= obj.name %}{%= obj.none %}</li>\n');
  const template = new Template(folder);
  const expected = '<ul><li title="`x`">a &lt; b</li>\n<li title="`x`">0</li>\n</ul>';
  expect(template.render('list.tmpl', [{ name: 'a < b' }, { name: 0 }])).toBe(expected);
  // Had the second render read the file again, "changed" would appear in the list.
  write('item.tmpl', 'changed');
  expect(template.render('list.tmpl', [{ name: 'a < b' }, { name: 0 }])).toBe(expected);
});
