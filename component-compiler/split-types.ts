/** The members of a union. What stands in brackets or quotes belongs together. */
export function splitTypes(type: string): string[] {
  const members = [''];
  let depth = 0;
  let quote = '';
  for (const [i, character] of [...type].entries()) {
    if (quote) quote = character === quote ? '' : quote;
    else if (/["'`]/.test(character)) quote = character;
    else if (/[<({[]/.test(character)) depth++;
    else if (/[)}\]]/.test(character) || (character === '>' && type[i - 1] !== '=')) depth--;
    if (character === '|' && depth === 0 && !quote) members.push('');
    else members[members.length - 1] += character;
  }
  return members.map((member) => member.trim()).filter(Boolean);
}
