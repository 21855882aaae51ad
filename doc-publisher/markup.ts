import { escapeHtml } from '../component-compiler/template';

/** A piece of a page. Whatever else comes into one is text. */
export class Markup {
  constructor(readonly text: string) {}

  toString(): string {
    return this.text;
  }
}

export type Content = Markup | string | number | boolean | null | undefined | readonly Content[];

function write(content: Content): string {
  if (content instanceof Markup) return content.text;
  if (Array.isArray(content)) return content.map(write).join('');
  return typeof content === 'string' || typeof content === 'number' ? escapeHtml(String(content)) : '';
}

/** Markup with values in it. Nothing shows for false, null and undefined, so that `condition && …` may stand there. */
export function html(strings: TemplateStringsArray, ...values: Content[]): Markup {
  return new Markup(strings.reduce((text, string, i) => text + write(values[i - 1]) + string));
}

export function join(contents: readonly Content[], separator: string): Markup {
  return new Markup(contents.map(write).join(escapeHtml(separator)));
}

/** A class attribute, if there is any class. */
export function classes(...names: (string | false | undefined)[]): Markup | undefined {
  const list = names.filter(Boolean).join(' ');
  return list ? html` class="${list}"` : undefined;
}
