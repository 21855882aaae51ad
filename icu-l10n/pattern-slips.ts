/** What the parser says of the slips that translators make most. */
const SLIPS: Record<string, string> = {
  EXPECT_ARGUMENT_CLOSING_BRACE: 'a "}" is missing',
  UNCLOSED_QUOTE_IN_ARGUMENT_STYLE: 'the text after a "\'" has no end',
  EMPTY_ARGUMENT: 'there is no name between "{" and "}"',
  MALFORMED_ARGUMENT: 'the name between "{" and "}" can\'t be read',
  INVALID_ARGUMENT_TYPE: 'only number, date, time, select, plural and selectordinal can follow the name',
  MISSING_OTHER_CLAUSE: 'the option "other" is missing',
  EXPECT_SELECT_ARGUMENT_OPTIONS: 'the options are missing',
  EXPECT_SELECT_ARGUMENT_SELECTOR_FRAGMENT: 'an option needs its text between "{" and "}"',
  EXPECT_PLURAL_ARGUMENT_SELECTOR_FRAGMENT: 'an option needs its text between "{" and "}"',
  DUPLICATE_SELECT_ARGUMENT_SELECTOR: 'an option stands there twice',
  DUPLICATE_PLURAL_ARGUMENT_SELECTOR: 'an option stands there twice',
};

function markPlace(slip: string, pattern: string, offset: number): string {
  return `${slip}, at the mark: ${pattern.slice(0, offset)}⟨?⟩${pattern.slice(offset)}`;
}

/** The apostrophe of "l'{name}" begins a text that is shown as it stands, so that pages would show the braces. */
const ELISION = /(?<=\p{L})'\{\s*[\w.-]+\s*[,}]/u;

export function refuseElision(pattern: string): void {
  const offset = pattern.search(ELISION);
  if (offset >= 0)
    throw new Error(markPlace('an apostrophe before "{" must be written twice', pattern, offset));
}

/** Tells a translator what is wrong with a pattern, and where. */
export function describeSlip(error: unknown, pattern: string): string {
  const { message, location } = error as Error & { location?: { start: { offset: number } } };
  const slip = Object.hasOwn(SLIPS, message) ? SLIPS[message] : message.toLowerCase().replaceAll('_', ' ');
  return location ? markPlace(slip, pattern, location.start.offset) : slip;
}
