import { readFileSync } from 'node:fs';
import path from 'node:path';

type Render = (this: Template, obj: unknown) => string;

const ESCAPES: Record<string, string> = {
  '&': '&amp;',
  '<': '&lt;',
  '>': '&gt;',
  '"': '&quot;',
  "'": '&#39;',
};

function toText(value: unknown): string {
  return value === undefined || value === null ? '' : String(value);
}

export function escapeHtml(value: unknown): string {
  return toText(value).replace(/[&<>"']/g, (character) => ESCAPES[character]);
}

/** The statement that adds a block of a template to the text. */
function compileBlock(marker: string, code: string): string {
  if (marker === '=') return `text += escapeHtml(${code});`;
  if (marker === '!') return `text += toText(${code});`;
  return code;
}

/**
 * Renders text files that hold code in blocks: `{%= … %}` inserts a value as text for HTML pages, `{%! … %}` inserts
 * one as it stands, `{% … %}` runs statements. Code reads the data as `obj` and the renderer as `this`.
 */
export class Template {
  readonly #folder: string;
  readonly #templates = new Map<string, Render>();

  constructor(folder: string) {
    this.#folder = folder;
  }

  render(file: string, data: unknown): string {
    return this.partial(file, data);
  }

  /** Renders a template inside another one. */
  partial(file: string, data: unknown): string {
    const fullPath = path.resolve(this.#folder, file);
    let template = this.#templates.get(fullPath);
    if (!template) {
      template = this.load(fullPath);
      this.#templates.set(fullPath, template);
    }
    return template.call(this, data);
  }

  load(file: string): Render {
    // Every second part is a block, with its marker before it.
    const parts = readFileSync(file, 'utf8').split(/\{%([=!]?)(.*?)%\}/s);
    const code = parts.map((part, i) => {
      if (i % 3 === 0) return `text += ${JSON.stringify(part)};`;
      return i % 3 === 1 ? '' : compileBlock(parts[i - 1], part);
    });
    const body = `return function (obj) { let text = ''; ${code.join('\n')}\nreturn text; }`;
    return new Function('escapeHtml', 'toText', body)(escapeHtml, toText);
  }
}
