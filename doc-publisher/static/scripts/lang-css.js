// Style sheets for the prettifier.
LANGUAGES.css = [
  [/\/\*.*?\*\//sy, 'com'],
  [/'[^']*'|"[^"]*"/y, 'str'],
  [/--[\w-]+|[\w-]+(?=\s*:)/y, 'atn'],
  [/#[\da-f]{3,8}\b|\b\d[\d.]*(?:\w+|%)?/iy, 'lit'],
  [/[.#]?[\w-]+(?=[^;{}]*\{)/y, 'tag'],
];
