// Colours the code on a page. Languages are lists of patterns, each with the class of what it finds.

const LANGUAGES = {
  code: [
    [/\/\/[^\n]*|\/\*.*?\*\//sy, 'com'],
    [/'(?:\\.|[^'\\\n])*'|"(?:\\.|[^"\\\n])*"|`(?:\\.|[^`\\])*`/y, 'str'],
    [
      /\b(?:as|async|await|class|const|else|export|extends|for|from|function|if|implements|import|in|interface|let|new|null|of|return|static|this|true|false|type|typeof|undefined|while)\b/y,
      'kwd',
    ],
    [/\b\d[\d._]*\b/y, 'lit'],
    [/\b[A-Z]\w*/y, 'typ'],
  ],
  html: [
    [/<!--.*?-->/sy, 'com'],
    [/<\/?[\w-]+|\/?>/y, 'tag'],
    [/"[^"]*"/y, 'str'],
    [/[:\w-]+(?==)/y, 'atn'],
  ],
};

/**
 * Walks the text once; at each place the first pattern that matches wins, so the order of a list
 * decides. What none matches gathers between plain and i until flush makes it one text node: 'let
 * x=1' gives a span for let, the text ' x=' and a span for 1.
 */
function splitCode(text, patterns) {
  const pieces = [];
  let plain = 0;
  let i = 0;
  const flush = () => plain < i && pieces.push(document.createTextNode(text.slice(plain, i)));
  while (i < text.length) {
    // Sticky patterns match exactly at lastIndex and leave it at the end of the match, where the
    // loop goes on. A pattern that matched the empty text would keep i from moving.
    const match = patterns.find(([pattern]) => {
      pattern.lastIndex = i;
      return pattern.test(text);
    });
    if (!match) {
      // Words are found as a whole or not at all.
      i += text.slice(i).match(/^\w+|^./s)[0].length;
      continue;
    }
    flush();
    const end = match[0].lastIndex;
    const span = document.createElement('span');
    span.className = match[1];
    span.textContent = text.slice(i, end);
    pieces.push(span);
    i = end;
    plain = end;
  }
  flush();
  return pieces;
}

/**
 * An unknown lang- class falls back to a guess: text that opens with an angle bracket is html.
 */
function getLanguage(block) {
  const name = block.className.match(/\blang-(\w+)/)?.[1];
  if (name && LANGUAGES[name]) return name;
  return /^\s*</.test(block.textContent) ? 'html' : 'code';
}

function prettyPrint() {
  for (const block of document.querySelectorAll('.prettyprint')) {
    const code = block.querySelector('code') ?? block;
    code.replaceChildren(...splitCode(code.textContent, LANGUAGES[getLanguage(block)]));
  }
}

window.addEventListener('DOMContentLoaded', prettyPrint);
